import { dayInTalk, dayOf, timeOf } from "../../base/dates";
import { $, onResize } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { nf } from "../../base/numbers";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { detectIntent } from "../../domain/intent/detect";
import { NEVER_LEFT } from "../../domain/sending/never-left";
import { sugConfirm } from "../../tools/suggestion";
import { icon } from "../../ui/drawing/icons";
import { redraw } from "../../ui/drawing/redraw";
import { type Actions, idOf } from "../../ui/hand/actions";
import type { Partner } from "./conversations";
import { type Entry, earlierIn } from "./thread";

const FOLDED = 60;
const NAME = 18;

function folded(text: string): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length > FOLDED ? `${line.slice(0, FOLDED)}…` : line;
}

/** Whoever writes for an advertiser is no new one, from whichever address. */
const intentOf = ({ out, t, b, who, from, crm }: Entry) =>
  out ? undefined : detectIntent(b || t, `${find("crm", crm)?.brand ?? ""} ${who} ${from ?? ""}`);

/** What a received letter asks for, as a button that leads to it. */
function suggestion(entry: Entry): Markup | false {
  const found = intentOf(entry);
  if (!found) return false;
  const { icon: sign, name, label } = found;
  return html`<button type="button" class="btn sm" data-a="suggest" title="${name || label}">${sign} ${name.slice(0, NAME) || label}</button>`;
}

function content(entry: Entry, isOpen: boolean): Markup {
  const { at, who, t, b, unsent } = entry;
  return html`<button type="button" class="row keep note letter-h" data-a="fold" aria-expanded="${String(isOpen)}"><b>${who}</b> <span>${timeOf(at)}</span>${unsent && html` <span class="tag warn">${NEVER_LEFT}</span>`} <span class="right">${icon(isOpen ? "chevron-up" : "chevron-down", "s")}</span></button>
    ${t && html`<b class="${!isOpen && "one"}">${t}</b>`}${b && html`<div class="${isOpen ? "lines" : "one"}">${isOpen ? b : folded(b)}</div>`}${suggestion(entry)}`;
}

const isOpenNow = ({ id }: Entry, isLast: boolean): boolean => S.mailUnfolded?.[id] ?? isLast;

/** Stands above the letters on show. */
export function earlierLine(who: Partner): Markup | false {
  const count = earlierIn(who);
  return (
    count > 0 &&
    html`<span class="talk-d"><button type="button" class="link" data-a="earlier">이전 기록 ${nf(count)}건 보기</button></span>`
  );
}

/** The letters of a thread with the days between them. The newest is open, the others are folded to a line. */
export function mailThreadBubblesHTML(entries: readonly Entry[]): Markup {
  return html`${entries.map((entry, at) => {
    const day = dayOf(entry.at);
    const isNewDay = day !== dayOf(entries[at - 1]?.at ?? "");
    return html`${isNewDay && html`<span class="talk-d">${dayInTalk(day)}</span>`}<div class="say letter ${entry.out && "mine"}" data-id="${entry.id}" data-a="fold">${content(entry, isOpenNow(entry, at === entries.length - 1))}</div>`;
  })}`;
}

/** Presses on letters. `entries` gives those on show. */
export const letterActions = (entries: () => readonly Entry[]): Actions => ({
  earlier(id, pressed) {
    const talk = pressed.closest(".talk");
    const below = talk ? talk.scrollHeight - talk.scrollTop : 0;
    S.mailEarlier = id;
    render();
    // What was on show stays there, with the others above it.
    if (talk) talk.scrollTop = talk.scrollHeight - below;
  },
  fold(id, pressed) {
    // Somebody has marked words to copy them.
    if (String(getSelection() ?? "")) return;
    const all = entries();
    const entry = all.find((one) => one.id === id);
    if (!entry) return;
    const isOpen = !isOpenNow(entry, entry === all.at(-1));
    S.mailUnfolded = { ...S.mailUnfolded, [id]: isOpen };
    redraw(pressed.closest<HTMLElement>(".letter"), content(entry, isOpen));
  },
  suggest(_, button) {
    const entry = entries().find(({ id }) => id === idOf(button));
    const found = entry && intentOf(entry);
    if (!found) return;
    const { t, b, who, at, from, crm } = entry;
    sugConfirm(found.kind, b || t, who, at, "메일", found.name, { email: from, crm });
  },
});

/** For each thread on show its newest letter, and whether the person is there. */
const reading = new WeakMap<HTMLElement, { newest: string | undefined; isAtEnd: boolean }>();

/**
 * A thread opens at its newest letter, and goes there when one comes or the message below grows. Whoever has gone back
 * to an older one is left in peace.
 */
export function keepNewest(view: HTMLElement, signal: AbortSignal): void {
  const talk = $("#m-talk", view);
  if (!talk) return;
  const before = reading.get(talk);
  const newest = talk.dataset.last;
  const now = { newest, isAtEnd: !before || before.isAtEnd || before.newest !== newest };
  reading.set(talk, now);
  const follow = (): void => {
    if (now.isAtEnd) talk.scrollTop = talk.scrollHeight;
  };
  follow();
  onResize(talk, follow, signal);
  const look = (): void => {
    now.isAtEnd = talk.scrollHeight - talk.clientHeight - talk.scrollTop < 8;
  };
  talk.addEventListener("scroll", look, { signal, passive: true });
}
