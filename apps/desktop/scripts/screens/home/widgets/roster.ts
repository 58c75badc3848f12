import type { Staff } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { isOpen } from "../../../core/render";
import { DB, S } from "../../../core/store";
import { lvStatus } from "../../../domain/team/leave";
import { ROSTER_DAYS, type RosterDay, rosterWeek, weekLabel } from "../../../domain/team/roster";
import { thisWeek } from "../../../domain/week";
import { av } from "../../../pieces/people";
import { icon } from "../../../ui/drawing/icons";
import { widgetRows } from "./parts";

export const rosterWeekShown = (): string => S.dashRosterWk ?? thisWeek();

const isToday = ({ date }: RosterDay): boolean => date === today();

function letter(day: RosterDay, at: number): Markup {
  const { leave, blocks } = day;
  const look = leave ? "off" : blocks.length ? "on" : "";
  return html`<span class="wd ${look} ${isToday(day) && "now"}"${leave && html` title="연차"`}>${ROSTER_DAYS[at]}</span>`;
}

/** Today's hours. Whoever has the whole day off, with approval, has none. */
function hoursToday(days: readonly RosterDay[]): string {
  const day = days.find(isToday);
  const isOff = day?.leave && day.leave.kind !== "반차" && lvStatus(day.leave) === "ok";
  if (!day?.blocks.length || isOff) return "";
  return `오늘 ${day.blocks.map(({ start, end }) => `${start}–${end}`).join(", ")}`;
}

export function roster(): Markup {
  const monday = rosterWeekShown();
  const isNow = monday === thisWeek();
  const daysOf = rosterWeek(monday);
  const row = ({ id, name }: Staff): Markup[] => {
    const days = daysOf(id);
    if (!days.some(({ blocks, leave }) => blocks.length || leave)) return [];
    return [
      html`<li class="it slim wds-i">${av(id)}<span class="grow"><span class="it-t one">${name}</span><span class="wds">${days.map(letter)}</span></span>
        <span class="note">${hoursToday(days)}</span></li>`,
    ];
  };
  const step = (by: 7 | -7, title: string): Markup =>
    html`<button type="button" class="btn quiet sm" id="home-week${by}" data-a="week" data-by="${by}" title="${title}" aria-label="${title}">${icon(by < 0 ? "chevron-left" : "chevron-right", "s")}</button>`;
  const empty = isNow ? "등록된 근무가 없어요 · 근무표에서 추가" : "이 주에 등록된 근무가 없어요";
  return html`<header class="wgt-h"><h2 class="sec-t">근무표</h2>
      <span class="steps-by">${step(-7, "이전 주")}<span class="steps-t" style="--least:66px">${isNow ? "이번 주" : weekLabel(monday)}</span>${step(7, "다음 주")}</span>
      ${isOpen("roster") && html`<button type="button" class="btn quiet sm right out" id="home-to-roster" data-a="go" data-to="roster">전체</button>`}</header>
    ${widgetRows(DB.staff.flatMap(row), empty)}`;
}
