import { wallClock } from "../../../backend/clock";
import type { Outcome } from "../../../backend/outcome";
import { type Collection, DB, type RecordOf } from "../store";
import { createWritings } from "./create-writings";
import { sync } from "./sync";

const writings = createWritings<Collection>({
  find: (collection, id) => sync().find(collection, id),
  send: (collection, ids) => sync().save(collection, ids),
  edit: (collection, id, edit) => sync().edit(collection, id, edit as never),
  after: wallClock.after,
});

/** A new document that the person saves with a button: until then nothing of it is sent, only counted as unsaved. */
export function addUnsent<C extends Collection>(collection: C, record: RecordOf<C>): void {
  (DB[collection] as unknown[]).push(record);
  writings.hold(collection, record.id);
}
export const waitsForButton = (collection: Collection, id: string): boolean => writings.waits(collection, id);
/** Whether anything was written into such a document, so that there is something to save. */
export const isWrittenIn = (collection: Collection, id: string): boolean => writings.isTyped(collection, id);

/** One letter of what is being typed. It is sent after a pause, and nothing is drawn. False when the record is gone. */
export const writeInto = <C extends Collection>(
  collection: C,
  id: string,
  edit: (record: RecordOf<C>) => void,
): boolean => writings.write(collection, id, edit as never);

/** What follows from what was typed; it is sent along. */
export const concludeIn = <C extends Collection>(
  collection: C,
  id: string,
  edit: (record: RecordOf<C>) => void,
): void => void sync().edit(collection, id, edit as never, { concludes: true });

/** Sends at once what was typed into a record: its field was left, or its button pressed. */
export const sendWriting = (collection: Collection, id: string): Promise<Outcome> =>
  writings.finish(collection, id);

/** The same for everything typed but new documents, which wait for their button unless the person says otherwise. */
export const sendAllWriting = (options?: { documents?: boolean }): void => writings.finishAll(options);

export const hasWriting = (): boolean => writings.isTyped();

/** Sends what a step has changed. A document that waits for its button only counts as written in. */
export const sendThese = (collection: Collection, ids: readonly string[]): Promise<Outcome> =>
  writings.sendThese(collection, ids);
