// @vitest-environment happy-dom
import { afterAll, beforeEach, expect, test } from "vitest";
import type { Leave, OrgUnit } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { newStaff } from "../../core/people";
import { sync } from "../../core/records/sync";
import { DB, S } from "../../core/store";
import {
  annualOf,
  annualTxt,
  covers,
  kindTxt,
  leaveDays,
  leaveWarning,
  lvChangeMyTurn,
  lvFirstStep,
  lvMyTurn,
  lvNotify,
  lvStatus,
  lvWaiting,
} from "./leave";

const leave = (from: string, to: string, fields: Partial<Leave> = {}): Leave =>
  newRecord("leaves", { staff: "kim", kind: "연차", from, to, status: "ok", ...fields });

beforeEach(() => {
  DB.leaves = [];
  DB.org = [];
  DB.notes = [];
});
// Notices that nobody waits for are still on their way.
afterAll(() => sync().end());

/** The sentence, its bold parts in stars. */
const sentence = (joinDate: string, now: string, leaveAdj = 0, leaves: Leave[] = []) => {
  DB.staff = [newStaff({ id: "kim", joinDate, leaveAdj })];
  return annualTxt(annualOf("kim", now, leaves))
    .map(({ text, bold }) => (bold ? `*${text}*` : text))
    .join("");
};

test.each([
  ["2026-07-20", "2026-08-09", 0, "법정 2일 · 0일 사용 · 2일 남음 · 다음 9/1 (+1일)"],
  ["2026-07-20", "2026-07-20", 0, "법정 1일 · 0일 사용 · 1일 남음 · 다음 8/1 (+1일)"],
  ["2026-01-31", "2026-01-31", 0, "법정 1일 · 0일 사용 · 1일 남음 · 다음 2/1 (+1일)"],
  ["2025-12-01", "2025-12-31", 0, "법정 1일 · 0일 사용 · 1일 남음 · 다음 1/1 (+1일)"],
  ["2025-11-20", "2026-08-09", 1.5, "법정 10일 +1.5일 = *11.5일* · 0일 사용 · 11.5일 남음 · 다음 9/1 (+1일)"],
  ["2025-08-10", "2026-08-09", 0, "법정 11일 · 0일 사용 · 11일 남음"],
  ["2025-08-10", "2026-08-10", 0, "법정 15일 · 0일 사용 · 15일 남음"],
  ["2023-03-15", "2026-08-09", 0, "법정 16일 · 0일 사용 · 16일 남음"],
  ["2020-05-04", "2026-08-09", 0, "법정 17일 · 0일 사용 · 17일 남음"],
  ["1990-05-04", "2026-08-09", -2, "법정 25일 -2일 = *23일* · 0일 사용 · 23일 남음"],
  ["2025-01-02", "2026-08-09", -20, "아직 발생 전"],
  ["2026-08-01", "2026-08-09", -1, "아직 발생 전 · 다음 연차 9/1 (+1일)"],
])("who joined %s has on %s, with %s days given: %s", (joined, now, given, text) => {
  expect(sentence(joined, now, given)).toBe(text);
});

test("leave counts from the last anniversary, also while it waits, and only of the kinds that cost days", () => {
  const taken = [
    leave("2026-04-03", "2026-04-06"),
    leave("2026-05-01", "2026-05-02", { kind: "반차", half: "am", status: "wait1" }),
    leave("2026-01-05", "2026-01-05"),
    leave("2026-06-01", "2026-06-02", { kind: "긴급 휴가" }),
    leave("2026-06-03", "2026-06-04", { kind: "공가" }),
    leave("2026-06-08", "2026-06-10", { status: "no" }),
    leave("2026-06-08", "2026-06-10", { staff: "lee" }),
  ];
  expect(sentence("2024-03-15", "2026-08-09", 0, taken)).toBe("법정 15일 · 4.5일 사용 · 10.5일 남음");
  expect(annualOf("kim", "2026-08-09", taken)).toMatchObject({ since: "2026-03-15", years: 2, months: 28 });
  const many = [leave("2026-07-01", "2026-07-16")];
  expect(sentence("2024-03-15", "2026-08-09", 0, many)).toBe("법정 15일 · 16일 사용 · *1일 초과*");
});

test("leave that began before the anniversary costs nothing in the new year, wherever it ends", () => {
  const taken = [
    leave("2026-04-30", "2026-05-06"),
    leave("2026-05-20", "2026-05-20", { kind: "반차", half: "pm" }),
    leave("2026-06-01", "2026-06-02", { kind: "공가" }),
  ];
  expect(sentence("2020-05-04", "2026-08-09", 0, taken)).toBe("법정 17일 · 0.5일 사용 · 16.5일 남음");
});

test.each([
  [
    "연차",
    "2026-08-06",
    "2026-08-10",
    "1주일이 안 남았어요 (D-3) · 팀에 미리 알려주세요 · 남은 연차(2일)보다 3일 많아요",
  ],
  ["긴급 휴가", "2026-08-03", "2026-08-10", "1주일이 안 남았어요 (D-0) · 팀에 미리 알려주세요"],
  ["연차", "2026-08-10", "2026-08-11", ""],
  ["연차", "2026-08-10", "", ""],
  ["반차", "2026-08-02", "2026-08-20", "지난 날짜예요"],
  ["연차", "", "2026-08-20", ""],
] as const)("before %s from %s to %s is asked for on a Monday: %s", (kind, from, to, warning) => {
  DB.staff = [newStaff({ id: "kim", joinDate: "2025-11-20", leaveAdj: -8 })];
  const monday = "2026-08-03";
  expect(leaveWarning({ kind, from, to }, annualOf("kim", monday), monday)).toBe(warning);
});

test("freelancers and people without a day of joining have no yearly leave", () => {
  DB.staff = [newStaff({ id: "kim" }), newStaff({ id: "lee", emp: "part", joinDate: "2020-01-01" })];
  expect([annualOf("kim"), annualOf("lee"), annualOf("gone"), annualTxt(null)]).toEqual([
    null,
    null,
    null,
    [],
  ]);
});

test("a half day is half a day on its first day, whatever end an older record names", () => {
  const half = leave("2026-08-03", "2026-08-05", { kind: "반차", half: "pm" });
  expect([leaveDays(half), kindTxt(half), covers(half, "2026-08-03"), covers(half, "2026-08-04")]).toEqual([
    0.5,
    "반차 오후",
    true,
    false,
  ]);
  const long = leave("2026-08-07", "2026-08-10", { status: "wait1" });
  expect([leaveDays(long), kindTxt(long), covers(long, "2026-08-10"), covers(long, "2026-08-11")]).toEqual([
    4,
    "연차",
    true,
    false,
  ]);
  expect(covers({ ...long, status: "no" }, "2026-08-08")).toBe(false);
});

test("older leave without steps reads as approved, or as waiting for the last one", () => {
  const [none, wait] = [undefined, "wait"].map((status) => ({ status }) as unknown as Leave);
  expect([none, wait].map((old) => old && [lvStatus(old), lvWaiting(old)])).toEqual([
    ["ok", false],
    ["wait2", true],
  ]);
});

test("first the direct superior decides, then the head of the company, and without one any PM", () => {
  const job = (...who: string[]) => ({ id: who.join(), n: "", who, pm: null });
  const org: OrgUnit[] = [
    newRecord("org", { id: "top", jobs: [job("boss")], ranks: { boss: "ceo" } }),
    newRecord("org", { id: "team", parent: "top", jobs: [job("lee", "kim")], ranks: { lee: "lead" } }),
  ];
  DB.staff = ["boss", "lee", "kim"].map((id) => newStaff({ id }));
  DB.staff.push(newStaff({ id: "pm1", perm: "pm" }), newStaff({ id: "pm2", perm: "pm" }));
  const withdrawn = leave("2026-08-10", "2026-08-10", {
    change: { kind: "del", by: "kim", at: "", why: "", status: "wait1" },
  });
  const turns = (one: Leave, test = lvMyTurn) =>
    DB.staff.flatMap(({ id }) => {
      S.me = id;
      return test(one) ? id : [];
    });
  const at = (status: Leave["status"]) => leave("2026-08-10", "2026-08-10", { status });

  DB.org = org;
  expect([turns(at("wait1")), turns(at("wait2")), turns(at("ok")), turns(withdrawn)]).toEqual([
    ["lee"],
    ["boss"],
    [],
    [],
  ]);
  expect([turns(withdrawn, lvChangeMyTurn), turns(at("wait1"), lvChangeMyTurn)]).toEqual([["lee"], []]);
  expect([lvFirstStep("kim"), lvFirstStep("boss")]).toEqual(["wait1", "wait2"]);

  DB.org = [];
  expect([turns(at("wait1")), turns(at("wait2")), lvFirstStep("kim")]).toEqual([
    ["pm1", "pm2"],
    ["pm1", "pm2"],
    "wait2",
  ]);
  lvNotify(at("wait2"), "연차 신청 · 김", "08-10 연차");
  expect(DB.notes.map(({ to, go }) => `${to} ${go}`)).toEqual(["pm1 roster", "pm2 roster"]);
});
