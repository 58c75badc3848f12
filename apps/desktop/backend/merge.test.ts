import { describe, expect, test } from "vitest";
import { arrived, merge, same } from "./merge";

const join = (base: object, mine: object, theirs: object) => {
  const { record, clashes } = merge({ id: "a", ...base }, { id: "a", ...mine }, { id: "a", ...theirs });
  const { id, ...rest } = record as unknown as Record<string, unknown>;
  expect(id).toBe("a");
  return { ...rest, clashes };
};

const checklist = (...lines: string[]) =>
  lines.map((line) => ({ t: line.replace(" ✓", ""), done: line.endsWith("✓") }));

describe("joining two people's work", () => {
  test.each([
    ["different fields both survive", { a: 1, b: 1 }, { a: 2, b: 1 }, { a: 1, b: 2 }, { a: 2, b: 2 }, []],
    ["the same change is no clash", { a: 1 }, { a: 2 }, { a: 2 }, { a: 2 }, []],
    ["in the same field mine stands", { a: "" }, { a: "나" }, { a: "너" }, { a: "나" }, ["a"]],
    ["false withdraws a consent", { ok: null }, { ok: false }, { ok: null }, { ok: false }, []],
    [
      "nested values by key",
      { scenes: { x: "1", y: "1" } },
      { scenes: { x: "2", y: "1" } },
      { scenes: { x: "1", y: "2", z: "3" } },
      { scenes: { x: "2", y: "2", z: "3" } },
      [],
    ],
    [
      "a checklist by its wording",
      {
        subs: [
          { t: "촬영", done: false },
          { t: "편집", done: false },
        ],
      },
      {
        subs: [
          { t: "촬영", done: true },
          { t: "편집", done: false },
        ],
      },
      {
        subs: [
          { t: "촬영", done: false },
          { t: "편집", done: true },
          { t: "발행", done: false },
        ],
      },
      {
        subs: [
          { t: "촬영", done: true },
          { t: "편집", done: true },
          { t: "발행", done: false },
        ],
      },
      [],
    ],
    [
      "a checklist in which two lines read the same: the first removed here, the second done there",
      { subs: checklist("검수", "편집", "검수") },
      { subs: checklist("편집", "검수", "발행", "정산") },
      { subs: checklist("검수", "편집", "검수 ✓") },
      { subs: checklist("편집", "검수 ✓", "발행", "정산") },
      [],
    ],
    [
      "the same: the first renamed here, the second done there",
      { subs: checklist("검수", "편집", "검수") },
      { subs: checklist("1차 검수", "편집", "검수") },
      { subs: checklist("검수", "편집", "검수 ✓") },
      { subs: checklist("1차 검수", "편집", "검수 ✓") },
      [],
    ],
    [
      "blocks by id: one removed here, one written there, one added on each side",
      {
        blocks: [
          { id: 1, n: "a" },
          { id: 2, n: "b" },
        ],
      },
      {
        blocks: [
          { id: 2, n: "b" },
          { id: 3, n: "c" },
        ],
      },
      {
        blocks: [
          { id: 1, n: "a" },
          { id: 2, n: "B" },
          { id: 4, n: "d" },
        ],
      },
      {
        blocks: [
          { id: 2, n: "B" },
          { id: 4, n: "d" },
          { id: 3, n: "c" },
        ],
      },
      [],
    ],
    [
      "an order that I changed stays",
      { blocks: [{ id: 1 }, { id: 2 }] },
      { blocks: [{ id: 2 }, { id: 1 }] },
      { blocks: [{ id: 1 }, { id: 2 }, { id: 3 }] },
      { blocks: [{ id: 2 }, { id: 3 }, { id: 1 }] },
      [],
    ],
    [
      "colleagues of a task by who they are",
      { owners: ["a", "b"] },
      { owners: ["a", "b", "c"] },
      { owners: ["d", "a"] },
      { owners: ["d", "a", "c"] },
      [],
    ],
    [
      "comments by who wrote when",
      { comments: [] },
      { comments: [{ by: "a", at: "9:00", text: "네" }] },
      { comments: [{ by: "b", at: "9:00", text: "네" }] },
      {
        comments: [
          { by: "b", at: "9:00", text: "네" },
          { by: "a", at: "9:00", text: "네" },
        ],
      },
      [],
    ],
    [
      "rows of a table by their place, as long as none moves",
      {
        rows: [
          ["영상", 1],
          ["사진", 1],
          ["", 0],
        ],
      },
      {
        rows: [
          ["영상", 2],
          ["사진", 1],
          ["", 0],
        ],
      },
      {
        rows: [
          ["영상", 1],
          ["사진", 3],
          ["", 0],
        ],
      },
      {
        rows: [
          ["영상", 2],
          ["사진", 3],
          ["", 0],
        ],
      },
      [],
    ],
    [
      "rows by all they say, when one is new",
      { rows: [{ n: 1 }, { n: 2 }] },
      { rows: [{ n: 1 }, { n: 5 }] },
      { rows: [{ n: 0 }, { n: 1 }, { n: 2 }] },
      { rows: [{ n: 0 }, { n: 1 }, { n: 5 }] },
      [],
    ],
    [
      "what cannot be told apart stands whole",
      { l: [0, 0] },
      { l: [0] },
      { l: [0, 0, 0] },
      { l: [0] },
      ["l"],
    ],
  ])("%s", (_name, base, mine, theirs, record, clashes) => {
    expect(join(base, mine, theirs)).toEqual({ ...record, clashes });
  });
});

test.each([
  ["it did", { a: 1 }, { a: 2 }, { a: 2 }, { a: 2 }],
  ["it did not", { a: 1 }, { a: 2 }, { a: 1 }, { a: 1 }],
  ["a colleague has written since", { a: 1, b: 1 }, { a: 2, b: 1 }, { a: 2, b: 3 }, { a: 2, b: 1 }],
  [
    "it did, and a colleague has added to the same list",
    { subs: [{ t: "촬영" }] },
    { subs: [{ t: "촬영" }, { t: "편집" }] },
    { subs: [{ t: "촬영" }, { t: "편집" }, { t: "발행" }] },
    { subs: [{ t: "촬영" }, { t: "편집" }] },
  ],
])("nobody knows whether a write arrived: %s", (_name, before, sent, now, base) => {
  expect(arrived(before, sent, now)).toEqual(base);
});

test("values that look alike are not the same", () => {
  const values = [null, false, 0, "", [], {}];
  for (const a of values) for (const b of values) expect(same(a, b)).toBe(a === b);
  expect(same({ a: 1, b: undefined }, { a: 1 })).toBe(true);
  expect(same({ a: 1, b: 2 }, { b: 2, a: 1 })).toBe(true);
});
