import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { staffOf } from "../../../core/people";
import { render } from "../../../core/render";
import { DB, S } from "../../../core/store";
import { BRAND } from "../../../domain/company";
import { copyAddress } from "../../../domain/sending/sender";
import { mailSubject } from "../../../pieces/documents/mail/fill";
import { icon } from "../../../ui/drawing/icons";
import type { Actions } from "../../../ui/hand/actions";
import { toast } from "../../../ui/layers/toast";
import { isMailWritten } from "../draft";
import { ccStaff } from "../extras";
import { pasteLink, recipientChips, recipientEntry } from "../recipient-field";
import { addCrmRecipient } from "../recipients";
import { recommended } from "../recommended";
import { mailTabsHTML } from "../tabs";
import { nextCandidates } from "./candidates";
import { lineupChips } from "./lineup/builder";
import { countPeople, everybody } from "./people";
import { MANY } from "./post/post";
import { productsField } from "./products";
import { previewButton, sendButton } from "./send-button";
import { activeTemplate, bulkDraft, bulkTemplates, bulkTemplateTools, freeChip } from "./text";

const STEPS = ["받는 곳", "내용", "확인·발송"] as const;

/** Nothing can be written or sent before it has somebody to go to. */
function stepNow(): number {
  const step = countPeople() ? Math.min(STEPS.length, Math.max(1, S.mailSimpleStep ?? 1)) : 1;
  S.mailSimpleStep = step;
  return step;
}

/** All steps are there at once, and one of them is on show. */
const panel = (number: number, title: string, about: Markup | string, content: Markup): Markup =>
  html`<section class="card pad m-step"${stepNow() !== number && html` hidden`}><h2 class="sec-t" id="m-step-${number}" tabindex="-1">${title}</h2><p class="note">${about}</p>${content}</section>`;

const back = (step: number, label: string): Markup =>
  html`<button type="button" class="btn left" data-id="${step}" data-a="step">← ${label}</button>`;

function people(): Markup {
  const count = countPeople();
  const candidates = nextCandidates();
  const content = html`${recipientEntry()}
    <h3 class="part-t below">미계약·콜드 후보 <span class="right">${pasteLink()}</span></h3>${
      candidates.length
        ? html`<div class="chips">${candidates.map(({ id, brand, email }) => html`<button type="button" class="chip sm" data-id="${id}" data-a="take" title="${email}">${brand}</button>`)}</div>`
        : html`<p class="nil">이메일이 등록된 미계약 후보가 없어요 — 위에 주소를 직접 적거나 명단을 붙여넣으세요.</p>`
    }${count > 0 && html`<h3 class="part-t below">담은 곳 <span class="sec-n">${count}</span></h3>${recipientChips()}`}
    <footer class="stay-b row"><span class="grow">${count ? `${count}곳에 보낼 준비가 됐어요` : "1곳 이상 담으면 다음으로 갈 수 있어요"}</span>
      <button type="button" class="btn pri" id="m-next-2" data-id="2" data-a="step"${!count && html` disabled`}>다음 · 내용 쓰기</button></footer>`;
  const about = html`이메일 주소를 적거나, 아래 브랜드를 눌러 담으세요. <b>10곳 이상 담으면 대량발송</b>이 돼요 — 서버가 알아서 나눠 보내니 1,000곳도 괜찮아요.`;
  return panel(1, "누구에게 보낼까요?", about, content);
}

function aboutTemplate(): Markup | string {
  const template = activeTemplate();
  if (!template) return "템플릿을 고르거나 직접 써주세요.";
  return recommended()?.id === S.mailTpl
    ? html`<b>${template.name}</b> 템플릿을 자동으로 골랐어요 — 그대로 써도 돼요.`
    : html`<b>${template.name}</b> 템플릿을 쓰고 있어요.`;
}

function words(): Markup {
  const { subject, body } = bulkDraft();
  const content = html`<div class="lbl">템플릿 바꾸기</div><div class="chips">${bulkTemplates()}${freeChip()}${bulkTemplateTools()}</div>
    <label class="lbl" for="m-sub">제목</label><input class="field" id="m-sub" value="${subject}" autocomplete="off">
    <label class="lbl" for="m-body">본문</label><textarea class="field area m-text" id="m-body">${body}</textarea>
    <p class="hint">{{brand}} 같은 표시는 발송할 때 받는 브랜드 이름·서명으로 자동으로 바뀌니 지우지 않아도 돼요.</p>
    ${productsField()}
    <section class="part"><h3 class="part-t">인플루언서 라인업 <span class="sec-n" id="m-inf-cnt">${S.mailInf?.length ?? 0}</span> <button type="button" class="link right" id="m-go-lineup" data-a="whole">고르러 가기 ↗</button></h3>${lineupChips()}</section>
    <footer class="stay-b">${back(1, "받는 곳")}<button type="button" class="btn pri" id="m-next-3" data-a="check">다음 · 확인하기</button></footer>`;
  return panel(2, "무슨 내용을 보낼까요?", aboutTemplate(), content);
}

function copies(): Markup {
  const chosen = ccStaff();
  const others = DB.staff.filter(({ id }) => !chosen.includes(id));
  const copied = chosen.map((id) => {
    const person = staffOf(id);
    const address = copyAddress(person);
    return html`<button type="button" class="chip sm" data-id="${id}" data-a="cc" title="${address || "이메일 없음"} · 빼기">${person.name}${!address && " (이메일 없음)"} ${icon("x", "s")}</button>`;
  });
  const offered = others.map((person) => {
    const address = copyAddress(person);
    return html`<button type="button" class="chip sm" data-id="${person.id}" data-a="cc-take" title="${address || "이메일 없음"}">${person.name}${!address && html` <span class="cap">이메일 없음</span>`}</button>`;
  });
  return html`<section class="part"><h3 class="part-t">담당자 참조 <span class="sec-n">${chosen.length}</span> <button type="button" class="link right" id="m-cc-add" data-a="cc-open" aria-expanded="${String(!!S.mailCcOpen)}">＋ 담당자</button></h3>${
    chosen.length
      ? html`<div class="chips">${copied}</div>`
      : html`<p class="nil">고정 참조 외에 함께 참조할 담당자가 없어요</p>`
  }${
    S.mailCcOpen &&
    (others.length
      ? html`<div class="chips below">${offered}</div>`
      : html`<p class="nil">추가할 담당자가 없어요</p>`)
  }</section>`;
}

function check(): Markup {
  const count = countPeople();
  const [first] = everybody();
  const subject = first && mailSubject(bulkDraft().subject, first);
  const others = count > 1 ? ` 외 ${count - 1}곳` : "";
  const content = html`<div class="kv even below"><span class="kv-k">받는 곳</span><span><b>${count}곳</b>${first && ` — ${first.brand}${others}`}</span>
      <span class="kv-k">제목</span><span>${subject || "제목이 비어 있어요"}</span>
      <span class="kv-k">발신</span><span>${BRAND.mailSender} · 참조 ${BRAND.mailCC}</span></div>${copies()}${
        count >= MANY &&
        html`<p class="tip a below">${count}곳 대량발송 — 서버가 알아서 나눠 보내요 · (광고) 표기·수신거부 안내 자동</p>`
      }
    <footer class="stay-b">${back(2, "내용")}${previewButton()}${sendButton()}</footer>`;
  return panel(
    3,
    "보내기 전에 확인해요",
    "아래 내용 그대로 나갑니다. 발송하면 고객관리에 자동으로 기록돼요.",
    content,
  );
}

/** The same mail to many in three steps, for whoever does it for the first time. */
export function simpleMailHTML(): Markup {
  bulkDraft();
  const now = stepNow();
  const step = (label: string, at: number): Markup => {
    const number = at + 1;
    const look = number === now ? "on" : number < now ? "past" : "";
    return html`<button type="button" class="step ${look}" data-id="${number}" data-a="step"${number === now && html` aria-current="step"`}><span class="step-n">${number}</span>${label}</button>`;
  };
  return html`${mailTabsHTML()}<div class="m-steps"><div id="m-queue-board" data-own></div>
    <div class="row"><span class="note grow">순서대로 따라가면 발송까지 끝나요</span> <button type="button" class="link" id="m-whole" data-a="whole" title="모든 옵션이 보이는 전체 화면으로">자세히 →</button></div>
    <div class="steps">${STEPS.map(step)}</div>${people()}${words()}${check()}</div>`;
}

function goTo(step: number): void {
  if (step > 1 && !countPeople()) {
    toast("받는 곳을 먼저 담아주세요");
    return;
  }
  S.mailSimpleStep = step;
  render();
  // The button that was pressed is out of sight.
  $(`#m-step-${step}`)?.focus({ preventScroll: true });
  document.getElementById("view")?.scrollTo({ top: 0 });
}

export const wizardActions: Actions = {
  take: addCrmRecipient,
  step: (step) => goTo(Number(step)),
  check() {
    const draft = bulkDraft();
    const words = { ...draft, subject: draft.subject.trim(), body: draft.body.trim() };
    if (!isMailWritten(words)) return;
    S.mailDraft = words;
    goTo(3);
  },
  "cc-open"() {
    S.mailCcOpen = !S.mailCcOpen;
    render();
  },
  "cc-take"(id) {
    S.mailCcStaff = [...ccStaff(), id];
    S.mailCcOpen = false;
    render();
  },
};
