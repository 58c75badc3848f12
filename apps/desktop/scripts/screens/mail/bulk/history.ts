import type { Mail } from "../../../../../../contracts";
import { dayOf, newerFirst, timeOf } from "../../../base/dates";
import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { isPM } from "../../../core/access";
import { remove, saveText } from "../../../core/records/save";
import { render } from "../../../core/render";
import { DB, find, S } from "../../../core/store";
import { BRAND } from "../../../domain/company";
import { NEVER_LEFT } from "../../../domain/sending/never-left";
import { sentMails } from "../../../domain/sending/sent";
import { icon } from "../../../ui/drawing/icons";
import { redraw } from "../../../ui/drawing/redraw";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { askDel, askOk, FOR_GOOD } from "../../../ui/layers/ask";
import { closeButton, closeModal, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { longList, wireLongLists } from "../../../ui/lists/long-list";

const about = ({ brand, at, sender, att }: Mail): string =>
  dotted(
    brand,
    `${dayOf(at)} ${timeOf(at)}`,
    sender || BRAND.mailSender,
    !!att?.length && `📎 ${att.length}`,
  );

const words = (mail: Mail): Markup =>
  html`<span class="grow"><span class="it-t one">${mail.subject}</span><span class="it-s one">${about(mail)}</span></span>`;

const unsentTag = html`<span class="tag warn">${NEVER_LEFT}</span>`;

/** What was sent, folded away until somebody asks. */
export function historyPart(): Markup {
  const count = DB.mails.length;
  const isOpen = !!S.mailHistOpen;
  const { newest, unsent } = sentMails();
  const list = html`<ul>${newest.map((mail) => html`<li class="it slim">${words(mail)}${unsent.has(mail.id) ? unsentTag : html`<span class="tag">발송</span>`}</li>`)}</ul>
    <button type="button" class="link" id="m-hist-all" data-a="history-all">전체 보기 · 정리</button>`;
  return html`<section class="part"><button type="button" class="it tap slim" id="m-hist" data-a="history" aria-expanded="${String(isOpen)}">${icon(isOpen ? "chevron-down" : "chevron-right", "s")} <span class="grow strong">발송 이력 <span class="sec-n">${count}</span></span>${
    !isOpen && count > 0 && html` <span class="note one">최근 ${newest[0]?.brand}</span>`
  }</button>${isOpen && (count ? list : html`<p class="nil">이력이 없습니다</p>`)}</section>`;
}

function sheetContent(): Markup {
  const mails = DB.mails.toSorted(newerFirst);
  const { unsent } = sentMails();
  const row = (mail: Mail): Markup =>
    html`<li class="it slim" data-id="${mail.id}">${words(mail)}${unsent.has(mail.id) && unsentTag}${
      isPM() &&
      html`<button type="button" class="ib sm danger" data-a="delete" title="이 기록 삭제" aria-label="${mail.brand} 기록 삭제">${icon("x")}</button>`
    }</li>`;
  return html`<h2 class="mdl-t">발송 이력 <span class="sec-n">${mails.length}</span></h2>
    <p class="mdl-s">${isPM() ? "정리할 항목을 골라 지울 수 있어요 (앱 기록만 삭제 · 실제 보낸 메일은 그대로)" : "PM만 삭제할 수 있어요"}</p>${
      mails.length
        ? html`<ul class="vscroll m-hist">${longList("mail history", mails, row)}</ul>`
        : html`<p class="nil">이력이 없습니다</p>`
    }
    <div class="mdl-f">${isPM() && mails.length > 0 && html`<button type="button" class="btn quiet danger left" data-a="clear">전체 비우기</button>`}
      ${closeButton()}</div>`;
}

function openHistory(): void {
  const sheet = openModal(html`<div data-list>${sheetContent()}</div>`, true);
  const list = $("[data-list]", sheet);
  const draw = (): void => {
    if (!list?.isConnected) return;
    redraw(list, sheetContent());
    wireLongLists(list);
  };
  const actions: Actions = {
    async delete(id) {
      const mail = find("mails", id);
      if (!mail) return draw();
      const what = mail.brand ? `${mail.brand} 발송 기록` : "이 발송 기록";
      if (!(await askDel(what, { ok: "지우기", keep: `실제 보낸 메일은 그대로 있어요.\n${FOR_GOOD}` })))
        return;
      const removed = remove("mails", id);
      draw();
      toast(saveText(await removed, "기록을 지웠어요", "서버가 받지 않아 지우지 못했어요"));
      draw();
    },
    async clear() {
      const ids = DB.mails.map(({ id }) => id);
      const isSure = await askOk(`발송 이력 ${ids.length}건을 모두 지울까요?`, {
        desc: `앱 기록만 삭제되고, 실제 보낸 메일은 그대로 있어요\n${FOR_GOOD}`,
        ok: "비우기",
        danger: true,
      });
      if (!isSure) return;
      const outcome = await remove("mails", ids);
      if (outcome !== "refused") closeModal(sheet);
      else draw();
      toast(saveText(outcome, "발송 이력을 비웠어요", "서버가 받지 않아 비우지 못했어요"));
    },
  };
  wireActions(sheet, actions);
  wireLongLists(sheet);
}

export const historyActions: Actions = {
  history() {
    S.mailHistOpen = !S.mailHistOpen;
    render();
  },
  "history-all": openHistory,
};
