// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { device } from "../../base/device";
import { hooks } from "../../core/hooks";
import { newStaff } from "../../core/people";
import { hasUnsaved, isSaving } from "../../core/records/save";
import { server } from "../../core/server";
import { DB } from "../../core/store";
import type { Deck } from "./deck";
import { addDeckEntry, removeDeckEntry, sendDeckChanges, writeDeckEntry } from "./deck-changes";
import { deckEntries, deckEntryId } from "./deck-entries";

const figure = (lab: string, num: string, unit = "편") => ({ lab, num, unit });
const stored = (...items: object[]) => ({ brand: { name: "K" }, stats: { items } }) as unknown as Deck;

const [HARIN, GARAM, DOYUN] = ["100001", "100002", "100003"];
DB.staff.push(
  newStaff({ id: HARIN, perm: "pm" }),
  newStaff({ id: GARAM, perm: "pm" }),
  newStaff({ id: DOYUN }),
);

/** What the server has. With `losesReply`, it takes a write and the page never hears of it. */
let onServer: Deck;
let losesReply = false;
let takesNothing = false;
const figures = () => onServer.stats.items;

beforeEach(async () => {
  localStorage.clear();
  vi.stubGlobal("fetch", async () => new Response("", { status: 404 }));
  losesReply = takesNothing = false;
  onServer = stored(figure("조회", "5"), figure("", ""), figure("", ""), figure("브랜드", "7"));
  await sitDown(HARIN);
});

/** Somebody comes to this computer, and whatever they have left unsent here goes out. */
async function sitDown(staffId: string): Promise<void> {
  server.client = {
    connected: true,
    identity: { staffId },
    getMeta: async () => structuredClone(onServer),
    async setMeta(_, value) {
      if (takesNothing) throw new Error();
      onServer = structuredClone(value) as Deck;
      if (losesReply) throw new Error();
    },
  };
  await hooks.loadDeck?.();
  await sendDeckChanges();
}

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
  losesReply = takesNothing = false;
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

const OURS = [figure("조회", "5")];
const HERS = [figure("조회", "6"), figure("새것", "1")];

test.each([
  ["goes out as it is", { onScreen: OURS, meanwhile: OURS, last: HERS }],
  [
    "leaves a colleague's newer number",
    { onScreen: OURS, meanwhile: [figure("조회", "8")], last: [figure("조회", "8"), figure("새것", "1")] },
  ],
  ["is not sent again where only the answer was lost", { onScreen: HERS, meanwhile: OURS, last: OURS }],
])(
  "what a PM left unsent is hers alone, and when she is back it %s",
  async (_, { onScreen, meanwhile, last }) => {
    onServer = stored(...OURS);
    await sitDown(HARIN);
    if (onScreen === HERS) losesReply = true;
    else takesNothing = true;
    writeDeckEntry("stats", idAt(0), "num", "6");
    addDeckEntry("stats", figure("새것", "1"));
    expect(await sendDeckChanges()).toBe(false);
    losesReply = takesNothing = false;
    await sitDown(GARAM);
    expect(deckEntries("stats")).toEqual(onScreen);
    onServer.stats.items = structuredClone(meanwhile);
    await sitDown(HARIN);
    expect(figures()).toEqual(last);
  },
);

test("a computer without room for it keeps nobody's word, so closing the window asks", async () => {
  const full = vi.spyOn(device, "write").mockReturnValue(false);
  takesNothing = true;
  writeDeckEntry("stats", idAt(0), "num", "6");
  await sendDeckChanges();
  await vi.waitUntil(() => !isSaving());
  expect(hasUnsaved()).toBe(true);
  full.mockRestore();
  takesNothing = false;
  await sendDeckChanges();
  await vi.waitUntil(() => !hasUnsaved());
});

test("of two tabs that have the same change to send, the second finds it sent, and what was written on is joined", async () => {
  takesNothing = true;
  const views = idAt(0);
  writeDeckEntry("stats", views, "num", "6");
  addDeckEntry("stats", figure("새것", "1"));
  expect(await sendDeckChanges()).toBe(false);

  vi.resetModules();
  const other = await import("./deck-changes");
  const [entries, hooksThere, place, store] = await Promise.all([
    import("./deck-entries"),
    import("../../core/hooks"),
    import("../../core/server"),
    import("../../core/store"),
  ]);
  store.DB.staff.push(...DB.staff);
  place.server.client = server.client;
  await hooksThere.hooks.loadDeck?.();
  await other.sendDeckChanges();
  const [first] = entries.deckEntries("stats");
  other.writeDeckEntry("stats", entries.deckEntryId(first ?? {}), "unit", "회");
  await other.sendDeckChanges();
  // Typed last here, and not kept yet.
  writeDeckEntry("stats", views, "num", "66");

  takesNothing = false;
  expect(await other.sendDeckChanges()).toBe(true);
  expect(await sendDeckChanges()).toBe(true);
  expect(figures()).toEqual([
    figure("조회", "66", "회"),
    figure("", ""),
    figure("", ""),
    figure("브랜드", "7"),
    figure("새것", "1"),
  ]);
});
