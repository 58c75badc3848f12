import { expect, test } from "vitest";
import { amountIn, namesAmount } from "./amounts";

const MAN = 10_000;

test.each([
  ["500만원", 500 * MAN],
  ["500 만 원", 500 * MAN],
  ["５００만원", 500 * MAN],
  ["1,500,000원", 150 * MAN],
  ["1.5억", 15_000 * MAN],
  ["3 000 000", 300 * MAN],
  ["3 000 000 원", 300 * MAN],
  ["3 000 000원", 300 * MAN],
  ["1억 5천", 15_000 * MAN],
  ["1억 5,000만원", 15_000 * MAN],
  ["1천5백만원", 1500 * MAN],
  ["14만 3,000원", 143_000],
  ["14만3천원", 143_000],
  ["500천원", 50 * MAN],
  ["2,500 천원", 250 * MAN],
  ["500,000.00", 50 * MAN],
  ["₩500,000", 50 * MAN],
  ["오백만 원", 500 * MAN],
  ["금 천이백만원정", 1200 * MAN],
  ["3,000,000 ~ 5,000,000", 300 * MAN],
  ["300~500만원", 300 * MAN],
  ["3,000-5,000만", 3000 * MAN],
  ["300,000~50만", 30 * MAN],
  ["500,000원 (VAT 10% 별도)", 50 * MAN],
  ["커미션 20% + 50만", 50 * MAN],
  ["3회 500,000", 50 * MAN],
  ["10만 팔로워 50만원", 50 * MAN],
  ["300만 월 2회", 300 * MAN],
  // A digit was taken out, and the commas are where they were.
  ["1,500,00", 15 * MAN],
  ["", 0],
  ["협의", 0],
  ["협의 후 결정", 0],
  ["무료", 0],
])("%j is an amount of %d won", (typed, won) => {
  expect(amountIn(typed)).toBe(won);
});

test.each([
  "5%",
  "2편",
  "10만 팔로워",
  "조회수 100만",
  "2026년",
  "2026-08-07",
  "010-1234-5678",
  "01012345678",
  "$500",
  "500만 달러",
  "1,5억",
  "1억5",
  "505.000",
  "100/200/300",
  "-50만",
  "1200.5",
  "9999999999999",
  "S24 울트라",
  "4E+06",
  "4.12e+06원",
  "########",
  "#DIV/0!",
])("%j is no amount of won", (typed) => {
  expect(amountIn(typed)).toBeUndefined();
});

test.each([
  ["500", 500 * MAN],
  ["1,200", 1200 * MAN],
  ["123.5", 1_235_000],
  ["300~500 (VAT 별도)", 300 * MAN],
  ["500만원", 500 * MAN],
  ["3,500,000", 350 * MAN],
  ["500,000원", 50 * MAN],
])("in a field for units of 10,000 won, %j is %d won", (typed, won) => {
  expect(amountIn(typed, MAN)).toBe(won);
});

test.each([
  ["편당 200만 (VAT 별도)", true],
  ["최대 200만 원 선", true],
  ["회당 500,000부터", true],
  ["1500 (VAT 별도)", true],
  ["백만원 선", true],
  ["200만 뷰티 채널", true],
  ["500달러", true],
  ["협의", false],
  ["팔로워 10만 이상", false],
  ["조회수 100만 보장", false],
  ["10만명에게 노출", false],
  ["월 3회 · 20% 할인", false],
  ["2026년 8월부터", false],
  ["2026-08-07까지", false],
  ["1080p, 1920x1080", false],
  [null, false],
])("the remark %j names an amount: %s", (remark, names) => {
  expect(namesAmount(remark)).toBe(names);
});
