import { expect, test } from "vitest";
import { CRM_IG_SUFFIX, crmBrandKey, crmIgNorm, crmSplitBrand } from "./names";

test.each([
  ["bluefern", ["Blue Fern Co., Ltd.", "BLUE FERN", "Blue Fern Corp.", "Blue Fern GmbH", "Blue Fern coltd"]],
  [
    "블루펀",
    [
      "블루펀 (공식)",
      "블루펀 [본사]",
      "㈜블루펀",
      "(주)블루펀",
      "주식회사 블루펀",
      "블루펀 유한회사",
      "블루-펀",
      "주식회사블루펀",
      "블루펀주식회사",
      "주)블루펀",
      "블루펀 주)",
      "유)블루펀",
      "블루펀㈜",
    ],
  ],
  ["블루펀", ["블루펀".normalize("NFD"), "블루펀\u200b"]],
  ["abcstudio", ["Ａｂｃ　Ｓｔｕｄｉｏ"]],
  ["inchwoodstudio", ["Inchwood Studio"]],
  ["incuba", ["INCUBA"]],
  ["제주", ["제주", "(주)제주"]],
  ["주주클럽", ["주주클럽", "주주 클럽"]],
  ["대한주식회사모임", ["대한주식회사모임"]],
  ["주식회사", ["주식회사"]],
  ["ainc", ["A Inc."]],
  ["inc", ["Inc."]],
  ["", ["", " ", null, undefined]],
])("%j is the key of %j", (key, names) => {
  for (const name of names) expect(crmBrandKey(name)).toBe(key);
});

test.each([
  ["@bluefern", ["bluefern", "@bluefern", "@@bluefern/", " https://www.instagram.com/bluefern?hl=ko "]],
  ["@bluefern", ["instagram.com/@bluefern/", "HTTP://Instagr.am/bluefern#reels"]],
  ["@bluefern", ["https://m.instagram.com/bluefern/?igsh=abc", "https://instagram.com/stories/bluefern/12"]],
  ["@bluefern", ["@ bluefern", "bluefern, bluefern_kr"]],
  ["@bluefern", ["@bluefern (공식)", "bluefern 인스타", "블루펀 @bluefern", "\u200b@bluefern\u200b"]],
  ["@bluefern", ["@bluefern, @blue2", "https://youtube.com/@blue\nhttps://www.instagram.com/bluefern"]],
  ["@bluefern", ["https://youtube.com/@blue,https://instagram.com/bluefern"]],
  ["@bluefern", ["bluefern\nhttps://www.instagram.com/reel/Cabc/"]],
  ["", ["https://www.instagram.com/reel/Cabc/\nhttps://www.instagram.com/reel/Cdef/"]],
  ["youtube.com/@bluefern", ["https://www.youtube.com/@bluefern?si=Ab1", "youtube.com/@bluefern\nx.com/b"]],
  ["@Blue.Fern", ["Blue.Fern"]],
  ["@blue_fern.co", ["blue_fern.co"]],
  ["@p", ["p"]],
  ["@instagramer", ["instagramer"]],
  ["@블루펀", ["블루펀"]],
  ["", ["@", "  ", "", undefined, "https://www.instagram.com/", "instagram.com", "instagram.com/p/Cx12"]],
  ["", ["-", "—", "없음", "N/A"]],
])("%j is the account of %j", (handle, accounts) => {
  for (const account of accounts) expect(crmIgNorm(account)).toBe(handle);
});

test.each([
  ["블루펀", ["블루펀-INSTAGRAM", "블루펀 - insta", "블루펀 | IG", "블루펀_인스타그램", "블루펀/ig "]],
  ["A-B", ["A-B-INSTAGRAM"]],
])("%j is the name in %j", (brand, names) => {
  for (const name of names) expect([CRM_IG_SUFFIX.test(name), crmSplitBrand(name)]).toEqual([true, brand]);
});

test("a name that only speaks of the channel stays whole", () => {
  for (const name of ["블루펀 인스타", "블루펀-ig2", "-INSTAGRAM"])
    expect(crmSplitBrand(` ${name} `)).toBe(name);
});
