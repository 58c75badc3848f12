import type { CursorPosition, WireRecord } from "../../contracts";
import { invalid } from "../errors";
import type { Space, Store } from "../store/store";
import { isDeleted, type Kind, RECORD_KINDS } from "./kinds";

/** A record with its JSON text, which lists send as it stands. */
export class Row {
  #text: string | undefined;

  constructor(
    readonly record: WireRecord,
    text?: string,
  ) {
    this.#text = text;
  }

  get text(): string {
    this.#text ??= JSON.stringify(this.record);
    return this.#text;
  }
}

const ROWS = {
  toText: (row: Row) => row.text,
  fromText: (text: string) => new Row(JSON.parse(text), text),
};

export class Collection {
  readonly #rows: Space<Row>;
  #living: readonly Row[] = [];
  #livingAt = -1;

  constructor(
    readonly kind: Kind,
    store: Store,
  ) {
    this.#rows = store.space<Row>(`records/${kind.name}`, ROWS);
  }

  /** The record, deleted or not. */
  get(id: string): Row | undefined {
    return this.#rows.get(id);
  }

  /** The record, unless it is deleted. */
  getLiving(id: string): Row | undefined {
    const row = this.get(id);
    return row && !isDeleted(row.record) ? row : undefined;
  }

  has(id: string): boolean {
    return this.#rows.has(id);
  }

  put(id: string, record: WireRecord): Row {
    const row = new Row(record);
    this.#rows.put(id, row);
    return row;
  }

  remove(id: string): void {
    this.#rows.remove(id);
  }

  /** Every record, deleted ones too. */
  all(): Row[] {
    return [...this.#rows.values()];
  }

  /** Every record that is not deleted, in the order of the list. */
  living(): readonly Row[] {
    if (this.#livingAt === this.#rows.revision) return this.#living;
    this.#livingAt = this.#rows.revision;
    this.#living = this.all()
      .filter((row) => !isDeleted(row.record))
      .sort((a, b) => compare(this.positionOf(a), this.positionOf(b)));
    return this.#living;
  }

  positionOf({ record }: Row): CursorPosition {
    return { k: String(record[this.kind.sortKey]), id: String(record[this.kind.key]) };
  }

  /** Index of the first living record behind a position. */
  indexAfter(position: CursorPosition): number {
    const rows = this.living();
    let from = 0;
    let to = rows.length;
    while (from < to) {
      const middle = (from + to) >> 1;
      const row = rows[middle];
      if (row && compare(this.positionOf(row), position) <= 0) from = middle + 1;
      else to = middle;
    }
    return from;
  }
}

function compare(a: CursorPosition, b: CursorPosition): number {
  if (a.k !== b.k) return a.k < b.k ? -1 : 1;
  if (a.id !== b.id) return a.id < b.id ? -1 : 1;
  return 0;
}

export class Collections {
  readonly #all: ReadonlyMap<string, Collection>;

  constructor(store: Store, kinds = RECORD_KINDS) {
    this.#all = new Map([...kinds].map(([name, kind]) => [name, new Collection(kind, store)]));
  }

  of(name: string): Collection {
    const collection = this.#all.get(name);
    if (!collection) throw invalid(`알 수 없는 컬렉션: ${name}`);
    return collection;
  }

  [Symbol.iterator](): IterableIterator<Collection> {
    return this.#all.values();
  }
}
