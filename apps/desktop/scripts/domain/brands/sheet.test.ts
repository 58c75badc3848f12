import { expect, test } from "vitest";
import { newBrand } from "./brands";
import { readSheet } from "./sheet";

const brands = [
  newBrand({ id: "boram", brand: "보람상점", contact: "정보람" }),
  newBrand({ id: "seoul", brand: "다솜", email: "Seoul@dasom.example" }),
  newBrand({ id: "busan", brand: "다솜", email: "busan@dasom.example", owner: "8" }),
];
const staff = ["7", "8"].map((id) => ({ id, name: "서도윤" }));
const read = (header: string, cells: string[], money = true) =>
  readSheet([header.split(","), cells], { brands, staff, money });
const patchOf = (header: string, cell: string, money = true) =>
  read(`브랜드,${header}`, ["보람상점", cell], money)?.lines[0]?.patch;

test.each([
  ["담당자명", "", { contact: "" }],
  ["담당자명", "########", {}],
  ["구분", "#REF!", {}],
  ["이메일", " Hello@Boram.example", { email: "hello@boram.example" }],
  ["구분", "", { kind: "lead" }],
  ["진행 단계", "협상", { stage: "nego" }],
  ["진행 단계", "협의", {}],
  ["내부 담당", "서도윤", { owner: "7" }],
  ["내부 담당", "", {}],
  ["등급", "core", { tier: "core" }],
  ["등급", "VIP", {}],
  ["집행 규모", "1,200,000원", { budget: 1_200_000 }],
  ["집행 규모", "1.5억", { budget: 150_000_000 }],
  ["집행 규모", "", { budget: 0 }],
  ["집행 규모", "미정", {}],
  ["집행 규모", "1200.5", {}],
  ["집행 규모", "-5만", {}],
])("a cell under %s that says %j changes %j", (header, cell, patch) => {
  expect(patchOf(header, cell)).toEqual(patch);
});

test("of two colleagues with one name, whoever has an advertiser keeps it", () => {
  const cells = ["다솜", "busan@dasom.example", "서도윤"];
  expect(read("브랜드,이메일,내부 담당", cells)?.lines[0]?.patch).toMatchObject({ owner: "8" });
});

test("grades and amounts stay as they are for whoever may not see them", () => {
  expect([patchOf("등급", "core", false), patchOf("집행 규모", "", false)]).toEqual([{}, {}]);
});

test("a line goes to the advertiser of its name, or of its address where several share the name", () => {
  const whose = (...cells: string[]) => {
    const { lines = [], skipped } = read("이메일, 브랜드", cells) ?? {};
    return skipped?.length ? skipped : lines.map(({ id }) => id ?? "new");
  };
  expect(whose("", " 보람상점 ")).toEqual(["boram"]);
  expect(whose("", "보람 상점")).toEqual(["new"]);
  expect(whose("seoul@dasom.example", "다솜")).toEqual(["seoul"]);
  expect(whose("", "다솜")).toEqual(["1번째 줄 다솜"]);
  expect(whose("", "합계")).toEqual(["1번째 줄 합계"]);
  expect(whose("a@b.example", " ")).toEqual(["1번째 줄 a@b.example"]);
  // A row that ends early says nothing about the cells it lacks.
  expect(read("브랜드,담당자명", ["보람상점"])?.lines[0]?.patch).toEqual({});
  expect(read("브랜드명", ["보람상점"])).toBeUndefined();
});
