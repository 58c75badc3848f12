import { BACKEND_ERROR, BackendError } from "../../../backend/errors";
import { Translation } from "../../../backend/translation";
import { recordServer } from "../server";
import type { Collection, RecordOf } from "../store";
import { readAnew } from "./save";

const isThere = (error: unknown): boolean =>
  error instanceof BackendError && error.code === BACKEND_ERROR.CONFLICT;

/**
 * Adds records that every computer makes by itself from the same data, under the same ids. What another one has made
 * already stays as it is, also when somebody has thrown it away since. Fails when the server takes one for no such
 * reason.
 */
export async function addDerived<C extends Collection>(
  collection: C,
  records: readonly RecordOf<C>[],
): Promise<void> {
  if (!records.length) return;
  const store = recordServer();
  const form = new Translation(collection);
  for (const record of records)
    await store.createRecord(collection, record.id, form.newBodyOf(record)).catch((error) => {
      if (!isThere(error)) throw error;
    });
  await readAnew(collection);
}
