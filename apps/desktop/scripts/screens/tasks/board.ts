import type { Task } from "../../../../../contracts";
import { addDays, KO_DAY, parseD, today } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { isMember, newStaff, personName, taskMembers } from "../../core/people";
import { DB, S } from "../../core/store";
import { myTask } from "../../domain/tasks/own";
import { meanProgress, progressOf } from "../../domain/tasks/task";
import { tEnd, timeTxt, tSpan, tStart, urgColor } from "../../domain/tasks/work";
import { inWeek, monthDays, monthPeriod, packLanes, type Stretch, weekPeriod } from "../../domain/week";
import { av } from "../../pieces/people";
import { icon } from "../../ui/drawing/icons";
import { seg } from "../../ui/fields/segment";
import { emptyCard } from "../../ui/lists/empty";
import { boardShown } from "./state";

/** The board under the lists: one's own week, a month, or the week of the whole team with a line a person. */

/** The days on which one's own projects end stand on the board too. */
const ownDeadlines = (): { title: string; due: string }[] =>
  DB.projects.flatMap(({ title, due, status, assignee }) =>
    due && status !== "done" && assignee === S.me ? { title, due } : [],
  );

interface Bar extends Stretch {
  /** The task; none for the end of a project. */
  id?: string;
  text: string;
  more: string;
  look: string;
  color: string;
}

/** Where tasks of several people stand together, a colleague's says whose it is. */
const namedText = (task: Task): string =>
  myTask(task) ? task.text : `${personName(task.owner)} · ${task.text}`;

const taskLook = (task: Task): string => `${task.done ? "done" : ""} ${myTask(task) ? "" : "theirs"}`;

/** The part of a task that lies in a week, if any does. */
function taskBar(task: Task, monday: string): Bar | undefined {
  const [start, end] = [tStart(task), tEnd(task)];
  const stretch = start && end && inWeek(monday, start, end);
  if (!stretch) return undefined;
  const span = tSpan(task);
  return {
    ...stretch,
    id: task.id,
    text: task.text,
    more: timeTxt(task) || (span > 1 ? `${span}일` : `${progressOf(task)}%`),
    look: taskLook(task),
    color: urgColor(task),
  };
}

const taskBars = (tasks: readonly Task[], monday: string): Bar[] =>
  tasks.flatMap((task) => taskBar(task, monday) ?? []);

const deadlineBars = (monday: string): Bar[] =>
  ownDeadlines().flatMap(({ title, due }) => {
    const day = inWeek(monday, due, due);
    return day ? { ...day, text: title, more: "마감", look: "still", color: "var(--ink-2)" } : [];
  });

function drawBars(bars: readonly Bar[]): { lanes: number; markup: Markup[] } {
  const packed = packLanes(bars);
  const markup = packed.map(({ bar: { id, text, more, look, color, from, to }, lane }) => {
    const place = `--from:${from};--days:${to - from + 1};--lane:${lane};--k:${color}`;
    const inside = html`<span class="one">${text}</span><span class="tbar-m">${more}</span>`;
    return id
      ? html`<button type="button" class="tbar ${look}" style="${place}" data-a="edit" data-bar data-id="${id}" title="${text}">${inside}</button>`
      : html`<div class="tbar ${look}" style="${place}" title="${text}">${inside}</div>`;
  });
  return { lanes: Math.max(0, ...packed.map(({ lane }) => lane + 1)), markup };
}

const weekDays = (monday: string): string[] => Array.from({ length: 7 }, (_, at) => addDays(monday, at));
const isOff = (day: string): boolean => [0, 6].includes(parseD(day).getDay());
const dayLook = (day: string): string => `${day === today() ? "now" : ""} ${isOff(day) ? "off" : ""}`;

const dayCell = (day: string, inside?: Markup): Markup =>
  html`<div class="day ${dayLook(day)}" data-day="${day}">${inside}</div>`;
const namedDay = (day: string): Markup =>
  dayCell(day, html`<span>${KO_DAY[parseD(day).getDay()]}</span><span>${Number(day.slice(8))}</span>`);

function weekBoard(tasks: readonly Task[], monday: string): Markup {
  const { lanes, markup } = drawBars([...taskBars(tasks, monday), ...deadlineBars(monday)]);
  return html`<div class="card list"><div class="week" style="--lanes:${Math.max(3, lanes)}">${weekDays(monday).map(namedDay)}${markup}</div></div>`;
}

interface Line {
  name: string;
  role: string;
  picture: Markup;
  tasks: Task[];
}

/** A line for everybody on the roster, and one more for tasks that only people outside it have. */
function teamLines(tasks: readonly Task[]): Line[] {
  const roster = DB.staff.length ? DB.staff : [newStaff({ id: S.me })];
  const lines = new Map<string, Line>();
  for (const { id, name, role } of roster)
    lines.set(id, { name: id === S.me ? `${name} (나)` : name, role, picture: av(id), tasks: [] });

  const strangers = new Set<string>();
  const lost: Task[] = [];
  for (const task of tasks) {
    const members = taskMembers(task);
    const known = members.flatMap((id) => lines.get(id) ?? []);
    for (const line of known) line.tasks.push(task);
    if (known.length) continue;
    lost.push(task);
    for (const id of members) strangers.add(id);
  }
  if (!lost.length) return [...lines.values()];
  const role = `명부에 없는 ${strangers.size}명`;
  const picture = html`<span class="av">?</span>`;
  return [...lines.values(), { name: "알 수 없는 담당", role, picture, tasks: lost }];
}

function teamBoard(tasks: readonly Task[], monday: string): Markup {
  const placed = tasks.filter((task) => taskBar(task, monday));
  if (!placed.length) return emptyCard("이 주에 배치된 업무가 없어요");
  const days = weekDays(monday);
  const line = ({ name, role, picture, tasks: own }: Line): Markup => {
    const { lanes, markup } = drawBars(taskBars(own, monday));
    const count = `${own.length}건${own.length ? ` · ${meanProgress(own)}%` : ""}`;
    return html`<div class="team-l"><div class="team-p counts">${picture}<span class="grow"><b class="one">${name}</b><span class="cap one">${role}</span></span><span class="cap">${count}</span></div>
      <div class="week slim" style="--lanes:${Math.max(1, lanes)}">${days.map((day) => dayCell(day))}${markup}</div></div>`;
  };
  return html`<div class="card list"><div class="team-l"><div class="team-p"></div><div class="week names">${days.map(namedDay)}</div></div>${teamLines(placed).map(line)}</div>`;
}

const PILLS = 3;

function monthBoard(tasks: readonly Task[], month: string): Markup {
  const deadlines = ownDeadlines();
  // Most tasks lie in other months: those are left out before each day looks for its own.
  const placed = tasks
    .map((task) => ({ task, start: tStart(task) ?? "9999", end: tEnd(task) ?? "" }))
    .filter(({ start, end }) => start <= `${month}-31` && end >= `${month}-01`);
  const pill = (task: Task, day: string): Markup => {
    const look = `${taskLook(task)} ${tStart(task) === day ? "" : "goes-on"}`;
    return html`<button type="button" class="month-t ${look}" style="--k:${urgColor(task)}" data-a="edit" data-pill data-id="${task.id}" title="${namedText(task)}">${namedText(task)}</button>`;
  };
  const cell = (day: string | null): Markup => {
    if (!day) return html`<div class="month-d off"></div>`;
    const own = placed.filter(({ start, end }) => start <= day && day <= end);
    const ends = deadlines.filter(({ due }) => due === day);
    const more = own.length - PILLS;
    return html`<div class="month-d ${dayLook(day)}" data-day="${day}"><span class="month-n">${Number(day.slice(8))}</span>${ends.map(
      ({ title }) =>
        html`<div class="month-t still" title="${title} 마감"><span class="one">${title}</span><span class="tbar-m">마감</span></div>`,
    )}${own.slice(0, PILLS).map(({ task }) => pill(task, day))}${more > 0 && html`<span class="cap">+${more}</span>`}</div>`;
  };
  const names = [..."월화수목금토일"].map((name) => html`<div class="month-h">${name}</div>`);
  return html`<div class="card list"><div class="month">${names}${monthDays(month).map(cell)}</div></div>`;
}

const CHIPS = 60;

/** Tasks without dates, to be put on a day. Dropped here, a task loses its own. */
function undated(tasks: readonly Task[]): Markup {
  const open = tasks.filter((task) => !task.done && !tEnd(task));
  const more = open.length - CHIPS;
  const chip = (task: Task): Markup => {
    const text = namedText(task);
    return html`<button type="button" class="chip sm" draggable="true" data-a="edit" data-id="${task.id}" title="${text}"><span class="one">${text}</span></button>`;
  };
  return html`<div class="undated" id="undated">${
    open.length
      ? html`${open.slice(0, CHIPS).map(chip)}${more > 0 && html`<span class="cap">+${more}</span>`}`
      : html`<span class="note">기한 미지정 업무 없음 — 여기로 끌어오면 기한이 해제됩니다</span>`
  }</div>`;
}

const WHO = [
  { k: "mine", n: "내 것만" },
  { k: "team", n: "팀 전체" },
];
const MODES = [
  { k: "week", n: "주간" },
  { k: "month", n: "월간" },
];

export function boardView(): Markup {
  const { month, team, monday, monthShown } = boardShown();
  const tasks = DB.tasks.filter((task) => (team && task.shared) || isMember(task, S.me));
  const title = month ? "월간 업무" : team ? "팀 주간 업무" : "주간 업무";
  const { name, dates } = month ? monthPeriod(monthShown) : weekPeriod(monday);
  const unit = month ? "달" : "주";
  const step = (id: string, by: number, picture: "chevron-left" | "chevron-right", label: string): Markup =>
    html`<button type="button" class="ib sm" id="${id}" data-a="board-step" data-by="${by}" title="${label}" aria-label="${label}">${icon(picture)}</button>`;
  return html`<div class="sec"><h2 class="sec-t">${title}</h2>
      <span class="steps-by">${step("ws-before", -1, "chevron-left", `지난 ${unit}`)}<button type="button" class="btn sm quiet steps-t" style="--least:${month ? 140 : 184}px" id="ws-now" data-a="board-now" title="이번 ${unit}로">${name} · ${dates}</button>${step("ws-next", 1, "chevron-right", `다음 ${unit}`)}</span>
      <span class="sec-r">${seg("ws-who", WHO, team ? "team" : "mine")}${seg("ws-mode", MODES, month ? "month" : "week")}</span></div>
    ${undated(tasks)}${
      month ? monthBoard(tasks, monthShown) : team ? teamBoard(tasks, monday) : weekBoard(tasks, monday)
    }`;
}
