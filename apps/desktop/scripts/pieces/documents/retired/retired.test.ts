// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { newRecord } from "../../../../../../contracts/new-record";
import { DB, S } from "../../../core/store";
import { introHTML } from "./intro";
import { pplScheduleHTML } from "./schedule";
import { vantuHTML } from "./vantu";

/** What a reader sees, without what comes from outside. */
const seen = (page: string): string =>
  new DOMParser()
    .parseFromString(page.replace(/<(?:link|iframe)[^>]*>/g, ""), "text/html")
    .body.textContent?.replace(/\s+/g, " ") ?? "";

test("the introduction holds the price list, and alone that when it is not whole", () => {
  const prices = [150_000_000, 100_000_000, 2_500_000, 35_000, 0];
  DB.rates = prices.map((price, at) =>
    newRecord("rates", { group: at % 2 ? "영상" : "기본", item: `<상품 ${at}>`, price, ord: at }),
  );
  const list = seen(introHTML(false));
  for (const text of ["0>1.5억원", "1>1억원", "2>250만원", "3>35,000원", "4>상담 후 안내"])
    expect(list).toContain(`<상품 ${text}`);
  expect([list.includes("진행 절차"), seen(introHTML(true)).includes("진행 절차")]).toEqual([false, true]);
});

test("the schedule names who was chosen, with or without a project", () => {
  expect(seen(pplScheduleHTML())).toContain("고객관리 수신 대상을 선택하면");
  const brand = (id: string, email: string) => newRecord("crm", { id, brand: id, email });
  DB.crm = [brand("루담", "a@brand.example"), brand("세온", ""), brand("모라", "b@brand.example")];
  DB.projects = ["루담", "모라"].map((crm) => newRecord("projects", { crm, title: `${crm} 영상` }));
  S.mailTo = ["루담", "세온"];
  const schedule = seen(pplScheduleHTML());
  for (const text of ["루담 영상", "세온— · —일정 협의 전"]) expect(schedule).toContain(text);
  expect(schedule).not.toContain("모라");
});

test("the brand's page shows six formats, and no price", () => {
  const page = seen(vantuHTML());
  expect(page).toContain("콘텐츠 포맷 6종");
  expect(page).not.toMatch(/\d만 ?원|,000원/);
});
