// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from "vitest";
import { device } from "../../base/device";
import { hooks } from "../../core/hooks";
import { server } from "../../core/server";
import { _fingerprint, type Deck, deckDataFrom, deckMsg, getDeck, saveDeck, setDeck } from "./deck";

const deck = (year: string): Deck => ({ brand: { year } }) as unknown as Deck;

beforeEach(() => {
  server.client = undefined;
  setDeck(undefined);
  localStorage.clear();
});

it("reads the deck out of the template as data", () => {
  const template = `<!-- <script id="data"> holds const DATA -->
    <script id="data">
      const DATA = { brand: { nameKo: "코바리 \\"주\\" // 아님", year: "2026", }, // name
        stats: { items: [ { lab: "a,}", num: -1.5, on: true }, ], }, /* end */ };
      document.title = "never run";
    </script><script>const DATA = 1</script>`;
  expect(deckDataFrom(template)).toEqual({
    brand: { nameKo: '코바리 "주" // 아님', year: "2026" },
    stats: { items: [{ lab: "a,}", num: -1.5, on: true }] },
  });
});

it("gives no deck from a template that is missing or runs code in its data", () => {
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  expect([deckDataFrom(undefined), deckDataFrom("<p>const DATA = {}</p>")]).toEqual([undefined, undefined]);
  expect(deckDataFrom(`<script id="data">const DATA = { a: alert("x") }</script>`)).toBeUndefined();
  expect(deckDataFrom(`<script id="data">const DATA = { a: 1</script>`)).toBeUndefined();
  expect(logged).toHaveBeenCalledTimes(2);
});

it("says honestly whether the server took the deck, and publishes in any case", async () => {
  hooks.publishMaterials = vi.fn();
  expect([getDeck(), await saveDeck()]).toEqual([undefined, false]);
  setDeck(deck("2026"));
  expect(await saveDeck()).toBe(true);
  expect(device.read("kovi8:deck")).toMatchObject({ brand: { year: "2026" }, updatedAt: expect.any(String) });
  server.client = { connected: false, getMeta: async () => null, setMeta: () => Promise.reject(new Error()) };
  expect(await saveDeck()).toBe(false);
  expect(hooks.publishMaterials).toHaveBeenCalledTimes(2);
  expect([deckMsg(true, "좋아요"), deckMsg(false, "좋아요")]).toEqual([
    "좋아요",
    "서버가 받지 않았어요 — 다른 사람 화면에는 아직 안 보입니다",
  ]);
});

it("never lets an older deck arrive after a newer one", async () => {
  const arrived: string[] = [];
  let patience = 10;
  const setMeta = async (_key: string, value: unknown) => {
    const year = String((value as Deck).brand.year);
    await new Promise((done) => setTimeout(done, patience--));
    arrived.push(year);
  };
  server.client = { connected: true, getMeta: async () => null, setMeta };
  const mine = deck("2026");
  setDeck(mine);
  const first = saveDeck();
  await Promise.resolve();
  mine.brand.year = "2027";
  await Promise.all([first, saveDeck()]);
  expect(arrived.at(-1)).toBe("2027");
});

it("recognises a document by its length and a few places", () => {
  expect([undefined, "", "abc"].map(_fingerprint)).toEqual(["0:0", "0:0", "3:97"]);
  const long = (last: string) => `a${"-".repeat(996)}${last}`;
  expect(_fingerprint(long("b"))).toBe(`998:${97 * 31 + 98}`);
  expect(_fingerprint("\uffff".repeat(997 * 5))).toBe("4985:-1884131265");
});
