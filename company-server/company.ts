import { type CollectionName, newId, type Principal, type WireRecord } from "../contracts";
import { Collections } from "./collections";
import { Feed } from "./feed";
import { isDeleted, versionOf } from "./kinds";
import { Once } from "./once";
import { Sessions } from "./sessions";
import { openSpaces } from "./spaces";
import type { Space, Store } from "./store";

interface AuditEntry {
  at: string;
  staffId: string;
  action: string;
  target: string;
  reason: string;
}

/** What every subject of the server works with. */
export class Company {
  readonly collections: Collections;
  readonly sessions: Sessions;
  readonly feed: Feed;
  readonly once: Once;
  readonly spaces: ReturnType<typeof openSpaces>;
  readonly #audit: Space<AuditEntry>;
  /** Set while nothing may be written. */
  frozen = false;

  constructor(
    readonly store: Store,
    readonly now: () => number,
  ) {
    this.collections = new Collections(store);
    this.sessions = new Sessions(store, this.collections, now);
    this.feed = new Feed(store, this.collections, now);
    this.once = new Once(store, now);
    this.spaces = openSpaces(store);
    this.#audit = store.space("audit");
  }

  nowIso(): string {
    return new Date(this.now()).toISOString();
  }

  /** A change that none of the staff makes, as when a form arrives: the next version, of which open pages hear. */
  change(name: CollectionName, id: string, fields: WireRecord): void {
    const collection = this.collections.of(name);
    const stored = collection.get(id)?.record;
    if (!stored || isDeleted(stored)) return;
    const version = versionOf(stored) + 1;
    this.store.write(() => {
      collection.put(id, { ...stored, ...fields, version, updatedAt: this.nowIso() });
      this.feed.add({ entity: name, entityId: id, op: "u", version });
    });
  }

  /** Writes down a refusal, or a look at confidential data. Never the data itself. */
  audit({ staffId }: Principal, action: string, target: string, reason: string): void {
    this.#audit.put(newId(), { at: this.nowIso(), staffId, action, target, reason });
  }
}
