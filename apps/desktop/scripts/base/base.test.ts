import { afterEach, describe, expect, test, vi } from "vitest";
import { fmtPhone, hasName, written } from "./contact";
import { addDays, ago, dDiff, fmt, isDay, parseD } from "./dates";
import { html, raw, safeColor, safeHref, safePicture } from "./html";
import { byName, type Particle, 조사 } from "./korean";
import { feeNum, manwon, money, won } from "./numbers";

afterEach(() => vi.useRealTimers());

test.each<[string, Particle, string]>([
  ["업무", "을", "업무를"],
  ["일정", "을", "일정을"],
  ["서울", "로", "서울로"],
  ["부산", "로", "부산으로"],
  ["10", "로", "10으로"],
  ["1", "로", "1로"],
  ["7", "을", "7을"],
  ["2", "을", "2를"],
  ["8", "으로", "8로"],
  ["team", "을", "team을"],
  ["team", "로", "team로"],
  ["store", "이", "store가"],
  ["", "을", "를"],
  ["  보람  ", "은", "보람은"],
  ["보람상점(강남점)", "을", "보람상점(강남점)을"],
  ["「루담」", "로", "「루담」으로"],
])("%s with %s reads %s", (word, particle, text) => {
  expect(조사(word, particle)).toBe(text);
});

test("names stand in the order that the browser gives them, whatever follows their first syllable", () => {
  const names = "룬 루A 루나 까치 각 가A 가 나 힣 ㄱ (주)가 Blue 漢江".split(" ");
  expect(names.toSorted(byName)).toEqual(names.toSorted(new Intl.Collator("ko").compare));
});

test("days roll over months and survive a missing value", () => {
  expect(addDays("2026-01-31", 1)).toBe("2026-02-01");
  expect(addDays("2026-03-01", -1)).toBe("2026-02-28");
  expect(dDiff("2026-03-01", "2026-02-28")).toBe(-1);
  expect(Number.isNaN(parseD("").getTime())).toBe(true);
  expect(fmt(parseD("2026-08-06T10:00:00Z"))).toBe("2026-08-06");
  expect(["2026-02-30", "2026-2-3", "", null].some(isDay)).toBe(false);
});

test("amounts shorten on screens and stay exact in documents", () => {
  expect([150_000_000, 200_000_000, 55_000, 12_345_678, 99_999_999, 9_999, -50_000].map(money)).toEqual([
    "1.5억",
    "2억",
    "6만",
    "1235만",
    "10000만",
    "9,999",
    "-50,000",
  ]);
  expect([100_000_000, 100_000_001, 12_345_678].map(won)).toEqual(["1억", "1.0억", "1,235만"]);
});

test.each([
  ["500,000원", 500_000],
  ["50만", 500_000],
  ["14.5 만원", 145_000],
  ["1.5억", 150_000_000],
  ["1억 5,000만원", 150_000_000],
  ["1억 5천만", 150_000_000],
  ["50만~100만", 500_000],
  ["협의", 0],
  [143_000, 143_000],
  [null, 0],
])("%j is read as %j won", (typed, amount) => {
  expect(feeNum(typed)).toBe(amount);
});

test("amounts in 만 are grouped and rounded", () => {
  expect([25_000_000, 12_345_678, 0, null].map(manwon)).toEqual(["2,500", "1,235", "0", "0"]);
});

test.each([
  ["+82 10-1234-5678", "010-1234-5678"],
  ["0212345678", "02-1234-5678"],
  ["021234567", "02-123-4567"],
  ["0311234567", "031-123-4567"],
  ["050712345678", "0507-1234-5678"],
  ["+1 617 555 1234", "+1 617 555 1234"],
  ["02-555-6666 / 010-1234-5678", "02-555-6666 / 010-1234-5678"],
  ["010-1234-5678 (김대리)", "010-1234-5678 (김대리)"],
  [" 12345 ", "12345"],
  ["+44 20 7946 0958 내선 2", "+44 20 7946 0958 내선 2"],
  [undefined, ""],
])("the phone number %j is shown as %j", (stored, shown) => {
  expect(fmtPhone(stored)).toBe(shown);
});

test("people fill empty cells with a dash or a word", () => {
  const nothing = ["—", "-", "--", " – ", "ㅡ", "없음", "N/A", "n/a", "#N/A", "  ", "", null, undefined];
  expect(nothing.map(written)).toEqual(nothing.map(() => ""));
  expect(nothing.some(hasName)).toBe(false);
  const names = [
    "김보람",
    "없음표",
    "Na",
    "무",
    "A-",
    "-5",
    "N/A 스튜디오",
    "0",
    "x",
    "미정",
    "해당없음",
    ".",
  ];
  expect(names.map((name) => written(` ${name} `))).toEqual(names);
});

test("ages are told in the largest whole unit", () => {
  vi.useFakeTimers({ now: new Date("2026-08-06T12:00:00Z") });
  expect(ago("2026-08-06T11:59:01Z")).toBe("방금");
  expect(ago("2026-08-06T13:00:00Z")).toBe("방금");
  expect(ago("2026-08-06T11:00:00Z")).toBe("1시간 전");
  expect(ago("2026-07-06T12:00:00Z")).toBe("2026-07-06");
});

describe("markup", () => {
  test("escapes what was inserted and nothing else", () => {
    const name = `<img src=x onerror="alert('1')">`;
    expect(html`<b title="${name}">${[name, raw("<i>")]}${false}${null}${0}</b>`.text).toBe(
      `<b title="&lt;img src=x onerror=&quot;alert(&#39;1&#39;)&quot;&gt;">&lt;img src=x onerror=&quot;alert(&#39;1&#39;)&quot;&gt;<i>0</b>`,
    );
  });

  test("addresses and colours of records cannot carry scripts or styles", () => {
    expect(["javascript:alert(1)", "/x", "", "data:text/html,x"].map(safeHref)).toEqual(["", "", "", ""]);
    expect(safeHref("https://example.com/a?b=1")).toBe("https://example.com/a?b=1");
    expect(safeColor("red;background:url(x)")).toBe("#888");
    expect(safeColor("#8e4ec6")).toBe("#8e4ec6");
    expect(safePicture("data:image/svg+xml,<svg onload=1>")).toBe("");
    expect(safePicture(`https://example.com/a")b.png`)).not.toMatch(/["()]/);
  });
});
