// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { newStaff } from "../../core/people";
import { DB } from "../../core/store";
import { addressFault, foldersFrom, leaveDaysFrom, numberFault, signInAddress } from "./person-save";

beforeEach(() => {
  DB.staff = [
    newStaff({ id: "100001", workEmail: "harin@kovarin.example" }),
    newStaff({ id: "100002", workEmail: "", googleEmail: "Doyun@gmail.com" }),
  ];
});

test.each([
  ["7.3", 7.5],
  ["-45", -30],
  ["", 0],
  ["하루", 0],
])("leave is adjusted by half days: '%s'", (typed, days) => expect(leaveDaysFrom(typed)).toBe(days));

test("a staff number has six digits of its own, and an address belongs to one person", () => {
  expect(["12456", "1234567", "100001", "200417"].map((id) => !numberFault(id))).toEqual([
    false,
    false,
    false,
    true,
  ]);
  const free = (typed: string, id = "200417") => !addressFault(signInAddress(typed), id);
  expect([
    free("harin@kovarin.example"),
    free("도윤 <Doyun@gmail.com>"),
    free("saerom"),
    free("saerom@kovarin.example, new@kovarin.example"),
    free("구새롬 <new@kovarin.example>"),
    free(""),
  ]).toEqual([false, false, false, false, true, true]);
  expect(signInAddress("구새롬 <Saerom@kovarin.example>;")).toBe("saerom@kovarin.example");
  expect(free("harin@kovarin.example", "100001")).toBe(true);
});

test("whoever may open every folder may open tomorrow's, too", () => {
  expect([foldersFrom(["a", "b"], 2), foldersFrom(["a"], 2), foldersFrom([], 0)]).toEqual([
    null,
    ["a"],
    null,
  ]);
});
