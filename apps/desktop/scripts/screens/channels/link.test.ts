/*
 * Checks `channelLink` on blank input, addresses with and without a scheme, an address inside
 * shared text, and handles. The last rows expect `undefined` for a handle on `web`, plain words
 * and a `javascript:` address.
 */
import { expect, test } from "vitest";
import { channelLink } from "./link";

test.each([
  ["instagram", "", ""],
  ["instagram", "instagram.com/vantu/?hl=ko", "https://instagram.com/vantu/?hl=ko"],
  ["web", "http://vantu.example", "http://vantu.example"],
  ["web", "벤타 뷰티를 확인하세요 https://vantu.example/@a 지금", "https://vantu.example/@a"],
  ["instagram", "@vantu.beauty", "https://www.instagram.com/vantu.beauty"],
  ["youtube", "@vantu", "https://www.youtube.com/@vantu"],
  ["web", "@vantu.beauty", undefined],
  ["web", "벤타 뷰티", undefined],
  ["web", "javascript:alert(1)", undefined],
] as const)("the link of a channel on %s out of '%s'", (plat, typed, link) =>
  expect(channelLink(plat, typed)).toBe(link),
);
