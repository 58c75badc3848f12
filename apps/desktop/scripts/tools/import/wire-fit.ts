import { codecByName, entityByName } from "../../../../../contracts/registry";
import { derivePatchSchema } from "../../../../../contracts/wire";
import type { Collection, RecordOf } from "../../core/store";

/**
 * Finds fields that the server would refuse. One of them would cost the whole line, so they are left out before
 * anything is sent. `sound` is the same record as it was without them.
 */
export function wireTest<C extends Collection>(collection: C) {
  const codec = codecByName.get(collection);
  const entity = entityByName.get(collection);
  const schema = entity && derivePatchSchema(entity.schema);
  const fits = (record: object): boolean => {
    if (!codec || !schema) return true;
    const wire = Object.entries(codec.fromLegacy(record as RecordOf<C>));
    return schema.safeParse(Object.fromEntries(wire.filter(([field]) => field in schema.shape))).success;
  };
  return (record: RecordOf<C>, sound: object, fields: readonly string[]): string[] =>
    fits(record) ? [] : fields.filter((field) => !fits({ ...sound, [field]: Reflect.get(record, field) }));
}
