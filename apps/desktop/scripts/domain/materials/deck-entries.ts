import { newId } from "../../../../../contracts/ids";
import { recordsIn } from "../../../../../contracts/values";
import { same } from "../../../backend/merge";
import { dotted } from "../../base/korean";
import { type Deck, getDeck } from "./deck";

/** The two lists of the company introduction that PMs keep up to date. */
const LISTS = {
  stats: { section: "stats", entries: "items", name: "lab" },
  channels: { section: "channelRates", entries: "rows", name: "name" },
} as const;
export type DeckList = keyof typeof LISTS;
export type DeckEntry = Record<string, string>;

export interface DeckChange {
  /** Tells it from others of the same entry, in every tab of this browser. */
  key: string;
  id: string;
  list: DeckList;
  /** Nothing for a new entry. */
  was?: DeckEntry;
  /** Nothing for one that goes. */
  now?: DeckEntry;
  /** Where it stood. Entries that say the same are told apart by it. */
  at: number;
  /** The edition with which it was sent last. The server may have that one, though nobody heard of it. */
  sentIn?: string | undefined;
  /** Written before this page was opened. */
  isOld?: true;
}

/** The changes that a device has kept. */
export const changesIn = (stored: unknown): DeckChange[] =>
  recordsIn<DeckChange>(stored)
    .filter(({ list }) => Object.hasOwn(LISTS, list))
    .map((change) => ({ ...change, key: change.key ?? change.id, isOld: true }));

export function entriesOf(deck: Deck, list: DeckList): DeckEntry[] {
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
function placeOf(
  entries: readonly DeckEntry[],
  { list, was = {}, at }: Pick<DeckChange, "list" | "was" | "at">,
): number {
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

/** Fields on screen keep their entries in another edition of the introduction. */
export function keepEntryIds(deck: Deck): void {
  for (const list of Object.keys(LISTS) as DeckList[]) {
    const entries = entriesOf(deck, list);
    deckEntries(list).forEach((old, at) => {
      const entry = entries[placeOf(entries, { list, was: old, at })];
      if (entry && !ids.has(entry)) ids.set(entry, deckEntryId(old));
    });
  }
}

/** Lays a change over an edition and touches nothing else. Says so where it does not hold any more. */
export function applyChange(deck: Deck, change: DeckChange): "gone" | "replaced" | undefined {
  const { list, was, now, isOld } = change;
  const entries = entriesOf(deck, list);
  if (!was) {
    if (now && !(isOld && entries.some((entry) => same(entry, now)))) entries.push({ ...now });
    return undefined;
  }
  const place = placeOf(entries, change);
  const entry = entries[place];
  if (!entry) return now && "gone";
  const fields = Object.keys({ ...was, ...now }).filter((field) => now?.[field] !== was[field]);
  // Whoever wrote days ago must not take back what a colleague has entered since.
  if (isOld && fields.some((field) => entry[field] !== was[field] && entry[field] !== now?.[field]))
    return "replaced";
  if (!now) entries.splice(place, 1);
  else for (const field of fields) entry[field] = now[field] ?? "";
  return undefined;
}

/** What somebody has written, in a line. */
export function changeText({ list, was, now }: DeckChange): string {
  const { name } = LISTS[list];
  const written = Object.entries(now ?? {}).filter(
    ([field, text]) => field !== name && text !== was?.[field],
  );
  return dotted((now ?? was)?.[name], ...(now ? written.map(([, text]) => text) : ["삭제"]));
}
