import type { Inquiry } from "../../../../../../contracts";
import { dayOf, newerFirst } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { DB } from "../../../core/store";
import { BRAND } from "../../../domain/company";
import { inquiryStatus } from "../../../domain/inquiries";
import { isBridgeInq } from "../../../domain/words";
import { tag } from "../../../pieces/tags";
import { wireActions } from "../../../ui/hand/actions";
import { emptyCard } from "../../../ui/lists/empty";
import { longList, wireLongLists } from "../../../ui/lists/long-list";
import { inqSheet } from "./sheet";

function about(inquiry: Inquiry): string {
  const { contact, email, phone, product, channels } = inquiry;
  return isBridgeInq(inquiry)
    ? dotted(email || phone || "연락처 미기재", channels.length > 0 && `채널 ${channels.length}개`)
    : dotted(contact || "담당자 미기재", email, product);
}

function row(inquiry: Inquiry): Markup {
  const { id, brand, files, at } = inquiry;
  const isBridge = isBridgeInq(inquiry);
  return html`<li data-id="${id}"><button type="button" class="it tap" data-a="inquiry">
    <span class="state">${tag(inquiryStatus(inquiry))}</span><span class="note inq-day">${dayOf(at ?? "")}</span>
    <span class="grow"><span class="row keep"><span class="it-t one">${brand || (isBridge ? "(이름 없음)" : "(브랜드 없음)")}</span>${isBridge && html`<span class="tag">브릿지 지원</span>`}</span>
      <span class="it-s one">${about(inquiry)}</span></span>
    ${files?.length > 0 && html`<span class="note">📎 ${files.length}</span>`}</button></li>`;
}

const nothingYet = (): Markup =>
  emptyCard("아직 들어온 문의가 없어요", {
    sign: "◦",
    about: html`광고주가 <b>${BRAND.homepage}/form</b> 에서 남기면 여기에 쌓입니다`,
  });

/** Everything that has come in, the newest on top. */
export const inboxView = (): Markup =>
  DB.inquiries.length
    ? html`<ul class="card list" id="inq-list">${longList("inq-list", DB.inquiries.toSorted(newerFirst), row)}</ul>`
    : nothingYet();

export function wireInbox(view: HTMLElement, signal: AbortSignal): void {
  wireLongLists(view);
  wireActions(view, { inquiry: inqSheet }, signal);
}
