import type { Task } from "../../../../../contracts";
import { addDays } from "../../base/dates";
import { change, saveText } from "../../core/records/save";
import { find } from "../../core/store";
import { followInGCal, syncTaskToGCal } from "../../domain/calendar";
import { taskToChange } from "../../domain/tasks/own";
import { setTaskRange } from "../../domain/tasks/task";
import { rangeTxt, tEnd, tSpan, tStart } from "../../domain/tasks/work";
import { idOf } from "../../ui/hand/actions";
import { type Cargo, wireCarry } from "../../ui/hand/carry";
import { type Drag, under, wireDrag } from "../../ui/hand/drag";
import { toast } from "../../ui/layers/toast";
import { taskModal } from "./editor";
import { mergeTasks } from "./merge";
import { unschedule } from "./range-dialog";

/** Moves a task as a whole to begin on another day. */
const startOn = (task: Task, day: string): Task =>
  setTaskRange(task, day, addDays(day, Math.max(1, tSpan(task)) - 1));

/** Where a bar is taken hold of: its middle moves the task, an end moves that end alone. */
type Handle = "middle" | "start" | "end";
const EDGE = 10;

function handleAt(bar: HTMLElement, x: number): Handle {
  const { left, right } = bar.getBoundingClientRect();
  return x < left + EDGE ? "start" : x > right - EDGE ? "end" : "middle";
}

/** The days a bar was pulled to, or nothing when its ends would pass each other. */
function pulled(task: Task, handle: Handle, days: number): [start: string, end: string] | undefined {
  const [start, end] = [tStart(task), tEnd(task)];
  if (!start || !end) return undefined;
  const first = handle === "end" ? start : addDays(start, days);
  const last = handle === "start" ? end : addDays(end, days);
  return first <= last ? [first, last] : undefined;
}

async function moveBar(id: string, handle: Handle, days: number): Promise<void> {
  const task = find("tasks", id);
  const range = task && pulled(task, handle, days);
  if (!range) return;
  const outcome = await change("tasks", id, (one) => setTaskRange(one, ...range));
  const moved = find("tasks", id);
  if (outcome === "refused" || !moved) return;
  void syncTaskToGCal(moved);
  const span = tSpan(moved);
  toast(saveText(outcome, `${moved.text} · ${rangeTxt(moved)}${span > 1 ? ` (${span}일)` : ""}`));
}

function dragBar(bar: HTMLElement, press: PointerEvent): Drag | null {
  const task = taskToChange(idOf(bar));
  const week = bar.closest<HTMLElement>(".week:not(.slim)");
  if (!task || !week) return null;
  const { id } = task;
  const handle = handleAt(bar, press.clientX);
  const cell = week.clientWidth / 7;
  const from = Number(bar.style.getPropertyValue("--from"));
  const days = Number(bar.style.getPropertyValue("--days"));
  const picture = (at: number, long: number): void => {
    bar.style.setProperty("--from", String(at));
    bar.style.setProperty("--days", String(long));
  };
  const putBack = (): void => {
    picture(from, days);
    bar.classList.remove("lifted");
  };
  bar.classList.add("lifted");
  return {
    move({ dx }) {
      const by = Math.round(dx / cell);
      if (handle === "middle") picture(from + by, days);
      else if (handle === "start" && days > by) picture(from + by, days - by);
      else if (handle === "end" && days + by > 0) picture(from, days + by);
    },
    drop({ dx, x, y }) {
      const by = Math.round(dx / cell);
      putBack();
      if (handle === "middle" && under(x, y, "#undated")) void unschedule(id);
      else if (by) void moveBar(id, handle, by);
      else taskModal(id);
    },
    cancel: putBack,
  };
}

async function moveTo(id: string, day: string, said: (task: Task) => string): Promise<void> {
  const outcome = await change("tasks", id, (task) => startOn(task, day));
  void followInGCal(id);
  const task = find("tasks", id);
  if (task) toast(saveText(outcome, said(task)));
}

function dragPill(pill: HTMLElement): Drag | null {
  const task = taskToChange(idOf(pill));
  if (!task) return null;
  const { id } = task;
  const putBack = (): void => {
    pill.classList.remove("lifted");
    pill.style.translate = "";
  };
  pill.classList.add("lifted");
  return {
    move({ dx, dy }) {
      pill.style.translate = `${dx}px ${dy}px`;
    },
    drop({ x, y }) {
      putBack();
      const day = under(x, y, "[data-day]")?.dataset.day;
      if (!day || day === tStart(task)) taskModal(id);
      else void moveTo(id, day, (one) => `${rangeTxt(one)}로 이동`);
    },
    cancel: putBack,
  };
}

const placed = (day: string): string =>
  `${Number(day.slice(5, 7))}월 ${Number(day.slice(8))}일에 배치 — 양끝을 당겨 기간을 늘려보세요`;

/** What a task does that was carried here from a list: the day, the place for undated ones, another task. */
function dropOn(id: string, place: HTMLElement): void {
  const task = find("tasks", id);
  if (!task) return;
  const { day } = place.dataset;
  if (place.matches(".trow")) mergeTasks(id, idOf(place));
  else if (!taskToChange(id)) return;
  else if (day) void moveTo(id, day, () => placed(day));
  else if (tEnd(task)) void unschedule(id);
}

/**
 * Rows and chips go to days, to the place for undated ones, and onto each other. A finished task has had its days: it is
 * dragged into the chat alone.
 */
function carryTask(element: HTMLElement): Cargo | null {
  const id = idOf(element);
  return id && !find("tasks", id)?.done
    ? {
        text: id,
        to: "[data-day], #undated, #later-list > .trow",
        steps: "[data-day], #undated",
        fits: (place) => idOf(place) !== id,
        drop: (place) => dropOn(id, place),
      }
    : null;
}

export function wireBoard(view: HTMLElement, signal: AbortSignal): void {
  wireDrag(view, "[data-bar]", dragBar, signal);
  wireDrag(view, "[data-pill]", dragPill, signal);
  wireCarry(view, "[draggable=true]", carryTask, signal);
}
