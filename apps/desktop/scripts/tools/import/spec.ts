import type { Collection, RecordOf } from "../../core/store";
import type { Columns } from "../export/sheet";

/** How the lines of a table become records of one collection. Cells come as text by the name of their field. */
export interface ImportSpec<C extends Collection = Collection> {
  key: C;
  n: string;
  /** The header texts under which each field is found; the first is the one shown. */
  fields: Readonly<Record<string, readonly string[]>>;
  /** What people read in a field where the record keeps something else. */
  shows?: Columns<RecordOf<C>>;
  required?: readonly string[];
  keyLabel?: string;
  /** What a line and a record are matched by. */
  keyOf(of: Cells | RecordOf<C>): string;
  /** A line that has nothing but this to go by belongs to the one record that alone has it. */
  nameOf?(of: Cells | RecordOf<C>): string;
  /** Writes a line into its record, and nothing elsewhere: the preview tries it on a copy. */
  apply(record: RecordOf<C>, cells: Cells): void;
  make(cells: Cells): RecordOf<C>;
  /** Whether the person may change a record. Without it: every one. */
  mayChange?(record: RecordOf<C>): boolean;
  warn?(lines: readonly Cells[]): string;
  /** What follows elsewhere from the records that have changed. */
  news?(changed: readonly (readonly [before: RecordOf<C>, after: RecordOf<C>])[]): Promise<string>;
  bulkOwner?: string;
  /** The export whose form it reads. */
  sheet?: string;
}
export type Cells = Readonly<Partial<Record<string, string>>>;
