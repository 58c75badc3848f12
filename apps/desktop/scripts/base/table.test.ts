import { afterEach, expect, test, vi } from "vitest";
import {
  cellUnder,
  csvCell,
  dateCell,
  headerIndex,
  isTotal,
  parseCSV,
  parseTable,
  putIf,
  toCSV,
} from "./table";

afterEach(() => vi.useRealTimers());

test.each([
  [`A "B", C`, `"A ""B"", C"`],
  ["두 줄\n메모", `"두 줄\n메모"`],
  ["a\rb", "a\rb"],
  [null, ""],
  [0, "0"],
  [-1.5, "-1.5"],
])("%j is written as %j", (value, cell) => {
  expect(csvCell(value)).toBe(cell);
});

test("nothing that came from outside runs as a formula, and numbers, phones and handles stay readable", () => {
  const dangerous = ["=1+1", "+cmd|' /C calc'!A0", "-2+3+cmd", "@SUM(A1)", "\t=1", "\r=1", "'=1"];
  expect(dangerous.filter((text) => !/^"?'/.test(csvCell(text)))).toEqual([]);
  const harmless = ["-1,200", "+3.5%", "+82 10-1234-5678", "@hong.daily"];
  expect(harmless.map(csvCell)).toEqual([`"-1,200"`, ...harmless.slice(1)]);
});

test("a table comes back as it went out", () => {
  const rows = [
    [`A "B", C`, "=1+1", "'=1+1", "'-5", "-5"],
    ["두\r\n줄", "\t탭", "\r=1", "'말", "@hong"],
  ];
  expect(parseTable(toCSV(["가", "나", "다", "라", "마"], rows))).toEqual([
    ["가", "나", "다", "라", "마"],
    ...rows,
  ]);
});

test("files of other programs are read as they mean it", () => {
  expect(parseCSV('\uFEFF이름,메모\r\n김,"a, ""b""\r\nc"\r\n ,\r\n박,')).toEqual([
    ["이름", "메모"],
    ["김", 'a, "b"\r\nc'],
    ["박", ""],
  ]);
  expect(parseCSV('a,"b,\nc')).toEqual([["a", "b,\nc"]]);
  expect(parseTable('이름\t팔로워, 만\t비고\r\n김\t3,4\t"x\n\n')).toEqual([
    ["이름", "팔로워, 만", "비고"],
    ["김", "3,4", '"x'],
  ]);
});

test.each([
  [
    "상품\t가, 나\n컵\t4,000,000",
    [
      ["상품", "가, 나"],
      ["컵", "4,000,000"],
    ],
  ],
  ["컵\t4,000,000\t", [["컵", "4,000,000", ""]]],
  ["상품,가\t나,다", [["상품", "가\t나", "다"]]],
])("commas inside the cells of a copied range part nothing: %j", (text, rows) => {
  expect(parseTable(text)).toEqual(rows);
});

test("a copied cell keeps its line breaks, and quotes that only stand in the text", () => {
  const copied =
    '"성\n명"\t"팔로워\n(명)"\t비고\r\n김\t3만\t"첫 ""줄""\n둘째 줄"\r\n"박" 대리\t\t"인용"\r\n"최\t13"\t\r\n';
  expect(parseTable(copied)).toEqual([
    ["성\n명", "팔로워\n(명)", "비고"],
    ["김", "3만", '첫 "줄"\n둘째 줄'],
    ['"박" 대리', "", '"인용"'],
    ['"최', '13"', ""],
  ]);
});

test("headings are found however people write them, the leftmost first", () => {
  const fields = { name: ["담당자명", "이름"], followers: ["팔로워"], insta: ["Instagram"], who: ["이름"] };
  // Somebody else's table may hold anything, and is read at every key that is pressed in it.
  const broken = "(".repeat(500_000);
  const found = headerIndex(
    ["\uFEFF담당자 명", "이름", "팔로워 (명 (만)", "instagram", "팔로·워", broken],
    fields,
  );
  expect(Object.fromEntries(found)).toEqual({ name: 0, who: 1, followers: 2, insta: 3 });
});

test.each([
  ["단가(만원)", "50", "50만"],
  ["단가 (단위: 천원)", "1,500", "1,500천"],
  ["단가(만원, VAT 별도)", "50", "50만"],
  ["단가 (VAT 별도 / 단위: 만원)", "50", "50만"],
  ["단가(원/천명)", "50", "50"],
  ["단가 (원 / 천명)", "50", "50"],
  ["단가(만원)", "150~200", "150만~200만"],
  ["단가(천원)", "150~200만", "150~200만"],
  ["단가(만원)", "50,000~150,000", "50,000~150,000"],
  ["단가(만원)", "150 (VAT 별도)", "150만 (VAT 별도)"],
  ["단가(만원)", "1,500,000 (VAT 별도)", "1,500,000 (VAT 별도)"],
  ["팔로워(만)", "12.3", "12.3만"],
  ["팔로워 (K)", "45", "45K"],
  ["단가(만원)", "500,000", "500,000"],
  ["단가(만원)", "50만", "50만"],
  ["단가(만원)", "협의", "협의"],
  ["단가(원)", "50", "50"],
  ["팔로워(명)", "50", "50"],
  ["만원", "50", "50"],
])("under %j, %j says %j", (heading, cell, text) => expect(cellUnder(heading, cell)).toBe(text));

test.each([
  ["2026/8/7", "2026-08-07"],
  ["2026. 8. 7.", "2026-08-07"],
  ["2026년 8월 7일", "2026-08-07"],
  ["2026년 08월 07일 금요일", "2026-08-07"],
  ["2026년8월7일", "2026-08-07"],
  ["26년 8월 7일", "2026-08-07"],
  ["8월 7일", ""],
  ["08월 07일(금)", ""],
  ["2026-08-07 오전 12:00:00", "2026-08-07"],
  ["2026-08-07T00:00:00Z", "2026-08-07"],
  ["2026.8.7 ~ 8.9", "2026-08-07"],
  ["46241", ""],
  ["010-1234-5678", ""],
  ["8월", ""],
  ["8월 중순", ""],
  ["2026년 8월", ""],
  ["3일 뒤", ""],
  ["13월 7일", ""],
  ["8월 7", ""],
  ["금요일", ""],
  ["미정", ""],
  [" 2026.12.31 14:00", "2026-12-31"],
  ["8/7/2026", ""],
  ["2026-13-01", ""],
  ["26-08-07", ""],
  ["", ""],
])("the date %j is read as %j", (cell, day) => {
  vi.useFakeTimers({ now: new Date(2026, 0, 31) });
  expect(dateCell(cell)).toBe(day);
});

test("an empty cell changes nothing", () => {
  const brand = { memo: "전", hue: 3 };
  putIf(brand, "memo", "  ");
  expect(brand.memo).toBe("전");
  putIf(brand, "memo", " 후 ");
  expect(brand.memo).toBe(" 후 ");
});

test("tells the sums of a table from names and tasks that begin alike", () => {
  const found = ["합계", "합 계", "총 합계", "소계", "총계 (VAT 별도)", "합계: 3건"];
  const others = ["합계 확인하기", "총계획", "계", "소계동 상점", ""];
  expect([...found, ...others].filter((name) => isTotal(["", name, "500"]))).toEqual(found);
});
