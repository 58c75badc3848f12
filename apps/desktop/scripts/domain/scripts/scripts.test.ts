import { beforeEach, describe, expect, test } from "vitest";
import type { Inquiry, Script, ScriptBlock } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { emptyRecords, S } from "../../core/store";
import { newBrand } from "../brands/brands";
import { DRAFT_REST, type DraftScene, scFillFromRaw, scParseRaw, sortDraft } from "./draft";
import { presetFromChannels, scriptablePresets } from "./programme";
import { filledWord, scenesFilled, scFilledOf, scGet, scKey, scriptScenes, scSet } from "./scenes";
import { newScript, scDocNote, scHead, scHeadSet, scriptFilled, scTitles } from "./script";
import { switchProgramme } from "./switch";

beforeEach(() => {
  S.me = "100001";
});

const records = { ...emptyRecords(), crm: [newBrand({ id: "b1", brand: "루담" })] };
const inquiry = (fields: Partial<Inquiry>) =>
  newRecord("inquiries", { id: "q1", crmId: "b1", at: "", ...fields });
const block = (id: string, rows: Record<string, string>, preset: string | null = null): ScriptBlock => ({
  id,
  preset,
  title: "",
  rows: Object.entries(rows).map(([k, v]) => ({ k, v })),
});
const script = (blocks: ScriptBlock[], scenes: Script["scenes"] = {}, more: Partial<Script> = {}) =>
  newRecord("scripts", { blocks, scenes, ...more });
const POCKET = "S#1. 오프닝\n(가방 클로즈업)\nMC : 가방 좀 봐도 돼요?\nS#3. 마무리\n또 만나요!";

describe("the scenes of a piece", () => {
  test.each<[string, ScriptBlock[], string]>([
    [
      "are the lines of its structure",
      [block("a", { "콘텐츠 구조": "· INTRO\n\n- PPL장면\n" })],
      "INTRO, PPL장면",
    ],
    [
      "are those of its programme where it has no rows",
      [block("a", {}, "pr")],
      "인물 소개, 하는 일 보여주기, 신뢰 쌓기",
    ],
    ["are three where nobody says how it is built", [block("a", { 특징: "빠름" })], "INTRO, PPL장면, 벤타"],
    ["are none where the structure is empty", [block("a", { 구조: " " })], ""],
    ["are three without any piece", [], "INTRO, PPL장면, 벤타"],
  ])("%s", (_, blocks, names) => {
    const made = script(blocks);
    expect(
      scriptScenes(made)
        .flatMap((group) => group.names)
        .join(", "),
    ).toBe(names);
    const count = names ? names.split(", ").length : 0;
    expect(scenesFilled(made)).toEqual({ fil: 0, tot: count });
    if (blocks.length) expect(scFilledOf(made)).toEqual({ fil: 0, tot: count });
  });

  test.each<[ScriptBlock[], Script["scenes"], number, number, string]>([
    [
      [block("a", {}), block("b", { 구조: "1\n2\n3\n4" })],
      { "a:0": { line: "네" }, "b:1": { line: "네" } },
      2,
      7,
      "작성 중",
    ],
    [[block("a", { 구조: "1" })], { "a:0": { line: "네" }, __head: { title: "제목" } }, 1, 1, "완성"],
    [[block("a", { 구조: "1" })], { "a:0": { act: "문을 연다", line: "\n" } }, 0, 1, "비어 있음"],
    [[], { "x:0": { line: "네" }, "x:1": {}, "x:2": {} }, 1, 3, "작성 중"],
    [[], {}, 0, 0, "비어 있음"],
  ])("with their spoken lines, case %#", (blocks, scenes, fil, tot, word) => {
    const count = scFilledOf(script(blocks, scenes));
    expect([count, filledWord(count)]).toEqual([{ fil, tot }, word]);
  });
});

describe("a draft", () => {
  const told = (pieces: readonly (DraftScene | undefined)[]): string =>
    Array.from(pieces, (piece) => (piece ? `${piece.act} / ${piece.line}`.replaceAll("\n", ";") : "–")).join(
      " | ",
    );

  test.each<[string, string, string, string]>([
    ["in scenes", POCKET, "오프닝;(가방 클로즈업) / MC : 가방 좀 봐도 돼요? | – | 마무리 / 또 만나요!", ""],
    [
      "with an idea and a schedule",
      "기획 의도\n씬 1. 섭외\n저기요!\n<씬 2>\n네?\n# 📅 제작 및 일정표\n|시기|단계|비고|",
      "섭외 / 저기요! |  / 네?",
      "기획 의도\n\n# 📅 제작 및 일정표\n|시기|단계|비고|",
    ],
    [
      "with heads in all forms",
      "**씬 1**\r\n가\r\n## 장면 2:\n나\n[Scene 3]\n다\n씬4)\n라",
      "** / 가 |  / 나 |  / 다 |  / 라",
      "",
    ],
    ["as a table", "씬 1\n|시간|내용|멘트|\n끝", " / |시간|내용|멘트|;끝", ""],
    [
      "with days of the shoot",
      "씬 1\n안녕\n씬 2\n네\n촬영 및 편집 일정\n- 씬 2: 9월 1일",
      " / 안녕 |  / 네",
      "촬영 및 편집 일정\n- 씬 2: 9월 1일",
    ],
    ["with a number that no scene has", "씬 1\n가\n씬 300\n나", " / 가 |  / 나", ""],
    ["without heads", "1. 오프닝\n이번 씬 2는 짧게\n", "", "1. 오프닝\n이번 씬 2는 짧게"],
    ["that is empty", " \r\n ", "", ""],
  ])("%s", (_, draft, parts, rest) => {
    const read = scParseRaw(draft);
    expect([told(read.parts), read.rest]).toEqual([parts, rest]);
  });

  const HEADS =
    "씬 2, 씬2., 씬 2번., 씬2), **씬 2**, **씬 2. 마무리**, ## 씬 2: 마무리, ### 🎬 씬 2 - 마무리, ■ 씬 2, [씬 2], **[씬 2]**, 【씬 2】, <씬 2>, 씬 #2, 씬 2 (0~5초), 씬 2. 일정 공유, 장면 2., S#2., s2 마무리, Scene 2, SCENE #02, 씬 7, S#7";
  const SCHEDULES =
    "촬영 일정, 촬영 및 편집 일정표, 촬영 및 편집 일정 (30초 릴스 기준), 촬영/편집 일정, 역산 일정, ■ 주요 일정, 권장 일정, 5. 캠페인 일정 및 예산, |날짜|주요 일정|비용|, D-14 일정표, 제작 일정(안), 촬영 일정 및 비용, 5. 촬영 일정, ■ 촬영 일정, 📅 일정표, 일정: 9월 3일 촬영, 편집 일정 9/3, ## 제작 스케줄, ## 촬영 일정 및 담당자, ### 제작 일정표 (업로드일 기준 역산), [촬영 일정], (촬영 일정), 【타임라인】, **일정 안내**, **일정 및 예산 (내부용)**, **촬영 일정**: 9월 3일, 다음은 촬영 일정입니다:, |시기|일정|비고|, |일정 구분|담당|외주비|, # Timeline, **Schedule & Budget**";
  const SPOKEN =
    "일정 금액 이상 사면 하나 더 드려요!, S24 울트라로 찍었어요, S23보다 낫죠, s25 쓰시는 분?, 일정이 빡빡해도 이건 발라요, 여행 일정 계획 중이라면?, 바쁜 일정 - 루담 하나로 끝, #루담 #여행일정, 스케줄 끝나고 마셔요, 촬영 일정이 끝나면 바로 한 잔, 5. 다섯 번째, 이번 씬 2는 짧게, (씬 1과 같은 거리), 장면이 바뀌어도 그대로, 편집 없이 보여 드릴게요, **일정 금액 이상 무료 배송**, **일정한 온도로!**, **스케줄이 꽉 찬 날에도!**, (스케줄표를 들고 웃는다), (책상 위 빼곡한 일정표), (촬영 일정이 바뀔 수 있음), 바쁜 일정에도 와 주셔서 감사합니다., [일정을 확인하는 손], (일정 금액을 센다), (타임라인: 0~5초), |타임라인|화면|대사|, |거리|바쁜 일정에도 촉촉|";
  test.each([
    ...HEADS.split(", ").map((line) => [line, "head"]),
    ...SCHEDULES.split(", ").map((line) => [line, "schedule"]),
    ...SPOKEN.split(", ").map((line) => [line, "of the scene"]),
  ])("reads %j as %s", (line, is) => {
    const { parts, rest } = scParseRaw(`씬 1\n안녕하세요!\n${line}\n끝`);
    const own = [parts[0]?.act, parts[0]?.line].join("\n");
    expect([parts.length > 1, rest !== "", own.includes(line ?? "")]).toEqual([
      is === "head",
      is === "schedule",
      is === "of the scene",
    ]);
  });

  // Each way in which machines write scenes, with everything that they put behind the last one.
  const NAMED = [
    ["(오후 강남 거리)", "MC: 저기요! 일정이 빡빡하시죠?", "[자막: 바쁜 일정에도 5분이면 끝]"],
    ["(가방을 연다)", "모델: 스케줄 끝나고 이것만 발라요.", "MC: 저도 써 볼래요"],
    ["바쁜 스케줄에도 루담!", "점원: 촬영 일정이 끝나면 오세요.", "MC: 또 만나요!"],
  ];
  const PLAIN = NAMED.map((lines) => lines.map((line) => line.replace(/^\S+: /, "")));
  const END = ["(로고)", "자막: 루담 50ml", "루담은 당신의 여름을 응원합니다.", "#루담 #여름"];
  const inScenes = (scenes: string[][], head: string, line = "\n", scene = "\n\n"): string =>
    scenes.map((lines, at) => [head.replace("1", `${at + 1}`), ...lines].join(line)).join(scene);
  const table = (lines: string[]) => [
    "|시간|화면|대사|",
    ...lines.map((line, at) => `|${at}초|가방|${line}|`),
  ];
  const BEHIND = [
    "촬영 일정\n- 9월 3일 섭외",
    "촬영 및 편집 일정은 다음과 같습니다:\n- 외주 편집비 30만원",
    "촬영 스케줄 제안\n- 씬 1: 14:00 강남\n- 씬 2: 15:00 스튜디오\n- 씬 3: 16:00 카페",
    `촬영 일정\n${[1, 2, 3].map((scene) => `씬 ${scene}${"\n- 외주 30만원".repeat(20)}`).join("\n")}`,
    "# 📅 제작 및 일정표\n|시기|단계|비고|\n|9/1|섭외|외주|",
    "Production Schedule\n- Sep 3: shoot",
    "## 촬영 준비\n- 씬 1: 강남, 외주 2명\n- 씬 2: 스튜디오 대관\n- 씬 3: 카페 협찬",
    "---\n\n외주 편집비 30만원",
    "**제작 노트**\n외주 편집비 30만원",
    "■ 내부 참고\n외주 편집비 30만원",
    "내부 참고사항: 외주 편집비 30만원",
    "※ 외주 편집비 30만원, 광고주에겐 비공개",
    "예상 비용: 외주 30만원",
  ];
  test.each([
    ["close together", NAMED, inScenes(NAMED, "씬 1", "\n", "\n")],
    ["with gaps", PLAIN, inScenes(PLAIN, "**씬 1. 장면**")],
    ["with rules", NAMED, inScenes(NAMED, "[씬 1]", "\n", "\n\n---\n\n")],
    ["as lists", PLAIN, inScenes(PLAIN, "## 씬 1", "\n- ")],
    ["as tables", PLAIN, inScenes(PLAIN.map(table), "## 씬 1")],
    ["behind an outline", PLAIN, `씬 1: 만남\n씬 2: 제품\n씬 3: 인사\n\n${inScenes(PLAIN, "씬 1")}`],
    [
      "behind an outline and a schedule",
      PLAIN,
      `씬 1: 만남\n씬 2: 제품\n씬 3: 인사\n\n전체 일정: 2주\n\n${inScenes(PLAIN, "씬 1")}`,
    ],
    ["with times", NAMED, inScenes(NAMED, "씬 1\n타임라인: 0:00~0:10")],
    ["line by line", NAMED, inScenes(NAMED, "씬 1", "\n\n")],
  ])("%s keeps its scenes whole, and what stands behind them inside", (_, scenes, draft) => {
    const isRead = (behind: string): boolean => {
      const { parts, rest } = scParseRaw([draft, ...END, behind].join("\n\n"));
      const texts = parts.map((part) => `${part?.act}\n${part?.line}`);
      const areIn = (lines: string[], at: number) => lines.every((line) => texts.at(at)?.includes(line));
      return rest.endsWith(behind) && scenes.every(areIn) && areIn(END, -1);
    };
    expect(BEHIND.filter((behind) => !isRead(behind))).toEqual([]);
  });

  test("with thousands of blanks takes no longer than any other", () => {
    const blanks = " ".repeat(2000);
    const lines = ["촬영", "일정", "씬", "S", "**일정", "|"].map((word) => `${word}${blanks}x`);
    const before = performance.now();
    scParseRaw(["씬 1", ...lines].join("\n"));
    expect(performance.now() - before).toBeLessThan(200);
  });

  test("fills what nobody has written, and notes the rest once", () => {
    // The third scene is called so already.
    const heads = ["씬 1", "**씬 2**", "**씬 3 — 벤타**", "씬 4", "씬 5"];
    const raw = ["의도", ...heads.map((head, at) => `${head}\n**대사** ${at + 1}`)].join("\n");
    const own = script(
      [block("a", {})],
      { "a:0": { memo: "손 클로즈업" }, "a:1": { act: "\n" } },
      { raw, note: "급함 " },
    );
    expect(scFillFromRaw(own)).toBe(3);
    expect([0, 1, 2].map((index) => scGet(own, "a", index))).toEqual([
      { memo: "손 클로즈업" },
      { act: "\n", line: "대사 2" },
      { line: "대사 3" },
    ]);
    expect(own.note).toBe(`급함\n\n${DRAFT_REST}\n\n의도\n\n[씬 4]\n**대사** 4\n\n[씬 5]\n**대사** 5`);
    expect([scFillFromRaw(own), own.raw]).toEqual([0, raw]);
  });
});

describe("a script that is opened", () => {
  const cream = inquiry({ script: POCKET, usp: "순함" });
  const open = (own: Partial<Script>, ...others: Partial<Script>[]) => {
    const made = script([block("a", {}, "pklook")], {}, { id: "s1", crm: "b1", ...own });
    const scripts = [made, ...others.map((other) => newRecord("scripts", other))];
    return { made, changed: sortDraft(made, { ...records, inquiries: [cream], scripts }) };
  };

  test("takes the draft of an inquiry without a script, as a script of that inquiry", () => {
    const { made, changed } = open({});
    expect(changed).toBe(true);
    expect(made).toMatchObject({ inq: "q1", raw: POCKET, usp: "순함", scenes: { __head: { fmtOk: "1" } } });
    expect(scenesFilled(made)).toEqual({ fil: 2, tot: 3 });
    expect(sortDraft(made, { ...records, inquiries: [cream], scripts: [made] })).toBe(false);
  });

  test.each<[string, Partial<Script>, Partial<Script>[]]>([
    ["when that inquiry has its script", { product: "앰플" }, [{ id: "s2", inq: "q1" }]],
    ["when it is somebody's writing already", { script: "대사" }, []],
    ["of another advertiser", { crm: "b2" }, []],
    ["without an advertiser", { crm: null }, []],
  ])("takes none %s", (_, own, others) => {
    const { made, changed } = open(own, ...others);
    expect([changed, made.raw, scenesFilled(made).fil]).toEqual([false, "", 0]);
  });
});

describe("another programme", () => {
  test("takes the written scenes along in their order, and the rest into the note", () => {
    const scenes = Object.fromEntries(
      ["가", "\n", "나", "다", "라", "마"].map((line, at) => [
        `a:${at}`,
        { line, act: at === 5 ? "밤" : "" },
      ]),
    );
    const second = { "b:0": { line: "둘째 편" }, __head: { cast: "한소리" } };
    const own = script(
      [block("a", {}, "magazine"), block("b", {})],
      { ...scenes, ...second },
      { note: "급함 " },
    );
    expect(switchProgramme(own, "pklook")).toEqual({ moved: 5, noted: 2 });
    expect(own.blocks).toMatchObject([{ id: "a", preset: "pklook" }, { id: "b" }]);
    expect([0, 1, 2, 3].map((index) => scGet(own, "a", index).line)).toEqual(["가", "나", "다", undefined]);
    expect(own.scenes).toMatchObject(second);
    // The sixth scene has no place in this programme any more.
    expect(own.note).toMatch(/^급함\n── 포맷을 바꾸며 옮긴 대사 ──\n\[.+\] 라\n\[씬 6\] \(밤\) 마$/);
  });

  test("finds the scenes of an old script without pieces", () => {
    const own = script([], { "_:2": { line: "끝" } });
    expect(switchProgramme(own, "pr")).toEqual({ moved: 1, noted: 0 });
    const [first] = own.blocks;
    expect(own.scenes).toEqual({ [scKey(first?.id ?? "", 0)]: { line: "끝" } });
  });
});

describe("a new script", () => {
  test("opens with its inquiry's draft, in the programme that it was written for", () => {
    const asked = inquiry({
      product: "크림",
      script: POCKET,
      scriptFormat: "포켓룩 메인 콘텐츠",
      channels: ["V·MAGAZINE"],
    });
    const made = newScript({ crm: "b1", proj: "p1" }, { inquiry: asked, records, now: "2026-08-12" });
    expect(made).toMatchObject({
      crm: "b1",
      proj: "p1",
      inq: "q1",
      brand: "루담",
      product: "크림",
      owner: "100001",
    });
    expect(made.blocks).toMatchObject([{ preset: "pklook", title: "포켓룩 메인 콘텐츠" }]);
    expect(scenesFilled(made)).toEqual({ fil: 2, tot: 3 });
    expect(scriptFilled(made)).toMatch(
      /^【포켓룩 메인 콘텐츠】\n\n\[씬 1\] INTRO\n\(오프닝\n\(가방 클로즈업\)\)\nMC : 가방 좀 봐도 돼요\?\n\n\[씬 2\]/,
    );
  });

  test("by hand is empty, and nobody is sent its skeleton", () => {
    const made = newScript({ preset: "magazine", brand: "새 브랜드" }, { records });
    expect(made).toMatchObject({ crm: null, inq: null, brand: "새 브랜드", raw: "", scenes: {} });
    expect(made).not.toHaveProperty("preset");
    const id = made.blocks[0]?.id ?? "";
    scSet(made, id, 1, "line", " \n");
    expect([scriptFilled(made), scenesFilled(made).tot]).toEqual(["", 5]);
    scSet(made, id, 1, "memo", "손");
    expect(scriptFilled(made)).toContain("[씬 2] 인트로\n※ 손");
    expect(Object.keys(made.scenes)).toEqual([scKey(id, 1)]);
  });

  test.each([
    [["A", "V·MAGAZINE"], "magazine"],
    [["벤타 모터스"], "pr"],
    [["모렌토 매거진"], "morent"],
    [["코리아 어딘가"], "street"],
    [[], "pklook"],
  ])("for %j follows %s", (channels, key) => expect(presetFromChannels(channels)).toBe(key));

  test("is offered for programmes that have scenes", () => {
    const keys = scriptablePresets().map(([key]) => key);
    expect(keys).toContain("pklook");
    expect(keys).not.toContain("cardnews");
  });
});

describe("a script is called", () => {
  const own = script([], {}, { id: "s1", brand: "다솜하우스", product: "썸머 세트업", at: "2026-08-08" });
  const round = (name: string, of = "s1") => newRecord("campaigns", { round: name, script: of });
  test.each<[string, Script | undefined, string[], string]>([
    ["by brand, product, round and day", own, ["1차"], "다솜하우스 · 썸머 세트업 · 1차 · 08-08"],
    ["by all its rounds", own, ["1차", "", "2차"], "다솜하우스 · 썸머 세트업 · 1차·2차 · 08-08"],
    ["without what it lacks", { ...own, brand: "", product: "" }, [], "OOO · 08-08"],
    ["as somebody has written", { ...own, scenes: { __head: { title: "여름 화보" } } }, ["1차"], "여름 화보"],
    ["something also when it is gone", undefined, [], "OOO 촬영 대본"],
  ])("%s", (_, made, rounds, title) =>
    expect(scTitles([...rounds.map((name) => round(name)), round("3차", "s2")])(made)).toBe(title),
  );
});

test("the head of the paper keeps the product with the script, and the rest beside the scenes", () => {
  const own = script([], { "a:0": { line: "네" } });
  scHeadSet(own, "product", "크림");
  scHeadSet(own, "cast", "한소리");
  expect(own).toMatchObject({
    product: "크림",
    scenes: { "a:0": { line: "네" }, __head: { cast: "한소리" } },
  });
  expect([
    scHead(own, "product"),
    scHead(own, "cast"),
    scHead(own, "ppl"),
    scHead(undefined, "product"),
  ]).toEqual(["크림", "한소리", "", ""]);
});

test.each([
  ["급함 ", " 초안\n", "급함\n\n── AI 초안 전문 ──\n\n초안"],
  ["", "초안", "── AI 초안 전문 ──\n\n초안"],
  ["급함", " ", "급함"],
])("with the note %j and the draft %j, the file box notes %j", (note, raw, text) =>
  expect(scDocNote({ note, raw })).toBe(text),
);
