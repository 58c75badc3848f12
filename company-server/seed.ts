import { type CollectionName, codecByName, type PageRecords } from "../contracts";
import type { Company } from "./company";
import { checked } from "./errors";
import { keyOf, storedRecord, versionOf } from "./records/kinds";

/** A record as the page writes it, as far as it is given; the rest takes its defaults. */
export type Seed<Name extends CollectionName> = Partial<PageRecords[Name]> & { id: string };

/** Puts records into the store past every right and reference, but never past the form of their kind. */
export function seed<Name extends CollectionName>(
  company: Company,
  name: Name,
  records: readonly Seed<Name>[],
  made: { at?: (record: Seed<Name>) => string | null | undefined; by?: string | null } = {},
): void {
  const collection = company.collections.of(name);
  const codec = codecByName.get(name);
  const now = company.now();
  company.store.write(() => {
    for (const record of records) {
      const given = codec?.fromLegacy(record) ?? {};
      const day = made.at?.(record);
      // Even what is planned for later has been written down by now.
      const madeAt = new Date(day ? Math.min(Date.parse(day), now) : now);
      const creation = { now: madeAt.toISOString(), staffId: made.by ?? null };
      const parsed = checked(collection.kind.schema, storedRecord(collection.kind, given, creation));
      const id = keyOf(collection.kind, parsed);
      // Open pages pass over a version that they already have.
      const known = collection.get(id)?.record;
      collection.put(id, known && parsed.version ? { ...parsed, version: versionOf(known) + 1 } : parsed);
    }
  });
}

/** Tells everybody who follows the feed that these records are there. */
export function tellOf(company: Company, entity: CollectionName, ids: readonly string[]): void {
  company.store.write(() => {
    for (const id of ids) {
      const record = company.collections.of(entity).get(id)?.record ?? {};
      company.feed.add({
        entity,
        entityId: id,
        op: versionOf(record) > 1 ? "u" : "c",
        version: versionOf(record),
      });
    }
  });
}
