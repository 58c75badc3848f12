import type { ChatMember } from "../../../backend/commands-chat";
import { $, fill } from "../../base/dom";
import { messageOf } from "../../base/errors";
import { html } from "../../base/html";
import { imeEnter } from "../../base/korean";
import { server } from "../../core/server";
import { chatFace } from "./messages";
import { answerOf } from "./requests";
import { SLK } from "./state";

/** Names offered after an "@" in the line to write in. */

const MOST = 8;
const TITLE = 14;

const field = (): HTMLTextAreaElement | null => $<HTMLTextAreaElement>("#slk-in");
const list = (): HTMLElement | null => $("#slk-at");

let offered: ChatMember[] = [];
let atSel = 0;

/** Everybody in the channel on show. Asked for once; a failure offers nobody, and the next letter asks again. */
function slkLoadMembers(): Promise<ChatMember[]> {
  const { cur: channel, members } = SLK;
  if (!channel) return Promise.resolve([]);
  const known = members.get(channel);
  if (known) return known;
  const asked = answerOf(server.client?.slackMembers?.({ channel })).then(
    (reply) => {
      // Nobody can be called without a name.
      const all = (reply.members ?? []).filter(({ name }) => name);
      for (const { id, name } of all) SLK.called.set(name, id);
      return all;
    },
    (error) => {
      console.warn("[슬랙 멤버]", messageOf(error));
      members.delete(channel);
      return [];
    },
  );
  members.set(channel, asked);
  return asked;
}

/** What stands between the last "@" and the caret. */
function queryNow(): string | undefined {
  const { value = "", selectionStart = 0 } = field() ?? {};
  return /@([^\s@]*)$/.exec(value.slice(0, selectionStart))?.[1];
}

export function slkAtClose(): void {
  offered = [];
  atSel = 0;
  list()?.toggleAttribute("hidden", true);
  field()?.removeAttribute("aria-activedescendant");
}

function show(): void {
  const options = offered.map((member, at) => {
    const { name, title = "" } = member;
    return html`<div class="it slim ${at === atSel && "on"}" id="slk-at-${at}" role="option" aria-selected="${String(at === atSel)}" data-at="${at}">${chatFace(member)}<span class="one">${name}</span><span class="note">${title.slice(0, TITLE)}</span></div>`;
  });
  fill(list(), html`${options}`);
  list()?.toggleAttribute("hidden", false);
  $(".on", list() ?? document)?.scrollIntoView({ block: "nearest" });
  field()?.setAttribute("aria-activedescendant", `slk-at-${atSel}`);
}

export async function slkAtCheck(): Promise<void> {
  if (queryNow() === undefined) return slkAtClose();
  const members = await slkLoadMembers();
  // By now more may have been written.
  const query = queryNow()?.toLowerCase();
  if (query === undefined || document.activeElement !== field()) return slkAtClose();
  const namesOf = ({ name, alts = [] }: ChatMember) =>
    [name, ...alts].filter(Boolean).map((one) => one.toLowerCase());
  const fits = members.filter((member) => namesOf(member).some((name) => name.includes(query)));
  const begins = (member: ChatMember) => namesOf(member).some((name) => name.startsWith(query));
  offered = [...fits.filter(begins), ...fits.filter((member) => !begins(member))].slice(0, MOST);
  if (!offered.length) return slkAtClose();
  if (atSel >= offered.length) atSel = 0;
  show();
}

function slkAtPick(at: number): void {
  const member = offered[at];
  const area = field();
  const query = queryNow();
  if (!member || !area || query === undefined) return;
  const end = area.selectionStart;
  // Of two people with one name, the one that was chosen.
  SLK.called.set(member.name, member.id);
  area.setRangeText(`@${member.name} `, end - query.length - 1, end, "end");
  area.focus();
  slkAtClose();
  area.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

/** Whom a text calls: at each "@", the longest name that stands there. */
export function slkPickedMentions(text: string): { id: string; name: string }[] {
  const names = [...SLK.called.keys()].sort((a, b) => b.length - a.length);
  const called = new Set(
    [...text.matchAll(/@/g)].map(({ index }) => names.find((name) => text.startsWith(name, index + 1))),
  );
  return [...SLK.called].flatMap(([name, id]) => (called.has(name) ? { id, name } : []));
}

/** The keys of the list while it is open. True when one was meant for it. */
export function keyInList(event: KeyboardEvent): boolean {
  if (!offered.length || event.isComposing) return false;
  const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (by) {
    atSel = (atSel + by + offered.length) % offered.length;
    show();
  } else if (event.key === "Escape") slkAtClose();
  else if (imeEnter(event) || event.key === "Tab") slkAtPick(atSel);
  else return false;
  event.preventDefault();
  return true;
}

export function wireMentions(): void {
  // The press must not take the focus away from where one writes.
  list()?.addEventListener("mousedown", (event) => event.preventDefault());
  list()?.addEventListener("click", ({ target }) => {
    const option = (target as Element).closest<HTMLElement>("[data-at]");
    if (option) slkAtPick(Number(option.dataset.at));
  });
  field()?.addEventListener("blur", slkAtClose);
}
