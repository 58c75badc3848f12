import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Task } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { DB } from "../../core/store";
import { capacityOf } from "./capacity";

beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-09-07T10:00:00") }));
afterEach(() => void vi.useRealTimers());

const give = (...tasks: Partial<Task>[]) => {
  DB.tasks = tasks.map((task) => newRecord("tasks", { owner: "a", created: "2026-09-07", ...task }));
};

it.each<[string, Partial<Task>[], string]>([
  ["nothing to do", [], "ok"],
  ["one task that is over", [{ due: "2026-09-06" }], "warn"],
  ["two of them", [{ due: "2026-09-06" }, { start: "2026-09-01" }], "bad"],
  ["one that was put off as well", [{ due: "2026-09-06", created: "2026-09-01", pushes: 1 }, {}], "bad"],
  ["old tasks without a date", [{ created: "2026-08-01" }], "bad"],
])("tells from %s how somebody is", (_, tasks, health) => {
  give(...tasks);
  expect(capacityOf("a").health).toBe(health);
});

it("measures how tasks were finished", () => {
  give(
    { due: "2026-09-01", done: "2026-09-04" },
    { due: "2026-09-05", done: "2026-09-03" },
    { due: "2026-08-01", done: "2026-08-01" },
    { prog: 40 },
    { prog: 5 },
  );
  const { recent, progress, lateDays, earlyDays, kept } = capacityOf("a");
  expect([recent.length, progress, lateDays, earlyDays]).toEqual([2, 23, 3, 2]);
  expect([kept.earlyRate, kept.lateRate]).toEqual([33, 33]);
  give();
  expect(capacityOf("a").progress).toBeNull();
});
