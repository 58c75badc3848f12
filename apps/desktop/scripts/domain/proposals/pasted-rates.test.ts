import { expect, test } from "vitest";
import { ratesFromText } from "./pasted-rates";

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
