// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Task } from "../../../../../contracts";
import { DB, S } from "../../core/store";
import { addMonths, inWeek, monthDays, monthPeriod, packLanes, weekPeriod } from "../week";
import { dayPct, groupByProject, keepOrder, reorder, sortTasks, taskLists } from "./lists";
import { newTask } from "./task";

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-08-06T10:00:00") });
  S.me = "me";
});
afterEach(() => vi.useRealTimers());

const task = (id: string, fields: Partial<Task> = {}) => newTask({ id, text: id, ...fields });
const ids = (tasks: readonly Task[]) => tasks.map(({ id }) => id).join(" ");

test("a day's work: today's list, what is planned, what was finished today", () => {
  DB.tasks = [
    task("today", { start: "2026-08-05", due: "2026-08-07" }),
    task("undated"),
    task("late", { due: "2026-08-05" }),
    task("done", { done: "2026-08-06" }),
    task("long done", { done: "2026-08-05" }),
    task("theirs", { owner: "you", due: "2026-08-06" }),
  ];
  const { active, later, done } = taskLists();
  expect([ids(active), ids(later), ids(done)]).toEqual(["today", "undated late", "done"]);
});

test("sorting puts undated tasks last, and the urgent ones of a day first", () => {
  const tasks = [
    task("undated"),
    task("low", { due: "2026-08-06", prio: "low" }),
    task("soon", { due: "2026-08-07" }),
    task("urgent", { due: "2026-08-09", prio: "urgent" }),
  ];
  expect(ids(sortTasks(tasks, "due"))).toBe("low soon urgent undated");
  expect(ids(sortTasks(tasks, "prio"))).toBe("urgent soon undated low");
  expect(ids(sortTasks(tasks, "manual"))).toBe("undated low soon urgent");
});

test("a project's progress counts everybody's tasks, and one that is gone groups with none", () => {
  DB.projects = [
    { id: "later", due: "2026-09-01" },
    { id: "first", due: "2026-08-10" },
  ] as typeof DB.projects;
  const own = [
    task("a", { proj: "later" }),
    task("b", { proj: "first" }),
    task("c"),
    task("d", { proj: "gone" }),
  ];
  DB.tasks = [...own, task("theirs", { proj: "first", owner: "you", done: "2026-08-01" })];
  const groups = groupByProject(own).map(({ project, tasks, done, all }) => [
    project?.id,
    ids(tasks),
    done,
    all,
  ]);
  expect(groups).toEqual([
    ["first", "b", 1, 2],
    ["later", "a", 0, 1],
    [undefined, "c d", 0, 2],
  ]);
});

test("a day's progress counts what was open on it and what was finished that day", () => {
  DB.tasks = [
    task("open", { created: "2026-08-01", prog: 25 }),
    task("finished", { created: "2026-08-01", done: "2026-08-06", prog: 40 }),
    task("finished before", { created: "2026-08-01", done: "2026-08-05" }),
    task("not there yet", { created: "2026-08-07" }),
    task("theirs", { created: "2026-08-01", owner: "you" }),
  ];
  expect([dayPct("2026-08-06"), dayPct("2026-08-06", "me"), dayPct("2026-07-01")]).toEqual([42, 63, null]);
});

test("a new order among some tasks leaves the others where they are", () => {
  const tasks = ["a", "x", "b", "y", "c"].map((id) => task(id));
  expect(ids(reorder(tasks, ["c", "a", "b"]))).toBe("c x a y b");
  expect(ids(reorder(tasks, ["c", "gone", "a"]))).toBe("c x b y a");
});

test("what is dragged about further down a long day leaves what was dragged above", () => {
  DB.tasks = ["a", "b", "c", "d"].map((id) => task(id, { due: "2026-08-06" }));
  keepOrder(["b", "a"]);
  keepOrder(["d", "c"]);
  expect(ids(sortTasks(DB.tasks, "manual"))).toBe("b a d c");
});

test("bars that meet stand under each other, and a free lane is used again", () => {
  const bars = [
    { from: 3, to: 3 },
    { from: 0, to: 2 },
    { from: 2, to: 4 },
    { from: 5, to: 6 },
  ];
  expect(packLanes(bars).map(({ bar, lane }) => `${bar.from}-${bar.to}:${lane}`)).toEqual([
    "0-2:0",
    "2-4:1",
    "3-3:0",
    "5-6:0",
  ]);
  expect(inWeek("2026-08-03", "2026-07-30", "2026-08-04")).toEqual({ from: 0, to: 1 });
  expect(inWeek("2026-08-03", "2026-08-10", "2026-08-10")).toBeUndefined();
});

test("weeks and months are named from today, over the turn of the year too", () => {
  expect(weekPeriod("2026-08-03")).toEqual({ name: "이번 주", dates: "2026. 8.03 – 8.09" });
  expect(["2026-07-27", "2026-08-24", "2026-07-13"].map((monday) => weekPeriod(monday).name)).toEqual([
    "지난 주",
    "3주 후",
    "3주 전",
  ]);
  expect(addMonths("2026-12", 1)).toBe("2027-01");
  expect(addMonths("2026-01", -1)).toBe("2025-12");
  expect(monthPeriod("2027-01")).toEqual({ name: "5개월 후", dates: "2027년 1월" });
  const days = monthDays("2026-08");
  expect([days.length, days.indexOf("2026-08-01"), days.lastIndexOf("2026-08-31")]).toEqual([42, 5, 35]);
});
