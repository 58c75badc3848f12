// @vitest-environment happy-dom
import { beforeEach, expect, it } from "vitest";
import { BRAND } from "./company";
import { gdNormalizeUrl, plHref, plNormalizePath } from "./public-links";

beforeEach(() => {
  BRAND.site = "https://kovarin.example";
});

const OUTSIDE = "바깥 문서는 「바깥 문서 추가」로 담아 주세요";

it.each([
  ["https://kovarin.example/pricing?x=1#top", "/pricing?x=1#top"],
  [" pricing ", "/pricing"],
  ["/a/../b", "/b"],
  ["", "주소를 적어 주세요"],
  ["/two words", "주소에 빈칸이 들어 있어요 · 다시 붙여 넣어 주세요"],
  [`/${"a".repeat(400)}`, "주소가 너무 길어요"],
  ["https://", "주소를 알아볼 수 없어요 · 다시 붙여 넣어 주세요"],
  ["https://kovarin.example.evil.example/", OUTSIDE],
  ["http://kovarin.example/pricing", OUTSIDE],
  ["javascript:alert(1)", OUTSIDE],
  ["docs.google.com/document/1", OUTSIDE],
  ["team.notion.site/page", OUTSIDE],
  ["//other.example/", OUTSIDE],
  ["/\\other.example/", OUTSIDE],
  ["/.//other.example/", OUTSIDE],
])("takes %j for %j", (typed, result) => {
  const { value, fault } = plNormalizePath(typed);
  expect(value ?? fault).toBe(result);
});

it("takes documents of other sites only over a safe connection, and without a password", () => {
  const good = ["https://docs.example/a b".replace(" ", "%20"), " https://docs.example "];
  const bad = ["http://docs.example", "https://localhost", "https://me:secret@docs.example", "docs.example"];
  expect(good.map((text) => gdNormalizeUrl(text).value)).toEqual(good.map((text) => text.trim()));
  expect(bad.map((text) => gdNormalizeUrl(text).value)).toEqual(bad.map(() => undefined));
});

it("gives no address while the company has no site", () => {
  expect(plHref({ path: "/pricing" })).toBe("https://kovarin.example/pricing");
  BRAND.site = "";
  expect(plHref({ path: "/pricing" })).toBe("");
});
