// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { Sketch } from "../../../../../contracts";
import { draftOf, followItems, splitItems } from "./checklist";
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

test("items that took each other's text keep their own notes", () => {
  const [first, second, third] = draftOf(subs);
  if (!first || !second || !third) throw new Error("three items");
  [first.t, second.t] = [second.t, first.t];
  expect(Object.fromEntries(followItems(subs, [first, second, third], notes))).toEqual({
    n0: { t: "촬영" },
    n1: { t: "콘티" },
  });
});

test("one line may hold several items", () => {
  expect(splitItems("  콘티 , 촬영·편집 ,, ")).toEqual(["콘티", "촬영", "편집"]);
  expect(splitItems("예산 1,500,000원 확인, 3,4컷 수정,시안 2, 콘티")).toEqual([
    "예산 1,500,000원 확인",
    "3,4컷 수정",
    "시안 2",
    "콘티",
  ]);
});

test("a corrected line finds its item by number, in whatever order the answer comes", () => {
  const answer = "네, 정리했습니다.\n2) 촬영 준비\n 1. 콘티 작성 \n7. 없는 줄\n1. 콘티";
  expect([...readAnswer(answer, 3)]).toEqual([
    [2, "촬영 준비"],
    [1, "콘티"],
  ]);
});
