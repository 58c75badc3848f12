// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { Sketch } from "../../../../../contracts";
import { draftOf, followItems, itemsOf, splitItems } from "./checklist";
import { readAnswer } from "./tidy";

const subs = ["콘티", "촬영", "편집"].map((t) => ({ t, done: false }));
const notes = subs.map(({ t }, at) => ({ id: `n${at}`, t, used: "task" })) as Sketch[];

test("only an edited item renames its note, and only a removed one lets it go", () => {
  const drafts = draftOf(subs);
  const [, shoot, cut] = drafts;
  if (!shoot || !cut) throw new Error("three items");
  cut.t = "2차 편집";
  // The first is removed, one is added: the ones in between keep their notes whatever their place is now.
  expect([...followItems(subs, [{ t: "새 항목", done: false }, shoot, cut], notes)]).toEqual([
    ["n2", { t: "2차 편집" }],
    ["n0", { used: null }],
  ]);
  expect(followItems(subs, draftOf(subs), notes).size).toBe(0);
});

test("what a newer server adds to an item stays with it", () => {
  const items = [{ t: "콘티", done: false, due: "2026-08-11" }];
  expect(itemsOf(draftOf(items))).toEqual(items);
});

test("items that took each other's text keep their own notes", () => {
  const [first, second, third] = draftOf(subs);
  if (!first || !second || !third) throw new Error("three items");
  [first.t, second.t] = [second.t, first.t];
  expect(Object.fromEntries(followItems(subs, [first, second, third], notes))).toEqual({
    n0: { t: "촬영" },
    n1: { t: "콘티" },
  });
});

test.each([
  "콘티 작성",
  "예산 1,500,000원 확인",
  "제품 12,000개 입고 확인",
  "가격표에 2,900원 넣기",
  "조회수 1,234,567 캡처",
  "3,4컷 수정",
  "1,2차 시안 비교",
  "8·15 행사 자막",
  "2·3분기 결산",
  "썸네일 A/B 비교",
  "자막 01:23 오타",
  "BGM 3곡 고르기 (밝은 느낌)",
])("one item stays one: %s", (typed) => expect(splitItems(typed)).toEqual([typed]));

test.each([
  ["  콘티 , 촬영·편집 ,, ", ["콘티", "촬영", "편집"]],
  ["콘티,촬영,편집", ["콘티", "촬영", "편집"]],
  ["콘티·촬영·편집", ["콘티", "촬영", "편집"]],
  ["소품 · 의상 · 메이크업", ["소품", "의상", "메이크업"]],
  ["시안 2, 콘티", ["시안 2", "콘티"]],
  ["시안 2,콘티 3", ["시안 2", "콘티 3"]],
  ["시안 1, 2, 3", ["시안 1", "2", "3"]],
  ["1차 편집·2차 편집", ["1차 편집", "2차 편집"]],
  ["촬영, 10,000원 정산", ["촬영", "10,000원 정산"]],
  ["10,000원 정산,촬영", ["10,000원 정산", "촬영"]],
  ["헤더 변경, 8·15 자막, 3,4컷", ["헤더 변경", "8·15 자막", "3,4컷"]],
  ["제품컷,", ["제품컷"]],
  [", 제품컷", ["제품컷"]],
  [" , · ", []],
])("one line may hold several items: %s", (typed, items) => expect(splitItems(typed)).toEqual(items));

test("a corrected line finds its item by number, in whatever order the answer comes", () => {
  const answer = "네, 정리했습니다.\n2) 촬영 준비\n 1. 콘티 작성 \n7. 없는 줄\n1. 콘티";
  expect([...readAnswer(answer, 3)]).toEqual([
    [2, "촬영 준비"],
    [1, "콘티"],
  ]);
});
