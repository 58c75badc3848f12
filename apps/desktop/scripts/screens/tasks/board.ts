import type { Project, Task } from "../../../../../contracts";
import { addDays, KO_DAY, parseD, today } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { isMember, staffOf, taskMembers } from "../../core/people";
import { DB, S } from "../../core/store";
import { myTask } from "../../domain/own-work";
import { inWeek, monthDays, monthPeriod, packLanes, type Stretch, weekPeriod } from "../../domain/week";
import { tEnd, timeTxt, tSpan, tStart, urgColor } from "../../domain/work";
import { av } from "../../pieces/people";
import { icon } from "../../ui/icons";
import { seg } from "../../ui/segment";
import { board } from "./state";

/** The board under the lists: one's own week, a month, or the week of the whole team with a line a person. */
function shownTasks(): Task[] {
  const { team } = board();
  return DB.tasks.filter((task) => (team && task.shared) || isMember(task, S.me));
}

/** Projects end on a day of the board too: one's own, or everybody's. */
function openProjects(): Project[] {
  const { team } = board();
  return DB.projects.filter(
    ({ due, status, assignee }) => due && status !== "done" && (team || assignee === S.me),
  );
}

interface Bar extends Stretch {
  id?: string;
  text: string;
  more: string;
  color: string;
  mine: boolean;
  done: boolean;
}

function taskBar(task: Task, monday: string): Bar | undefined {
  const [start, end] = [tStart(task), tEnd(task)];
  const stretch = start && end && inWeek(monday, start, end);
  if (!stretch) return undefined;
  const span = tSpan(task);
  return {
    ...stretch,
    id: task.id,
    text: task.text,
    more: timeTxt(task) || (span > 1 ? `${span}일` : `${task.done ? 100 : task.prog || 0}%`),
    color: urgColor(task),
    mine: myTask(task),
    done: !!task.done,
  };
}

const barsOf = (tasks: readonly Task[], monday: string): Bar[] =>
  tasks.flatMap((task) => taskBar(task, monday) ?? []);

function drawBars(bars: readonly Bar[]): { lanes: number; markup: Markup[] } {
  const packed = packLanes(bars);
  const markup = packed.map(({ bar, lane }) => {
    const place = `--from:${bar.from};--days:${bar.to - bar.from + 1};--lane:${lane};--k:${bar.color}`;
    const inside = html`<span class="one">${bar.text}</span><span class="tbar-m">${bar.more}</span>`;
    if (!bar.id) return html`<div class="tbar still" style="${place}" title="${bar.text}">${inside}</div>`;
    const look = `${bar.done ? "done" : ""} ${bar.mine ? "" : "theirs"}`;
    return html`<button type="button" class="tbar ${look}" style="${place}" data-a="edit" data-bar data-id="${bar.id}" title="${bar.text}">${inside}</button>`;
  });
  return { lanes: Math.max(0, ...packed.map(({ lane }) => lane + 1)), markup };
}

const weekDays = (monday: string): string[] => Array.from({ length: 7 }, (_, at) => addDays(monday, at));
const isOff = (day: string): boolean => [0, 6].includes(parseD(day).getDay());
const dayLook = (day: string): string => `${day === today() ? "now" : ""} ${isOff(day) ? "off" : ""}`;

const dayCell = (day: string, named = true): Markup =>
  html`<div class="day ${dayLook(day)}" data-day="${day}">${
    named && html`<span>${KO_DAY[parseD(day).getDay()]}</span><span>${Number(day.slice(8))}</span>`
  }</div>`;

function weekBoard(monday: string): Markup {
  const ends = openProjects().flatMap(({ title, due }): Bar[] => {
    const stretch = due && inWeek(monday, due, due);
    return stretch
      ? [{ ...stretch, text: title, more: "마감", color: "var(--ink-2)", mine: false, done: false }]
      : [];
  });
  const { lanes, markup } = drawBars([...barsOf(shownTasks(), monday), ...ends]);
  return html`<div class="card list"><div class="week" style="--lanes:${Math.max(3, lanes)}">${weekDays(monday).map((day) => dayCell(day))}${markup}</div></div>`;
}

interface Person {
  id: string;
  name: string;
  role: string;
  picture: Markup;
  tasks: Task[];
}

/** A line for everybody on the roster, and one more for tasks that only people outside it have. */
function teamLines(tasks: readonly Task[]): Person[] {
  const lines = new Map<string, Person>();
  for (const { id, name, role } of DB.staff)
    lines.set(id, { id, name: id === S.me ? `${name} (나)` : name, role, picture: av(id), tasks: [] });
  if (!lines.size)
    lines.set(S.me, { id: S.me, name: `${staffOf(S.me).name} (나)`, role: "", picture: av(S.me), tasks: [] });
  const strangers = new Set<string>();
  const lost: Task[] = [];
  for (const task of tasks) {
    const members = taskMembers(task);
    const known = members.filter((id) => lines.has(id));
    for (const id of known) lines.get(id)?.tasks.push(task);
    if (known.length) continue;
    lost.push(task);
    for (const id of members) strangers.add(id);
  }
  const unknown: Person = {
    id: "",
    name: "알 수 없는 담당",
    role: `명부에 없는 ${strangers.size}명`,
    picture: html`<span class="av">?</span>`,
    tasks: lost,
  };
  return [...lines.values(), ...(lost.length ? [unknown] : [])];
}

const progress = (tasks: readonly Task[]): number =>
  Math.round(tasks.reduce((sum, { done, prog }) => sum + (done ? 100 : prog || 0), 0) / tasks.length);

function teamBoard(monday: string): Markup {
  const tasks = shownTasks().filter((task) => taskBar(task, monday));
  if (!tasks.length) return html`<div class="card empty">이 주에 배치된 업무가 없어요</div>`;
  const days = weekDays(monday);
  const line = ({ name, role, picture, tasks: own }: Person): Markup => {
    const { lanes, markup } = drawBars(barsOf(own, monday));
    const count = `${own.length}건${own.length ? ` · ${progress(own)}%` : ""}`;
    return html`<div class="team-l"><div class="team-p">${picture}<span class="grow"><b class="one">${name}</b><span class="cap one">${role}</span></span><span class="cap">${count}</span></div>
      <div class="week slim" style="--lanes:${Math.max(1, lanes)}">${days.map((day) => dayCell(day, false))}${markup}</div></div>`;
  };
  return html`<div class="card list"><div class="team-l"><div class="team-p"></div><div class="week names">${days.map((day) => dayCell(day))}</div></div>${teamLines(tasks).map(line)}</div>`;
}

const PILLS = 3;

function monthBoard(month: string): Markup {
  const tasks = shownTasks().filter(tEnd);
  const projects = openProjects().filter(({ assignee }) => assignee === S.me);
  const cell = (day: string | null): Markup => {
    if (!day) return html`<div class="month-d off"></div>`;
    const own = tasks.filter((task) => (tStart(task) ?? "") <= day && day <= (tEnd(task) ?? ""));
    const pills = own.slice(0, PILLS).map((task) => {
      const look = `${tStart(task) === day ? "" : "goes-on"} ${task.done ? "done" : ""} ${myTask(task) ? "" : "theirs"}`;
      return html`<button type="button" class="month-t ${look}" style="--k:${urgColor(task)}" data-a="edit" data-pill data-id="${task.id}" title="${task.text}">${task.text}</button>`;
    });
    const ends = projects
      .filter(({ due }) => due === day)
      .map(
        ({ title }) =>
          html`<div class="month-t still" title="${title} 마감"><span class="one">${title}</span><span class="tbar-m">마감</span></div>`,
      );
    const more = own.length - PILLS;
    return html`<div class="month-d ${dayLook(day)}" data-day="${day}"><span class="month-n">${Number(day.slice(8))}</span>${ends}${pills}${more > 0 && html`<span class="cap">+${more}</span>`}</div>`;
  };
  const names = [..."월화수목금토일"].map((name) => html`<div class="month-h">${name}</div>`);
  return html`<div class="card list"><div class="month">${names}${monthDays(month).map(cell)}</div></div>`;
}

/** Tasks without dates, to be put on a day. Dropped here, a task loses its own. */
function undated(): Markup {
  const tasks = shownTasks().filter((task) => !task.done && !tEnd(task));
  return html`<div class="undated" id="undated">${
    tasks.length
      ? tasks.map(
          ({ id, text }) =>
            html`<button type="button" class="chip sm" draggable="true" data-a="edit" data-chip data-id="${id}" title="${text}"><span class="one">${text}</span></button>`,
        )
      : html`<span class="note">기한 미지정 업무 없음 — 여기로 끌어오면 기한이 해제됩니다</span>`
  }</div>`;
}

const step = (by: number, name: string): Markup =>
  html`<button type="button" class="ib sm" data-a="board-step" data-by="${by}" title="${name}" aria-label="${name}">${icon(by < 0 ? "chevron-left" : "chevron-right")}</button>`;

export function boardView(): Markup {
  const { month, team, monday, monthShown } = board();
  const title = month ? "월간 업무" : team ? "팀 주간 업무" : "주간 업무";
  const { name, dates } = month ? monthPeriod(monthShown) : weekPeriod(monday);
  const who = [
    { k: "mine", n: "내 것만" },
    { k: "team", n: "팀 전체" },
  ];
  const modes = [
    { k: "week", n: "주간" },
    { k: "month", n: "월간" },
  ];
  const body = month ? monthBoard(monthShown) : team ? teamBoard(monday) : weekBoard(monday);
  return html`<div class="sec"><h2 class="sec-t">${title}</h2>
      <span class="steps-by">${step(-1, month ? "지난 달" : "지난 주")}<button type="button" class="btn sm quiet" data-a="board-now" title="${month ? "이번 달" : "이번 주"}로">${name} · ${dates}</button>${step(1, month ? "다음 달" : "다음 주")}</span>
      <span class="sec-r">${seg("ws-who", who, team ? "team" : "mine")}${seg("ws-mode", modes, month ? "month" : "week")}</span></div>
    ${undated()}${body}`;
}

/** Days between two cells of the board, for a bar that was moved by some pixels. */
export const daysMoved = (pixels: number, boardWidth: number): number =>
  Math.round(pixels / (boardWidth / 7));
