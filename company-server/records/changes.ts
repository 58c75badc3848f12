import { type ChangeEvent, canRead, POLICIES, type WireRecord } from "../../contracts";
import type { Company } from "../company";
import { checked, notFound } from "../errors";
import type { Row } from "./collections";
import { type Kind, keyOf, storedRecord, versionOf } from "./kinds";

/** Those of the values that the kind has a field for. */
export const having = (kind: Kind, values: WireRecord): WireRecord =>
  Object.fromEntries(Object.entries(values).filter(([key]) => kind.fields.includes(key)));

/** What every change adds to a record: its next version, when it was made, and by whom. */
export const stampOf = (company: Company, kind: Kind, stored: WireRecord, by: string | null): WireRecord =>
  having(kind, { version: versionOf(stored) + 1, updatedAt: company.nowIso(), updatedById: by });

/** Keeps a record as it is now, together with the event by which open pages hear of it. */
export function keep(
  company: Company,
  name: string,
  record: WireRecord,
  op: ChangeEvent["op"],
  before?: WireRecord,
): Row {
  const collection = company.collections.of(name);
  const id = keyOf(collection.kind, record);
  return company.store.write(() => {
    const row = collection.put(id, record);
    const lostBy = before ? whoLost(company, name, before, record) : [];
    company.feed.add({ entity: name, entityId: id, op, version: versionOf(record) }, lostBy);
    return row;
  });
}

/** A record that the server makes by itself, as when a form arrives. What is not given takes its defaults. */
export function addByServer(company: Company, name: string, fields: WireRecord): WireRecord {
  const { kind } = company.collections.of(name);
  const made = storedRecord(kind, fields, { now: company.nowIso(), staffId: null });
  return keep(company, name, checked(kind.schema, made), "c").record;
}

/**
 * A change that the server makes by itself, past every right: to open pages it is like one of a colleague. Only the
 * given fields change.
 */
export function changeByServer(company: Company, name: string, id: string, fields: WireRecord): WireRecord {
  const collection = company.collections.of(name);
  const stored = collection.getLiving(id)?.record;
  if (!stored) throw notFound();
  const { kind } = collection;
  const record = { ...stored, ...checked(kind.patchSchema, fields), ...stampOf(company, kind, stored, null) };
  return keep(company, name, record, "u", stored).record;
}

/** People who could read the record and cannot any more, as when a task becomes private. */
function whoLost(company: Company, name: string, before: WireRecord, after: WireRecord): string[] {
  if (!POLICIES[name]?.rowVisible) return [];
  const lost: string[] = [];
  for (const { record: staff } of company.collections.of("staff").living()) {
    const person = company.sessions.principal(String(staff.id));
    if (person && canRead(person, name, before) && !canRead(person, name, after)) lost.push(person.staffId);
  }
  return lost;
}
