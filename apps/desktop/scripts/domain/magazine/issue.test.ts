import { beforeEach, expect, test } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { S } from "../../core/store";
import { feedOf, issueOf, issueTitle, queueEntries } from "./issue";
import { type Magazine, magInit, mgItem, mgPage } from "./magazine";

beforeEach(() => {
  delete S.mag;
});

function issue(fields: Partial<Magazine> = {}): Magazine {
  const items = ["토트백", "", "스카프"].map((name, at) => ({ ...mgItem(), id: `${at}`, name, brand: "" }));
  const pages = [mgPage("item", { cols: 2, pos: "right" }), mgPage("still"), mgPage("brand", { fs: 1.2 })];
  return Object.assign(magInit(), { items, pages }, fields);
}

test("pages of an issue count only the items that readers see", () => {
  const { items, deck, media, slideSize } = issueOf(issue({ posterT: 1.5 }), "mg-1", {
    items: new Map([["2", { img: "https://server/item-2.jpg", logo: null }]]),
    shots: [],
    slides: [],
  });
  expect(items.map(({ name, img }) => [name, img])).toEqual([
    ["토트백", null],
    ["스카프", "https://server/item-2.jpg"],
  ]);
  expect(deck.map(({ k, itemIdx }) => [k, itemIdx])).toEqual([
    ["cover", undefined],
    ["item", [0]],
    ["still", []],
    ["brand", [1]],
    ["outro", undefined],
  ]);
  expect([media, slideSize, deck[3]?.fs]).toEqual([{ posterT: 1.5 }, { w: 1080, h: 1350 }, 1.2]);
});

test("the public list has the newest issue first, nothing unpublished and nobody's name", () => {
  const made = (id: string, publishedAt: string, state = "published") =>
    newRecord("magazineIssues", { id, publishedAt, state, by: "윤하린", targets: ["web"] });
  const { issues } = feedOf([
    made("old", "2026-01-02"),
    made("draft", "2026-03-01", "draft"),
    made("new", "2026-02-01"),
  ]);
  expect(issues.map(({ id }) => id)).toEqual(["new", "old"]);
  expect(Object.keys(issues[0] ?? {}).filter((key) => ["by", "state", "targets"].includes(key))).toEqual([]);
});

test("only the web has an issue at once, and every channel an entry", () => {
  const entries = queueEntries(issue({ targets: ["instagram", "web"] }), "mg-1");
  expect(entries.map(({ target, state }) => [target, state])).toEqual([
    ["instagram", "review"],
    ["web", "live"],
  ]);
  expect(entries[0]?.meta).toMatchObject({
    pages: 5,
    issueId: "mg-1",
    layout: ["커버", "2단(우측)", "갈무리 컷", "브랜드 카드", "아웃트로"],
    items: ["토트백", "스카프"],
  });
  expect(queueEntries(issue({ targets: ["web"] }), undefined)[0]).toMatchObject({ state: "review" });
});

test.each([
  [{ title: " 가방 속 ", sub1: "첫 줄" }, "가방 속"],
  [{ title: " ", sub1: "", sub2: "둘째 줄" }, "둘째 줄"],
  [{}, "셀럽 패션 · 브랜드 행사 매거진"],
])("an issue with %o is called %s", (fields, title) => {
  expect(issueTitle(issue(fields))).toBe(title);
});
