import { afterEach, describe, expect, test } from "vitest";
import { PROGRAM_KEYS, type Rate } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { DB } from "../../core/store";
import { ctPrograms } from "../contracts/programmes";
import { salesPlanPricing } from "../materials/pricing";
import { ppBlock } from "./proposal";
import { nextOrd, type RateLine, ratesFromPrograms, ratesFromText, rateTree, soldOtherwise } from "./rates";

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

test.each([
  [
    "copied cells keep their commas",
    "그룹\t상품\t사양\t금액\n벤타\t룩\t영상, 사진, 원본, 자막\t4,000,000원\r\n\t컷",
    "벤타/룩/영상, 사진, 원본, 자막/4000000 기타/컷//0",
  ],
  [
    "a file has them between its cells",
    'Group,item\n제휴,카드,"가, 나","350,000"\n한 칸',
    "제휴/카드/가, 나/350000",
  ],
  [
    "typed by hand, an amount keeps its commas",
    "벤타, 룩, 영상, 4,000,000\n벤타, 컷, , 50만",
    "벤타/룩/영상/4000000 벤타/컷//500000",
  ],
  ["the first line has no group", "\t룩\t영상\t500만\n", "기타/룩/영상/5000000"],
  [
    "headings say what a column is, in whatever order, below a title, and wherever they stand again",
    "벤타 단가표\t\t\t(VAT 별도)\t\nNo\t그룹\t상품명\t단가 (만원)\t사양\n1\t벤타\t룩\t400\t영상\n\t협업\t\t\t\nNo\t그룹\t상품명\t단가 (만원)\t사양\n2\t\t컷\t별도 협의\t",
    "벤타/룩/영상/4000000 기타/컷//0",
  ],
  [
    "typed by hand, an amount keeps its commas between other cells",
    "상품,금액,수량\n룩,4,000,000,100\n컷,500000,100",
    "기타/룩//4000000 기타/컷//500000",
  ],
  [
    "the heading has the unit, and the last line the sum",
    "그룹\t상품\t사양\t비용(만원)\n벤타\t룩\t-\t500\n합계\t\t\t500",
    "벤타/룩//5000000",
  ],
  [
    "the unit stands above the table",
    "벤타 단가표\t\t\t(단위: 천원)\n그룹\t상품\t사양\t금액\n벤타\t룩\t-\t5,000\n벤타\t컷\t-\t50만",
    "벤타/룩//5000000 벤타/컷//500000",
  ],
  [
    "the unit stands there alone, and what we pay ourselves beside the price",
    "벤타 단가표\t\t\t(천원)\n그룹\t상품\t비용\t판매가\n벤타\t룩\t1,000\t5,000",
    "벤타/룩//5000000",
  ],
  [
    "a unit above that is not that of the amounts",
    "채널\t\t팔로워(만)\t\n그룹\t상품\t사양\t금액\n벤타\t룩\t-\t50,000",
    "벤타/룩//50000",
  ],
])("a pasted table becomes a price list: %s", (_, text, lines) => {
  const { rates } = ratesFromText(text);
  expect(rates.map(({ group, item, spec, price }) => [group, item, spec, price].join("/")).join(" ")).toBe(
    lines,
  );
  expect(rates.map(({ ord }) => ord)).toEqual(rates.map((_, at) => at + 1));
});

test.each([
  ["no amounts", "벤타\t룩\t영상\t5%\n벤타\t컷\t영상\t협의\n벤타\t숏\t영상\t무료", ["5%"], []],
  [
    "what a narrow column shows",
    "벤타\t룩\t영상\t4E+06\n벤타\t컷\t영상\t########",
    ["4E+06", "########"],
    [],
  ],
  ["a number that may be 만 or 천", "벤타\t룩\t영상\t500\n벤타\t컷\t영상\t500원", ["500"], []],
  ["a name that came out of a broken formula", "벤타\t#REF!\t영상\t400만", ["#REF!"], []],
  ["a column in front that nobody has named", "1\t벤타\t룩\t영상\t400만", ["영상"], []],
  ["a heading without amounts", "No\t그룹\t상품\t사양\n1\t벤타\t룩\t영상", [], ["금액"]],
  ["amounts with VAT", "상품\t금액(VAT 포함)\n룩\t330만", [], [], true],
  ["a note below that VAT is in them", "상품\t금액\n룩\t330만\n※ 부가세 10% 포함\t", [], [], true],
  [
    "nothing, where VAT is named and not in them",
    "월 단위 단가표 (단위: KRW)\t\n상품\t금액\n룩\t500만 (VAT 포함가 550만)\n※ VAT 별도, 세금계산서는 VAT 포함 금액\t\n※ 부가세가 포함되지 않은 금액\t",
    [],
    [],
  ],
  [
    "nothing, where a note beside prices without VAT tells what is paid",
    "상품\t금액 (VAT 별도)\n룩\t300만\n※ 입금은 VAT 포함 금액으로 부탁드립니다\t",
    [],
    [],
  ],
  [
    "a unit above that nobody knows",
    "단가표 (단위: 1,000원)\t\n상품\t금액\n룩\t5,000",
    ["단가표 (단위: 1,000원)"],
    [],
  ],
  ["amounts by an unknown name", "그룹\t상품\t견적가\n벤타\t룩\t400만", [], ["금액"]],
  ["the same beside what we pay", "그룹\t상품\t비용\t제안가\n벤타\t룩\t150만\t400만", [], ["금액"]],
])(
  "what cannot be read is told, and not taken for another: %s",
  (_, text, unread, missing, hasVat = false) => {
    expect(ratesFromText(text)).toMatchObject({ unread, missing, hasVat });
  },
);
