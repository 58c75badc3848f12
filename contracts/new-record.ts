import { newId } from "./ids";
import { type CollectionName, codecByName, type PageRecords } from "./registry";

/**
 * A whole record of any kind, as it would come back from the server had it been saved with these fields alone. Times
 * and authors are the caller's.
 */
export function newRecord<C extends CollectionName>(
  collection: C,
  fields: Partial<PageRecords[C]> = {},
): PageRecords[C] {
  const codec = codecByName.get(collection);
  if (!codec) throw new Error(`No kind of record is called ${collection}.`);
  const given = { id: newId(), ...fields };
  return { ...(codec.forScreens(codec.fromLegacy(given)) as PageRecords[C]), ...given };
}
