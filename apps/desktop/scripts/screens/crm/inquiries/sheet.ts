import type { Brand, Inquiry } from "../../../../../../contracts";
import { dayOf } from "../../../base/dates";
import { html, type Markup, nothing, safeHref } from "../../../base/html";
import { dotted, particleOf } from "../../../base/korean";
import { nf } from "../../../base/numbers";
import { may } from "../../../core/access";
import { markScrollables } from "../../../core/scrolling";
import { advertiserOf, inquiryStatus, readingLeft, reuseScopeText } from "../../../domain/inquiries";
import { isBridgeInq } from "../../../domain/words";
import { recordSheet, redrawSheet } from "../../../pieces/record-sheet";
import { tag } from "../../../pieces/tags";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { closeButton } from "../../../ui/layers/sheet";
import { noteOf } from "../card/marketing";
import { caption, facts, part } from "../card/parts";
import { copyDraft, deleteInquiry, holdInquiry, openAttachment, showAdvertiser } from "./changes";
import { licencePart } from "./licence";
import { isRegistering, registerInquiry } from "./register";

function head(inquiry: Inquiry): Markup {
  const from = isBridgeInq(inquiry) ? "브릿지 지원" : "폼 문의";
  return html`<h2 class="mdl-t">${inquiry.brand || "(브랜드 없음)"}</h2>
    <p class="mdl-s">${dotted(from, dayOf(inquiry.at ?? ""))}${inquiry.status === "done" && html` · ${tag(inquiryStatus(inquiry))}`}</p>`;
}

function linkTo(address: string): Markup | string {
  const href = safeHref(address);
  return href
    ? html`<a class="link" href="${href}" target="_blank" rel="noopener noreferrer">${address}</a>`
    : address;
}

function form(inquiry: Inquiry): Markup {
  const { contact, email, phone, signEmail, taxEmail, channels, dealType, product, price, link } = inquiry;
  const { wantDate, reuse } = inquiry;
  return html`<div class="inq-facts">${facts([
    ["담당자", contact],
    ["이메일", email],
    ["연락처", phone],
    ["계약 서명", signEmail],
    ["세금계산서", taxEmail],
    ["채널", channels.join(" / ")],
    ["형태", dealType],
    ["제품", product],
    ["가격", price ? `${nf(price)}원` : ""],
    ["링크", link && linkTo(link)],
    ["업로드 일정", wantDate],
    ["2차 활용", reuse === "예" ? `예 — ${reuseScopeText(inquiry)}  (금액 추가 대상)` : (reuse ?? "")],
  ])}</div>`;
}

const words = (title: string, text: string | null): Markup =>
  text ? part(title, html`<p class="lines inq-text">${text}</p>`) : nothing;

function papers({ files }: Inquiry): Markup {
  if (!files?.length) return nothing;
  const row = ({ name, kind }: Inquiry["files"][number], at: number): Markup =>
    html`<li class="it slim"><span aria-hidden="true">📎</span><span class="grow"><span class="it-t one">${name || "파일"}</span>${kind && html`<span class="it-s one">${kind}</span>`}</span>
      <button type="button" class="btn sm" id="inq-file-${at}" data-a="open" data-at="${at}" aria-label="${name || "파일"} 열기">열기</button></li>`;
  return part(
    html`받은 자료 ${files.length}개`,
    html`<ul>${files.map(row)}</ul>`,
    caption("사업자등록증에는 개인정보가 들어 있어요 — 필요할 때만 열어 주세요"),
  );
}

function draft({ script, scriptFormat }: Inquiry): Markup {
  if (!script) return nothing;
  return part(
    dotted("대본 초안", scriptFormat),
    html`<div class="scrollwrap"><div class="vscroll lines inq-draft" tabindex="0" aria-label="대본 초안">${script}</div></div>
      <div class="row below"><button type="button" class="btn sm" id="inq-copy" data-a="copy">대본 복사</button>
        <span class="note">${nf(script.length)}자 · AI 초안이라 검토가 필요해요</span></div>`,
  );
}

/** Whose inquiry it is already, while there is something to decide. */
function notice(known: Brand | undefined): Markup {
  const brand = known?.brand.trim();
  if (!brand) return nothing;
  return html`<p class="tip warn below"><span>이미 고객관리에 <b>${brand}</b>${particleOf(brand, "이")} 있어요 — 등록하면 그 광고주에 내용이 더해집니다</span></p>`;
}

/** The one step that people take most, as far as it can be taken now. */
function next(inquiry: Inquiry, known: Brand | undefined): Markup {
  const busy = (label: string, title = ""): Markup =>
    html`<button type="button" class="btn pri" id="inq-ok" title="${title}" aria-busy="true" disabled><span class="spinner" aria-hidden="true"></span>${label}</button>`;
  if (isRegistering(inquiry.id)) return busy("등록하는 중…");
  if (inquiry.status === "done")
    return html`<button type="button" class="btn pri" id="inq-go" data-a="show">고객관리에서 보기</button>`;
  if (readingLeft(inquiry))
    return busy("사업자등록증 읽는 중…", "사업자등록증을 읽는 중이에요 — 20~30초쯤 걸립니다");
  const label = known ? "이 광고주에 더하기" : "고객관리에 등록";
  return html`<button type="button" class="btn pri" id="inq-ok" data-a="register">${label}</button>`;
}

function foot(inquiry: Inquiry, known: Brand | undefined): Markup {
  // The server takes no licence of an inquiry that is gone, and a deleted one does not come back.
  const held = isRegistering(inquiry.id) && html` disabled`;
  return html`<footer class="mdl-f">
  ${may("delete", "inquiries", inquiry) && html`<button type="button" class="btn quiet danger left" id="inq-del" data-a="delete" title="문의함에서 완전히 지웁니다"${held}>지우기</button>`}
  ${closeButton()}
  ${inquiry.status !== "drop" && html`<button type="button" class="btn" id="inq-drop" data-a="hold"${held}>보류</button>`}${next(inquiry, known)}</footer>`;
}

function view(inquiry: Inquiry): Markup {
  const { id, status, usp, model, caution, note } = inquiry;
  const known = status === "done" || isRegistering(id) ? undefined : advertiserOf(inquiry);
  return html`<div data-id="${id}">${head(inquiry)}${form(inquiry)}
    ${words("소구 포인트 · 키워드", usp)}${words("모델 가이드", model)}${words("주의사항", caution)}${words("참고사항", note)}
    ${papers(inquiry)}${licencePart(inquiry)}${noteOf(inquiry, "AI 가 폼 내용만 보고 쓴 메모예요 — 참고만 하세요")}${draft(inquiry)}
    ${notice(known)}${foot(inquiry, known)}</div>`;
}

const actions: Actions = {
  open: (id, button) => void openAttachment(id, Number(button.dataset.at), button),
  copy: (id) => void copyDraft(id),
  hold: (id) => void holdInquiry(id),
  delete: (id) => void deleteInquiry(id),
  show: showAdvertiser,
  register: (id) => void registerInquiry(id),
};

/** One inquiry to read and to decide on. What the machines find out appears in it as it arrives. */
export function inqSheet(id: string): void {
  let unlock = 0;
  recordSheet("inquiries", id, {
    view(inquiry) {
      clearTimeout(unlock);
      // A licence that nobody reads in time holds the registration up no longer.
      const left = readingLeft(inquiry);
      if (left) unlock = window.setTimeout(redrawSheet, left);
      return view(inquiry);
    },
    wire(root, _, signal) {
      wireActions(root, actions, signal);
      markScrollables(root);
    },
    closed: () => clearTimeout(unlock),
  });
}
