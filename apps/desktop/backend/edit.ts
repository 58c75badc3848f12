import type { Write } from "./conclusions";
import type { BackendError } from "./errors";
import type { Ledger } from "./ledger";
import { become, changedFields, merge, realClashes, same } from "./merge";
import type { Loss } from "./outcome";
import { deletedMeanwhile } from "./settle";
import type { AnyRecord } from "./translation";

export interface EditOptions {
  /** The record as it was on the screen when the person decided, where it has changed since. */
  seen?: AnyRecord;
  /** The edit asks the record what follows: see `Conclusions`. */
  concludes?: boolean;
}

/**
 * Edits a record of the list as its person has seen it: what colleagues have written since is joined with the edit, and
 * what the edit replaces is kept. A dialog may also outlive its record: then the words are kept, the person is told, and
 * the answer is false.
 */
export function editRecord(
  { name, form, departed, standing, conclusions, unseen }: Ledger,
  on: { lost(loss: Loss): void; failed(error: BackendError, name: string): void },
  id: string,
  write: Write,
  { seen: given, concludes = false }: EditOptions = {},
): boolean {
  const present = standing(id);
  const record = present ?? departed.get(id);
  if (!record) return false;
  const seen = given ?? (present && unseen.seen(name, present));
  const carryOut = (): void => (concludes ? conclusions.conclude(record, write) : write(record));
  if (present && !seen) {
    carryOut();
    return true;
  }
  const before = structuredClone(record);
  if (seen) {
    const mine = structuredClone(seen);
    write(mine);
    // The server may have turned an empty text into nothing: nobody has written that.
    const joined = merge(seen, mine, form.inWordsOf(seen, before));
    if (concludes) carryOut();
    else become(record, joined.record);
    // The edit has run on two versions. What it changed in the same way in both is the person's own word; the
    // rest follows from the record.
    const isOwn = (field: string) => same(mine[field], record[field]) && !same(before[field], record[field]);
    const fields = realClashes(name, joined.clashes).filter((field) => !concludes || isOwn(field));
    if (present && fields.length) on.lost({ why: "replaced", name, record: before, fields });
  } else write(record);
  if (present) return true;
  const fields = changedFields(before, record);
  if (!fields.length) return false;
  on.lost({ why: "deleted", name, record, fields });
  on.failed(deletedMeanwhile(name), name);
  return false;
}
