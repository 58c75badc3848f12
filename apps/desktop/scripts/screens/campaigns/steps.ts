import {
  CAMP_STEP_KEYS,
  CAMP_STEPS,
  type Campaign,
  type CampDates,
  type CampStepKey,
} from "../../../../../contracts";
import { isDay } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { S } from "../../core/store";
import type { DayField } from "../../domain/campaigns/changes";
import { stepLook } from "../../domain/campaigns/days";
import { roundWantDate } from "../../domain/campaigns/round";
import { icon } from "../../ui/drawing/icons";
import { fixName } from "./state";

const UNKNOWN = "미정";

const dateField = (
  field: DayField,
  value: string | undefined,
  name: string,
  more: { title?: string; theirs?: boolean } = {},
): Markup =>
  html`<input type="date" class="field sm step-v ${more.theirs && "theirs"}" data-field="${field}" max="9999-12-31" value="${value}" title="${more.title ?? name}" aria-label="${name}">`;

const autoDay = (step: CampStepKey, dates: CampDates): string =>
  step === "shoot" ? dates.autoFrom : step === "cutSent" ? dates.autoCutSent : dates.autoCutOk;

const isFixed = (step: CampStepKey, dates: CampDates): boolean =>
  (step === "shoot" && dates.shootFixed) ||
  (step === "cutSent" && dates.cutSentFixed) ||
  (step === "cutOk" && dates.cutOkFixed);

/** Where a step is fixed by hand. Filming has a first and a last day. */
function handFields(step: CampStepKey, round: Campaign, dates: CampDates): Markup {
  const { label, fix = [] } = CAMP_STEPS[step];
  const auto = autoDay(step, dates) || UNKNOWN;
  const [first, last] = fix;
  if (!first) return nothing;
  if (!last) return dateField(first, round[first], label, { title: `${label} — 비우면 자동 계산(${auto})` });
  return html`${dateField(first, round[first], "촬영 시작일", { title: `촬영 시작일 — 비우면 자동 계산(${auto})` })}${dateField(last, round[last], "촬영 종료일", { title: "촬영 종료일 — 비우면 열어 둔다" })}`;
}

function fixable(step: CampStepKey, round: Campaign, dates: CampDates): [cell: Markup, line: string] {
  const { label, auto } = CAMP_STEPS[step];
  const fixed = isFixed(step, dates);
  const until = step === "shoot" ? ` ~${dates.autoTo && ` ${dates.autoTo}`}` : "";
  const line = fixed
    ? `직접 지정 · 자동은 ${autoDay(step, dates) || UNKNOWN}${until}`
    : `${auto} · 눌러서 고칠 수 있어요`;
  const isOpened = S.campFix === fixName(round.id, step);
  if (fixed || isOpened)
    return [
      html`<span class="cp-hand"${isOpened && html` data-fixing`}>${handFields(step, round, dates)}</span>`,
      line,
    ];
  const cell = html`<button type="button" class="step-v" data-a="fix" data-step="${step}" id="cp-fix-${round.id}-${step}" title="눌러서 직접 고칩니다 — 비우면 다시 자동으로 돌아갑니다" aria-label="${label} ${dates[step] || UNKNOWN} 고치기">${dates[step] || UNKNOWN}${icon("pencil", "s")}</button>`;
  return [cell, line];
}

function entered(step: "planSent" | "upload", round: Campaign): [cell: Markup, line: string] {
  const { label, who } = CAMP_STEPS[step];
  const day = round[step];
  // Also a wish whose day has passed: whoever plans late has to see it.
  const wish = step === "upload" ? roundWantDate(round) : "";
  // Older tables have words here, which no field for a day can show.
  const words = day && !isDay(day) ? ` · ${day}` : "";
  const wished = wish && wish !== day ? ` · 폼 희망일 ${wish}` : "";
  return [dateField(step, day, label, { theirs: step === "upload" }), `${who} 기입${words}${wished}`];
}

function cellOf(step: CampStepKey, round: Campaign, dates: CampDates): [cell: Markup, line: string] {
  if (step === "planSent" || step === "upload") return entered(step, round);
  if (step === "planOk")
    return [html`<span class="step-v auto">${dates.planOk || "—"}</span>`, CAMP_STEPS.planOk.auto ?? ""];
  return fixable(step, round, dates);
}

/** The schedule of a round: what is behind, what is near, and who enters which day. */
export const roundSteps = (round: Campaign, dates: CampDates): Markup =>
  html`<ol class="track wide">${CAMP_STEP_KEYS.map((step) => {
    const { label, icon: sign } = CAMP_STEPS[step];
    const [cell, line] = cellOf(step, round, dates);
    return html`<li class="track-i ${stepLook(step === "shoot" ? dates.shootTo : dates[step])}"><b>${sign} ${label}</b>${cell}<span class="cap">${line}</span></li>`;
  })}</ol>`;
