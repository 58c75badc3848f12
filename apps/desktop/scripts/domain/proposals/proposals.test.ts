import { beforeEach, describe, expect, test } from "vitest";
import { type Proposal, programOf } from "../../../../../contracts";
import { DB, S } from "../../core/store";
import { newBrand } from "../brands/brands";
import { costOf, PP_COMMERCE, ppAutoDis, ppSum } from "./pricing";
import { makerOf, newBlock, newProposal, pieceNumber, ppBlock, ppOf, ppTitle } from "./proposal";

beforeEach(() => {
  S.me = "111111";
  DB.crm = [newBrand({ id: "b1", brand: "다솜하우스" })];
});

test.each([
  [1, 9_000_000, 0],
  [2, 10_000_000, 1_000_000],
  [3, 13_500_000, 2_030_000],
  [7, 13_500_000, 2_030_000],
  [3, 0, 0],
  [3, Number.NaN, 0],
  [0, 5_000_000, 0],
])("%d pieces for %d won together cost %d less", (count, sum, discount) =>
  expect(ppAutoDis(count, sum)).toBe(discount),
);

describe("what a proposal comes to", () => {
  const offer = (more: Partial<Proposal> = {}) =>
    newProposal({ blocks: (["pklook", "street", "magazine"] as const).map(ppBlock), ...more });

  test.each<[string, Partial<Proposal>, sup: number, tot: number]>([
    ["three pieces with the discount for them", {}, 11_470_000, 12_617_000],
    ["a discount typed by hand", { pkgDis: 1_500_000 }, 12_000_000, 13_200_000],
    ["a discount that is switched off", { pkgOn: false }, 13_500_000, 14_850_000],
    ["a commerce option that the discount leaves alone", { commerce: ["basic"] }, 13_470_000, 14_817_000],
    ["an option that is no longer sold", { commerce: ["gone"] }, 11_470_000, 12_617_000],
    ["a discount above everything", { pkgDis: 14_500_000 }, -1_000_000, -1_100_000],
  ])("%s", (_, more, sup, tot) => expect(ppSum(offer(more))).toMatchObject({ sup, tot, n: 3 }));

  test("halves of a won go up, also below zero", () => {
    const sums = [5, 35, -25].map((price) =>
      ppSum({ blocks: [newBlock({ price })], commerce: [], pkgOn: false, pkgDis: 0 }),
    );
    expect(sums.map(({ vat, tot }) => [vat, tot])).toEqual([
      [1, 6],
      [4, 39],
      [-2, -27],
    ]);
  });
});

test.each([
  [0, "", "협의", ""],
  [0, "협의", "협의", ""],
  [0, "수량에 따라 협의", "수량에 따라 협의", ""],
  [0, "상담 후 안내", "협의", "상담 후 안내"],
  [0, "무료", "무료", ""],
  [3_000_000, "협의", "300만원", ""],
  [3_000_000, "상담 후 안내", "300만원", ""],
  [3_000_000, "추가 옵션", "300만원", "추가 옵션"],
  [0, undefined, "협의", ""],
  [35_000, "", "35,000원", ""],
  [4000, "", "4,000원", ""],
  [12_345_678, "", "1,235만원", ""],
])("%i with the remark %j costs %s", (price, note, cost, remark) =>
  expect(costOf(price, note, "만원")).toEqual({ cost, remark }),
);

describe("a new proposal", () => {
  test("names its advertiser, and begins with one piece at its usual price", () => {
    const made = newProposal({ crm: "b1" });
    expect(made).toMatchObject({
      crm: "b1",
      brand: "다솜하우스",
      owner: "111111",
      status: "draft",
      pkgDis: 0,
    });
    expect(made.blocks).toMatchObject([
      { preset: "pklook", price: 5_000_000, shots: [null, null, null, null] },
    ]);
    expect(made.foot).toMatch(/^벤타\(VANTU\) · 광고 문의 \S+@\S+$/);
    expect(ppTitle(made)).toBe("벤타(VANTU) × 다솜하우스 브랜드 콘텐츠 캠페인 제안서");
    expect(ppOf("b1", [made, newProposal()])).toEqual([made]);
  });

  test("for nobody yet says so", () => {
    expect([newProposal().brand, newProposal({ crm: "gone" }).brand]).toEqual(["OOO", "OOO"]);
    expect(ppTitle({ brand: "" })).toContain("× OOO ");
  });

  test("leaves the product master as it is when its pieces are written into", () => {
    const [block] = newProposal().blocks;
    if (block?.rows[0]) block.rows[0].v = "에어쿠션";
    block?.links.push("https://a.example");
    expect(ppBlock("pklook")).toMatchObject({ rows: [{ v: "OOO" }, {}, {}, {}, {}, {}], links: [{}] });
  });
});

test("a programme without picture slots of its own has four", () => {
  expect([
    programOf("seed_once")?.shots,
    ppBlock("seed_once").shots.length,
    ppBlock("beforeafter").shots.length,
  ]).toEqual([0, 4, 5]);
});

test("commerce options are told as the product master has them", () => {
  expect(PP_COMMERCE).toMatchObject({
    basic: {
      preset: "complan",
      price: 2_000_000,
      com: "20%",
      bullets: ["벤타샵 릴스 추가 업로드", "공동구매 진행"],
    },
    full: { preset: "comfull", price: 0, com: "" },
  });
});

test("pieces are numbered in circles as far as there are any", () => {
  expect([0, 7, 8].map(pieceNumber)).toEqual(["①", "⑧", "9"]);
});

test.each([
  ["beforeafter", "vantu", "yt-shorts"],
  ["morent", "morent", "mo-yt"],
  ["cardnews", "vantu", "yt-main"],
  [null, "vantu", "yt-main"],
])("a piece of %s is made by %s for %s", (preset, bm, channel) =>
  expect(makerOf({ preset })).toEqual({ bm, channel }),
);
