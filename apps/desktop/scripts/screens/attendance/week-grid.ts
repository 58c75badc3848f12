import type { Leave, Schedule, Staff } from "../../../../../contracts";
import { today } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { isPM, may } from "../../core/access";
import { S } from "../../core/store";
import { kindTxt, lvWaiting } from "../../domain/team/leave";
import { ROSTER_DAYS, type RosterDay, rosterWeek } from "../../domain/team/roster";
import { av } from "../../pieces/people";
import { emptyNote } from "../../ui/lists/empty";

const dayLook = (date: string, at: number): string =>
  `${date === today() ? "now" : ""} ${at > 4 ? "off" : ""}`;

const nameOfDay = ({ date }: RosterDay, at: number): Markup =>
  html`<div class="day ${dayLook(date, at)}" role="columnheader"><span>${ROSTER_DAYS[at]}</span><span>${date.slice(5).replace("-", ".")}</span></div>`;

function leaveMark(leave: Leave): Markup {
  const kind = kindTxt(leave);
  const waits = lvWaiting(leave);
  const sign = waits ? "🕓" : leave.kind === "반차" ? "◐" : "🌴";
  return html`<b class="t-warn" title="${kind}${waits && " · 승인 대기"}">${sign} ${kind}</b>`;
}

function hours(block: Schedule): Markup {
  const { id, start, end, week } = block;
  const look = week ? "t-pu" : "";
  const text = `${start}–${end}`;
  if (!may("delete", "schedules", block)) return html`<span class="${look}">${text}</span>`;
  const hint = `${week ? "이 주만" : "정규"} · 클릭해서 삭제`;
  return html`<button type="button" class="${look}" data-a="drop-hours" data-id="${id}" title="${hint}">${text}</button>`;
}

function cell(staffId: string, { date, blocks, leave }: RosterDay, at: number): Markup {
  const mine = staffId === S.me || isPM();
  const away = leave ? (leave.kind === "반차" ? "half" : "away") : "";
  const inside = html`${leave && leaveMark(leave)}${blocks.map(hours)}`;
  return mine
    ? html`<div class="day ${dayLook(date, at)} ${away}" role="cell" data-a="add-hours" data-day="${at}">${inside}<button type="button" class="link plus" id="add-${staffId}-${at}">+ 추가</button></div>`
    : html`<div class="day ${dayLook(date, at)} ${away}" role="cell">${inside}</div>`;
}

/** Everybody's working hours and days off in one week, those with weekly hours first. */
export function weekGrid(monday: string, fullTime: readonly Staff[], freelance: readonly Staff[]): Markup {
  const daysOf = rosterWeek(monday);
  const line = ({ id, name, role }: Staff): Markup => html`<div class="team-l" role="row" data-id="${id}">
      <div class="team-p" role="rowheader">${av(id)}<span class="grow"><b class="one">${name}</b><span class="cap one">${role}</span></span></div>
      <div class="week hours" role="presentation">${daysOf(id).map((day, at) => cell(id, day, at))}</div></div>`;
  const group = (title: string, people: readonly Staff[]): Markup | false =>
    people.length > 0 &&
    html`<div class="group-h" role="row"><span class="strong" role="rowheader">${title}</span><span class="note" role="cell">${people.length}</span></div>${people.map(line)}`;
  const nobody = !fullTime.length && !freelance.length;
  return html`<div class="card list tbl-g" role="table" aria-label="주간 근무표">
    <div class="team-l" role="row"><div class="team-p note" role="columnheader">이름</div><div class="week names" role="presentation">${daysOf("").map(nameOfDay)}</div></div>
    ${group("정규직 · 매주 반복", fullTime)}${group("프리랜서 · 단기", freelance)}
    ${nobody && emptyNote("등록된 직원이 없어요")}</div>`;
}
