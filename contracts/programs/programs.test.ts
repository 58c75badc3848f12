import { describe, expect, test } from "vitest";
import {
  bundlePercent,
  COMMERCE_PROGRAMS,
  PP_PRESETS,
  PROGRAM_KEYS,
  programKeyByChannel,
  programKeyByName,
  programOf,
  programRows,
  rowText,
  sceneNames,
} from ".";

test("no two products have one name", () => {
  expect(new Set(PROGRAM_KEYS.map((key) => PP_PRESETS[key].n)).size).toBe(PROGRAM_KEYS.length);
});

test("the number of products sets the discount", () => {
  expect([0, 1, 2, 3, 5].map(bundlePercent)).toEqual([0, 0, 10, 15, 15]);
});

describe("a programme is found", () => {
  test.each([
    ["포켓룩 메인 콘텐츠", "pklook"],
    ["  V·MAGAZINE 캐러셀 ", "magazine"],
    ["PR · 퍼스널 브랜딩 (타투)", "pr"],
    ["포켓룩", undefined],
    ["", undefined],
  ])("by the name %j", (name, key) => expect(programKeyByName(name)).toBe(key));

  test.each([
    ["벤타 코리아", "street"],
    [" V·MAGAZINE ", "magazine"],
    ["오피셜 + 모렌토코리아", "morent"],
    ["벤타", undefined],
    ["constructor", undefined],
  ])("by the channel %j", (channel, key) => expect(programKeyByChannel(channel)).toBe(key));

  test("by its key, and a key that is not sold finds nothing", () => {
    expect(programOf("morent")?.price).toBe(4_500_000);
    expect([programOf("pkg2"), programOf("toString"), programOf(null)]).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
  });
});

describe("detail rows", () => {
  test("seven programmes have scenes", () => {
    const scripted = PROGRAM_KEYS.filter((key) => sceneNames(programRows(key))?.length);
    expect(scripted).toEqual(["pklook", "beforeafter", "street", "magazine", "morent", "pr", "creator"]);
    expect(sceneNames(programRows("street"))).toEqual(["INTRO", "PPL장면", "벤타"]);
  });

  test("scene names lose their marks and blank lines", () => {
    expect(sceneNames([{ k: "콘텐츠 구조 (수정)", v: "· INTRO\n\n - PPL장면\n·\n벤타 - 끝" }])).toEqual([
      "INTRO",
      "PPL장면",
      "벤타 - 끝",
    ]);
    expect(sceneNames([{ k: "콘텐츠 구조", v: " " }])).toEqual([]);
    expect(sceneNames([{ k: "구성", v: "· INTRO" }])).toBeUndefined();
  });

  test("commerce options carry what proposals read from them", () => {
    const read = COMMERCE_PROGRAMS.map((key) => [
      PP_PRESETS[key].commerceKey,
      rowText(programRows(key), "구성"),
      rowText(programRows(key), "커미션"),
    ]);
    expect(read).toEqual([
      ["basic", "벤타샵 릴스 추가 업로드 · 공동구매 진행", "판매 커미션 20%"],
      ["full", "인플루언서 개인 계정 공동구매 확장", undefined],
    ]);
  });
});
