// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { newRecord } from "../../../../contracts/new-record";
import { newStaff } from "../core/people";
import { OPEN_LINK_GATEWAY } from "../core/settings";
import { DB, S } from "../core/store";
import { newTask } from "../core/tasks";
import { newBrand } from "./brands";
import { slkCardOf } from "./cards";

beforeEach(() => {
  S.me = "111111";
  DB.staff = [
    newStaff({ id: "111111", name: "김하늘", perm: "member" }),
    newStaff({ id: "222222", name: "박서준", perm: "lead" }),
  ];
  DB.crm = [
    newBrand({
      id: "b1",
      brand: "다솜하우스",
      stage: "nego",
      contact: "—",
      email: "a@a.example",
      budget: 15_000_000,
    }),
  ];
  DB.projects = [
    newRecord("projects", {
      id: "p1",
      title: "가을 캠페인",
      brand: "",
      assignee: "222222",
      due: "2026-09-10",
    }),
  ];
  DB.tasks = [
    newTask({
      id: "t1",
      text: "콘티",
      proj: "p1",
      start: "2026-08-05",
      due: "2026-08-07",
      prog: 40,
      memo: "3안",
    }),
    newTask({ id: "t2", text: "섭외", proj: "p1", done: "2026-08-05", owner: "gone" }),
  ];
  DB.files = [
    newRecord("files", {
      id: "f1",
      name: "견적.pdf",
      kind: "deal",
      by: "222222",
      at: "2026-08-05",
      url: "blob:x",
    }),
    newRecord("files", { id: "f2", name: "영상", kind: "?", url: "https://drive.google.com/1" }),
  ];
});

/** As a colleague reads it. */
const told = (...of: Parameters<typeof slkCardOf>): string | undefined => {
  const card = slkCardOf(...of);
  const rows = card?.rows.map(([label, value]) => `${label} ${value}`).join(", ");
  return card && [card.kind, card.title, rows, card.note, card.due].filter(Boolean).join(" | ");
};

test.each([
  [
    "task",
    "t1",
    "업무 | 콘티 | 담당 김하늘, 기한 8.05 – 8.07, 진행 40%, 프로젝트 가을 캠페인 | 3안 | 2026-08-07",
  ],
  ["task", "t2", "업무 | 섭외 | 담당 —, 기한 미지정, 진행 100%, 프로젝트 가을 캠페인"],
  [
    "proj",
    "p1",
    "프로젝트 | 가을 캠페인 | 담당 박서준, 마감 2026-09-10, 상태 예정, 업무 1/2 완료 | 2026-09-10",
  ],
  ["crm", "b1", "광고주 | 다솜하우스 | 단계 협상, 담당 김하늘, 이메일 a@a.example"],
  ["file", "f1", "자료 | 견적.pdf | 종류 계약 · 견적, 올린이 박서준, 날짜 2026-08-05"],
  ["crm", "gone", undefined],
] as const)("the card of the %s %s", (kind, id, card) => expect(told(kind, id)).toBe(card));

test("amounts are for those who may see money", () => {
  S.me = "222222";
  expect(told("crm", "b1")).toContain("집행 1500만원");
});

test("a card opens its record from outside, and a file where it lies when others reach it there", () => {
  const links = (["task", "crm"] as const).map(
    (kind) => slkCardOf(kind, kind === "task" ? "t1" : "b1")?.link,
  );
  expect(links).toEqual([`${OPEN_LINK_GATEWAY}/open?to=task%3Dt1`, `${OPEN_LINK_GATEWAY}/open?to=crm%3Db1`]);
  expect([slkCardOf("file", "f1")?.link, slkCardOf("file", "f2")?.link]).toEqual([
    `${OPEN_LINK_GATEWAY}/open?to=file%3Df1`,
    "https://drive.google.com/1",
  ]);
});
