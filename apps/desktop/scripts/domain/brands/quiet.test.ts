// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { freshness, isQuiet } from "./quiet";

test.each([
  [undefined, "cold", "접촉 기록 없음", true],
  [0, "hot", "오늘 접촉", false],
  [6, "hot", "6일 전 접촉", false],
  [7, "warm", "7일 전 접촉", false],
  [13, "warm", "13일 전 접촉", false],
  [14, "cold", "14일째 무접촉", true],
])("%s days after the last contact an advertiser is %s: %s", (days, look, text, quiet) => {
  expect(freshness(days)).toEqual({ look, text });
  expect(isQuiet(days)).toBe(quiet);
});
