import { written } from "../../base/contact";
import { countBy } from "../../base/numbers";
import { cellUnder, headerIndex, isLost, isTotal } from "../../base/table";
import { type Collection, DB, type RecordOf } from "../../core/store";
import type { Cells, ImportSpec } from "./spec";

/** A line of the table that will be taken in, under the key by which its record is found. */
export interface Line {
  key: string;
  cells: Cells;
}

export interface Plan {
  add: Line[];
  upd: Line[];
  skip: Cells[];
}

/** The record of each key; null where the person may change none that has it. Of several the first one counts. */
export function recordsByKey<C extends Collection>({
  key,
  keyOf,
  mayChange = () => true,
}: ImportSpec<C>): Map<string, RecordOf<C> | null> {
  const found = new Map<string, RecordOf<C> | null>();
  for (const record of DB[key] as RecordOf<C>[]) {
    const name = keyOf(record);
    if (name && !found.get(name)) found.set(name, mayChange(record) ? record : null);
  }
  return found;
}

/** The fields that have to be there and have no column, by the names people know them by. */
export function missingFields<C extends Collection>(
  spec: ImportSpec<C>,
  columns: Map<string, number>,
): string[] {
  const required = spec.required ?? Object.keys(spec.fields).slice(0, 1);
  return required.filter((field) => !columns.has(field)).map((field) => spec.fields[field]?.[0] ?? field);
}

const cellsOf = (
  columns: Map<string, number>,
  header: readonly string[],
  row: readonly string[],
  at: number,
): Cells => {
  const cells: Record<string, string> = { __row: String(at + 1) };
  for (const [field, column] of columns) {
    const cell = isLost(row[column]) ? "" : written(row[column]);
    // "연락처(M)" is that of a mobile, and no unit.
    cells[field] = field === "phone" ? cell : cellUnder(header[column] ?? "", cell);
  }
  return cells;
};

/** The keys of records by the names that one of them alone has. */
function keysByName<C extends Collection>({ key, keyOf, nameOf }: ImportSpec<C>): Map<string, string | null> {
  const keys = new Map<string, string | null>();
  if (nameOf)
    for (const record of DB[key] as RecordOf<C>[]) {
      const name = nameOf(record);
      keys.set(name, keys.has(name) ? null : keyOf(record));
    }
  return keys;
}

/**
 * What an import would do. The later of two lines with the same key holds: corrections stand further down. When
 * several records share that key as well, nothing tells whose line is whose, and they stay as they are.
 */
export function planImport<C extends Collection>(
  spec: ImportSpec<C>,
  [header = [], ...rows]: readonly (readonly string[])[],
): Plan {
  const columns = headerIndex(header, spec.fields);
  const lines = new Map<string, Line>();
  const skip: Cells[] = [];
  const repeated = new Set<string>();
  const byName = keysByName(spec);
  rows.forEach((row, at) => {
    const cells = cellsOf(columns, header, row, at);
    const own = spec.keyOf(cells);
    const key = isTotal(row) ? "" : (own === spec.nameOf?.(cells) && byName.get(own)) || own;
    const earlier = lines.get(key);
    if (earlier) {
      skip.push(earlier.cells);
      repeated.add(key);
    }
    if (!key) skip.push(cells);
    lines.delete(key);
    if (key) lines.set(key, { key, cells });
  });
  const holders = countBy(DB[spec.key] as RecordOf<C>[], spec.keyOf);
  for (const key of repeated) {
    const line = lines.get(key);
    if (!line || holders(key) < 2) continue;
    skip.push(line.cells);
    lines.delete(key);
  }
  const present = recordsByKey(spec);
  const all = [...lines.values()];
  return {
    add: all.filter(({ key }) => !present.has(key)),
    upd: all.filter(({ key }) => present.get(key)),
    skip: [...skip, ...all.filter(({ key }) => present.get(key) === null).map(({ cells }) => cells)],
  };
}
