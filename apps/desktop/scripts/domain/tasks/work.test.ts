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

test.each([
  ["2026-08-25", "normal", null, "red"],
  ["2026-12-01", "urgent", null, "red"],
  ["2026-08-26", "normal", null, "orange"],
  ["2026-12-01", "high", null, "orange"],
  ["2026-08-28", "low", null, "accent"],
  ["2026-09-01", "normal", null, "teal"],
  ["2026-12-01", "low", null, "teal"],
  ["2026-09-02", "normal", null, "muted"],
  ["2026-08-20", "urgent", "2026-08-25", "muted"],
] as const)("a task due %s with priority %s and done on %s is %s", (due, prio, done, tone) => {
  expect(urgTone({ start: null, due, prio, done })).toBe(tone);
});

test("only a whole stored time is shown", () => {
  expect(["11:00", "11:30", "9:00", null].map((time) => timeTxt({ time }))).toEqual([
    "11시",
    "11:30",
    "",
    "",
  ]);
});
