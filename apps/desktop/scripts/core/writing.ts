import { type Outcome, send } from "./send";
import { type Collection, DB, find, type RecordOf } from "./store";

/** Records in which somebody writes, each with the timer that will send it; without one it waits for its button. */
interface Writing {
  collection: Collection;
  id: string;
  timer?: number;
  /** A new document without a word in it is no loss. */
  typed: boolean;
}
const writings = new Map<string, Writing>();
const keyOf = (collection: Collection, id: string): string => `${collection} ${id}`;

/** Longer than between two keys: a record full of pictures must not leave with each letter. */
const PAUSE_MS = 900;

/** A new document that the person saves with a button: until then nothing of it is sent, only counted as unsaved. */
export function addUnsent<C extends Collection>(collection: C, record: RecordOf<C>): void {
  (DB[collection] as unknown[]).push(record);
  writings.set(keyOf(collection, record.id), { collection, id: record.id, typed: false });
}
export const waitsForButton = (collection: Collection, id: string): boolean => {
  const writing = writings.get(keyOf(collection, id));
  return !!writing && writing.timer === undefined;
};

/** One letter of what is being typed. It is sent after a pause, and nothing is drawn. False when the record is gone. */
export function writeInto<C extends Collection>(
  collection: C,
  id: string,
  edit: (record: RecordOf<C>) => void,
): boolean {
  const record = find(collection, id);
  if (!record) return false;
  edit(record);
  const key = keyOf(collection, id);
  const before = writings.get(key);
  clearTimeout(before?.timer);
  const timer =
    before && before.timer === undefined
      ? undefined
      : window.setTimeout(() => void sendWriting(collection, id), PAUSE_MS);
  writings.set(key, { collection, id, timer, typed: true });
  return true;
}

/** Sends at once what was typed into a record: its field was left, or its button pressed. */
export function sendWriting(collection: Collection, id: string): Promise<Outcome> {
  const key = keyOf(collection, id);
  clearTimeout(writings.get(key)?.timer);
  writings.delete(key);
  return find(collection, id) ? send(collection, [id]) : Promise.resolve("gone");
}

/** The same for everything typed but new documents, which wait for their button unless the person says otherwise. */
export function sendAllWriting({ documents = false } = {}): void {
  for (const { collection, id, timer } of [...writings.values()])
    if (documents || timer !== undefined) void sendWriting(collection, id);
}

export const hasWriting = (): boolean => [...writings.values()].some(({ typed }) => typed);

/** Another person sits down. */
export function forgetWriting(): void {
  for (const { timer } of writings.values()) clearTimeout(timer);
  writings.clear();
}

/** Sends what a step has changed. A document that waits for its button only counts as written in. */
export function sendThese(collection: Collection, ids: readonly string[]): Promise<Outcome> {
  const due = ids.filter((id) => {
    const writing = writings.get(keyOf(collection, id));
    if (!writing) return true;
    clearTimeout(writing.timer);
    const stays = writing.timer === undefined && !!find(collection, id);
    if (stays) writing.typed = true;
    else writings.delete(keyOf(collection, id));
    return !stays;
  });
  return due.length || !ids.length ? send(collection, due) : Promise.resolve("taken");
}
