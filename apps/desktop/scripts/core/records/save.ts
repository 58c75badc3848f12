import type { EditOptions } from "../../../backend/edit";
import { BACKEND_ERROR } from "../../../backend/errors";
import type { Unsent } from "../../../backend/lanes";
import { type Outcome, worstOf } from "../../../backend/outcome";
import { hooks } from "../hooks";
import { render } from "../render";
import { COLLECTIONS, type Collection, DB, find, type RecordOf } from "../store";
import { trash } from "../trash/list";
import { isUnread, onlookers, sync } from "./sync";
import { hasWriting, sendAllWriting, sendThese, waitsForButton } from "./writing";

/**
 * The road of a change begins and ends here. A screen calls `change`: the record in `DB` is edited and the screen
 * drawn. `sync().save` (set up in ./sync, told in backend/sync.ts) sends what differs, takes the server's reply back
 * into `DB`, and gives an outcome, which `saveText` puts in words: "gone" when no such record is left to change.
 *
 * A page may be hours old, and a colleague's change may come in behind a question. So that nobody decides on old news:
 *
 * - What a person chose or wrote is a `change`. It is measured against what they saw as they pressed the button, or as
 *   the question, picker or dialog opened (ui/layers/look.ts). What a colleague has changed since stays, unless the edit
 *   replaces it: then it goes to the trash, and the person is told. A delete of such a record comes back with its reason.
 * - What follows from a record ("if it is still new, it is contacted now") is a `conclude`. The condition stands inside
 *   the edit, on the record that it is given, and the edit is asked again when the server's record turns out newer. So
 *   it has to give the same when it is run twice: never a switch, never a place in a list.
 */
export type { Outcome };

type Edit<C extends Collection> = (record: RecordOf<C>) => void;

/** Several changes as one step: applied together, drawn once, saved parents first. */
export interface Step {
  /** `seen` is for what was shown longer ago than the last press: a form that stays open on the page itself. */
  change<C extends Collection>(
    collection: C,
    ids: string | readonly string[],
    edit: Edit<C>,
    seen?: RecordOf<C>,
  ): void;
  conclude<C extends Collection>(collection: C, ids: string | readonly string[], edit: Edit<C>): void;
  add<C extends Collection>(collection: C, records: RecordOf<C> | readonly RecordOf<C>[]): void;
  remove(collection: Collection, ids: string | readonly string[]): void;
}

/** For calls that take one or several. */
export const listOf = <T>(one: T | readonly T[]): readonly T[] => (Array.isArray(one) ? one : [one as T]);

/**
 * For callers outside that change records in place: sends what differs, and is true when the server took everything.
 * What is missing from the list stays on the server, and a new document goes on waiting for its button.
 */
export async function save(collection: Collection): Promise<boolean> {
  const ids = DB[collection].map(({ id }) => id).filter((id) => !waitsForButton(collection, id));
  return (await sendThese(collection, ids)) === "taken";
}

/** Reads a collection anew into the store; what is unsent here stays. Fails when the server cannot say. */
export async function readAnew(collection: Collection): Promise<void> {
  await sync().read(collection);
}

/** The same for callers that go on without an answer: the list of the store, or nothing when the read failed. */
export async function sGet<C extends Collection>(collection: C): Promise<RecordOf<C>[] | null> {
  try {
    await readAnew(collection);
    return DB[collection] as RecordOf<C>[];
  } catch (error) {
    console.warn(`[KOVARIN] ${collection} 불러오기 실패`, error);
    return null;
  }
}

/** What each collection of a step came to. */
export type Outcomes = Partial<Record<Collection, Outcome>>;

interface ChangeOptions {
  /** False where the screen shows the change already. */
  draw?: boolean;
}

/** Like `changeAll`, for callers that have to name what the server has not taken. */
export async function changeEach(
  work: (step: Step) => void,
  { draw = true }: ChangeOptions = {},
): Promise<Outcomes> {
  const touched = new Map<Collection, Set<string>>();
  const gone = new Set<Collection>();
  const touch = (collection: Collection, ids: readonly string[]) => {
    const all = touched.get(collection) ?? new Set();
    for (const id of ids) all.add(id);
    touched.set(collection, all);
  };
  const alter = (
    collection: Collection,
    ids: string | readonly string[],
    edit: unknown,
    how: EditOptions,
  ): void => {
    const present = listOf(ids).filter((id) => sync().edit(collection, id, edit as never, how));
    if (present.length || !ids.length) touch(collection, present);
    else gone.add(collection);
  };
  work({
    change: (collection, ids, edit, seen) => alter(collection, ids, edit, { seen: seen as never }),
    conclude: (collection, ids, edit) => alter(collection, ids, edit, { concludes: true }),
    add(collection, records) {
      const added = listOf(records);
      (DB[collection] as unknown[]).push(...added);
      touch(
        collection,
        added.map(({ id }) => id),
      );
    },
    remove(collection, ids) {
      sync().remove(collection, listOf(ids));
      touch(collection, listOf(ids));
    },
  });
  if (draw) render();
  const outcomes = await Promise.all(
    [...touched].map(
      async ([collection, ids]) => [collection, await sendThese(collection, [...ids])] as const,
    ),
  );
  return Object.fromEntries([...[...gone].map((collection) => [collection, "gone"]), ...outcomes]);
}

/** Settles with the worst of the outcomes. */
export const changeAll = async (work: (step: Step) => void, options?: ChangeOptions): Promise<Outcome> =>
  worstOf(Object.values(await changeEach(work, options)));

const alter =
  (how: "change" | "conclude") =>
  async <C extends Collection>(
    collection: C,
    ids: string | readonly string[],
    edit: Edit<C>,
    options?: ChangeOptions,
  ): Promise<Outcome> => {
    const outcome = await changeAll((step) => {
      const take: Step["conclude"] = step[how];
      take(collection, ids, edit);
    }, options);
    // Where a colleague has deleted all that was to be changed, nothing was refused: there was none left.
    return outcome === "refused" && listOf(ids).every((id) => !find(collection, id)) ? "gone" : outcome;
  };

/** The one way a screen alters records: looked up by id, edited, drawn, saved. */
export const change = alter("change");
/** The same for what follows from the record. */
export const conclude = alter("conclude");

/**
 * For what only the first of several people may do. `take` writes into the record if that is still free, and says
 * whether it was: "late" means that a colleague was faster.
 */
export async function claim<C extends Collection>(
  collection: C,
  id: string,
  take: (record: RecordOf<C>) => boolean,
): Promise<Outcome | "late"> {
  let isFree = true;
  const outcome = await conclude(collection, id, (one) => {
    isFree = take(one);
  });
  return isFree ? outcome : "late";
}

export const add = <C extends Collection>(
  collection: C,
  records: RecordOf<C> | readonly RecordOf<C>[],
): Promise<Outcome> => changeAll((step) => step.add(collection, records));

/** The only way a record is deleted. Its absence from a list deletes nothing. */
export const remove = (collection: Collection, ids: string | readonly string[]): Promise<Outcome> =>
  changeAll((step) => step.remove(collection, ids));

/** Collections that the server lacks something of after a failed attempt, oldest first. */
export const unsent = (): Unsent[] => sync().unsent();

/** What the server has called malformed does not go out by itself: it waits for the person. */
export const isMalformed = ({ why }: Unsent): boolean => why === BACKEND_ERROR.INVALID_ARGUMENT;
export const resending = (): Unsent[] => unsent().filter((one) => !isMalformed(one));

export const unread = (): Collection[] => COLLECTIONS.filter(isUnread);

/** Counts work as open until it is done. What its person saw as it began holds for what they do with it then. */
function during<T>(open: Set<Promise<unknown>>, work: Promise<T>): Promise<T> {
  const goOn = sync().hold();
  open.add(work);
  return work.finally(() => {
    open.delete(work);
    goOn();
    // The last save of it has ended before, and told then that something was still open.
    onlookers.progress();
  });
}

async function settled(open: Set<Promise<unknown>>): Promise<void> {
  await Promise.allSettled(open);
  // Then the code that waited for them goes on, and saves.
  await new Promise((done) => setTimeout(done));
}

const beginnings = new Set<Promise<unknown>>();

/** For a change that has to learn something first: the person has made it, though nothing waits to be sent yet. */
export const beforeChange = <T>(work: Promise<T>): Promise<T> => during(beginnings, work);

const underway = new Set<Promise<unknown>>();

/** For work that a closed window would break off (uploads, long lists being sent), and that no record waits for. */
export const untilDone = <T>(work: Promise<T>): Promise<T> => during(underway, work);

export const isOnItsWay = (): boolean => beginnings.size > 0 || underway.size > 0;

/** Settles when it has arrived or failed. False when there was nothing. */
export async function whatIsOnItsWay(): Promise<boolean> {
  if (!underway.size) return false;
  await settled(underway);
  return true;
}

/** Sends at once what waits, and settles when nothing more can go now. */
export async function flushUnsent(): Promise<void> {
  if (beginnings.size) await settled(beginnings);
  sendAllWriting();
  trash.storeAgain();
  await Promise.all([sync().flush(), hooks.unsentDeck?.() && hooks.sendDeck?.()]);
}

/** Something is on its way to the server. */
export const isSaving = (): boolean => isOnItsWay() || sync().isBusy();

/** Closing, signing out or reloading now would lose work. */
export const hasUnsaved = (): boolean =>
  isSaving() || hasWriting() || trash.unstored().length > 0 || hooks.unsentDeck?.()?.isKept === false;

/** Something has not reached the server and waits on this device for its writer, who hears of that before they leave. */
export const isLeftHere = (): boolean => hooks.unsentDeck?.()?.isKept === true;

const RESENDING = "서버가 아직 못 받았어요 — 계속 다시 보내는 중이에요";

/** Speaks of sending again only while something really waits for it; a refusal has told its reason on the card. */
export function saveMsg(ok: boolean, success: string): string {
  if (ok) return success;
  return resending().length ? RESENDING : "저장하지 못했어요";
}

/** The change holds: the server has it, or gets it as soon as it can. */
export const stands = (outcome: Outcome): boolean => outcome === "taken" || outcome === "waiting";

/** What to tell the person. A refusal has its own card; `refused` is for a change that its screen has to name. */
export const saveText = (outcome: Outcome, success: string, refused = ""): string =>
  ({ taken: success, waiting: RESENDING, refused, gone: "그 사이 삭제된 항목이라 저장하지 못했어요" })[
    outcome
  ];

/** The same for deletes, by the collections that were not taken. */
export function delMsg(failed: readonly string[], success: string): string {
  if (!failed.length) return success;
  const waiting = resending().filter(({ collection }) => failed.includes(collection)).length;
  return waiting
    ? `${waiting}가지를 서버가 아직 못 받았어요 — 계속 다시 보내는 중이에요`
    : "삭제하지 못한 것이 있어요";
}
