import { afterEach, describe, expect, test } from "vitest";
import { PROGRAM_KEYS, type Rate } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { DB } from "../../core/store";
import { ctPrograms } from "../contracts/programmes";
import { salesPlanPricing } from "../materials/pricing";
import { ppBlock } from "./proposal";
import { nextOrd, type RateLine, ratesFromPrograms, rateTree, soldOtherwise } from "./rates";

const rate = (id: string, bm: string, ord: number, parent: string | null = null): Rate =>
  newRecord("rates", { id, item: id, bm, ord, parent });
const told = (line: RateLine): string =>
  "head" in line ? `[${line.head}]` : `${line.rate.id}${line.under ? ` + ${line.under}` : ""}`;
const tree = (...rates: Rate[]): string => rateTree(rates).map(told).join(", ");

describe("the price list", () => {
  test.each<[string, Rate[], string]>([
    ["is empty without rates", [], ""],
    [
      "has its sections in one order, and what is added right below its product",
      [rate("씨딩", "seeding", 1), rate("옵션", "channel", 1, "영상"), rate("영상", "channel", 2)],
      "[채널 광고], 영상, 옵션 + 영상, [씨딩], 씨딩",
    ],
    [
      "goes by place, then id, however the server has sent it",
      [rate("c", "channel", 2), rate("b", "channel", 1), rate("a", "channel", 1), rate("d", "channel", 0)],
      "[채널 광고], d, a, b, c",
    ],
    [
      "takes a rate for a main product once its own is gone",
      [rate("b", "channel", 2), rate("a", "channel", 1, "gone")],
      "[채널 광고], a, b",
    ],
    [
      "shows what belongs to a product of another model there alone",
      [rate("a", "channel", 1, "s"), rate("s", "seeding", 1), rate("b", "channel", 2)],
      "[채널 광고], b, [씨딩], s, a + s",
    ],
    [
      "gathers what nobody has classified at its end",
      [rate("x", "", 1), rate("y", "ppl", 0, "a"), rate("a", "channel", 1)],
      "[채널 광고], a, y + a, [분류 안 됨], y, x",
    ],
    [
      "loses nothing that hangs on an added or an unclassified rate, on itself or in a circle",
      [
        rate("a", "channel", 9),
        rate("b", "channel", 1, "a"),
        rate("c", "channel", 1, "b"),
        rate("d", "channel", 2, "x"),
        rate("e", "channel", 3, "e"),
        rate("f", "seeding", 1, "g"),
        rate("g", "seeding", 2, "f"),
        rate("x", "", 1),
      ],
      "[채널 광고], a, b + a, c, d, e, [씨딩], f, g, [분류 안 됨], x",
    ],
  ])("%s", (_, rates, lines) => expect(tree(...rates)).toBe(lines));

  test("puts new rates last", () => {
    expect([nextOrd([]), nextOrd([rate("a", "channel", 7), rate("b", "channel", 3)])]).toEqual([1, 8]);
  });
});

test("begins as the product master has it", () => {
  const rates = ratesFromPrograms();
  const named = (name: string) => rates.find(({ item }) => item === name);
  expect(rates.map(({ ord }) => ord)).toEqual(rates.map((_, index) => index + 1));
  expect(named("외부 카드뉴스")).toMatchObject({
    bm: "cardnews",
    group: "채널 광고",
    price: 0,
    parent: null,
  });
  expect(named("씨딩 · 월별")).toMatchObject({ bm: "seeding", group: "씨딩" });
  expect(named("풀패키지 확장")?.parent).toBe(named("크리에이터 개인 채널 확장 옵션")?.id);
  expect(rates.every(({ spec }) => spec.length > 0)).toBe(true);
});

describe("a price that a PM has changed", () => {
  const changed = (item: string, price: number): Rate => newRecord("rates", { item, price });
  afterEach(() => {
    DB.rates = [];
  });

  test("holds wherever the programme is offered, and for no other", () => {
    const offers = () => [
      salesPlanPricing(),
      ctPrograms([]),
      PROGRAM_KEYS.map((key) => ({ ...ppBlock(key), id: "" })),
    ];
    const [before, ...others] = offers();
    DB.rates = ratesFromPrograms();
    expect(offers()).toEqual([before, ...others]);
    DB.rates = [
      { ...changed("포켓룩 메인 콘텐츠", 9_000_000), ord: 9 },
      changed("길거리 인터뷰 2편 패키지", 9_000_000),
      changed("모렌토 코리아 협업", 0),
      changed("포켓룩  메인", 6_500_000),
      changed("통합 마케팅 플랜", 2_500_000),
      changed("PR · 퍼스널 브랜딩 (타투)", 1_500_000),
      { ...changed("PR · 퍼스널 브랜딩", 3_000_000), ord: 9 },
    ];
    const offered = (["pklook", "street", "morent", "complan", "pr"] as const).map(
      (key) => ppBlock(key).price,
    );
    expect(offered).toEqual([6_500_000, 5_000_000, 4_500_000, 2_500_000, 3_000_000]);
    expect(ctPrograms([]).find(({ k }) => k === "pklook")?.price).toBe(6_500_000);
    const base = { vantu: 500, morent: 450, pklook: 650 };
    expect(salesPlanPricing()).toEqual({ ...before, base, commerceShop: 250 });
  });

  test.each<[edit: string, item: string, as: Partial<Rate>, told: string]>([
    ["another way to write it", "V·MAGAZINE 캐러셀", { item: "v-magazine 캐러셀", price: 1 }, ""],
    ["another name", "포켓룩 메인 콘텐츠", { item: "포켓룩 콘텐츠" }, "pklook 5000000"],
    ["an option's price, as offers hold its key alone", "통합 마케팅 플랜", { price: 1 }, "complan 2000000"],
    ["a second line", "씨딩 · 월별", { item: "모렌토 코리아", price: 1 }, "morent 4500000"],
    ["a second line without a price", "씨딩 · 월별", { item: "모렌토 코리아" }, ""],
    ["no price", "모렌토 코리아 협업", { price: 0 }, "morent 4500000"],
    ["a former name", "PR · 퍼스널 브랜딩", { item: "PR · 퍼스널 브랜딩 (타투)", price: 1 }, ""],
  ])("is told of where new offers have another one: %s", (_, item, as, told) => {
    const rates = ratesFromPrograms();
    expect(soldOtherwise(rates)).toEqual([]);
    Object.assign(rates.find((one) => one.item === item) ?? {}, as);
    expect(
      soldOtherwise(rates)
        .map(({ key, price }) => `${key} ${price}`)
        .join(),
    ).toBe(told);
  });
});
