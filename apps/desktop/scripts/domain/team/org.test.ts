import { beforeEach, expect, test } from "vitest";
import type { OrgUnit } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { DB } from "../../core/store";
import { approverOf, ceoId, isCEO, orgKids, orgLeadOf, orgOf } from "./org";

/** A department with one job for each group of people, written "kim lee". */
const unit = (id: string, parent: string | null, jobs: string[], ranks: OrgUnit["ranks"] = {}) =>
  newRecord("org", {
    id,
    parent,
    jobs: jobs.map((who, at) => ({ id: `${id}${at}`, n: `일 ${at}`, who: who.split(" "), pm: null })),
    ranks,
  });

const ids = (units: readonly OrgUnit[]) => units.map(({ id }) => id).join(" ");

beforeEach(() => {
  DB.org = [
    unit("대표실", null, ["boss"], { boss: "ceo" }),
    unit("제작", "대표실", ["kim", "lee park", "lee"], { lee: "div", park: "div" }),
    unit("편집", "제작", ["kim choi"]),
    unit("영업", "", ["jung"]),
  ];
});

test("the page knows the head of the company and approvers by the records it holds", () => {
  expect([ceoId(), isCEO("boss"), isCEO("kim"), approverOf("kim"), approverOf("lee")]).toEqual([
    "boss",
    true,
    false,
    "lee",
    "boss",
  ]);
  DB.org = [];
  expect([ceoId(), isCEO(""), approverOf("kim")]).toEqual([null, false, null]);
});

test("the most senior person of a department is its head, the first of equals", () => {
  expect(DB.org.map(orgLeadOf)).toEqual(["boss", "lee", "kim", "jung"]);
  expect(orgLeadOf(unit("빈 부서", null, []))).toBeNull();
});

test("a person has a post for each job", () => {
  expect(orgOf("lee").map(({ unit: { id }, job }) => `${id} ${job.n}`)).toEqual(["제작 일 1", "제작 일 2"]);
});

test.each([
  [
    "a tree",
    [
      ["a", null],
      ["b", "a"],
      ["c", "a"],
      ["d", "c"],
    ],
    { top: "a", a: "b c", c: "d" },
  ],
  [
    "a missing parent",
    [
      ["a", "gone"],
      ["b", "a"],
    ],
    { top: "a", a: "b" },
  ],
  [
    "two moved under each other",
    [
      ["x", "b"],
      ["a", "b"],
      ["b", "a"],
    ],
    { top: "a", a: "b", b: "x" },
  ],
  [
    "one that is its own parent",
    [
      ["a", "a"],
      ["b", "a"],
    ],
    { top: "a", a: "b" },
  ],
] as [string, [string, string | null][], Record<string, string>][])(
  "every department has its place: %s",
  (_, departments, places) => {
    const org = departments.map(([id, parent]) => unit(id, parent, []));
    for (const [parent, kids] of Object.entries(places))
      expect(ids(orgKids(parent === "top" ? null : parent, org))).toBe(kids);
  },
);
