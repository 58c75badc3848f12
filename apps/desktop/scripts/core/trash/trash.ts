import { toBackendError } from "../../../backend/errors";
import { same } from "../../../backend/merge";
import { render } from "../render";
import { changeAll, saveMsg } from "../save";
import { type Collection, find, type RecordOf } from "../store";
import { sync } from "../sync";
import { wholeCopy } from "./light";
import { TRASH_MAP, type TrashEntry, trash, trashList } from "./list";
import { isWriting } from "./shelf";

type Fields = Record<string, unknown> & { id: string };

export interface Restored {
  ok: boolean;
  /** Records brought back, collection by collection. */
  done: { coll: Collection; n: number }[];
  /** Records that stand in their list already and were left alone. */
  skipped: number;
  why?: string;
}

/** What an entry holds, in its own order. */
function contents({ payload }: TrashEntry, only?: Collection): { name: Collection; records: Fields[] }[] {
  return Object.entries(payload).flatMap(([key, value]) => {
    const name = TRASH_MAP[key];
    if (!name || (only && name !== only)) return [];
    const records = (Array.isArray(value) ? value : [value]) as Fields[];
    return [{ name, records: records.filter((record) => record?.id) }];
  });
}

interface Brought {
  isTaken: boolean;
  /** What stood in the record before, where somebody may want it again. */
  swapped?: { before: Fields; fields: string[] };
}

/**
 * Brings one record back: by the server, as it was deleted, with what this device knows beyond that laid over it;
 * only when the server has nothing to bring back, as a new record.
 */
async function bringBack(name: Collection, record: Fields, entry: TrashEntry): Promise<Brought> {
  const { fields } = entry;
  const found = find(name, record.id) ? undefined : await sync().restore(name, record.id);
  if (!find(name, record.id)) {
    // A few fields make no record.
    if (fields && !isWriting(entry)) return { isTaken: false };
    const copy = wholeCopy(record) as unknown as RecordOf<Collection>;
    return { isTaken: (await changeAll((step) => step.add(name, copy), { draw: false })) === "taken" };
  }
  // A colleague has brought it back, or it never left, and somebody may have worked on it since.
  if ((found === "alive" || found === "kept") && !fields) return { isTaken: true };
  const now = find(name, record.id) as unknown as Fields;
  const kept = Object.entries(wholeCopy(record, now)).filter(
    ([key, value]) => (fields?.includes(key) ?? true) && !same(now[key], value),
  );
  if (!kept.length) return { isTaken: true };
  const before = structuredClone(now);
  const lay = (living: object): void => void Object.assign(living, structuredClone(Object.fromEntries(kept)));
  const outcome = await changeAll((step) => step.change(name, record.id, lay), { draw: false });
  // A colleague may have deleted it as well, and with newer words than this device knew.
  const swapped = kept.map(([key]) => key).filter((key) => String(before[key] ?? ""));
  const isWanted = outcome !== "refused" && swapped.length > 0;
  return { isTaken: outcome === "taken", ...(isWanted && { swapped: { before, fields: swapped } }) };
}

/** Restores an entry, or only what it holds of one collection. Settles with the server's answer. */
export async function trashRestore(entryId: string, only?: Collection): Promise<Restored> {
  const entry = trashList().find(({ id }) => id === entryId);
  if (!entry) return { ok: false, done: [], skipped: 0, why: "그 항목을 못 찾았어요" };
  const done: Restored["done"] = [];
  let skipped = 0;
  let why: string | undefined;
  // What others point at comes first in an entry, and has to be there before them.
  for (const { name, records } of contents(entry, only)) {
    const missing = entry.fields ? records : records.filter(({ id }) => !find(name, id));
    skipped += records.length - missing.length;
    const work = missing.map((record) =>
      bringBack(name, record, entry).catch((error): Brought => {
        // A delete that was taken back before the server answered: the record is here again, the server learns it later.
        why = find(name, record.id) ? saveMsg(false, "") : toBackendError(error).userMessage;
        return { isTaken: false };
      }),
    );
    render();
    const brought = await Promise.all(work);
    const n = brought.filter(({ isTaken }) => isTaken).length;
    if (n < brought.length) why ??= saveMsg(false, "");
    if (n) done.push({ coll: name, n });
    const swapped = brought.flatMap((one) => one.swapped ?? []);
    trash.keepSwapped(
      name,
      swapped.map(({ before }) => before),
      [...new Set(swapped.flatMap(({ fields }) => fields))],
    );
  }
  render();
  return { ok: done.length > 0, done, skipped, ...(why && { why }) };
}
