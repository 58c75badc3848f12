// @vitest-environment happy-dom
import { afterAll, beforeAll, beforeEach, expect, it, test, vi } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { newStaff } from "../../core/people";
import { DB, S } from "../../core/store";
import { newTask } from "../../domain/tasks/task";
import { monthEvents } from "./month";

beforeAll(() => void vi.useFakeTimers({ now: new Date(2026, 7, 6, 10), toFake: ["Date"] }));
afterAll(() => void vi.useRealTimers());
beforeEach(() => {
  for (const name of ["projects", "tasks", "uploads", "leaves"] as const) DB[name].length = 0;
  DB.staff = [newStaff({ id: "me", name: "윤하린" }), newStaff({ id: "you", name: "도윤" })];
  Object.assign(S, { me: "me", calScope: "team" });
});
const on = (day: string) =>
  (monthEvents("2026-08").get(`2026-08-${day}`) ?? []).map(({ kind, text }) => `${kind} ${text}`);

test.each([
  ["05", "edit", "deadline 🔥 영상"],
  ["09", "edit", "deadline 영상"],
  ["10", "edit", "upload 영상"],
  ["07", "done", "upload 영상"],
  ["07", "ready", "upload 영상"],
])("a project due on the %sth that is at %s shows as %s", (day, status, shown) => {
  DB.projects = [
    newRecord("projects", { id: "p", title: "영상", due: `2026-08-${day}`, status: status as "edit" }),
  ];
  expect(on(day)).toEqual([shown]);
});

it("keeps a private task out of the team's calendar", () => {
  DB.tasks = [newTask({ text: "산부인과 예약", due: "2026-08-07", owner: "me", private: true })];
  expect(on("07")).toEqual([]);
  S.calScope = "me";
  expect(on("07")).toEqual(["task 산부인과 예약"]);
});

it("shows what is planned on its own day, and one's own without names", () => {
  DB.tasks = [newTask({ text: "콘티", due: "2026-08-07", time: "14:00", owner: "me" })];
  DB.uploads = [
    newRecord("uploads", { id: "a", title: "1화", at: "2026-08-06", when: "2026-08-07" }),
    newRecord("uploads", { id: "b", title: "", at: "2026-08-07" }),
    newRecord("uploads", { id: "c", title: "2화", at: "2026-08-07", state: "published" }),
  ];
  const leave = { staff: "me", from: "2026-07-30", to: "2026-08-07" };
  DB.leaves = [
    newRecord("leaves", { id: "whole", ...leave, kind: "연차" }),
    newRecord("leaves", { id: "half", ...leave, kind: "반차" }),
    newRecord("leaves", { id: "refused", ...leave, kind: "연차", status: "no" }),
    newRecord("leaves", { id: "theirs", ...leave, kind: "연차", staff: "you" }),
  ];
  const publishing = ["publish 📤 1화", "publish 📤 발행"];
  expect(on("07")).toEqual([
    "task 윤하린 · 14시 콘티",
    ...publishing,
    "leave 🌴 윤하린 · 연차",
    "leave 🌴 도윤 · 연차",
  ]);
  S.calScope = "me";
  expect(on("07")).toEqual(["task 14시 콘티", ...publishing, "leave 🌴 연차"]);
});
