import { dayInTalk, dayOf } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { isContracted } from "../../domain/brands/brands";
import type { MailTab } from "../../domain/sending/mail-tabs";
import { brandTile } from "../../pieces/brands";
import { icon } from "../../ui/drawing/icons";
import type { Actions } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";
import { emptyNote } from "../../ui/lists/empty";
import { searchField, wireFilters } from "../../ui/lists/filter-bar";
import { longList } from "../../ui/lists/long-list";
import { type Conversation, mailChatSingle, mailConvData } from "./conversations";

const AUDIENCES = [
  { k: "lead", n: "미계약" },
  { k: "never", n: "미접촉" },
  { k: "all", n: "전체" },
] as const;

const WORDS = {
  chat: { find: "브랜드 찾기", fresh: "새 대화 · 주소 직접 입력", none: "아직 안 보냄" },
  bulk: {
    find: "브랜드·이메일 찾기",
    fresh: "새 메일 · 주소 직접 입력",
    none: "접촉 이력 없음 · 첫 발송 대상",
  },
};

function row({ id, who, last }: Conversation, tab: MailTab, chosen: ReadonlySet<string>): Markup {
  const isOn = chosen.has(id);
  const time = last ? dayInTalk(dayOf(last.at)) : "";
  const end = tab === "chat" ? time : isContracted(who) ? "계약" : time || "콜드";
  const look = isOn && (tab === "bulk" ? "chosen" : "on");
  const about = last
    ? last.out
      ? last.subject
      : html`<span class="t-a">↩ ${last.subject}</span>`
    : WORDS[tab].none;
  return html`<li data-id="${id}"><button type="button" class="it tap ${look}" data-a="talk" aria-pressed="${String(isOn)}">${brandTile(who)}
    <span class="grow"><span class="ends"><span class="it-t one">${who.brand}</span> <span class="cap">${end}</span></span>
      <span class="it-s one">${about}</span></span>${
        tab === "chat" &&
        last?.out === false &&
        html`<span class="dot" style="--k:var(--accent)" role="img" aria-label="답장 옴"></span>`
      }</button></li>`;
}

const audiences = ({ counts, audience }: ReturnType<typeof mailConvData>): Markup =>
  html`<span class="row"><span class="chips" role="group" aria-label="발송 대상">${AUDIENCES.map(
    ({ k, n }) =>
      html`<button type="button" class="chip sm ${k === audience && "on"}" id="m-aud-${k}" data-a="audience" data-k="${k}" aria-pressed="${String(k === audience)}">${n} ${counts[k]}</button>`,
  )}</span></span>`;

/** The people at the left: who one talks with, or who may get a mail to many. */
export function conversationList(tab: MailTab): Markup {
  const found = mailConvData(tab);
  const { convs } = found;
  const words = WORDS[tab];
  // The address whose conversation is open may have become an advertiser.
  const chosen = new Set(tab === "chat" ? [mailChatSingle()?.id ?? ""] : S.mailTo);
  const tool = (act: string, id: string, name: "refresh-cw" | "mail-plus", title: string) =>
    html`<button type="button" class="ib sm" id="${id}" data-a="${act}" title="${title}" aria-label="${title}">${icon(name)}</button>`;
  return html`<section class="card pane mc-side ${tab === "bulk" && "panel"}">
    <header class="pane-h"><h2 class="sec-t">${tab === "chat" ? "대화" : "미계약 발송 대상"}</h2> <span class="sec-n">${convs.length}</span>${
      tab === "bulk" &&
      chosen.size > 0 &&
      html` <button type="button" class="link" id="m-clear" data-a="clear">해제</button>`
    } <span class="grow"></span>
      ${tool("sync", "m-sync", "refresh-cw", "받은 메일 가져오기")}${tool("new-mail", "m-newmail", "mail-plus", words.fresh)}
      ${tab === "bulk" && audiences(found)}${searchField("m-q", S.mailQ, words.find)}</header>
    <ul class="pane-b" id="m-list" data-k="${tab}">${longList(`mail-${tab}`, convs, (talk) => row(talk, tab, chosen))}${
      !convs.length && html`<li>${emptyNote("결과가 없어요")}</li>`
    }</ul>${
      tab === "bulk" &&
      chosen.size > 1 &&
      html`<footer class="pane-f"><span class="grow strong">${chosen.size}곳 선택됨</span> <button type="button" class="btn sm" id="m-together" data-a="together">함께 보내기</button></footer>`
    }</section>`;
}

/** In a list for many, a press adds; elsewhere it opens that one alone, or closes it again. */
function choose(id: string, tab: MailTab, adds: boolean): void {
  const { mailTo = [] } = S;
  const isIn = mailTo.includes(id);
  if (tab === "bulk" && (adds || mailTo.length > 1))
    S.mailTo = isIn ? mailTo.filter((one) => one !== id) : [...mailTo, id];
  else S.mailTo = isIn && mailTo.length === 1 ? [] : [id];
}

/** `chosen` is told after each choice, before the screen is drawn. What it answers is told to the person. */
export function listActions(tab: MailTab, chosen: () => string): Actions {
  const done = (): void => {
    const text = chosen();
    render();
    if (text) toast(text);
  };
  return {
    talk(id, _, { metaKey, ctrlKey, shiftKey }) {
      choose(id, tab, metaKey || ctrlKey || shiftKey);
      done();
    },
    clear() {
      S.mailTo = [];
      done();
    },
    audience(_, { dataset }) {
      S.mailAudience = AUDIENCES.find(({ k }) => k === dataset.k)?.k;
      S.mailQ = "";
      render();
    },
    together() {
      document.getElementById("m-sub")?.scrollIntoView({ block: "center", behavior: "smooth" });
      toast(`${S.mailTo?.length ?? 0}곳에 함께 보냅니다 — 내용을 확인해 주세요`);
    },
  };
}

export const wireSearch = (view: HTMLElement, signal: AbortSignal): void =>
  wireFilters(
    view,
    {
      "m-q": (words) => {
        S.mailQ = words;
      },
    },
    render,
    signal,
  );
