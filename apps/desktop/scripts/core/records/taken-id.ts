import { BACKEND_ERROR } from "../../../backend/errors";
import { Translation } from "../../../backend/translation";
import { recordServer } from "../server";
import type { Collection, RecordOf } from "../store";

/**
 * Whether an id that somebody has chosen belongs to a record already, be it a deleted one: the server alone knows those.
 * It is asked by sending the record, which `add` then finds made.
 */
export async function isIdTaken<C extends Collection>(collection: C, record: RecordOf<C>): Promise<boolean> {
  try {
    await recordServer().createRecord(collection, record.id, new Translation(collection).newBodyOf(record));
    return false;
  } catch (error) {
    return (error as { code?: string }).code === BACKEND_ERROR.CONFLICT;
  }
}
