import { describe, expect, test } from "vitest";
import { campDates, type EnteredDays } from "./rounds";

describe("the days of a round", () => {
  test.each<[string, EnteredDays, string]>([
    ["both days", { planSent: "2026-09-01", upload: "2026-10-02" }, "09-03 | 2026-09-03 ~ | 09-25 | 09-27"],
    ["the upload alone", { upload: "2026-09-10" }, " | ~ 2026-08-27 | 09-03 | 09-05"],
    ["the plan alone", { planSent: "2026-08-10" }, "08-12 | 2026-08-12 ~ |  | "],
    [
      "a cut fixed by hand",
      { upload: "2026-09-10", cutSentFix: "2026-08-20" },
      " | ~ 2026-08-27 | 08-20 | 08-22",
    ],
    [
      "a review of its own",
      { upload: "2026-09-10", cutOkFix: "2026-09-08" },
      " | ~ 2026-08-27 | 09-03 | 09-08",
    ],
    [
      "filming from a day on",
      { upload: "2026-09-10", shootFrom: "2026-08-15" },
      " | 2026-08-15 ~ | 09-03 | 09-05",
    ],
    [
      "a span of filming",
      { shootFrom: "2026-09-15", shootTo: "2026-09-20" },
      " | 2026-09-15 ~ 2026-09-20 |  | ",
    ],
    ["a day in words, as older tables have it", { planSent: "8월 중순", upload: "미정" }, " |  |  | "],
    ["nothing", {}, " |  |  | "],
  ])("%s", (_, fields, days) => {
    const { planOk, shoot, cutSent, cutOk } = campDates(fields);
    expect([planOk.slice(5), shoot, cutSent.slice(5), cutOk.slice(5)].join(" | ")).toBe(days);
  });

  test("what is fixed by hand leaves the worked-out day beside it", () =>
    expect(
      campDates({ upload: "2026-09-10", cutSentFix: "2026-08-20", shootFrom: "2026-08-15" }),
    ).toMatchObject({
      autoCutSent: "2026-09-03",
      cutSentFixed: true,
      cutOkFixed: false,
      shootFixed: true,
      shootTo: "2026-08-27",
    }));

  test("however little time there is, filming never ends before it begins", () => {
    const fixed = [{}, { shootFrom: "2026-09-05" }, { shootTo: "2026-09-02" }];
    const days = fixed.flatMap((shoot) =>
      ["2026-09-02", "2026-09-10", "2026-09-20"].map((upload) => {
        const { shootFrom, shootTo } = campDates({ planSent: "2026-09-01", upload, ...shoot });
        return [shootFrom.slice(8), shootTo.slice(8)].join("~");
      }),
    );
    expect(days).toEqual([
      ...["03~03", "03~03", "03~06"],
      ...["05~05", "05~05", "05~06"],
      ...["02~02", "02~02", "02~02"],
    ]);
  });
});
