import { html, type Markup } from "../../scripts/base/html";
import { mailTo } from "../proposal";
import { MAILBOX, REPLY_WITHIN } from "../settings";
import { pictogram } from "./pieces";

const SECTIONS = [
  ["problem", "문제 확인"],
  ["evidence", "근거"],
  ["method", "해결 방법"],
  ["planner", "내 플랜"],
  ["packages", "실제 상품"],
  ["contact", "문의"],
] as const;

export const wordmark = html`KOVARIN <span>× VANTU</span>`;

export const header = html`<header class="top"><div class="wrap"><a class="wordmark" href="#top">${wordmark}</a>
<nav aria-label="주 메뉴"><a class="wide" href="#problem">문제 확인</a><a class="wide" href="#method">해결 방법</a><a href="/deck/kovarin/">코바리 소개서</a><a class="btn main" href="#planner">내 플랜 찾기</a></nav></div></header>`;

export const rail = html`<nav id="rail" class="rail" aria-label="빠른 메뉴"><b>QUICK MENU</b>${SECTIONS.map(
  ([id, label], at) => html`<a href="#${id}" data-rail="${id}"><i>0${at + 1}</i>${label}</a>`,
)}</nav>`;

export const dock = html`<aside id="ctaDock" class="dock" aria-label="견적 문의" hidden><div class="wrap"><div class="dock-words"><b id="dockTitle">견적이 궁금하신가요?</b><p id="dockLine">업종과 목표만 알려주세요.</p></div>
<a id="dockQuote" class="btn light" href="${mailTo("[VANTU 견적 문의]")}">별도 견적 요청</a><a class="btn main" href="#planner">내 플랜 찾기</a></div></aside>`;

interface Field {
  id: string;
  label: string;
  placeholder: string;
  hint?: string;
  /** Attributes that tell browsers what belongs there. */
  type?: string;
  fills?: string;
  look?: "all";
}

const label = ({ id, label, hint }: Pick<Field, "id" | "label" | "hint">): Markup =>
  html`<label for="${id}">${label} ${hint ? html`<small>${hint}</small>` : html`<i>필수</i>`}</label>`;

/** With "off", a browser forgets what was typed once the reader has been on another page. */
const field = ({ type = "text", fills = "on", look, ...own }: Field): Markup =>
  html`<div class="field ${look}">${label(own)}<input id="${own.id}" type="${type}" autocomplete="${fills}" maxlength="300" placeholder="${own.placeholder}"></div>`;

/** Nothing is required by the browser: the form names all that is missing at once. */
export const inquiry = html`<dialog id="askBack" class="ask" aria-labelledby="askTitle"><div class="ask-in">
<button id="askClose" type="button" class="ask-x" aria-label="닫기">✕</button>
<form id="askForm" novalidate><h2 id="askTitle">견적 보내드리겠습니다.</h2><p class="lead">브랜드명과 연락처만 남겨주세요.<br>${REPLY_WITHIN} 안에 연락드립니다.</p>
<div id="askPlan" class="ask-plan"><span id="askPlanText"></span><button id="askPickFirst" type="button">먼저 골라볼래요</button></div>
<div class="fields">
${field({ id: "askBrand", label: "브랜드명", placeholder: "예: 벤타" })}
${field({ id: "askCompany", label: "회사명", hint: "브랜드명과 같으면 비워두세요", fills: "organization", placeholder: "예: 주식회사 코바리" })}
${field({ id: "askContact", label: "담당자 이름", fills: "name", placeholder: "예: 김보람" })}
${field({ id: "askPhone", label: "연락처", type: "tel", fills: "tel", placeholder: "010-0000-0000" })}
${field({ id: "askEmail", label: "이메일", type: "email", fills: "email", look: "all", placeholder: "name@brand.example" })}
<div class="field all">${label({ id: "askNote", label: "문의 내용", hint: "적어주시면 더 정확히 답변드립니다" })}<textarea id="askNote" rows="3" maxlength="5000" placeholder="예산·희망 시점·궁금한 점"></textarea></div>
</div>
<p id="askErr" class="fault" role="alert" tabindex="-1" hidden></p><div id="askTurnstile"></div>
<button id="askSend" class="btn main">보내기</button>
<p class="fine">받는 사람: 코바리 마케팅팀 · 남겨주신 정보는 이번 문의 답변에만 씁니다.</p></form>
<div id="askDone" class="ask-done" hidden><span class="done-mark">${pictogram("check")}</span><h2>접수됐습니다.</h2><p>${REPLY_WITHIN} 안에 연락드리겠습니다.<br>급하시면 <b>${MAILBOX}</b> 으로 알려주세요.</p><button id="askOk" type="button" class="btn dark">닫기</button></div>
</div></dialog>`;
