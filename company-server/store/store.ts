import { type Content, contentOf } from "./contents";

/**
 * Everything the server keeps: maps in memory, and behind them an optional ledger that makes each write
 * durable before it is answered. Values are replaced, never changed in place.
 */

/** One change of a write, as the ledger takes it. */
interface LedgerChange {
  space: string;
  key: string;
  /** The value's JSON text, or null when the key is removed. */
  text: string | null;
}

export interface Ledger {
  load(): Iterable<{ space: string; key: string; text: string }>;
  /** All of the changes or none of them. */
  commit(changes: readonly LedgerChange[], files: ReadonlyMap<string, Uint8Array>): void;
  /** Takes an upload as it arrives, apart from the commits. */
  takeFile(key: string, parts: AsyncIterable<Uint8Array>): Promise<void>;
  openFile(key: string): Content | undefined;
  removeFile(key: string): Promise<void>;
  close(): void;
}

interface Staged {
  space: string;
  key: string;
  text(): string | null;
  undo(): void;
}

interface SpaceForm<Value> {
  toText(value: Value): string;
  fromText(text: string): Value;
}

const asJson: SpaceForm<unknown> = { toText: JSON.stringify, fromText: JSON.parse };

/** One kind of thing kept under a key, in the order of first entry. */
export class Space<Value> {
  readonly #rows = new Map<string, Value>();
  /** Grows with every change: what is worked out from the rows can be kept until then. */
  revision = 0;

  constructor(
    readonly name: string,
    private readonly store: Store,
    private readonly form: SpaceForm<Value>,
  ) {}

  get(key: string): Value | undefined {
    return this.#rows.get(key);
  }

  has(key: string): boolean {
    return this.#rows.has(key);
  }

  get size(): number {
    return this.#rows.size;
  }

  values(): IterableIterator<Value> {
    return this.#rows.values();
  }

  entries(): IterableIterator<[string, Value]> {
    return this.#rows.entries();
  }

  put(key: string, value: Value): void {
    const before = this.#rows.get(key);
    this.#set(key, value);
    this.store.note({
      space: this.name,
      key,
      text: () => this.form.toText(value),
      undo: () => this.#set(key, before),
    });
  }

  remove(key: string): void {
    const before = this.#rows.get(key);
    if (before === undefined) return;
    this.#set(key, undefined);
    this.store.note({ space: this.name, key, text: () => null, undo: () => this.#set(key, before) });
  }

  /** Takes a value that the ledger already holds. */
  restore(key: string, text: string): void {
    this.#set(key, this.form.fromText(text));
  }

  #set(key: string, value: Value | undefined): void {
    this.revision++;
    if (value === undefined) this.#rows.delete(key);
    else this.#rows.set(key, value);
  }
}

export class Store {
  readonly #held = new Map<string, Map<string, string>>();
  readonly #files = new Map<string, Uint8Array>();
  #open: { changes: Staged[]; files: Map<string, Uint8Array> } | undefined;
  /** Called after each write that was kept. */
  onWrite: () => void = () => {};

  constructor(private readonly ledger?: Ledger) {
    for (const { space, key, text } of ledger?.load() ?? []) {
      const rows = this.#held.get(space) ?? new Map<string, string>();
      this.#held.set(space, rows.set(key, text));
    }
  }

  /** The space of that name, with what the ledger holds of it. Open each only once. */
  space<Value>(name: string, form = asJson as SpaceForm<Value>): Space<Value> {
    const space = new Space<Value>(name, this, form);
    for (const [key, text] of this.#held.get(name) ?? []) space.restore(key, text);
    this.#held.delete(name);
    return space;
  }

  /** Runs a step whose changes are kept together or not at all. A step within a step belongs to it. */
  write<Result>(step: () => Result): Result {
    if (this.#open) return step();
    const changes: Staged[] = [];
    const files = new Map<string, Uint8Array>();
    this.#open = { changes, files };
    let result: Result;
    try {
      result = step();
      if (changes.length > 0 || files.size > 0)
        this.ledger?.commit(
          changes.map(({ space, key, text }) => ({ space, key, text: text() })),
          files,
        );
    } catch (error) {
      for (const change of changes.reverse()) change.undo();
      throw error;
    } finally {
      this.#open = undefined;
    }
    if (changes.length > 0) this.onWrite();
    return result;
  }

  /** Takes note of a change that a space has just made. Outside a step it is a write of its own. */
  note(change: Staged): void {
    if (this.#open) this.#open.changes.push(change);
    else this.write(() => this.note(change));
  }

  /** File contents that come with a write, as those of a form do. With a ledger they stay out of memory. */
  putFile(key: string, content: Uint8Array): void {
    if (!this.ledger) this.#files.set(key, content);
    else if (this.#open) this.#open.files.set(key, content);
    else this.write(() => this.putFile(key, content));
  }

  /** An upload, piece by piece. Whoever takes it names it in a write afterwards, or removes it. */
  async takeFile(key: string, parts: AsyncIterable<Uint8Array>): Promise<void> {
    if (this.ledger) return this.ledger.takeFile(key, parts);
    const pieces: Uint8Array[] = [];
    for await (const piece of parts) pieces.push(piece);
    this.#files.set(key, Buffer.concat(pieces));
  }

  openFile(key: string): Content | undefined {
    if (this.ledger) return this.ledger.openFile(key);
    const content = this.#files.get(key);
    return content && contentOf(content);
  }

  async removeFile(key: string): Promise<void> {
    this.#files.delete(key);
    await this.ledger?.removeFile(key);
  }

  close(): void {
    this.ledger?.close();
  }
}
