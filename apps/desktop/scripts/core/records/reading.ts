import { staffOf } from "../people";
import { server } from "../server";
import { COLLECTIONS, type Collection, S } from "../store";
import { isUnread, sync } from "./sync";

/** A browser keeps six connections to a server: what is saved, followed and opened meanwhile needs its own. */
const AT_ONCE = 3;

/** Full of pictures, these are larger than everything else together. */
export const READ_LAST = "proposals" satisfies Collection;

/** Rights and names come first, then what home greets with. */
const ORDER = [
  ...new Set<Collection>([
    "staff",
    "org",
    "tasks",
    "taskreqs",
    "projects",
    ...COLLECTIONS.filter((name) => name !== READ_LAST),
    READ_LAST,
  ]),
];

interface Turn {
  read: Promise<boolean>;
  begin(): void;
}
const queue = new Map<Collection, Turn>();
let running = 0;

/** What the screen on show waits for: that goes before all others. */
export const wantedFirst = new Set<Collection>();

/** What the person might see when the collections were read. The server leaves out the rest. */
let readWith: string | undefined;

function rights(): string {
  const { perm, menus } = staffOf(server.client?.identity?.staffId ?? S.me);
  return JSON.stringify([perm, menus]);
}

function goOn(): void {
  if (running >= AT_ONCE) return;
  const waiting = [...queue.keys()];
  const name =
    waiting.find((one) => wantedFirst.has(one)) ??
    ORDER.find((one) => queue.has(one) && isUnread(one)) ??
    // Without its stream the page asks for all lists again and again: the last ones would never have their turn.
    waiting[0];
  const turn = name && queue.get(name);
  if (!turn) return;
  queue.delete(name);
  running++;
  turn.begin();
}

/** Reads a collection anew when its turn comes. Whoever asks before gets the same list. */
export function readInTurn(name: Collection): Promise<boolean> {
  const known = queue.get(name);
  if (known) return known.read;
  const wasUnread = isUnread(name);
  let begin = () => {};
  const turn = new Promise<void>((go) => {
    begin = go;
  });
  const read = turn.then(async () => {
    try {
      // Somebody may have asked for it out of turn.
      return wasUnread && !isUnread(name) ? false : await sync().read(name);
    } finally {
      running--;
      goOn();
    }
  });
  queue.set(name, { read, begin });
  queueMicrotask(goOn);
  return read;
}

/**
 * Reads all collections anew, for whoever comes in or comes back; what is unsent here stays. `missing` hears of each
 * that could not be read; it is tried again by itself, and the answer is false then.
 */
export async function readCollections(missing: (name: Collection) => void = () => {}): Promise<boolean> {
  // Where changes are followed, that begins first, so that none is missed in between.
  await server.client?.opened?.();
  const reads = ORDER.map(async (name) => {
    try {
      await readInTurn(name);
      return true;
    } catch (error) {
      console.warn(`[KOVARIN] ${name} 불러오기 실패`, error);
      missing(name);
      return false;
    }
  });
  const complete = (await Promise.all(reads)).every(Boolean);
  readByNewRights();
  return complete;
}

/**
 * Call it whenever the staff were read, as rights may have changed. What a new right opens has to be read
 * once, since the server tells only of later changes; and what a lost right has closed has to leave the page.
 */
export function readByNewRights(): void {
  const before = readWith;
  readWith = rights();
  if (before === undefined || before === readWith) return;
  sync().losePlaces();
  void readCollections();
}
