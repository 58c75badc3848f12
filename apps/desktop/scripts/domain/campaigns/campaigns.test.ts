// @vitest-environment happy-dom
import { beforeEach, describe, expect, test } from "vitest";
import { type Campaign, campDates, type Inquiry } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { DB, emptyRecords, S } from "../../core/store";
import { newBrand } from "../brands/brands";
import { setGotProduct, setRoundDay } from "./changes";
import { brandsLeftWithoutRounds } from "./closing";
import { campProgress } from "./days";
import { campStale } from "./old";
import { DAY_OPEN, docLabel, newRound, roundWantDate } from "./round";
import { videoInfo } from "./video";

const TODAY = "2026-08-12";
const round = (fields: Partial<Campaign>) => newRecord("campaigns", fields);

test.each<[Partial<Campaign>, number]>([
  [{}, 0],
  [{ planSent: "2026-08-10" }, 33],
  [{ planSent: "2026-08-11" }, 17],
  [{ planSent: "2026-07-01", upload: TODAY }, 100],
  [{ upload: "2026-08-18" }, 33],
])("%j is through to %d %%", (fields, percent) => expect(campProgress(round(fields), TODAY)).toBe(percent));

describe("a new round", () => {
  const ask = (fields: Partial<Inquiry>) =>
    newRecord("inquiries", { crmId: "b1", at: "2026-08-01T01:00:00.000Z", ...fields });
  const cream = ask({ product: "크림", channels: ["벤타 뷰티", "V·MAGAZINE"], wantDate: "2026-09-10" });
  const records = {
    ...emptyRecords(),
    crm: [newBrand({ id: "b1", brand: "루담" })],
    inquiries: [cream],
    scripts: [newRecord("scripts", { id: "s1", crm: "b1" })],
  };
  const first = round({ crm: "b1", product: "크림", channel: "벤타 뷰티", at: "2026-08-01" });
  const second = round({ crm: "b1", product: "토너", channel: "모렌토", at: "2026-08-05" });
  const later = { ...records, campaigns: [second, first] };
  const ampoule = ask({ product: "앰플", wantDate: "2026-10-01", at: "2026-08-10T01:00:00.000Z" });

  beforeEach(() => {
    S.me = "100001";
  });

  test("begins with what the advertiser asked for", () =>
    expect(newRound({ crm: "b1" }, { records, now: TODAY })).toMatchObject({
      round: "1차",
      brand: "루담",
      channel: "벤타 뷰티 / V·MAGAZINE",
      product: "크림",
      upload: "2026-09-10",
      script: "s1",
      status: "ready",
      shareScript: false,
      at: TODAY,
      by: "100001",
    }));

  test.each([
    [["2차", "3차"], "4차"],
    [["3차"], "4차"],
    [["봄 촬영", "1차"], "3차"],
  ])("beside %j is called %s", (names, name) => {
    const campaigns = names.map((one) => round({ crm: "b1", round: one }));
    expect(newRound({ crm: "b1" }, { records: { ...records, campaigns }, now: TODAY }).round).toBe(name);
  });

  test("goes on from the newest round, without its wished day", () =>
    expect(newRound({ crm: "b1" }, { records: later, now: TODAY })).toMatchObject({
      round: "3차",
      channel: "모렌토",
      product: "토너",
      upload: "",
      script: null,
    }));

  test("for an inquiry of its own takes that one's product and day", () =>
    expect(
      newRound({ crm: "b1", proj: "p1" }, { inquiry: ampoule, records: later, now: TODAY }),
    ).toMatchObject({
      proj: "p1",
      product: "앰플",
      upload: "2026-10-01",
    }));

  test("knows the day that was wished for its own order", () => {
    DB.inquiries = [ampoule, cream].map((one, at) => ({ ...one, id: `q${at}`, scriptId: `s${at}` }));
    DB.scripts = [newRecord("scripts", { crm: "b1", proj: "p1", inq: "q0" })];
    const rounds = [{ at: "2026-08-05" }, { at: "2026-08-12" }, { at: "2026-08-05", proj: "p1" }, { at: "" }];
    expect(rounds.map((fields) => roundWantDate(round({ crm: "b1", ...fields })))).toEqual([
      "2026-09-10",
      "2026-10-01",
      "2026-10-01",
      "2026-10-01",
    ]);
  });

  test.each<[string, Partial<Inquiry>, Partial<Campaign>]>([
    ["a wished day that has passed", { wantDate: "2026-08-11" }, { upload: "", note: "" }],
    ["a day still open", { dateTbd: "미정" }, { upload: "", note: "업로드일 미정 — 광고주와 협의 필요" }],
  ])("%s", (_, fields, made) =>
    expect(newRound({ crm: "b1" }, { inquiry: ask(fields), records, now: TODAY })).toMatchObject(made),
  );

  test("without an advertiser stands for itself", () =>
    expect(newRound({}, { records: { ...records, campaigns: [round({ product: "토너" })] } })).toMatchObject({
      round: "1차",
      channel: "벤타뷰티/포켓룩",
      brand: "",
      product: "",
      script: null,
    }));
});

describe("a paper that a round can choose", () => {
  const rounds = [round({ round: "1차", script: "s1" }), round({ round: "", script: "s2" })];
  const script = (id: string) =>
    newRecord("scripts", { id, product: "크림", at: TODAY, scenes: { "a:0": { line: "네" } } });
  const proposal = newRecord("proposals", { id: "p1", brand: "루담", at: TODAY });
  test.each([
    [script("s1"), "대본", "크림 · 08-12 · 1차 · 씬 1/1"],
    [script("s2"), "대본", "크림 · 08-12 · 씬 1/1"],
    [proposal, "제안서", "루담 · 08-12 · 아직 안 걸림"],
    [undefined, "제안서", "제안서"],
  ] as const)("case %#", (paper, kind, label) => expect(docLabel(paper, kind, rounds)).toBe(label));
  test("with the year", () =>
    expect(docLabel(proposal, "제안서", rounds, { year: true })).toBe("루담 · 2026-08-12 · 아직 안 걸림"));
});

test.each([
  ["https://www.youtube.com/watch?v=dQw4_-abcde&t=3", "youtube"],
  ["https://youtu.be/abcdef?si=1", "youtube"],
  ["https://m.youtube.com/shorts/abcdef", "youtube"],
  ["https://youtu.be/abc", "web"],
  ["https://evil.example/youtube.com/watch?v=abcdefgh", "web"],
  ["https://www.instagram.com/reel/Cx1/", "instagram"],
  ["https://www.instagram.com/rudam/", "web"],
  ["https://vt.tiktok.com/ZS1/", "tiktok"],
  ["http://youtu.be/abcdef", undefined],
  ["https://", undefined],
  ["", undefined],
])("%s is watched on %s", (address, kind) => expect(videoInfo(address)?.kind).toBe(kind));

describe("what people enter", () => {
  test("turns a filming around that ends before it begins", () => {
    const one = round({ shootFrom: "2026-09-20" });
    setRoundDay(one, "shootTo", "2026-09-15");
    expect(campDates(one).shoot).toBe("2026-09-15 ~ 2026-09-20");
  });

  test("leaves nothing of the old days when a filming is put off by its start", () => {
    const one = round({ shootFrom: "2026-09-08", shootTo: "2026-09-09" });
    setRoundDay(one, "shootFrom", "2026-09-13");
    expect(campDates(one).shoot).toBe("2026-09-13 ~ 2026-09-13");
    setRoundDay(one, "shootTo", "2026-09-14");
    expect(campDates(one).shoot).toBe("2026-09-13 ~ 2026-09-14");
  });

  test("ends the remark that the day is open, and no other", () => {
    const notes = [DAY_OPEN, "7/20 출시 예정"].map((note) => {
      const one = round({ note });
      setRoundDay(one, "upload", "2026-09-15");
      return one.note;
    });
    expect(notes).toEqual(["", "7/20 출시 예정"]);
  });

  test.each<[Partial<Campaign>, Partial<Campaign>]>([
    [{}, { status: "product", gotAt: TODAY }],
    [
      { status: "shoot", gotAt: "2026-08-01" },
      { status: "shoot", gotAt: "2026-08-01" },
    ],
  ])("a product that has come moves %j on, never back", (before, after) => {
    const one = round(before);
    setGotProduct(one, true, TODAY);
    expect(one).toMatchObject(after);
    setGotProduct(one, false, TODAY);
    expect(one).toMatchObject({ ...after, gotProduct: false });
  });
});

test("only rounds long over are offered for clearing, and only to whoever may delete them", () => {
  S.me = "100002";
  const rounds = (
    [
      ["old", { upload: "2026-07-12" }],
      ["thirty days", { upload: "2026-07-13" }],
      ["kept", { upload: "2026-01-01", keep: true }],
      ["a colleague's", { upload: "2026-01-01", by: "100001" }],
      ["words", { upload: "미정" }],
      ["still being worked on", { upload: "2026-01-01", status: "edit" }],
    ] as const
  ).map(([id, fields]) => round({ id, by: "100002", status: "live", ...fields }));
  expect(campStale(rounds, TODAY).map(({ id }) => id)).toEqual(["old"]);
});

test("a board goes with the last round of its advertiser alone", () => {
  DB.crm = ["b1", "b2"].map((id) => newBrand({ id }));
  const rounds = (["b1", "b1", "b2", null] as const).map((crm, at) => round({ id: `r${at}`, crm }));
  expect(brandsLeftWithoutRounds([rounds[0], rounds[2], rounds[3]] as Campaign[], rounds)).toEqual(["b2"]);
  expect(brandsLeftWithoutRounds(rounds, rounds)).toEqual(["b1", "b2"]);
});
