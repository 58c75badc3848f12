import { today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { S } from "../../../core/store";
import { ROSTER_DAYS } from "../../../domain/team/roster";
import { addMonths, monthDays, monthPeriod } from "../../../domain/week";
import { icon } from "../../../ui/drawing/icons";
import { seg } from "../../../ui/fields/segment";
import { type DayEvent, isTeam, LEGEND, monthEvents } from "../month";

const SHOWN = 3;
const SCOPES = [
  { k: "team", n: "팀" },
  { k: "me", n: "나" },
];

export const monthShown = (): string => (S.calCur ?? today()).slice(0, 7);

const line = ({ kind, text }: DayEvent): Markup =>
  html`<span class="month-t" style="--k:${LEGEND[kind][1]}">${text}</span>`;

function cell(day: string | null, at: number, events: readonly DayEvent[] = []): Markup {
  if (!day) return html`<div class="month-d off"></div>`;
  const weekday = at % 7;
  const tint = weekday === 5 ? "t-a" : weekday === 6 ? "t-bad" : "";
  const more = events.length - SHOWN;
  return html`<button type="button" class="month-d ${weekday > 4 && "off"} ${day === today() && "now"}" id="cal-${day}" data-a="day" data-day="${day}">
    <span class="ends month-n ${tint}"><span>${Number(day.slice(8))}</span>${more > 0 && html`<span class="cap">+${more}</span>`}</span>${events.slice(0, SHOWN).map(line)}</button>`;
}

/** The name of the month. From another one it leads back to the present. */
function title(month: string): Markup {
  const { dates } = monthPeriod(month);
  if (month === today().slice(0, 7)) return html`${dates}`;
  return html`<button type="button" class="cal-back" id="cal-now" data-a="month-now" title="눌러서 이번 달로" aria-label="이번 달로 돌아가기">${dates}</button>`;
}

export function calendar(): Markup {
  const month = monthShown();
  const events = monthEvents(month);
  const step = (by: 1 | -1, name: string): Markup =>
    html`<button type="button" class="btn quiet sm" id="cal-step${by}" data-a="month" data-by="${by}" title="${Number(addMonths(month, by).slice(5))}월" aria-label="${name}">${icon(by < 0 ? "chevron-left" : "chevron-right", "s")}</button>`;
  return html`<header class="wgt-h"><h2 class="sec-t">${title(month)}</h2>
      <span class="steps-by">${step(-1, "지난달")}${step(1, "다음달")}</span>
      <span class="row cap right legend">${Object.values(LEGEND).map(([name, color]) => html`<span><span class="dot" style="--k:${color}"></span> ${name}</span>`)}</span>
      ${seg("cal-scope", SCOPES, isTeam() ? "team" : "me")}</header>
    <div class="month fills">${ROSTER_DAYS.map((name) => html`<div class="month-h">${name}</div>`)}${monthDays(month).map((day, at) => cell(day, at, events.get(day ?? "")))}</div>`;
}
