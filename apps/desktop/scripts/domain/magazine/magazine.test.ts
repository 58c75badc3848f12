import { beforeEach, expect, test } from "vitest";
import { S } from "../../core/store";
import {
  isBegun,
  type MagPage,
  magInit,
  mgAssign,
  mgCat,
  mgDeck,
  mgImageExt,
  mgItem,
  mgLeft,
  mgPage,
} from "./magazine";
import { mgDropItem, mgDropShot, mgPlan, mgTemplate, mgTurnInto } from "./pages";

const items = (count: number) => Array.from({ length: count }, (_, at) => ({ ...mgItem(), id: `${at + 1}` }));
/** "hero item×2": kinds in order, with the columns of wider grids. */
const kinds = (pages: readonly MagPage[]) =>
  pages.map(({ k, cols }) => (cols > 1 ? `${k}×${cols}` : k)).join(" ");

beforeEach(() => {
  delete S.mag;
});

test.each([
  ["celeb", "브랜드 행사", "vertical", 0, "item still"],
  ["celeb", "브랜드 행사", "vertical", 2, "brand brand still"],
  ["celeb", "브랜드 행사", "vertical", 6, "brand brand brand brand item×2 still"],
  ["celeb", "공항패션", "vertical", 0, "hero item still"],
  ["celeb", "공항패션", "vertical", 6, "hero item item×3 item×2 still"],
  ["frame", "뮤비", "vertical", 7, "hero item item×4 item×2 still"],
  ["frame", "뮤비", "vertical", 10, "hero item item×4 item×3 item×2 still"],
  ["frame", "유튜브", "horizontal", 1, "qa qa item"],
  ["frame", "유튜브", "horizontal", 3, "qa qa qa item×3"],
  ["frame", "유튜브", "horizontal", 9, "qa qa qa item×4"],
  ["pklook", "파우치", "horizontal", 3, "intro item item item"],
  ["pklook", "파우치", "vertical", 6, "intro item item item item item×2"],
] as const)("an issue of %s, %s, %s with %i items", (series, sub, orient, count, pages) => {
  expect(kinds(mgPlan({ series, sub, orient, items: items(count) }))).toBe(pages);
});

test("items are dealt out in order, and a hero page takes none away", () => {
  const pages = [
    mgPage("hero"),
    mgPage("item", { cols: 2 }),
    mgPage("still"),
    mgPage("brand"),
    mgPage("item", { cols: 4 }),
    mgPage("brand"),
  ];
  const dealt = mgAssign({ items: items(5), pages }).map((one) => one.items.map(({ id }) => id).join(""));
  expect(dealt).toEqual(["1234", "12", "", "3", "45", ""]);
  expect(mgLeft({ items: items(5), pages })).toBe(-3);
});

test.each([
  ["item", 4, 2, true, 1],
  ["brand", 1, 2, false, 1],
  ["still", 3, 2, true, 3],
  ["brand", 1, 3, true, 1],
] as const)("a page turned into %s, with %i columns and %i items", (k, cols, count, fits, left) => {
  const page = mgPage("hero", { cols });
  const plan = { items: items(count), pages: [mgPage("item", { cols: 2 }), page] };
  expect([mgTurnInto(page, k, plan), page.k, page.cols]).toEqual([fits, k, left]);
});

test("without an item its place goes too, from the end of the issue", () => {
  const mag = magInit();
  mag.items = items(6);
  mag.cur = 3;
  mgTemplate();
  expect([mgCat(), mgDeck().length, mgLeft(), mag.cur]).toEqual(["셀럽 패션 · 브랜드 행사", 8, 0, 0]);
  mgDropItem("3");
  expect([kinds(mag.pages), mgDeck().length, mgLeft()]).toEqual(["brand brand brand brand item", 7, 0]);
  for (const { id } of items(6)) mgDropItem(id);
  expect(kinds(mag.pages)).toBe("");
});

test("pages follow their scene when another one is taken out", () => {
  const shots = ["a", "b", "c"].map((id) => ({ id, file: new Blob(), url: "", from: "upload" as const }));
  const pages = [2, 1, 0, -1].map((shot) => mgPage("still", { shot }));
  mgDropShot("b", { shots, pages });
  mgDropShot("gone", { shots, pages });
  expect([shots.length, ...pages.map(({ shot }) => shot)]).toEqual([2, 1, -1, 0, -1]);
});

test("a picture's file is named after its kind", () => {
  expect(["image/PNG", "image/jpeg", "image/avif", "video/mp4"].map(mgImageExt)).toEqual([
    "png",
    "jpg",
    "avif",
    "jpg",
  ]);
});

test("an issue counts as begun once anything is written, its last lines too", () => {
  expect(isBegun(magInit())).toBe(false);
  expect(isBegun({ ...magInit(), outro1: "우리 채널에서 만나요" })).toBe(true);
});
