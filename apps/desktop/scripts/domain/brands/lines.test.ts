import { expect, test } from "vitest";
import { brandLines, brandsFrom } from "./lines";

test.each([
  ["a carriage return before the break", "블루펀\t마케팅팀\r\n루담", [["블루펀", "마케팅팀"], ["루담"]]],
  [
    "typed by hand, with commas",
    "블루펀, 마케팅팀\n루담\t김서아, 팀장",
    [
      ["블루펀", "마케팅팀"],
      ["루담", "김서아, 팀장"],
    ],
  ],
  ["no name in the first cell", "\t마케팅팀\n ,hello@rudam.example\n\n", []],
  [
    "headings over them, in an order of their own",
    "No\t업체명\t휴대폰\tE-mail\t2026.01.15 집행\n1\t루담\t010-1\ta@x.kr\t500\n2\t브랜드",
    [["루담", "", "a@x.kr", "010-1"], ["브랜드"]],
  ],
  [
    "the brand alone named over them, behind the numbers of the lines",
    "No.\t광고주\t2026.01 집행\n1\t루담\t500\n2\t브랜드\t300",
    [["루담"], ["브랜드"]],
  ],
  [
    "another word for the brand, beside the name in the register",
    "법인명\t광고주\t연락처\t이메일\t2026.01 집행\n(주)루담홀딩스\t루담\t010-1\ta@x.kr",
    [["루담", "", "a@x.kr", "010-1"]],
  ],
  [
    "a heading over the brand that means a person elsewhere",
    "이름\t연락처\t담당자\n루담\t010-1\t김서아",
    [["루담", "김서아", "", "010-1"]],
  ],
  [
    "words in them that are headings elsewhere",
    "루담\t담당자\t\t\t\t메일\n세온\t담당자\t\t010 1234 5678\t\t메일",
    [
      ["루담", "담당자", "", "", "", "메일"],
      ["세온", "담당자", "", "010 1234 5678", "", "메일"],
    ],
  ],
  [
    "headings that are gathered under others",
    "업체 정보\t\t담당자 정보\t\n업체명\t업종\t이름\t이메일\n루담\t뷰티\t김서아\ta@x.kr",
    [["루담", "김서아", "a@x.kr"]],
  ],
  [
    "a title over the headings",
    "8월 명단\t\t\n분류\t브랜드\t담당자\n뷰티\t루담\t김서아",
    [["루담", "김서아"]],
  ],
  ["a cell of two lines", '루담\t"첫째\n둘째 ""줄"""\n세온', [["루담", '첫째\n둘째 "줄"'], ["세온"]]],
])("reads lines with %s", (_, text, lines) => {
  const filled = (line: readonly string[]) => line.slice(0, line.findLastIndex(Boolean) + 1);
  expect(brandLines(text).lines.map(filled)).toEqual(lines);
});

test("names what merged cells and narrow columns leave out, and makes nobody of the sums", () => {
  const { lines, skipped, lost, unread } = brandLines(
    "브랜드\t연락처\t메모\t계약금액\n루담\t1.01E+10\t첫째\t500\n\t010-1\t#N/A\n#세온\t\t\n합 계\t\t\t500",
  );
  expect(lines.map(([brand, , , phone, , memo]) => [brand, phone, memo])).toEqual([
    ["루담", "", "첫째"],
    ["#세온", "", ""],
  ]);
  expect([skipped, lost, unread]).toEqual([
    ["2번째 줄 010-1", "4번째 줄 합 계"],
    ["1번째 줄 전화", "2번째 줄 메모"],
    ["계약금액"],
  ]);
});

test("makes each advertiser once, however its name is written, and guesses no account", () => {
  const { lines } = brandLines(
    "BLUE FERN\n루담-INSTAGRAM\n(주)루담\n세온\t장다인\t\t1012345678\tinstagr.am/seon/\t메모\t일곱째",
  );
  const made = brandsFrom(lines, [{ brand: "Blue Fern Co., Ltd." }]);
  expect(
    made.map(({ brand, contact, phone, instagram, memo }) => [brand, contact, phone, instagram, memo]),
  ).toEqual([
    ["루담", "", "", "", ""],
    ["세온", "장다인", "010-1234-5678", "@seon", "메모"],
  ]);
});
