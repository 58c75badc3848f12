// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { hooks } from "../../core/hooks";
import { server } from "../../core/server";
import type { Deck } from "./deck";
import {
  addDeckEntry,
  deckEntries,
  deckEntryId,
  removeDeckEntry,
  sendDeckChanges,
  writeDeckEntry,
} from "./deck-changes";

const figure = (lab: string, num: string, unit = "편") => ({ lab, num, unit });
const stored = (...items: object[]) => ({ brand: { name: "K" }, stats: { items } }) as unknown as Deck;

/** What the server has. With `losesReply`, it takes a write and the page never hears of it. */
let onServer: Deck;
let losesReply = false;
const figures = () => onServer.stats.items;

beforeEach(async () => {
  localStorage.clear();
  vi.stubGlobal("fetch", async () => new Response("", { status: 404 }));
  onServer = stored(figure("조회", "5"), figure("", ""), figure("", ""), figure("브랜드", "7"));
  server.client = {
    connected: true,
    getMeta: async () => structuredClone(onServer),
    async setMeta(_, value) {
      onServer = structuredClone(value) as Deck;
      if (losesReply) throw new Error();
    },
  };
  await hooks.loadDeck?.();
});

const idAt = (at: number): string => deckEntryId(deckEntries("stats")[at] ?? {});

test("a change finds its entry by what it said, though colleagues have moved, renamed and corrected others", async () => {
  const [views, second, brands] = [idAt(0), idAt(2), idAt(3)];
  onServer = stored(
    figure("새것", "1"),
    figure("누적 조회", "5"),
    figure("", ""),
    figure("", ""),
    figure("브랜드", "8"),
  );
  writeDeckEntry("stats", views, "num", "6");
  writeDeckEntry("stats", second, "lab", "둘째");
  writeDeckEntry("stats", brands, "unit", "곳");
  expect(await sendDeckChanges()).toBe(true);
  expect(figures()).toEqual([
    figure("새것", "1"),
    figure("누적 조회", "6"),
    figure("둘째", ""),
    figure("", ""),
    figure("브랜드", "8", "곳"),
  ]);
  // Whoever is still writing there goes on in the same entry.
  expect([idAt(1), idAt(4)]).toEqual([views, brands]);
});

test("what a colleague has deleted stays deleted, and nothing is added twice when a reply is lost", async () => {
  const brands = idAt(3);
  onServer = stored(figure("조회", "5"));
  writeDeckEntry("stats", brands, "num", "9");
  losesReply = true;
  const added = addDeckEntry("stats", figure("새것", "1"));
  expect(await sendDeckChanges()).toBe(false);
  losesReply = false;
  writeDeckEntry("stats", added, "num", "12");
  removeDeckEntry("stats", idAt(0));
  expect(await sendDeckChanges()).toBe(true);
  expect(figures()).toEqual([figure("새것", "12")]);
});
