import { download } from "../../../base/download";
import { html, safeHref } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { BRAND } from "../../../domain/company";
import { mailCcNames } from "../../../domain/sending/sender";
import { wireActions } from "../../../ui/hand/actions";
import { closeButton, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import type { MailSending, SentLetter } from "./records";

/** A document made for one recipient, and the name under which it is published. */
export interface MailPaper {
  name: string;
  key: string;
  page: string;
}

/** Each mail opens by itself: one for all would show them each other's addresses. */
const addressOf = ({ to, subject, text }: SentLetter["letter"], cc: string): string => {
  const parts = Object.entries({ cc, subject, body: text.replace(/\r?\n/g, "\r\n") });
  const query = parts.map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return safeHref(`mailto:${encodeURIComponent(to).replace("%40", "@")}?${query.join("&")}`);
};

/** Without a server, the computer's own mail program sends what was written. */
export function openInMailProgram(
  sent: readonly (SentLetter & { papers?: readonly MailPaper[] })[],
  { cc, template }: MailSending,
  news: readonly string[],
  copied = mailCcNames(),
): void {
  const about = [`발신 · ${BRAND.mailSender} · 참조 ${BRAND.mailCC}`, copied, template?.name];
  const papers = sent.flatMap((one) => one.papers ?? []);
  const sheet = openModal(html`<h2 class="mdl-t">${sent.length}건 · 발송 준비 (로컬 모드)</h2>
    <p class="mdl-s">서버 미연결이라 실제 발송 대신 메일 앱을 엽니다. 첨부는 아래에서 내려받아 붙여주세요.</p>
    ${news.length > 0 && html`<p class="tip warn">${dotted(...news)}</p>`}
    <p class="note">${dotted(...about)}</p>
    <ul class="col below">${sent.map(
      ({ recipient, letter, papers: own = [] }) =>
        html`<li class="row"><span class="grow one">${recipient.brand}</span>${own.map(
          ({ name, key }) =>
            html`<button type="button" class="btn sm quiet" data-id="${key}" data-a="save">${name} 내려받기</button>`,
        )}<a class="btn sm" href="${addressOf(letter, cc)}">메일 앱으로 열기</a></li>`,
    )}</ul>
    <div class="mdl-f">${closeButton()}</div>`);
  wireActions(sheet, {
    save(id) {
      const paper = papers.find(({ key }) => key === id);
      if (!paper) return;
      download(`KOVARIN_${paper.name}.html`, paper.page, "text/html;charset=utf-8");
      toast("내려받았어요");
    },
  });
}
