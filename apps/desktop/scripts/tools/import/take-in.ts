import { same } from "../../../backend/merge";
import { changeMany, type EachOutcome } from "../../core/records/save-many";
import type { Collection, RecordOf } from "../../core/store";
import { trashChanges } from "../../core/trash/list";
import { type Line, recordsByKey } from "./plan";
import type { Cells, ImportSpec } from "./spec";
import { wireTest } from "./wire-fit";

interface TakenIn<C extends Collection> {
  each: EachOutcome;
  /** Of those that the server has. */
  added: number;
  changed: [before: RecordOf<C>, after: RecordOf<C>][];
  /** Cells that fit no field of their kind and were left out. */
  unfit: number;
}

/**
 * Brings the lines into the present list. Colleagues may have added or deleted records since the preview, so each
 * line looks for its record again.
 */
export async function importLines<C extends Collection>(
  spec: ImportSpec<C>,
  lines: readonly Line[],
): Promise<TakenIn<C>> {
  const fields = Object.keys(spec.fields);
  const unfitFields = wireTest(spec.key);
  const present = recordsByKey(spec);
  const changes = new Map<string, Cells>();
  const fresh: Cells[] = [];
  const changed: TakenIn<C>["changed"] = [];
  let unfit = 0;
  for (const { key, cells } of lines) {
    const record = present.get(key);
    if (record) changes.set(record.id, cells);
    else if (record === undefined) fresh.push(cells);
  }

  const apply = (record: RecordOf<C>): void => {
    const before = structuredClone(record);
    spec.apply(record, changes.get(record.id) ?? {});
    const wrong = unfitFields(record, before, fields);
    for (const field of wrong) Reflect.set(record, field, Reflect.get(before, field));
    unfit += wrong.length;
    if (!same(record, before)) changed.push([before, record]);
  };
  const make = (cells: Cells): RecordOf<C> => {
    const record = spec.make(cells);
    const bare = Object.fromEntries(Object.entries(record).filter(([field]) => !fields.includes(field)));
    const wrong = unfitFields(record, bare, fields);
    unfit += wrong.length;
    return wrong.length
      ? spec.make({ ...cells, ...Object.fromEntries(wrong.map((field) => [field, ""])) })
      : record;
  };

  const made = fresh.map(make);
  const each = await changeMany((step) => {
    if (changes.size) step.change(spec.key, [...changes.keys()], apply);
    // Before anything is sent: a window that closes now has lost nothing.
    trashChanges(spec.key, `${spec.n} 대량 올리기 직전`, changed);
    if (made.length) step.add(spec.key, made);
  });
  const isTaken = ({ id }: { id: string }): boolean => each.get(id) === "taken";
  const added = made.filter(isTaken).length;
  return { each, added, changed: changed.filter(([, after]) => isTaken(after)), unfit };
}
