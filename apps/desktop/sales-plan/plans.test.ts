import { expect, test } from "vitest";
import { salesPlanPricing } from "../scripts/domain/materials/pricing";
import {
  type Choice,
  type Custom,
  type GoalKey,
  goals,
  type IndustryKey,
  industries,
  type PlanKey,
  plans,
} from "./choices";
import { INTAKE_INDUSTRY, INTAKE_RULES, scoreRules } from "./concerns";
import { prepFor } from "./preparation";
import { cardPrice, tablePrices } from "./prices";
import { mailsOf, stagesOf, summaryOf } from "./proposal";

const pricing = salesPlanPricing();
const PLAIN: Custom = { base: "single", commerce: "none" };
const keysOf = <Key extends string>(table: Record<Key, unknown>) => Object.keys(table) as Key[];

test("every choice gives whole sentences, both lists and a summary of eight lines", () => {
  const choices = keysOf(industries).flatMap((industry) =>
    keysOf(goals).flatMap((goal) =>
      keysOf(plans).map((plan): Choice => ({ industry, goal, plan, custom: PLAIN })),
    ),
  );
  expect(choices).toHaveLength(6 * 4 * 7);
  for (const choice of choices) {
    const { ours, theirs } = prepFor(choice);
    const stages = stagesOf(choice);
    const mail = decodeURIComponent(mailsOf(null, choice).quote);
    expect(mail).toContain(summaryOf(null, choice));
    const all = [summaryOf(pricing, choice), ...ours, ...theirs, ...stages.flatMap(Object.values)];
    expect(all.join("\n")).not.toMatch(/undefined|null|NaN|\[object|: *(?:\n|·)|만원만원/);
    expect(summaryOf(pricing, choice).split("\n")).toHaveLength(8);
    expect([stages.length, ours.length >= 5, theirs.length >= 5]).toEqual([5, true, true]);
  }
});

test("the company names a product with the particle that fits it", () => {
  const secondOf = (industry: IndustryKey) =>
    stagesOf({ industry, goal: "sales", plan: "stock", custom: PLAIN })[1]?.text;
  expect(secondOf("beauty")).toContain("포켓룩 메인 콘텐츠를 ");
  expect(secondOf("fashion")).toContain("모렌토코리아 협업을 ");
});

test("cards and table show the prices of the chosen industry", () => {
  const pricesOf = (industry: IndustryKey, custom = PLAIN) =>
    keysOf(plans).map((plan) => cardPrice(pricing, { industry, plan, custom }));
  const agreed = ["상담 후 안내", "별도 협의", "별도 협의"];
  expect(pricesOf("beauty")).toEqual(["500만원", "900만원", "700만원", ...agreed, "500만원"]);
  expect(pricesOf("fashion", { base: "bundle", commerce: "shop" })).toEqual([
    "450만원",
    "810만원",
    "650만원",
    ...agreed,
    "1,010만원",
  ]);
  expect(pricesOf("food", { base: "single", commerce: "creator" }).at(-1)).toBe("상담 후 안내");
  expect(pricing && Object.values(tablePrices(pricing, "fashion"))).toEqual([
    "500만원",
    "450만원",
    "810만원",
    "200만원–200만원",
    "+200만원",
    "상담 후 안내",
  ]);
  const range = { base: { vantu: 500, morent: 450, pklook: 650 }, creatorMin: 200, creatorMax: 300 };
  expect(tablePrices(range, "beauty")).toMatchObject({
    priceVantu: "500만원–650만원",
    priceBundle: "1,300만원",
    priceCreator: "200만원–300만원",
  });
  expect(tablePrices(range, "food").priceBundle).toBe("1,000만원");
  const bare = { base: { vantu: 500, morent: 450 } };
  expect(cardPrice(bare, { industry: "beauty", plan: "bundle", custom: PLAIN })).toBe("1,000만원");
});

test.each<[string, [GoalKey, PlanKey] | undefined, IndustryKey?]>([
  ["화장품 판매가 안 돼요", ["sales", "commerce"], "beauty"],
  ["매출이 떨어짐", ["sales", "commerce"]],
  ["우리 동네 짐 회원 상담", ["lead", "single"], "sports"],
  ["예산을 썼는데 효과가 있을지 걱정입니다", ["sales", "stock"]],
  ["바이럴이 안 돼요", ["capture", "seeding"]],
  ["피부과 예약 문의", ["lead", "single"], "beauty"],
  ["안녕하세요", undefined],
])("%s", (concern, found, industry) => {
  const rule = scoreRules(concern, INTAKE_RULES);
  expect(rule ? [rule.goal, rule.plan] : undefined).toEqual(found);
  expect(scoreRules(concern, INTAKE_INDUSTRY)?.industry).toBe(industry);
});
