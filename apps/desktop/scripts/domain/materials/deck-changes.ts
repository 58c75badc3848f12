import { device } from "../../base/device";
import { withParticle } from "../../base/korean";
import { waitForLine } from "../../base/wait";
import { isPM } from "../../core/access";
import { fillHooks } from "../../core/hooks";
import { overBreaks } from "../../core/over-breaks";
import { queueRealtimeRender } from "../../core/realtime";
import { beforeChange } from "../../core/save";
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
  deckReady,
  getDeck,
  loadTemplate,
  setDeck,
  storeDeck,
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

const shelf = (): string => `kovi8:deck-unsent:${writer}`;
function keep(): void {
  isKept = unsent.length ? device.write(shelf(), unsent) : true;
  if (!unsent.length) device.remove(shelf());
}

/** An attempt to send them has failed, here or before this start. */
let isBehind = false;
export const deckIsBehind = (): boolean => isBehind && unsent.length > 0;

const isDeck = (value: unknown): value is Deck => !!(value as Deck | null)?.brand;

const show = (deck: Deck | undefined): void => setDeck(deck, DECK_TPL, DECK_ASSET_JS);

function tellReplaced(change: DeckChange): void {
  saveFailureNotice({
    message: "동료도 같은 칸을 고쳤어요.",
    why: `나중에 쓴 내용을 남기고, 전에 쓰신 ${withParticle(`「${changeText(change)}」`, "은")} 올리지 않았습니다.`,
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
    await overBreaks(() => inTurn(send));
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
  const sent = inTurn(send).then(
    () => true,
    () => false,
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
    isBehind = unsent.length > 0;
  }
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
