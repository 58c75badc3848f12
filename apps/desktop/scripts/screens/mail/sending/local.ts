import { html, safeHref } from "../../../base/html";
import { BRAND } from "../../../domain/company";
import { mailCcNames } from "../../../domain/sending/sender";
import { openModal } from "../../../ui/sheet";
import type { Sending, Sent } from "./records";

/** Each mail opens by itself: one for all would show them each other's addresses. */
const addressOf = ({ to, subject, text }: Sent["letter"], cc: string): string => {
  const parts = Object.entries({ cc, subject, body: text.replace(/\r?\n/g, "\r\n") });
  const query = parts.map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return safeHref(`mailto:${encodeURIComponent(to).replace("%40", "@")}?${query.join("&")}`);
};

/** Without a server, the computer's own mail program sends what was written. */
export function handOver(sent: readonly Sent[], { cc, template }: Sending): void {
  const about = [`발신 · ${BRAND.mailSender} · 참조 ${BRAND.mailCC}`, mailCcNames(), template?.name];
  openModal(html`<h2 class="mdl-t">${sent.length}건 · 발송 준비 (로컬 모드)</h2>
    <p class="mdl-s">서버 미연결이라 실제 발송 대신 메일 앱을 엽니다. 첨부는 아래에서 내려받아 붙여주세요.</p>
    <p class="note">${about.filter(Boolean).join(" · ")}</p>
    <ul class="below">${sent.map(
      ({ recipient, letter }) =>
        html`<li class="row keep"><span class="grow one">${recipient.brand}</span><a class="btn sm" href="${addressOf(letter, cc)}">메일 앱으로 열기</a></li>`,
    )}</ul>
    <div class="mdl-f"><button type="button" class="btn" data-close>닫기</button></div>`);
}
