import { newId } from "../../../../../contracts/ids";
import { device } from "../../base/device";
import { fillHooks } from "../../core/hooks";
import { beforeChange } from "../../core/save";
import { server } from "../../core/server";
import { toast } from "../../ui/layers/toast";
import {
  DECK_ASSET_JS,
  DECK_KEY,
  DECK_ON_DEVICE,
  DECK_TPL,
  type Deck,
  deckDataFrom,
  deckReady,
  getDeck,
  loadTemplate,
  saveDeck,
  setDeck,
} from "./deck";

/**
 * Changes to the two lists of the company introduction that PMs keep up to date. The server has the introduction as
 * one piece, and a page may be hours old: each change is laid over what stands there now, and touches nothing else.
 */
const LISTS = {
  stats: { section: "stats", entries: "items", name: "lab" },
  channels: { section: "channelRates", entries: "rows", name: "name" },
} as const;
export type DeckList = keyof typeof LISTS;
export type DeckEntry = Record<string, string>;

/** Said to whoever writes into an entry that a colleague has deleted. */
export const DECK_ENTRY_GONE = "그 사이 삭제된 항목이에요";

interface Change {
  id: string;
  list: DeckList;
  /** Nothing for a new entry. */
  was?: DeckEntry;
  /** Nothing for one that goes. */
  now?: DeckEntry;
  /** Where it stood. Entries that say the same are told apart by it. */
  at: number;
}

/** What has not reached the server, oldest first. The device keeps it for the next start. */
let unsent: Change[] = [];
const UNSENT_ON_DEVICE = "kovi8:deck-unsent";
/** An attempt to send them has failed, here or before this start. */
let isBehind = false;
export const deckIsBehind = (): boolean => isBehind && unsent.length > 0;

const isDeck = (value: unknown): value is Deck => !!(value as Deck | null)?.brand;

function entriesOf(deck: Deck, list: DeckList): DeckEntry[] {
  const { section, entries } = LISTS[list];
  deck[section] ??= {} as never;
  const part = deck[section] as unknown as Record<string, DeckEntry[]>;
  part[entries] ??= [];
  return part[entries];
}

/** Entries have no ids of their own: these last as long as the page. */
const ids = new WeakMap<DeckEntry, string>();
export function deckEntryId(entry: DeckEntry): string {
  const id = ids.get(entry) ?? newId();
  ids.set(entry, id);
  return id;
}

export function deckEntries(list: DeckList): readonly DeckEntry[] {
  const deck = getDeck();
  return deck ? entriesOf(deck, list) : [];
}
export const findDeckEntry = (list: DeckList, id: string): DeckEntry | undefined =>
  deckEntries(list).find((entry) => deckEntryId(entry) === id);

/** An entry goes by what it said: as a whole, by its name, or, when a colleague has renamed it, by all the rest. */
function placeOf(entries: readonly DeckEntry[], { list, was = {}, at }: Omit<Change, "id">): number {
  const { name } = LISTS[list];
  const fields = Object.keys(was);
  const rest = fields.filter((field) => field !== name);
  const saysSame = (by: readonly string[]) => (entry: DeckEntry) =>
    by.every((field) => entry[field] === was[field]);
  const ways = [fields, ...(was[name] ? [[name]] : []), ...(rest.every((field) => was[field]) ? [rest] : [])];
  for (const way of ways) {
    const places = entries.flatMap((entry, place) => (saysSame(way)(entry) ? [place] : []));
    const [nearest] = places.toSorted((a, b) => Math.abs(a - at) - Math.abs(b - at));
    if (nearest !== undefined) return nearest;
  }
  return -1;
}

function apply(deck: Deck, change: Change): void {
  const { list, was, now } = change;
  const entries = entriesOf(deck, list);
  if (!was) {
    if (now) entries.push({ ...now });
    return;
  }
  const place = placeOf(entries, change);
  const entry = entries[place];
  if (!entry) {
    if (now) toast(DECK_ENTRY_GONE);
    return;
  }
  if (!now) entries.splice(place, 1);
  else for (const [field, text] of Object.entries(now)) if (text !== was[field]) entry[field] = text;
}

/** Takes over what the server has, with one's own changes laid over it. Fields on screen keep their entries. */
function takeOver(deck: Deck, changes: readonly Change[]): void {
  for (const change of changes) apply(deck, change);
  for (const list of Object.keys(LISTS) as DeckList[]) {
    const entries = entriesOf(deck, list);
    deckEntries(list).forEach((old, at) => {
      const same = entries[placeOf(entries, { list, was: old, at })];
      if (same && !ids.has(same)) ids.set(same, deckEntryId(old));
    });
  }
  setDeck(deck, DECK_TPL, DECK_ASSET_JS);
}

/** The last edition that was sent without an answer. The server may have it all the same. */
let doubted: { updatedAt: string | undefined; changes: readonly Change[] } | undefined;

function takeStored(stored: unknown): void {
  if (!isDeck(stored)) return;
  const arrived = stored.updatedAt === doubted?.updatedAt ? doubted?.changes : undefined;
  if (arrived) unsent = unsent.filter((change) => !arrived.includes(change));
  takeOver(stored, unsent);
}

async function send(): Promise<boolean> {
  if (!unsent.length) return true;
  let stored: unknown;
  try {
    stored = await server.client?.getMeta(DECK_KEY);
  } catch {
    isBehind = true;
    device.write(DECK_ON_DEVICE, getDeck());
    device.write(UNSENT_ON_DEVICE, unsent);
    return false;
  }
  takeStored(stored);
  const sent = unsent;
  unsent = [];
  const isTaken = await saveDeck();
  doubted = isTaken ? undefined : { updatedAt: getDeck()?.updatedAt, changes: sent };
  if (!isTaken) unsent = [...sent, ...unsent];
  isBehind = !isTaken;
  device.write(UNSENT_ON_DEVICE, unsent);
  return isTaken;
}

/** One at a time: the second has to read what the first has written. */
let sending: Promise<boolean> = Promise.resolve(true);

/** Sends what was changed. True when the server has it all. */
export function sendDeckChanges(): Promise<boolean> {
  endPause();
  sending = sending.then(send);
  void beforeChange(sending);
  return sending;
}

/** Longer than between two keys. */
const PAUSE_MS = 900;
let pause: { timer: number; end: () => void } | undefined;
function endPause(): void {
  clearTimeout(pause?.timer);
  pause?.end();
  pause = undefined;
}

/** What is typed counts as unsaved at once and is sent after a pause. */
function sendLater(): void {
  if (!pause) {
    let end = (): void => {};
    void beforeChange(
      new Promise<void>((done) => {
        end = done;
      }),
    );
    pause = { timer: 0, end };
  }
  clearTimeout(pause.timer);
  pause.timer = window.setTimeout(sendDeckChanges, PAUSE_MS);
}

/** One letter, or the whole text of a field. False when the entry is gone. */
export function writeDeckEntry(list: DeckList, id: string, field: string, text: string): boolean {
  const entry = findDeckEntry(list, id);
  if (!entry) return false;
  if (entry[field] === text) return true;
  // What may have arrived already is not written on in.
  const begun = unsent.find((one) => one.id === id && one.now && !doubted?.changes.includes(one));
  const was = { ...entry };
  entry[field] = text;
  if (begun) begun.now = { ...entry };
  else unsent.push({ id, list, was, now: { ...entry }, at: deckEntries(list).indexOf(entry) });
  sendLater();
  return true;
}

/** Puts a new entry last and gives its id. */
export function addDeckEntry(list: DeckList, now: DeckEntry): string {
  const deck = getDeck();
  if (!deck) return "";
  const entry = { ...now };
  const entries = entriesOf(deck, list);
  entries.push(entry);
  const id = deckEntryId(entry);
  unsent.push({ id, list, now, at: entries.length });
  return id;
}

export function removeDeckEntry(list: DeckList, id: string): void {
  const deck = getDeck();
  const entry = findDeckEntry(list, id);
  if (!deck || !entry) return;
  const entries = entriesOf(deck, list);
  const at = entries.indexOf(entry);
  entries.splice(at, 1);
  unsent.push({ id, list, was: { ...entry }, at });
}

/**
 * Loads the introduction: the server's, with what this device still has to send. Out of reach, the device's copy does,
 * and before anybody has written one, what the template came with.
 */
async function load(): Promise<void> {
  const [stored] = await Promise.all([server.client?.getMeta(DECK_KEY).catch(() => null), loadTemplate()]);
  const kept = device.read(UNSENT_ON_DEVICE);
  unsent = Array.isArray(kept) ? kept : [];
  isBehind = unsent.length > 0;
  if (isDeck(stored)) return takeOver(stored, unsent);
  const copy = device.read(DECK_ON_DEVICE);
  setDeck(isDeck(copy) ? copy : deckDataFrom(DECK_TPL), DECK_TPL, DECK_ASSET_JS);
}

let loading: Promise<void> = Promise.resolve();
/** Settles when the introduction has been loaded, or could not be. */
export const deckLoaded = (): Promise<void> => loading;

/** Colleagues may have changed it since. What is typed or on its way here stays. */
async function loadAgain(): Promise<boolean> {
  takeStored(await server.client?.getMeta(DECK_KEY).catch(() => null));
  return !unsent.length;
}

export function loadDeck(): Promise<void> {
  if (deckReady()) {
    sending = sending.then(loadAgain);
    loading = sending.then(() => {});
  } else loading = load();
  return loading;
}

fillHooks({ loadDeck });
