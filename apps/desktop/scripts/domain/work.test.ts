import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dueMark, rangeTxt, timeTxt, tSpan, urgTone } from "./work";

beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-08-26T10:00:00") }));
afterEach(() => vi.useRealTimers());

const dates = (start: string | null, due: string | null) => ({ start, due });

test("a task with one date stands on that day", () => {
  expect(tSpan(dates(null, "2026-08-05"))).toBe(1);
  expect(rangeTxt(dates(null, "2026-08-05"))).toBe("8.05");
  expect(rangeTxt(dates("2026-08-05", "2026-08-07"))).toBe("8.05 – 8.07");
});

test("deadlines are told in days, and their lack in words", () => {
  const marks = ["2026-08-23", "2026-08-26", "2026-08-29", "2026-09-01"].map((due) =>
    dueMark(dates(null, due)),
  );
  expect(marks).toEqual([
    { text: "D+3", cls: "soon" },
    { text: "D-DAY", cls: "soon" },
    { text: "D-3", cls: "warn" },
    { text: "D-6", cls: "" },
  ]);
  expect(dueMark(dates(null, null))).toEqual({ text: "기한 없음", cls: "" });
});

test("the colour follows the deadline before a low priority, and is grey when done", () => {
  const task = (due: string, prio: "low" | "normal" | "urgent", done: string | null = null) =>
    urgTone({ start: null, due, prio, done });
  expect(task("2026-08-28", "low")).toBe("accent");
  expect(task("2026-08-20", "normal", "2026-08-25")).toBe("muted");
  expect(task("2026-12-01", "urgent")).toBe("red");
});

test("only a whole stored time is shown", () => {
  expect(["11:00", "11:30", "9:00", null].map((time) => timeTxt({ time }))).toEqual([
    "11시",
    "11:30",
    "",
    "",
  ]);
});
