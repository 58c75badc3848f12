// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { Leave } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { isAway, rosterWeek, routineText, weekLabel } from "./roster";

const MONDAY = "2026-08-03";

const block = (staff: string, day: number, start: string, end: string, week: string | null = null) =>
  newRecord("schedules", { staff, day, start, end, week });
const leave = (staff: string, from: string, to: string, fields: Partial<Leave> = {}) =>
  newRecord("leaves", { staff, from, to, kind: "연차", status: "ok", ...fields });

const schedules = [
  block("kim", 2, "14:00", "19:00"),
  block("kim", 0, "10:00", "19:00"),
  block("kim", 2, "09:00", "12:00"),
  block("lee", 1, "13:00", "18:00", MONDAY),
  block("lee", 3, "13:00", "18:00", MONDAY),
  block("lee", 4, "13:00", "18:00", "2026-08-10"),
];
const leaves = [
  leave("kim", "2026-08-04", "2026-08-05", { status: "no" }),
  leave("kim", "2026-08-05", "2026-08-06", { kind: "반차", half: "am", status: "wait1" }),
  leave("kim", "2026-08-08", "2026-08-20"),
  leave("kim", "2026-08-08", "2026-08-08", { kind: "공가" }),
];

const week = (staffId: string, monday: string) =>
  rosterWeek(
    monday,
    schedules,
    leaves,
  )(staffId)
    .map(({ date, blocks, leave }) =>
      [date.slice(8), leave?.kind, ...blocks.map(({ start }) => start)].filter(Boolean).join(" "),
    )
    .join(" | ");

test.each([
  ["kim", MONDAY, "03 10:00 | 04 | 05 반차 09:00 14:00 | 06 | 07 | 08 연차 | 09 연차"],
  ["kim", "2026-08-24", "24 10:00 | 25 | 26 09:00 14:00 | 27 | 28 | 29 | 30"],
  ["lee", MONDAY, "03 | 04 13:00 | 05 | 06 13:00 | 07 | 08 | 09"],
  ["lee", "2026-08-10", "10 | 11 | 12 | 13 | 14 13:00 | 15 | 16"],
])("the week of %s from %s", (staffId, monday, days) => {
  expect(week(staffId, monday)).toBe(days);
});

test("the hours of every week are told by those of the first day", () => {
  expect([routineText("kim", schedules), routineText("lee", schedules)]).toEqual(["월수 · 10:00–19:00", ""]);
});

test("only who has approved leave is away", () => {
  expect(["2026-08-05", "2026-08-07", "2026-08-20"].map((day) => isAway("kim", day, leaves))).toEqual([
    false,
    false,
    true,
  ]);
});

test("a week is named by its first and last day", () => {
  expect([weekLabel(MONDAY), weekLabel("2026-08-31")]).toEqual(["8.03–8.09", "8.31–9.06"]);
});
