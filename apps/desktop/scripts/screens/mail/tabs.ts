import { html, type Markup } from "../../base/html";
import { render } from "../../core/render";
import { BRAND } from "../../domain/company";
import { mailTab, showMailTab } from "../../domain/sending/mail-tabs";
import { screenHead } from "../../ui/drawing/screen-head";
import { seg, wireSeg } from "../../ui/fields/segment";

/** The switch between conversations and mail to many. */
export const mailSegHTML = (): Markup =>
  html`<div class="mtabs">${seg(
    "m-tabs",
    [
      { k: "chat", n: "💬 대화", more: html`data-mtab="chat"` },
      { k: "bulk", n: "📨 대량발송", more: html`data-mtab="bulk"` },
    ],
    mailTab(),
  )}</div>`;

const ABOUT = {
  chat: "브랜드와 메신저처럼 주고받아요 — 발송하면 고객관리에 자동 기록",
  bulk: "새 명단에 템플릿으로 뿌려요 — 발송하면 고객관리에 자동 기록",
};

/** The screen's heading, with the switch at its end. */
export const mailTabsHTML = (): Markup =>
  screenHead("메일", html`발신 <b>${BRAND.mailSender}</b> · ${ABOUT[mailTab()]}`, mailSegHTML());

export const wireTabs = (signal: AbortSignal): void =>
  wireSeg("m-tabs", signal, (key) => {
    showMailTab(key === "bulk" ? "bulk" : "chat");
    render();
  });
