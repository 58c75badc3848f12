import { changedFields, type Fields, fieldsOf } from "../../backend/merge";
import { findOrTell, keptFromGone, type Named } from "../core/records/missing";
import { add, change, type Outcome, saveText } from "../core/records/save";
import { type Collection, find, type RecordOf } from "../core/store";
import { mayGo } from "../domain/deletes";
import { type Contents, throwAway } from "../domain/trash/throw-away";
import { untilPause } from "../ui/hand/letters";
import { closeModal, modalOpen, sheetNow } from "../ui/layers/sheet";
import { toast } from "../ui/layers/toast";

/** What to say when the server has taken it, and when it has not. */
type Words = readonly [taken: string, refused: string];

/**
 * The fields that somebody has changed in a dialog since it opened or, for a new record, all of them. `read`
 * takes them from the form. What a form cannot show, like a choice that only a newer version offers, stays as
 * it is stored.
 */
export function typedSince<Form extends object>(isNew: boolean, read: () => Form): () => Partial<Form> {
  const opened = isNew ? undefined : (read() as Fields);
  return () => {
    const now = read() as Fields;
    return (opened ? fieldsOf(now, changedFields(opened, now)) : now) as Partial<Form>;
  };
}

/**
 * Saves what a dialog says of a record: `seen` as it was shown, or as it was made for a new one. The dialog closes
 * unless the server refuses; `close` may lead back to where it was opened.
 */
export async function saveForm<C extends Collection>(
  sheet: HTMLElement,
  collection: C,
  { seen, isNew }: { seen: RecordOf<C>; isNew: boolean },
  edit: (record: RecordOf<C>) => void,
  [taken, refused]: Words,
  close = (): void => closeModal(sheet),
): Promise<Outcome> {
  const fresh = structuredClone(seen);
  if (isNew) edit(fresh);
  else if (keptFromGone(collection, seen, edit)) {
    closeModal(sheet);
    return "gone";
  }
  const outcome = isNew ? await add(collection, fresh) : await change(collection, seen.id, edit);
  if (outcome !== "refused") close();
  toast(saveText(outcome, taken, refused));
  return outcome;
}

/** Gets its person back to where they were, unless they have opened something else by now. */
export async function openAgain(open: () => void): Promise<void> {
  await untilPause();
  if (!modalOpen()) open();
}

/**
 * Deletes the record whose dialog or sheet is open. The trash has a copy, so `ask` need not put a question as long as
 * that finds room. Where the server refuses, the person gets back to where they were by `open`.
 */
export async function removeShown<C extends Named>(
  collection: C,
  { id }: RecordOf<C>,
  label: string,
  open: () => void,
  [taken, refused]: Words,
  ask = (copy: Contents) => mayGo(`「${label}」`, copy),
): Promise<void> {
  const sheet = sheetNow();
  const copy = () => ({ [collection]: [find(collection, id)] });
  if (!(await ask(copy())) || !findOrTell(collection, id)) return;
  const contents = copy();
  // A sheet whose record goes would tell of it as if a colleague had deleted it.
  closeModal(sheet);
  const outcome = await throwAway({ kind: collection, label, contents });
  if (outcome === "refused") void openAgain(open);
  toast(saveText(outcome, taken, refused));
}
