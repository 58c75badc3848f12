import { expect, test } from "vitest";
import type { Task } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { newTask } from "../tasks/task";
import { daysOfTasks, projectDue, projectsByDue, tasksByEnd, timelineOf, workByProject } from "./work";

const task = (text: string, start: string | null, due = start, more: Partial<Task> = {}) =>
  newTask({ text, start, due, ...more });
const project = (title: string, due: string | null) => newRecord("projects", { title, due });

test("what is due first comes first, and what has no day last, in the order it was made", () => {
  const projects = [
    project("c", null),
    project("b", "2026-09-02"),
    project("d", ""),
    project("a", "2026-09-01"),
  ];
  expect(projectsByDue(projects).map(({ title }) => title)).toEqual(["a", "b", "c", "d"]);
  const tasks = [task("c", null), task("b", "2026-09-02"), task("a", "2026-08-30", "2026-09-01")];
  expect(tasksByEnd(tasks).map(({ text }) => text)).toEqual(["a", "b", "c"]);
});

test("tasks are counted by project", () => {
  const done = { proj: "p1", done: "2026-09-01" };
  const workOf = workByProject([
    task("a", null, null, done),
    task("b", null, null, { proj: "p1" }),
    task("c", null),
  ]);
  expect([workOf("p1").tasks.length, workOf("p1").done, workOf("p2").tasks.length]).toEqual([2, 1, 0]);
});

test("a finished project presses nobody", () => {
  const late = { due: "2020-01-01" };
  expect([projectDue({ ...late, status: "edit" }).cls, projectDue({ ...late, status: "done" }).cls]).toEqual([
    "soon",
    "",
  ]);
});

test("a timeline spans the project, or else its tasks, and every bar can be seen in it", () => {
  const tasks = [
    task("before", "2026-08-20", "2026-09-02"),
    task("one day", "2026-09-05"),
    task("after", "2026-10-20"),
    task("none", null),
  ];
  const days = { start: "2026-09-01", due: "2026-09-10" };
  const line = timelineOf(days, tasks, "2026-09-06");
  expect(line).toMatchObject({ first: "2026-09-01", last: "2026-09-10", now: 50 });
  expect(line?.bars.map(({ task: { text }, left, width, lane }) => [text, left, width, lane])).toEqual([
    ["before", 0, 20, 0],
    ["one day", 40, 10, 0],
    ["after", 97, 3, 0],
  ]);
  expect(timelineOf({ start: null, due: "2026-09-10" }, tasks)?.first).toBe("2026-08-20");
  expect(timelineOf({ start: "2026-09-01", due: null }, tasks)).toBeUndefined();
  expect(timelineOf(days, [])?.bars).toEqual([]);
  const year = timelineOf({ start: "2026-01-01", due: "2026-12-31" }, [task("short", "2026-03-01")]);
  expect(year?.bars[0]?.width).toBe(3);
});

test("a project can take the days of its tasks", () => {
  expect(daysOfTasks([task("a", "2026-09-03", "2026-09-09"), task("b", "2026-09-01")])).toEqual([
    "2026-09-01",
    "2026-09-09",
  ]);
  expect(daysOfTasks([task("a", null)])).toBeUndefined();
});
