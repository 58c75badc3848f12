// @vitest-environment happy-dom
import { beforeEach, describe, expect, test } from "vitest";
import { newRecord } from "../../../../contracts/new-record";
import type { ShareCard } from "../core/hooks";
import { newStaff } from "../core/people";
import { OPEN_LINK_GATEWAY } from "../core/settings";
import { DB, S } from "../core/store";
import { newBrand } from "./brands/brands";
import { docSlkCard, slkCardOf } from "./cards";
import { newProposal } from "./proposals/proposal";
import { newTask } from "./tasks/task";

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
function told(card: ShareCard | undefined): string | undefined {
  const rows = card?.rows.map(([label, value]) => `${label} ${value}`).join(", ");
  return card && [card.kind, card.title, rows, card.note, card.due].filter(Boolean).join(" | ");
}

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
] as const)("the card of the %s %s", (kind, id, card) => expect(told(slkCardOf(kind, id))).toBe(card));

test("amounts are for those who may see money", () => {
  S.me = "222222";
  expect(told(slkCardOf("crm", "b1"))).toContain("집행 1500만원");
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

describe("the card of a document", () => {
  const scenes = (count: number) => ({
    id: `k${count}`,
    preset: null,
    title: "영상",
    rows: [{ k: "콘텐츠 구조", v: Array(count).fill("· 씬").join("\n") }],
  });
  const stamp = new Date("2026-08-05T09:00:00").toISOString();
  beforeEach(() => {
    DB.scripts = [
      newRecord("scripts", {
        id: "s1",
        brand: "옛 이름",
        product: "세트업",
        at: "2026-08-05",
        blocks: [scenes(3), scenes(4)],
        scenes: {
          "k3:0": { line: "안녕하세요" },
          "k4:1": { line: "네" },
          "k4:2": { line: " " },
          __head: { title: "1화" },
        },
      }),
      newRecord("scripts", { id: "s2" }),
    ];
    DB.proposals = [newProposal({ id: "r1", crm: "b1", updated: "2026-08-07" })];
    DB.contracts = [
      newRecord("contracts", {
        id: "c1",
        company: "",
        status: "confirmed",
        amount: 5_500_000,
        at: stamp,
        pdfAt: stamp,
      }),
    ];
  });

  test.each([
    ["script", "s1", "대본 | 1화 | 광고주 다솜하우스, 제품 세트업, 씬 2/7, 상태 작성 중, 고친 날 2026-08-05"],
    ["script", "s2", "대본 | OOO | 광고주 다솜하우스, 씬 0, 상태 비어 있음"],
    ["prop", "r1", "제안서 | 다솜하우스 콘텐츠 캠페인 제안서 | 상태 작성 중, 콘텐츠 1편, 고친 날 2026-08-07"],
    [
      "contract",
      "c1",
      "계약서 | 다솜하우스 PPL 광고 계약서 | 상태 확인됨, PDF 2026-08-05, 고친 날 2026-08-05",
    ],
    ["contract", "gone", undefined],
  ] as const)("%s %s", (kind, id, card) => expect(told(docSlkCard(kind, id, DB.crm[0]))).toBe(card));

  test("shows amounts to those who may see money", () => {
    S.me = "222222";
    expect(told(docSlkCard("prop", "r1"))).toContain("금액 5,500,000원");
    expect(told(docSlkCard("contract", "c1"))).toMatch(/계약서 \| PPL 광고 계약서 \| .*금액 5,500,000원/);
  });
});
