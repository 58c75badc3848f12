import type { Cell } from "../../base/table";
import { DB, find } from "../../core/store";

export interface Table {
  /** Headings. */
  h: string[];
  /** Rows, their cells in the order of the headings. */
  r: Cell[][];
}

/** One kind of table that can be taken out. Everything is read off the store at the moment it is asked for. */
export interface Sheet {
  /** Name. */
  n: string;
  /** What stands in it. */
  d: string;
  build(): Table;
  /** How many rows it would have. */
  count(): number;
}

/** Headings, each with what stands under it. Imports find their fields by these very texts, in any order. */
export type Columns<Row> = Readonly<Record<string, (row: Row) => Cell>>;

/** The person's name; whoever is not on the roster is shown as the record has them. */
export const stName = (id: string | null | undefined): string => find("staff", id)?.name ?? id ?? "";

/** Names behind ids, collected once for a whole table. */
function names() {
  const projects = new Map(DB.projects.map(({ id, title }) => [id, title]));
  const brands = new Map(DB.crm.map(({ id, brand }) => [id, brand]));
  return {
    projName: (id: string | null | undefined): string => projects.get(id ?? "") ?? "",
    crmName: (id: string | null | undefined): string => brands.get(id ?? "") ?? "",
  };
}
export type Names = ReturnType<typeof names>;

export const sheet = <Row>(
  n: string,
  d: string,
  rows: () => readonly Row[],
  columns: (names: Names) => Columns<Row>,
): Sheet => ({
  n,
  d,
  count: () => rows().length,
  build() {
    const table = Object.entries(columns(names()));
    return {
      h: table.map(([heading]) => heading),
      r: rows().map((row) => table.map(([, cell]) => cell(row))),
    };
  },
});
