// @vitest-environment happy-dom
import { beforeEach, expect, it } from "vitest";
import type { Staff } from "../../../../contracts";
import { kindOfNotice, noteKind, pushNote } from "./notes";
import { DB } from "./store";

beforeEach(() => {
  DB.notes.splice(0);
  DB.staff.splice(0, 1, { id: "100002" } as Staff);
});

it("cuts long texts to what the server keeps, and leads home when no screen is named", () => {
  pushNote("100002", { title: "가".repeat(300) });
  pushNote("100002", { title: "가".repeat(301), desc: "나".repeat(1001), go: "roster" });
  const [whole, cut] = DB.notes;
  expect(whole).toMatchObject({ title: "가".repeat(300), desc: "", go: "dash", read: false });
  expect(cut).toMatchObject({ title: `${"가".repeat(299)}…`, desc: `${"나".repeat(999)}…`, go: "roster" });
});

it("writes to nobody who is not on the roster", () => {
  for (const to of ["", null, "999999"]) pushNote(to, { title: "새 업무" });
  expect(DB.notes).toEqual([]);
});

it("knows the kind from the writer, else from the wording", () => {
  pushNote("100002", { title: "정산 정보 도착", kind: "req" });
  expect(DB.notes.map(kindOfNotice)).toEqual(["req"]);
  const titles = ["요청 수락됨 · 콘티", "배정 요청", "새 업무가 왔어요", "새 메일", "연차 승인됨"];
  expect(titles.map(noteKind)).toEqual(["req", "req", "task", "mail", "etc"]);
});
