import { describe, expect, test } from "vitest";
import { newStaff } from "../../core/people";
import { DB, S } from "../../core/store";
import { infBaseRate, infFollowerText, infFollowerVal, infTier } from "./followers";
import { feeKnown, genderHue, infIgText, infIsNew, newInfluencer, 제안거절 } from "./influencer";
import { infProgressOf } from "./progress";

test.each([
  ["", -1, "none", null],
  ["많음", 0, "none", null],
  ["2Mio", 0, "none", null],
  ["1만 이하", 0.5, "nano", 200_000],
  ["1만 이상", 1, "micro", 200_000],
  ["1만~", 1, "micro", 200_000],
  ["1만5천", 1.5, "micro", 300_000],
  ["1만 5천명", 1.5, "micro", 300_000],
  ["12,345명", 1.2345, "micro", 300_000],
  ["12,345 followers", 1.2345, "micro", 300_000],
  ["5~10만", 5, "micro", 500_000],
  ["유튜브 5만 / 인스타 12만", 5, "micro", 500_000],
  ["2026년 기준 12만", 12, "macro", 2_000_000],
  ["12만 9,302", 12.9302, "macro", 2_000_000],
  ["12.3", 12.3, "macro", 2_000_000],
  ["1,2만", 0, "none", null],
  ["3년차", 0, "none", null],
  ["5%", 0, "none", null],
  ["비공개", 0, "none", null],
  ["3천", 0.3, "nano", 200_000],
  ["45K", 4.5, "micro", 500_000],
  ["5만~", 5, "micro", 500_000],
  ["9302", 0.9302, "nano", 200_000],
  ["123,000", 12.3, "macro", 2_000_000],
  ["12.3 만", 12.3, "macro", 2_000_000],
  ["28만", 28, "macro", 3_000_000],
  ["30만~", 30, "macro", 3_000_000],
  ["30.1만", 30.1, "macro", null],
  ["50만~", 50, "macro", null],
  ["100만~", 100, "mega", null],
  ["1.5m", 150, "mega", null],
  ["1.2M", 120, "mega", null],
  ["1.2 M", 120, "mega", null],
])("%j followers are %d만, %s, and cost %d", (written, value, tier, fee) => {
  expect([infFollowerVal(written), infTier(written).key, infBaseRate(written)]).toEqual([value, tier, fee]);
});

test("a campaign with many influencers pays less, where the size has such a fee", () => {
  const bulk = ["9천", "2만", "5만", "8만", "40만", ""].map((size) => infBaseRate(size, { 대량: true }));
  expect(bulk).toEqual([100_000, 250_000, 400_000, 1_000_000, null, null]);
});

test.each([
  ["129302", "12만 9,302"],
  ["1290000", "129만"],
  ["12,900,000", "1290만"],
  ["493000", "49만 3천"],
  ["9302", "9,302명"],
  ["0", "0"],
  [" 12.3만 ", "12.3만"],
  ["", ""],
])("%j followers read %j", (written, shown) => expect(infFollowerText(written)).toBe(shown));

test.each([
  ["출연 완료", "완료"],
  ["촬영한 적 있음", "촬영한적있음"],
  ["(회신 대기)", "회신대기"],
  ["（연락・전）", "미컨택"],
  ["진행중", "진행중"],
  ["미정", null],
  ["constructor", null],
  [" - ", null],
])("a table's %j means %s", (word, state) => expect(infProgressOf(word)).toBe(state));

test.each([
  ["2026-08-26", true],
  ["2026-08-12", true],
  ["2026-08-11", false],
  ["2026-08-27", false],
  [null, false],
  ["언젠가", false],
])("somebody added on %s is new on 26 August: %s", (added, isNew) =>
  expect(infIsNew({ added }, "2026-08-26")).toBe(isNew),
);

test.each([
  ["@han.sori", "instagram.com/han.sori"],
  ["han.sori ", "instagram.com/han.sori"],
  ["www.instagram.com/han.sori", "www.instagram.com/han.sori"],
  ["https://instagram.com/han.sori?hl=ko", "https://instagram.com/han.sori?hl=ko"],
  ["", ""],
  ["-", ""],
])("the account %j is shown as %j", (account, shown) => expect(infIgText(account)).toBe(shown));

describe("a person", () => {
  test("begins without a contact, whoever enters them", () => {
    const made = newInfluencer({ name: "한소리", manager: "111111" });
    expect(made).toMatchObject({ name: "한소리", manager: "111111", progress: "미컨택", price: "" });
    expect(made).toMatchObject({ contacted: false, mailing: false, proposalOk: null });
    expect(infIsNew(made)).toBe(true);
  });

  test("gets no offers once they have refused them", () => {
    const refuses = [null, true, false].map((proposalOk) => 제안거절({ proposalOk }));
    expect([...refuses, 제안거절(undefined)]).toEqual([false, false, true, false]);
  });

  test("has a fee that PMs alone know, as far as the server has told them", () => {
    DB.staff = [newStaff({ id: "pm", perm: "pm" }), newStaff({ id: "member" })];
    const known = (me: string) => {
      S.me = me;
      return [feeKnown({ progress: "" }), feeKnown({ progress: undefined })];
    };
    expect([known("pm"), known("member")]).toEqual([
      [true, false],
      [false, false],
    ]);
  });

  test("of any other gender word has the quiet mark", () => {
    expect(["여", "여성", "constructor"].map(genderHue)).toEqual(["#e9679b", "#c4c1b8", "#c4c1b8"]);
  });
});
