import { newId } from "../../../../../contracts/ids";
import { same } from "../../../backend/merge";
import { device } from "../../base/device";
import { 조사 } from "../../base/korean";
import { inOneTab } from "../../base/one-tab";
import { waitForLine } from "../../base/wait";
import { isPM } from "../../core/access";
import { fillHooks } from "../../core/hooks";
import { isLocked, overBreaks, SAVING_LOCKED } from "../../core/records/over-breaks";
import { queueRealtimeRender } from "../../core/records/realtime";
import { beforeChange } from "../../core/records/save";
import { server } from "../../core/server";
import { saveFailureNotice } from "../../ui/layers/failure-card";
import { toast } from "../../ui/layers/toast";
import {
  DECK_ASSET_JS,
  DECK_KEY,
  DECK_ON_DEVICE,
  DECK_TPL,
  type Deck,
  deckDataFrom,
  deckMsg,
  deckReady,
  getDeck,
  loadTemplate,
  setDeck,
  storeDeck,
  UNSEEN,
} from "./deck";
import {
  applyChange,
  changesIn,
  changeText,
  type DeckChange,
  type DeckEntry,
  type DeckList,
  deckEntries,
  deckEntryId,
  entriesOf,
  findDeckEntry,
  keepEntryIds,
} from "./deck-entries";

/**
 * The server has the introduction as one piece, and a page may be hours old: each change is laid over what stands there
 * now, and touches nothing else.
 */

/** Said to whoever writes into an entry that a colleague has deleted. */
export const DECK_ENTRY_GONE = "그 사이 삭제된 항목이에요";

/** What has not reached the server, oldest first. It is its writer's: the device keeps it until they are back. */
let unsent: DeckChange[] = [];
let writer = "";
let isKept = true;

const begin = (change: Omit<DeckChange, "key">): void => void unsent.push({ key: newId(), ...change });

const shelf = (): string => `kovi8:deck-unsent:${writer}`;
/** Changes as this tab has last seen them on the shelf. Another tab of the same person uses it too. */
let seen = new Map<string, DeckChange>();
const see = (changes: readonly DeckChange[]): void => {
  for (const change of changes) seen.set(change.key, { ...change });
};

function keep(): void {
  const theirs = changesIn(device.read(shelf())).filter(({ key }) => !seen.has(key));
  const all = [...theirs, ...unsent];
  isKept = all.length ? device.write(shelf(), all) : true;
  if (!all.length) device.remove(shelf());
  if (isKept) see(unsent);
}

/** What another tab has sent is gone from the shelf, and what it has written on in stands there. */
function followShelf(): void {
  const kept = new Map(changesIn(device.read(shelf())).map((change) => [change.key, change]));
  unsent = unsent.flatMap((change) => {
    const before = seen.get(change.key);
    const there = kept.get(change.key);
    if (!before) return change;
    const isWrittenOn = !same(before.now, change.now);
    const { now } = isWrittenOn || !there ? change : there;
    if (there) return { ...change, sentIn: there.sentIn, ...(now && { now }) };
    return isWrittenOn && before.now ? { ...change, was: before.now } : [];
  });
}

/** An attempt to send them has failed, here or before this start. */
let isBehind = false;
export const deckIsBehind = (): boolean => isBehind && unsent.length > 0;

let isShut = false;
/** What became of a change, in words. */
export const deckText = (taken: boolean, success: string): string =>
  !taken && isShut ? `${SAVING_LOCKED} — ${UNSEEN}` : deckMsg(taken, success);

const isDeck = (value: unknown): value is Deck => !!(value as Deck | null)?.brand;

const show = (deck: Deck | undefined): void => setDeck(deck, DECK_TPL, DECK_ASSET_JS);

function tellReplaced(change: DeckChange): void {
  saveFailureNotice({
    message: "동료도 같은 칸을 고쳤어요.",
    why: `나중에 쓴 내용을 남기고, 전에 쓰신 ${조사(`「${changeText(change)}」`, "은")} 올리지 않았습니다.`,
    action: "그래도 필요하면 마스터 데이터에서 다시 적어 주세요.",
  });
}

/** Takes over what the server has, with one's own changes laid over it. */
function takeStored(stored: unknown): void {
  if (!isDeck(stored)) return;
  const hasArrived = ({ sentIn }: DeckChange): boolean => !!sentIn && sentIn === stored.updatedAt;
  const left = unsent.filter((change) => {
    if (hasArrived(change)) return false;
    const why = applyChange(stored, change);
    if (why === "gone") toast(DECK_ENTRY_GONE);
    if (why === "replaced") tellReplaced(change);
    return !why;
  });
  if (left.length < unsent.length) {
    unsent = left;
    keep();
  }
  keepEntryIds(stored);
  show(stored);
}

/** Fails when the server has not taken all of it. */
async function send(): Promise<void> {
  followShelf();
  if (!unsent.length) return;
  keep();
  takeStored(await server.client?.getMeta(DECK_KEY));
  if (!unsent.length) return;
  const storing = storeDeck();
  const edition = getDeck()?.updatedAt;
  // The window may close before the answer.
  for (const change of unsent) change.sentIn = edition;
  keep();
  await storing;
  unsent = unsent.filter(({ sentIn }) => sentIn !== edition);
  keep();
}

const sendAlone = (): Promise<void> => inOneTab(shelf(), send);

/** One at a time: the second has to read what the first has written. */
let last: Promise<unknown> = Promise.resolve();
function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const turn = last.then(work);
  last = turn.catch(() => {});
  return turn;
}

const LATER_MS = 20_000;
let isTrying = false;

/** Nobody has to press anything for it: what waits goes out once the line is back. */
async function tryLater(): Promise<void> {
  if (isTrying) return;
  isTrying = true;
  try {
    await waitForLine(LATER_MS);
    await overBreaks(() => inTurn(sendAlone));
    isBehind = false;
    queueRealtimeRender();
  } catch {
    // The server was there and did not take it. The next change or the next start tries again.
  }
  isTrying = false;
}

/** Sends what was changed. True when the server has it all. */
export function sendDeckChanges(): Promise<boolean> {
  endPause();
  const sent = inTurn(sendAlone).then(
    () => true,
    (error) => {
      isShut = isLocked(error);
      return false;
    },
  );
  void beforeChange(
    sent.then((isTaken) => {
      isBehind = !isTaken;
      if (isBehind) void tryLater();
    }),
  );
  return sent;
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
  const begun = unsent.find((one) => one.id === id && one.now && !one.sentIn);
  const was = { ...entry };
  entry[field] = text;
  if (begun) begun.now = { ...entry };
  else begin({ id, list, was, now: { ...entry }, at: deckEntries(list).indexOf(entry) });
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
  begin({ id, list, now, at: entries.length });
  return id;
}

export function removeDeckEntry(list: DeckList, id: string): void {
  const deck = getDeck();
  const entry = findDeckEntry(list, id);
  if (!deck || !entry) return;
  const entries = entriesOf(deck, list);
  const at = entries.indexOf(entry);
  entries.splice(at, 1);
  begin({ id, list, was: { ...entry }, at });
}

/** The device's copy, out of reach of the server, or what the template came with where nobody has written one yet. */
function takeCopy(): void {
  const copy = device.read(DECK_ON_DEVICE);
  const deck = isDeck(copy) ? copy : deckDataFrom(DECK_TPL);
  if (deck) for (const change of unsent) applyChange(deck, change);
  show(deck);
}

/** Loads the introduction, or what colleagues have changed since. What is unsent here stays, and goes out. */
async function load(): Promise<void> {
  const { client } = server;
  const person = client?.identity?.staffId ?? "";
  const [stored] = await Promise.all([
    client?.getMeta(DECK_KEY).catch(() => null),
    deckReady() ? undefined : loadTemplate(),
  ]);
  const isNew = person !== writer || !getDeck();
  if (isNew) {
    writer = person;
    // Whoever may not change prices any more keeps what they wrote, in case they may again.
    unsent = isPM(person) ? changesIn(device.read(shelf())) : [];
    seen = new Map();
    see(unsent);
    isBehind = unsent.length > 0;
  } else followShelf();
  if (isDeck(stored)) takeStored(stored);
  else if (isNew) takeCopy();
  if (unsent.length) void sendDeckChanges().then(queueRealtimeRender);
}

let loading: Promise<void> = Promise.resolve();
/** Settles when the introduction has been loaded, or could not be. */
export const deckLoaded = (): Promise<void> => loading;

export function loadDeck(): Promise<void> {
  loading = inTurn(load);
  return loading;
}

fillHooks({
  loadDeck,
  sendDeck: sendDeckChanges,
  unsentDeck: () => (deckIsBehind() ? { isKept } : undefined),
});
