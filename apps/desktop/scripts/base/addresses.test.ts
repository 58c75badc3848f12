import { expect, test } from "vitest";
import { addressesIn, addressIn } from "./addresses";

const A = "a@x.kr";

test.each([
  [A, [[A, ""]]],
  ["이메일:a@x.kr", [[A, ""]]],
  ["대표 메일 : A@X.kr", [[A, ""]]],
  ["블루펀(a@x.kr)", [[A, "블루펀"]]],
  ["블루펀a@x.kr", [[A, "블루펀"]]],
  ["a@x.kr로", [[A, ""]]],
  ["문의는 a@x.kr로 보내 주세요.", [[A, ""]]],
  ["김민지 <a@x.kr>", [[A, "김민지"]]],
  ['"보람 상점" <a@x.kr>;', [[A, "보람 상점"]]],
  ["“Levi’s 상점” <a@x.kr>", [[A, "Levi’s 상점"]]],
  ["- 다솜하우스 / a@x.kr", [[A, "다솜하우스"]]],
  ["다솜하우스\ta@x.kr\t010-1234-5678", [[A, "다솜하우스"]]],
  ["12\t다솜하우스\t이다솜\ta@x.kr\t서울", [[A, "다솜하우스"]]],
  ["a@x.kr 다솜하우스", [[A, "다솜하우스"]]],
  ["'a@x.kr'.", [[A, ""]]],
  ["㈜블루펀 a@x.kr", [[A, "블루펀"]]],
  ["mailto:a@x.kr", [[A, ""]]],
  [
    "블루펀(주)\t이다솜\ta@x.kr / b@x.kr",
    [
      [A, "블루펀"],
      ["b@x.kr", "블루펀"],
    ],
  ],
  ["ａ＠x.kr", [[A, ""]]],
  ["o'brien+shop@mail.x.co.kr", [["o'brien+shop@mail.x.co.kr", ""]]],
  [
    "a@x.kr, b@x.kr;A@x.kr",
    [
      [A, ""],
      ["b@x.kr", ""],
    ],
  ],
  [
    "김민지 <a@x.kr>, 이수진 <b@y.co.kr>",
    [
      [A, "김민지"],
      ["b@y.co.kr", "이수진"],
    ],
  ],
  ["블루펀\n없음\n메일친구 a@x.kr", [[A, "메일친구"]]],
  [
    "8월 명단\t\t\t\n분류\t브랜드\t담당자\t이메일\n뷰티\t다솜하우스\t이다솜\ta@x.kr\n\t\t김민지\tb@x.kr\n이수진 <c@x.kr>",
    [
      [A, "다솜하우스"],
      ["b@x.kr", ""],
      ["c@x.kr", "이수진"],
    ],
  ],
  ["No,이메일,담당자,광고주\n1,a@x.kr,이다솜,(주)다솜하우스", [[A, "다솜하우스"]]],
  ["분류\t이름\t메일\n뷰티\t이다솜\ta@x.kr", [[A, "이다솜"]]],
  ["상태\t클라이언트\t메일\n완료\t다솜하우스\ta@x.kr", [[A, "다솜하우스"]]],
  ["법인명\t광고주\t메일\n(주)다솜홀딩스\t다솜하우스\ta@x.kr", [[A, "다솜하우스"]]],
  ["거래처명\t광고주\t메일\n애드원\t다솜하우스\ta@x.kr", [[A, "다솜하우스"]]],
  ["이름\n다솜하우스 a@x.kr", [[A, "다솜하우스"]]],
  ["", []],
  ["블루펀", []],
  ["@bluefern", []],
  ["a@x", []],
  ["a@ x.kr", []],
  ["광고@x.kr", []],
  ["a@블루펀.kr", []],
  ["https://x.kr/@abc.de", []],
  ["3개 @ 5,000원", []],
  ["hello.brand.example", []],
])("%j holds the addresses %j", (text, found) => {
  expect(addressesIn(text).map(({ email, label }) => [email, label])).toEqual(found);
});

test("a long text without an address takes no time", () => {
  const began = performance.now();
  for (const text of ["a.".repeat(200_000), "'".repeat(200_000), `a@${"a-".repeat(200_000)}`])
    expect(addressesIn(text)).toEqual([]);
  expect(performance.now() - began).toBeLessThan(2000);
});

test.each([
  ["이메일:Hello@boram.example", "Hello@boram.example"],
  ["정보람 <hello@boram.example>", "hello@boram.example"],
  ["hello@boram.example로", "hello@boram.example"],
  ["-", ""],
  ["a@x.kr, b@x.kr", "a@x.kr, b@x.kr"],
  ["hello@boram", "hello@boram"],
  ["광고@브랜드.한국", "광고@브랜드.한국"],
  ["확인 중", "확인 중"],
])("a field for one address that says %j holds %j", (text, address) => {
  expect(addressIn(text)).toBe(address);
});
