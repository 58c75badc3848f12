// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DB, emptyRecords, type RecordOf, S } from "../../core/store";
import { exportModal, exportSheet, SHEETS } from ".";

let saved: { name: string; content: Blob }[];
const toastText = () => document.querySelector("#toast")?.textContent;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 7, 7, 9, 30) });
  document.body.innerHTML = `<div id="modal"><div id="modal-in"></div></div><div id="toast"></div>`;
  Object.assign(DB, emptyRecords());
  DB.staff = [
    { id: "1", name: "김도윤", perm: "pm", dept: "", role: "" },
    { id: "2", name: "이서연", perm: "member", dept: "", role: "", folders: null },
  ] as RecordOf<"staff">[];
  S.me = "1";
  saved = [];
  const contents: Blob[] = [];
  vi.spyOn(URL, "createObjectURL").mockImplementation(
    (content) => `blob:${contents.push(content as Blob) - 1}`,
  );
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (this: HTMLAnchorElement) {
    saved.push({ name: this.download, content: contents[Number(this.href.slice(5))] as Blob });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** One row of a table by its headings. */
function rowOf(key: string, at = 0): Record<string, unknown> {
  const { h, r } = SHEETS[key]?.build() ?? { h: [], r: [] };
  return Object.fromEntries(h.map((heading, column) => [heading, r[at]?.[column] ?? ""]));
}

const brand = {
  id: "b1",
  brand: 'A "B", C',
  kind: "client",
  stage: "nego",
  owner: "2",
  tier: "core",
  budget: 5,
};

test("advertisers go into a file that spreadsheets open with Korean intact", async () => {
  DB.crm = [brand as RecordOf<"crm">];
  await exportSheet("crm");
  expect(saved[0]?.name).toBe("코바리_광고주 · 고객관리_20260807.csv");
  const bytes = new Uint8Array((await saved[0]?.content.arrayBuffer()) ?? new ArrayBuffer(0));
  expect([...bytes.slice(0, 3)]).toEqual([0xef, 0xbb, 0xbf]);
  const lines = new TextDecoder().decode(bytes).split("\r\n");
  expect(lines).toHaveLength(2);
  expect(lines[0]).toMatch(/^브랜드,담당자명,/);
  expect(lines[1]).toMatch(/^"A ""B"", C",,/);
  expect(rowOf("crm")).toMatchObject({
    ...{ 구분: "계약", "진행 단계": "협상", "내부 담당": "이서연", 등급: "core", "집행 규모": 5 },
    ...{ "접촉 횟수": 0, "최근 접촉일": "", "연결 프로젝트": 0 },
  });
  expect(toastText()).toBe("광고주 · 고객관리 1행을 내보냈어요");
  const days = ["2026-08-04", "2026-08-01"];
  DB.acts = days.map((day) => ({ id: day, at: `${day}T00:00:00.000Z`, crm: "b1" }) as RecordOf<"acts">);
  expect(rowOf("crm")).toMatchObject({ "접촉 횟수": 2, "최근 접촉일": "2026-08-04", "무접촉 일수": 3 });
});

test("amounts and contact data stay with those who may see them, and every column stays", () => {
  DB.crm = [brand as RecordOf<"crm">];
  const phones = ["01012345678", "021234567", "050212345678", "+1 202"];
  DB.influencers = phones.map(
    (phone, id) => ({ id: `${id}`, name: "홍", phone, address: "서울" }) as RecordOf<"influencers">,
  );
  DB.files = [
    { id: "f1", type: "file", name: "공개", parent: null },
    { id: "f2", type: "file", name: "급여", parent: null, pmOnly: true },
  ] as RecordOf<"files">[];
  const shown = SHEETS.influencers?.build().r.map((row) => row[7]);
  expect(shown).toEqual(["010-1234-5678", "02-123-4567", "0502-1234-5678", "+1 202"]);
  expect(SHEETS.files?.count()).toBe(2);
  S.me = "2";
  expect(rowOf("crm")).toMatchObject({ 등급: "", "집행 규모": "" });
  expect(rowOf("influencers")).toMatchObject({ 연락처: "", 주소: "" });
  expect([Object.keys(rowOf("influencers")).length, SHEETS.files?.count()]).toEqual([13, 1]);
});

test("the list keeps three tables for PMs, and says when there is nothing in one", () => {
  const offered = () => {
    exportModal();
    return [...document.querySelectorAll<HTMLElement>("[data-sheet]")];
  };
  const namesOf = () => offered().map(({ dataset }) => dataset.sheet);
  const forPms = namesOf();
  S.me = "2";
  expect(forPms.filter((name) => !namesOf().includes(name))).toEqual(["attend", "capacity", "staff"]);
  offered()[0]?.click();
  expect([saved.length, toastText()]).toEqual([0, "내보낼 자료가 없습니다"]);
});

test("work is told by its dates: late by the due date, in the team's table by the start as well", () => {
  const task = { owner: "2", prog: 50, created: "2026-08-01" };
  DB.tasks = [
    { id: "t1", text: "가", due: "2026-08-06", ...task },
    { id: "t2", text: "나", start: "2026-08-06", ...task },
    { id: "t3", text: "다", due: "2026-08-06", done: "2026-07-31", earlyDays: 6, ...task },
  ] as RecordOf<"tasks">[];
  expect([0, 1, 2].map((at) => rowOf("tasks", at).상태)).toEqual(["기한 초과", "진행 중", "완료"]);
  expect(rowOf("capacity", 1)).toMatchObject({
    "진행 중": 2,
    "기한 초과": 2,
    "최근 7일 완료": 1,
    "평균 진행률": "50%",
    "조기 완료율": "100%",
  });
});

test("an offer comes to what its paper says, and moments are told in local time", () => {
  const offer = {
    id: "p",
    pkgOn: true,
    pkgDis: 10,
    commerce: ["basic"],
    blocks: [{ price: 100 }, { price: 50 }],
  };
  DB.proposals = [offer, { ...offer, pkgOn: false }] as RecordOf<"proposals">[];
  expect(rowOf("proposals")).toMatchObject({
    "콘텐츠 금액": 150,
    공급가액: 2_000_140,
    "합계(VAT 포함)": 2_200_154,
  });
  expect(rowOf("proposals", 1)).toMatchObject({ "패키지 할인": 0, 공급가액: 2_000_150 });
  const at = new Date(2026, 7, 7, 0, 5).toISOString();
  DB.acts = [{ id: "a", at, type: "sms", by: "9" } as RecordOf<"acts">];
  expect(rowOf("acts")).toMatchObject({ 일시: "2026-08-07 00:05", 유형: "call", 기록자: "9" });
  DB.presence = [{ id: "2", state: "in", day: "2026-08-07", inAt: at, at } as RecordOf<"presence">];
  expect([rowOf("attend").출근, rowOf("attend", 1).출근]).toEqual(["", "00:05"]);
});
