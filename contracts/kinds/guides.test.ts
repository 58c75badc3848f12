import { describe, expect, test } from "vitest";
import { deriveCreateSchema, derivePatchSchema } from "../wire";
import { channelsCodec, GuideUrlSchema, guidesCodec, PublicLinkPathSchema, PublicLinkSchema } from "./guides";

const longest = (start: string, units: number) => start.padEnd(units, "a");

describe("a guide's address", () => {
  test.each([
    "https://docs.example.com/d/1?tab=2#h",
    "https://docs.example.com/문서",
    longest("https://docs.example.com/", 2000),
  ])("%s is taken", (url) => {
    expect(GuideUrlSchema.safeParse(url).success).toBe(true);
  });

  test.each([
    "",
    "docs.example.com/d",
    "http://docs.example.com/d",
    "javascript:alert(1)//docs.example.com",
    "https://staff@docs.example.com/d",
    "https://:pw@docs.example.com/d",
    "https://localhost/d",
    "https://docs.example.com/a b",
    " https://docs.example.com/d",
    "https://docs.example.com/\u00a0d",
    "https://docs.exam\tple.com/d",
    "https://docs.example.com/\u007fd",
    longest("https://docs.example.com/", 2001),
  ])("%j is refused", (url) => {
    expect(GuideUrlSchema.safeParse(url).error?.issues[0]?.message).toBe("https:// 로 시작하는 문서 주소만");
  });
});

describe("a public link", () => {
  test.each(["/", "/deck", "/form/?kind=ppl#top", "/소개", longest("/", 400)])("to %s is taken", (path) => {
    expect(PublicLinkPathSchema.safeParse(path).success).toBe(true);
  });

  test.each([
    "",
    "deck",
    "https://other.example/deck",
    "//other.example/deck",
    "/\\other.example/deck",
    "/\t/other.example/deck",
    "//[",
    "/de ck",
    longest("/", 401),
  ])("to %j is refused", (path) => {
    expect(PublicLinkPathSchema.safeParse(path).error?.issues[0]?.message).toBe(
      "자사 사이트 경로만 담습니다 (/deck) · 바깥 문서는 「바깥 문서 추가」로 담아 주세요",
    );
  });

  const link = { id: "k1", title: "  채널 소개 ", path: "/deck", groupName: "소개" };

  test("is made with defaults and a trimmed title, and a patch fills nothing in", () => {
    expect(deriveCreateSchema(PublicLinkSchema).parse(link)).toEqual({
      ...link,
      title: "채널 소개",
      desc: "",
      ord: 0,
      noLink: false,
    });
    expect(derivePatchSchema(PublicLinkSchema).parse({ title: "소개 " })).toEqual({ title: "소개" });
  });

  test.each([
    { title: "   " },
    { title: "a".repeat(121) },
    { title: "🎬".repeat(61) },
    { groupName: " " },
    { groupName: "a".repeat(81) },
    { desc: "a".repeat(301) },
    { ord: -1 },
  ])("with %j is refused", (fault) => {
    expect(deriveCreateSchema(PublicLinkSchema).safeParse({ ...link, ...fault }).success).toBe(false);
  });
});

test("a guide without a lock is open to everybody", () => {
  for (const lock of [null, false, undefined, ""]) {
    expect(guidesCodec.fromLegacy({ id: "g1", ...{ lock } })).toMatchObject({ lock: "", isBase: false });
  }
  expect(guidesCodec.fromLegacy({ id: "g1", ...{ lock: "pm", guide: "true" } })).toMatchObject({
    lock: "pm",
    isBase: false,
  });
});

test("a bare channel is one of the company's own on YouTube", () => {
  expect(channelsCodec.fromLegacy({ id: "c1" })).toMatchObject({
    name: "무제 채널",
    plat: "youtube",
    kind: "own",
  });
});
