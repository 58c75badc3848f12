import { toBackendError } from "../../backend/errors";
import { same } from "../../backend/merge";
import { add, change, saveMsg } from "./save";
import { type Collection, find, type RecordOf } from "./store";
import { sync } from "./sync";
import { keepWriting, TRASH_MAP, type TrashEntry, trashList } from "./trash-list";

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

/**
 * Brings one record back: by the server, as it was deleted, with what this device knows beyond that laid over it;
 * only when the server has nothing to bring back, as a new record.
 */
async function bringBack(name: Collection, record: Fields, fields?: readonly string[]): Promise<boolean> {
  const found = !find(name, record.id) ? await sync().restore(name, record.id) : undefined;
  if (!find(name, record.id)) {
    const copy = structuredClone(record) as unknown as RecordOf<Collection>;
    return (await add(name, copy)) === "taken";
  }
  // A colleague has brought it back and may have worked on it since.
  if (found === "alive" && !fields) return true;
  const now = find(name, record.id) as unknown as Fields;
  const kept = Object.entries(record).filter(
    ([key, value]) => (fields?.includes(key) ?? true) && !same(now[key], value),
  );
  if (!kept.length) return true;
  const before = structuredClone(now);
  const outcome = await change(
    name,
    record.id,
    (living) => void Object.assign(living, structuredClone(Object.fromEntries(kept))),
  );
  // Somebody's words stood there too, and may be wanted again.
  const swapped = kept.map(([key]) => key).filter((key) => String(before[key] ?? ""));
  if (found !== "restored" && outcome !== "refused" && swapped.length)
    keepWriting({ why: "swapped", name, record: before, fields: swapped });
  return outcome === "taken";
}

/** Restores an entry, or only what it holds of one collection. Settles with the server's answer. */
export async function trashRestore(entryId: string, only?: Collection): Promise<Restored> {
  const entry = trashList().find(({ id }) => id === entryId);
  if (!entry) return { ok: false, done: [], skipped: 0, why: "그 항목을 못 찾았어요" };
  const done: Restored["done"] = [];
  let skipped = 0;
  let why: string | undefined;
  for (const { name, records } of contents(entry, only)) {
    let n = 0;
    for (const record of records) {
      if (!entry.fields && find(name, record.id)) {
        skipped++;
        continue;
      }
      try {
        if (await bringBack(name, record, entry.fields)) n++;
        else why = saveMsg(false, "");
      } catch (error) {
        // A delete that was taken back before the server answered: the record is here again, the server learns it later.
        why = find(name, record.id) ? saveMsg(false, "") : toBackendError(error).userMessage;
      }
    }
    if (n) done.push({ coll: name, n });
  }
  return { ok: done.length > 0, done, skipped, ...(why && { why }) };
}
