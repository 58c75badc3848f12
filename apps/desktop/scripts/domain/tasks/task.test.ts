import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { DB, S } from "../../core/store";
import { completeTask, newTask, setTaskRange, taskQuality } from "./task";

const HOUR = 3_600_000;
const ago = (ms: number): string => new Date(Date.now() - ms).toISOString();

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 9) });
  S.me = "111111";
});
afterEach(() => void vi.useRealTimers());

it.each([
  ["a settled date moved later", "2026-03-10", "2026-03-13", 48 * HOUR, [1, 3]],
  ["the same within the hour", "2026-03-10", "2026-03-13", HOUR, [0, 0]],
  ["moved earlier", "2026-03-10", "2026-03-08", 48 * HOUR, [0, 0]],
  ["a first date", null, "2026-03-13", 48 * HOUR, [0, 0]],
])("counts postponements: %s", (_, from, to, age, counted) => {
  const task = newTask({ text: "a", due: from, dueSetAt: ago(age) });
  setTaskRange(task, null, to);
  expect([task.pushes, task.pushDays]).toEqual(counted);
  expect(task.pushLog?.length ?? 0).toBe(counted[0]);
  expect([task.due, task.dueSetAt]).toEqual([to, ago(0)]);
});

it("keeps the last ten postponements", () => {
  const task = newTask({ text: "a", due: "2026-03-10" });
  for (let day = 11; day <= 21; day++) {
    vi.advanceTimersByTime(25 * HOUR);
    setTaskRange(task, "", `2026-03-${day}`);
  }
  expect(task.pushes).toBe(11);
  expect(task.pushLog?.map(({ to }) => to.slice(8))).toEqual("12 13 14 15 16 17 18 19 20 21".split(" "));
});

it("takes the start for the due date when there is no other, and clears both", () => {
  const task = setTaskRange(newTask({ text: "a" }), "2026-03-20", "");
  expect([task.start, task.due]).toEqual(["2026-03-20", "2026-03-20"]);
  setTaskRange(task);
  expect([task.start, task.due]).toEqual([null, null]);
});

it.each([
  [{ due: "2026-03-11" }, 1],
  [{ due: "2026-03-08" }, -2],
  [{ start: "2026-03-10" }, 0],
  [{}, 0],
])("finishes a task with %o", (dates, days) => {
  const task = newTask({ text: "a", ...dates });
  expect(completeTask(task)).toBe(days);
  expect(task).toMatchObject({ done: "2026-03-10", prog: 100, earlyDays: days });
});

it("rates a person's finished tasks by their dates", () => {
  const done = (due: string | null, fields = {}) =>
    newTask({ text: "a", due, done: "2026-03-10", ...fields });
  DB.tasks = [
    done("2026-03-12"),
    done("2026-03-10", { pushes: 2, pushDays: 5 }),
    done("2026-03-09"),
    done(null),
    done("2026-03-12", { owner: "222222", owners: ["222222", "111111"] }),
    newTask({ text: "open", due: "2026-03-01" }),
  ];
  const quality = taskQuality("111111");
  expect(quality).toMatchObject({ rated: 3, earlyRate: 33, lateRate: 33, pushTotal: 2, pushDays: 5 });
  expect(quality.doneAll).toHaveLength(4);
  expect(taskQuality("222222").earlyRate).toBe(100);
  expect(taskQuality("333333")).toMatchObject({ rated: 0, earlyRate: 0, lateRate: 0 });
});
