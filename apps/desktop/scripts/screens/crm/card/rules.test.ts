// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Task } from "../../../../../../contracts";
import { newRecord } from "../../../../../../contracts/new-record";
import { paperName } from "./documents";
import { momentsInOrder } from "./timeline";
import { tasksInOrder } from "./work";

beforeEach(() => void vi.useFakeTimers({ now: Date.parse("2026-08-11T03:00:00Z") }));
afterEach(() => void vi.useRealTimers());

const task = (text: string, fields: Partial<Task> = {}): Task => newRecord("tasks", { text, ...fields });

it("puts open tasks first, the nearest day on top, and of the done ones the five latest", () => {
  const done = (day: number) => task(`끝 ${day}`, { due: `2026-08-0${day}`, done: "2026-08-10" });
  const open = [task("나중", { due: "2026-09-01" }), task("언젠가"), task("곧", { start: "2026-08-12" })];
  const all = tasksInOrder([1, 2, 3, 4, 5, 6, 7].map(done).concat(open));
  expect(all.map(({ text }) => text)).toEqual([
    "언젠가",
    "곧",
    "나중",
    "끝 7",
    "끝 6",
    "끝 5",
    "끝 4",
    "끝 3",
  ]);
});

it("sorts by moments, whichever clock wrote them", () => {
  const local = new Date("2026-08-10T12:00:00").getTime();
  const [before, after] = [-1, 1].map((hours) => new Date(local + hours * 3_600_000).toISOString());
  const moments = [before, "2026-08-10T12:00", after, ""].map((at) => ({ at: at ?? "" }));
  expect(momentsInOrder(moments).map(({ at }) => at)).toEqual([after, "2026-08-10T12:00", before, ""]);
});

it.each([
  ["licence.v2.PDF", "license", "보람/상점", "보람상점_사업자등록증_licence.v2.PDF"],
  ["통장사본", "bank", "보람상점", "보람상점_통장 사본_통장사본"],
  ["메모.hwp", "unknown", "", "기타 서류_메모.hwp"],
])("names a downloaded %s by whose and what it is", (name, doc, brand, expected) => {
  expect(paperName({ name, doc }, brand)).toBe(expected);
});
