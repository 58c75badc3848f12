import { html, type Markup } from "../../scripts/base/html";
import { customBases, customCommerces, goals, industries, type Plan, plans } from "../choices";
import { mailTo } from "../proposal";
import { MAILBOX, REPLY_WITHIN } from "../settings";
import { chapterHeading } from "./pieces";

/** Buttons of which one is pressed. The attribute says what they choose. */
const choices = (name: string, id: string, options: Record<string, { label: string; sub: string }>): Markup =>
  html`<div id="${id}" class="choices">${Object.entries(options).map(
    ([key, { label, sub }]) =>
      html`<button type="button" class="choice" data-${name}="${key}" aria-pressed="false"><b>${label}</b><span>${sub}</span></button>`,
  )}</div>`;

const planCard = ([key, { label, sub, tag }]: [string, Plan]): Markup =>
  html`<button type="button" class="choice plan" data-plan="${key}" aria-pressed="false">${tag && html`<i class="tag">${tag}</i>`}<b>${label}</b><span>${sub}</span><span id="${key === "custom" ? "customPlanCardPrice" : `${key}PlanPrice`}" class="price price-cell" data-price="${key}"></span><i class="best">추천</i></button>`;

const builderLine = (title: string, name: string, options: Record<string, string>): Markup =>
  html`<div class="builder-line" role="group" aria-label="${title}"><span>${title}</span>${Object.entries(
    options,
  ).map(
    ([key, label], at) =>
      html`<button type="button" class="chip" data-${name}="${key}" aria-pressed="${String(at === 0)}">${label}</button>`,
  )}</div>`;

const question = (title: string, options: Markup, line: Markup | string = ""): Markup =>
  html`<div class="question"><h3>${title}</h3>${line}${options}</div>`;

const result = html`<article id="planResult" class="result" hidden aria-labelledby="resultTitle">
<header class="result-head"><div><p id="resultFit" class="fit"></p><h3 id="resultTitle"></h3><p id="resultPromise"></p></div>
<a id="resultPriceCard" class="price-box" href="${mailTo("[VANTU 견적 문의]")}"><span>견적 안내</span><b id="resultPrice"></b><small id="resultPriceNote"></small><em>이 구성으로 문의하기 →</em></a></header>
<dl class="gains"><div><dt>선택 상품</dt><dd id="resultFormat"></dd></div><div><dt id="resultCaptureLabel"></dt><dd id="resultCapture"></dd></div><div><dt>최종 전환</dt><dd id="resultConversion"></dd></div></dl>
<div class="timeline"><p class="eyebrow">TIMELINE</p><h4 id="timelineLabel"></h4><ol id="resultFlow"></ol></div>
<div class="duties"><div><p class="eyebrow">KOVARIN</p><h4>코바리가 실행합니다</h4><ul id="kovarinTasks"></ul></div><div><p class="eyebrow">BRAND</p><h4>브랜드가 준비해 주세요</h4><ul id="brandTasks"></ul></div></div>
<footer class="result-foot"><a id="mailPlan" class="btn main" href="${mailTo()}">이 플랜으로 문의하기</a><a id="customQuote" class="btn" href="${mailTo("[VANTU 별도 견적 요청]")}">별도 견적 요청</a><button id="copyPlan" type="button" class="btn" aria-live="polite">플랜 요약 복사</button><button id="resetPlan" type="button" class="btn quiet">다시 선택하기</button><p>${REPLY_WITHIN} 이내 회신 · ${MAILBOX}</p></footer>
</article>`;

/** Three questions and the plan that answers them. */
export const planner = html`<section id="planner" class="soft-part"><div class="wrap part">
${chapterHeading("FIND YOUR PLAN", "업종·목표·구성을 선택해 주세요.", "세 가지만 고르면 바로 나옵니다.")}
<p id="plannerEcho" class="echo" role="status" hidden></p>
<div class="progress" aria-hidden="true"><i class="on"></i><i id="stepGoal"></i><i id="stepPlan"></i></div>
<div id="industryQuestion" class="question"><h3>1. 어떤 업종입니까?</h3>${choices("industry", "industries", industries)}</div>
${question("2. 무엇을 얻고 싶으신가요?", choices("goal", "goals", goals))}
${question(
  "3. 어떻게 시작할까요?",
  html`<div id="planGrid" class="choices plans">${Object.entries(plans).map(planCard)}</div>`,
  html`<p id="recommendation" class="advice" role="status">목표를 고르면 추천해 드립니다.</p>`,
)}
<div id="customBuilder" class="builder" hidden><h3>필요한 것만 고르세요.</h3>
${builderLine("① 콘텐츠", "base", customBases)}${builderLine("② 커머스", "commerce", customCommerces)}
<p class="total">현재 선택 <b id="customPlanTotal" role="status">단일 콘텐츠 1편</b></p></div>
<p id="resultPlaceholder" class="placeholder">세 가지를 고르면 플랜이 여기 나옵니다.</p>
${result}
</div></section>`;
