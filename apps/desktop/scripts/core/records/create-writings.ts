import type { Clock } from "../../../backend/clock";
import type { Outcome } from "../../../backend/outcome";

type Edit = (record: never) => void;

/** A record in which somebody writes. */
interface Writing<Name> {
  collection: Name;
  id: string;
  /** Ends the wait for a pause. A new document has none: it waits for its button. */
  cancel?: (() => void) | undefined;
  /** A new document without a word in it is no loss. */
  typed: boolean;
  /** Written since a colleague has deleted the record. */
  late: Edit[];
}

/** The page on which somebody writes. */
export interface Desk<Name> {
  find(collection: Name, id: string): object | undefined;
  send(collection: Name, ids: readonly string[]): Promise<Outcome>;
  /** Writes into a record that the list lacks. False when it is gone, and the words are kept elsewhere. */
  edit(collection: Name, id: string, edit: Edit): boolean;
  after: Clock["after"];
}

/** Longer than between two keys: a record full of pictures must not leave with each letter. */
const PAUSE_MS = 900;

/** Knows the records in which somebody writes: what is typed counts as unsaved at once and is sent after a pause. */
export function createWritings<Name extends string>({ find, send, edit, after }: Desk<Name>) {
  const writings = new Map<string, Writing<Name>>();
  const keyOf = (collection: Name, id: string): string => `${collection} ${id}`;

  const waits = (collection: Name, id: string): boolean => {
    const writing = writings.get(keyOf(collection, id));
    return !!writing && !writing.cancel;
  };

  function finish(collection: Name, id: string): Promise<Outcome> {
    const key = keyOf(collection, id);
    const writing = writings.get(key);
    writing?.cancel?.();
    writings.delete(key);
    const writeLate: Edit = (record) => {
      for (const letter of writing?.late ?? []) letter(record);
    };
    const isThere = writing?.late.length ? edit(collection, id, writeLate) : !!find(collection, id);
    return isThere ? send(collection, [id]) : Promise.resolve("gone");
  }

  return {
    waits,
    finish,
    /** A new document stays here until its button is pressed. */
    hold(collection: Name, id: string): void {
      writings.set(keyOf(collection, id), { collection, id, typed: false, late: [] });
    },
    /** One letter. False when the record is gone. */
    write(collection: Name, id: string, letter: Edit): boolean {
      const record = find(collection, id);
      const before = writings.get(keyOf(collection, id));
      const late = before?.late ?? [];
      late.push(letter);
      // Back in its list, it first gets what was written meanwhile.
      if (record) for (const one of late.splice(0)) one(record as never);
      before?.cancel?.();
      const cancel =
        before && !before.cancel ? undefined : after(PAUSE_MS, () => void finish(collection, id));
      writings.set(keyOf(collection, id), { collection, id, cancel, typed: true, late });
      return !!record;
    },
    /** Everything typed but new documents, unless the person says otherwise. */
    finishAll({ documents = false } = {}): void {
      for (const { collection, id, cancel } of [...writings.values()])
        if (documents || cancel) void finish(collection, id);
    },
    /** Sends records that were changed otherwise. A document that waits for its button only counts as written in. */
    sendThese(collection: Name, ids: readonly string[]): Promise<Outcome> {
      const due = ids.filter((id) => {
        const writing = writings.get(keyOf(collection, id));
        if (!writing) return true;
        const stays = !writing.cancel && !!find(collection, id);
        writing.cancel?.();
        if (stays) writing.typed = true;
        else writings.delete(keyOf(collection, id));
        return !stays;
      });
      return due.length ? send(collection, due) : Promise.resolve("taken");
    },
    /** Anything at all, or in one record. */
    isTyped: (collection?: Name, id = ""): boolean =>
      collection
        ? !!writings.get(keyOf(collection, id))?.typed
        : [...writings.values()].some(({ typed }) => typed),
  };
}
