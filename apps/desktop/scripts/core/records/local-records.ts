import { addedFieldsOf } from "../../../../../contracts/added-fields";
import type { PageRecord, WireRecord } from "../../../../../contracts/entity";
import { codecByName } from "../../../../../contracts/registry";
import { listIn, recordsIn } from "../../../../../contracts/values";
import { BACKEND_ERROR, BackendError } from "../../../backend/errors";
import type { RecordServer } from "../../../backend/records";
import { nowISO } from "../../base/dates";
import { device } from "../../base/device";
import { S } from "../store";

const keyOf = (name: string): string => `kovi8:${name}`;

/** Stands in for the company server where there is none: this device keeps the records, in the page's form. */
export function localRecords(): RecordServer {
  const read = (name: string): PageRecord[] => recordsIn<PageRecord>(listIn(device.read(keyOf(name))));
  const wireOf = (name: string, record: PageRecord): WireRecord => ({
    // `fromLegacy` leaves out what only the server writes. Most of that has the same name in both forms, but
    // not these two.
    createdAt: Reflect.get(record, "at"),
    // Those that are not set have no key in the page's form, and would pass for unknown.
    ...Object.fromEntries(addedFieldsOf(name).map((key) => [key, null])),
    ...record,
    ...codecByName.get(name)?.fromLegacy(record),
    createdById: Reflect.get(record, "by"),
  });
  /** Puts a record into its list, or takes it out. */
  function write(name: string, id: string, wire?: WireRecord): WireRecord {
    const list = read(name);
    const at = list.findIndex((record) => record.id === id);
    const record = wire && codecByName.get(name)?.forScreens(wire);
    list.splice(at < 0 ? list.length : at, at < 0 ? 0 : 1, ...(record ? [record] : []));
    if (!device.write(keyOf(name), list)) throw new BackendError(BACKEND_ERROR.READ_ONLY);
    return wire ?? {};
  }
  const find = (name: string, id: string): WireRecord | null => {
    const record = read(name).find((one) => one.id === id);
    return record ? wireOf(name, record) : null;
  };
  return {
    listRecords: async (name) => read(name).map((record) => wireOf(name, record)),
    fetchRecord: async (name, id) => find(name, id),
    createRecord: async (name, id, body) =>
      write(name, id, { createdAt: nowISO(), createdById: S.me || null, ...body }),
    updateRecord: async (name, id, body) => write(name, id, { ...find(name, id), ...body }),
    deleteRecord: async (name, id) => void write(name, id),
    restoreRecord: async () => null,
  };
}
