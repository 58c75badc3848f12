import { html, type Markup, nothing } from "../../base/html";
import { isRunning } from "../../core/once";
import { rightNeeded } from "../../core/records/missing";
import { isBegun, type Magazine, MG_STEPS, magInit } from "../../domain/magazine/magazine";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { itemsStep } from "./steps/items";
import { pagesStep } from "./steps/pages";
import { previewStep } from "./steps/preview";
import { publishStep } from "./steps/publish";
import { videoStep } from "./steps/video";
import { wordsStep } from "./steps/words";

export const LAST_STEP = MG_STEPS.length - 1;
/** Names of the work that runs once. */
export const PUBLISHING = "mag-publish";
export const DRAFTING = "mag-captions";

/** Why the person cannot publish. The server takes issues and their entries in the queue from the same people. */
export const publishRight = (): string => rightNeeded("magazineIssues", "발행하려면");

const stepBar = ({ step }: Magazine): Markup =>
  html`<nav class="mg-steps row keep" aria-label="제작 단계"><div class="steps">${MG_STEPS.map(
    (name, at) =>
      html`<button type="button" class="step ${at < step && "past"} ${at === step && "on"}" id="mg-step-${at}" data-a="step" data-v="${at}"${at === step && html` aria-current="step"`}><span class="step-n">${at < step ? "✓" : at + 1}</span>${name}</button>`,
  )}</div>${step < LAST_STEP && html`<button type="button" class="ib" id="mg-next" data-a="next" title="다음 단계" aria-label="다음 단계">${icon("chevron-right")}</button>`}</nav>`;

/** An issue that was queued stays until it is on the web, or somebody wants another. */
const newButton = (mag: Magazine): Markup =>
  isBegun(mag) && !isRunning(PUBLISHING)
    ? html`<button type="button" class="btn quiet" id="mg-new" data-a="anew">새로 만들기</button>`
    : nothing;

const STEPS: readonly ((mag: Magazine) => Markup)[] = [
  videoStep,
  wordsStep,
  itemsStep,
  (mag) => pagesStep(mag, isRunning(DRAFTING)),
  previewStep,
  (mag) => publishStep(mag, isRunning(PUBLISHING)),
];

/** From a video to a published issue, in six steps that may be taken in any order. */
export function magazineView(): Markup {
  const mag = magInit();
  const { step } = mag;
  const needed = publishRight();
  // Its slide has gone.
  if (mag.cur > mag.pages.length + 1) mag.cur = 0;
  return html`${screenHead("매거진 제작", "영상에서 커버 컷을 잡고, 아이템을 등록한 뒤, 페이지마다 몇 개씩 담을지 배치합니다", newButton(mag))}
    ${stepBar(mag)}${needed && html`<p class="tip warn below">${needed}</p>`}
    <div class="mg-body">${STEPS[step]?.(mag)}</div>
    <div class="row mg-foot">${step > 0 && html`<button type="button" class="btn" id="mg-back" data-a="back">이전</button>`}${step < LAST_STEP && html`<button type="button" class="btn pri right" id="mg-go" data-a="next">다음</button>`}</div>`;
}
