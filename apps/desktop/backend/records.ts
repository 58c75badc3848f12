import { etagOf, LIST_MAX_LIMIT } from "../../../contracts/conventions";
import type { WireRecord } from "../../../contracts/entity";
import type { ApiBackend } from "./api-adapter";
import { BACKEND_ERROR, BackendError, isNotFound } from "./errors";
import { changesBehind, type News } from "./history";

/** What has come of a collection. Given again after a break, only the rest is fetched. */
export interface Begun {
  records: WireRecord[];
  /** Where the next page begins; empty before the first. */
  cursor: string;
}

/**
 * These records carry their pictures. With few of them a page, a break costs little, and nothing else has to
 * wait long behind one.
 */
const PAGE: Readonly<Record<string, number>> = { proposals: 10 };

/** Whether so many records are better read one by one than with their whole list, and `all` that it has. */
export const isFew = (name: string, many: number, all = 0): boolean =>
  many <= Math.max(name in PAGE ? 200 : 20, all / 50);

/** The records of the company server, one request at a time, in the server's own form. */
export interface RecordServer {
  /** A whole collection. */
  listRecords(name: string, begun?: Begun): Promise<WireRecord[]>;
  /**
   * What has changed in a collection behind a place in the server's history or, without one, its present place. Without
   * this and for small collections, which are soon read whole, nobody can say.
   */
  changesBehind?(name: string, place: string): Promise<News>;
  /** One record, or null when it is gone or not for this person. */
  fetchRecord(name: string, id: string): Promise<WireRecord | null>;
  createRecord(name: string, id: string, body: WireRecord): Promise<WireRecord>;
  /** Names the version that the change was made on, so that a colleague's newer one is never overwritten. */
  updateRecord(name: string, id: string, body: WireRecord, version: number | null): Promise<WireRecord>;
  deleteRecord(name: string, id: string, version: number | null): Promise<void>;
  /** Brings a deleted record back as it was; null when there is nothing to bring back, or no way to do it. */
  restoreRecord(name: string, id: string): Promise<WireRecord | null>;
}

const wireId = (name: string, record: WireRecord): unknown =>
  name === "presence" ? record.staffId : record.id;

export function recordServer(api: ApiBackend): RecordServer {
  const path = (name: string, id: string, more = "") =>
    api.wsPath(`/records/${name}/${encodeURIComponent(id)}${more}`);

  /** A write counts only when the server shows the record. */
  function shown(name: string, id: string, payload: unknown, operation: string): WireRecord {
    const record = payload as WireRecord | null;
    if (record && typeof record === "object" && wireId(name, record) === id) return record;
    throw new BackendError(BACKEND_ERROR.UNAVAILABLE, { operation, provider: "api" });
  }

  const missingIsNull = (error: unknown): null => {
    if (isNotFound(error)) return null;
    throw error;
  };

  /** Not every server can bring records back, and one that cannot has nothing at that address. */
  const noWayIsNull = (error: unknown): null => {
    if (error instanceof BackendError && [404, 405].includes(error.status)) return null;
    throw error;
  };

  return {
    async listRecords(name, begun = { records: [], cursor: "" }) {
      const operation = `collection.read:${name}`;
      const limit = PAGE[name] ?? LIST_MAX_LIMIT;
      do {
        const more = begun.cursor && `&cursor=${encodeURIComponent(begun.cursor)}`;
        const { payload } = await api.request(api.wsPath(`/records/${name}?limit=${limit}${more}`), {
          operation,
        });
        const page = payload as { items?: unknown; nextCursor?: unknown } | null;
        if (!Array.isArray(page?.items))
          throw new BackendError(BACKEND_ERROR.INTERNAL, {
            message: "서버 컬렉션 응답에 items 배열이 없습니다.",
            operation,
            provider: "api",
          });
        for (const record of page.items) begun.records.push(record);
        begun.cursor = typeof page.nextCursor === "string" ? page.nextCursor : "";
      } while (begun.cursor);
      return begun.records;
    },

    changesBehind: async (name, place) => (name in PAGE ? changesBehind(api, name, place) : { place: "" }),

    async fetchRecord(name, id) {
      const operation = `collection.read:${name}/${id}`;
      const reply = await api.request(path(name, id), { operation }).catch(missingIsNull);
      return reply && shown(name, id, reply.payload, operation);
    },

    async createRecord(name, id, body) {
      const operation = `collection.write:${name}`;
      const { payload } = await api.request(api.wsPath(`/records/${name}`), {
        method: "POST",
        body,
        operation,
        // The same key each time: a create whose reply was lost is recognised, not made twice.
        idempotencyKey: `rec:${name}:${id}`,
      });
      return shown(name, id, payload, operation);
    },

    async updateRecord(name, id, body, version) {
      const operation = `collection.write:${name}`;
      const ifMatch = version === null ? undefined : etagOf(version);
      const { payload } = await api.request(path(name, id), { method: "PATCH", body, operation, ifMatch });
      return shown(name, id, payload, operation);
    },

    async deleteRecord(name, id, version) {
      const operation = `collection.write:${name}`;
      const ifMatch = version === null ? undefined : etagOf(version);
      await api.request(path(name, id), { method: "DELETE", operation, ifMatch }).catch(missingIsNull);
    },

    async restoreRecord(name, id) {
      const operation = `collection.restore:${name}`;
      const reply = await api
        .request(path(name, id, "/restore"), { method: "POST", operation })
        .catch(noWayIsNull);
      return reply && shown(name, id, reply.payload, operation);
    },
  };
}
