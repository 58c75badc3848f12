import { add, change, type Outcome, remove, saveText } from "../core/save";
import type { Collection, RecordOf } from "../core/store";
import { trashPush } from "../core/trash/list";
import { closeModal, modalOpen } from "../ui/layers/sheet";
import { toast } from "../ui/layers/toast";

/** What to say when the server has taken it, and when it has not. */
type Words = readonly [taken: string, refused: string];

/**
 * Saves what a dialog says of a record: `seen` as it was shown, or as it was made for a new one. The dialog closes
 * unless the server refuses.
 */
export async function saveForm<C extends Collection>(
  sheet: HTMLElement,
  collection: C,
  { seen, isNew }: { seen: RecordOf<C>; isNew: boolean },
  edit: (record: RecordOf<C>) => void,
  [taken, refused]: Words,
): Promise<Outcome> {
  const fresh = structuredClone(seen);
  if (isNew) edit(fresh);
  const outcome = isNew ? await add(collection, fresh) : await change(collection, seen.id, edit);
  if (outcome !== "refused" && sheet.isConnected) closeModal();
  toast(saveText(outcome, taken, refused));
  return outcome;
}

/**
 * Deletes the record whose dialog or sheet is open. The trash has a copy. Where the server refuses, the person gets
 * back to where they were by `open`.
 */
export async function removeShown<C extends Collection>(
  collection: C,
  record: RecordOf<C>,
  label: string,
  open: () => void,
  [taken, refused]: Words,
): Promise<void> {
  trashPush(collection, label, { [collection]: [record] });
  // A sheet whose record goes would tell of it as if a colleague had deleted it.
  closeModal();
  const outcome = await remove(collection, record.id);
  if (outcome === "refused" && !modalOpen()) open();
  toast(saveText(outcome, taken, refused));
}
