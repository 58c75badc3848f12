import { type Fields, fieldsOf, same } from "../../../backend/merge";
import { type AnyRecord, Translation } from "../../../backend/translation";
import { changeAll, type Outcome } from "../../core/records/save";
import type { Collection } from "../../core/store";
import type { Held } from "../../core/trash/list";

interface TakenBack {
  /** Missing where nothing was left to take back. */
  outcome?: Outcome;
  /** Fields that somebody has written in since: they stay. */
  rewritten: number;
  /** What stood in the record before, and what took its place. */
  swapped?: { before: Held; fields: string[]; wrote: Fields };
}

/** Fields that say one thing together: whoever has written in one of them means the others as well. */
const TOGETHER: Partial<Record<Collection, readonly string[]>> = {
  crm: ["stage", "stageAuto", "kind"],
  tasks: ["start", "due", "dueSetAt"],
};

/**
 * Takes a change of a living record back, but for what colleagues have made of it since. The page may be hours old, so
 * each field is asked again should the server's record turn out newer.
 */
export async function takeBack(name: Collection, was: Fields, { id, ...wrote }: Held): Promise<TakenBack> {
  const form = new Translation(name);
  const together = TOGETHER[name] ?? [];
  let before = { id } as Held;
  let back: string[] = [];
  let rewritten: string[] = [];
  const edit = (record: AnyRecord): void => {
    before = structuredClone(record) as Held;
    const left = { ...record, ...wrote };
    // To the server, an empty text may be nothing: nobody has written that.
    const now = form.inWordsOf(left, record);
    const open = Object.keys(wrote).filter((field) => !same(record[field], was[field]));
    rewritten = open.filter((field) => !same(now[field], left[field]));
    const isTied = rewritten.some((field) => together.includes(field));
    back = open.filter((field) => !(rewritten.includes(field) || (isTied && together.includes(field))));
    for (const field of back) record[field] = structuredClone(was[field]);
  };
  const outcome = await changeAll((step) => step.conclude(name, id, edit as never), { draw: false });
  if (outcome === "refused") return { outcome, rewritten: 0 };
  const fields = back.filter((field) => String(before[field] ?? ""));
  return {
    ...((back.length > 0 || !rewritten.length) && { outcome }),
    rewritten: rewritten.length,
    ...(fields.length > 0 && { swapped: { before, fields, wrote: fieldsOf(was, ["id", ...fields]) } }),
  };
}
