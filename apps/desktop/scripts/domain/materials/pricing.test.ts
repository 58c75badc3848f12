import { expect, test, vi } from "vitest";
import { PP_BUNDLE, PP_PRESETS } from "../../../../../contracts/programs";
import { salesPlanPricing, withSalesPlanPricing } from "./pricing";

const base = { vantu: 500, morent: 450 };

test("the prices are those of the products, and what has none is left out", () => {
  expect(salesPlanPricing()).toEqual({
    base,
    bundleTiers: [
      { count: 2, percent: 10 },
      { count: 3, percent: 15 },
    ],
    creatorMin: 200,
    creatorMax: 200,
    commerceShop: 200,
  });
  const creator = { price: 1_500_000, priceNote: "최대 1,500 만 원 선" };
  expect(salesPlanPricing({ presets: { ...PP_PRESETS, creator, complan: {} } })).toEqual({
    base,
    creatorMin: 150,
    creatorMax: 1500,
  });
});

test("without a base price there are none at all", () => {
  const warned = vi.spyOn(console, "warn").mockImplementation(() => {});
  expect(salesPlanPricing({ presets: { street: { price: 500 } }, bundle: PP_BUNDLE })).toBeNull();
  expect(warned).toHaveBeenCalledWith(expect.stringContaining("기본 단가 누락"), ["street", "morent"]);
});

test("the copy with prices differs from the other in its title and one script", () => {
  const page = "<html><head><title>가</title></head><body><title>나</title></head></body></html>";
  const pricing = { base };
  expect(withSalesPlanPricing(page, pricing)).toBe(
    `<html><head><title>VANTU 판매 플랜 · 단가 포함</title><script>globalThis.__SALES_PLAN_PRICING__={"base":{"vantu":500,"morent":450}};</script></head><body><title>나</title></head></body></html>`,
  );
  expect([withSalesPlanPricing("<p>", pricing), withSalesPlanPricing(page, null)]).toEqual(["<p>", page]);
});
