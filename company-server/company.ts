import { newId, type Principal } from "../contracts";
import { Collections } from "./collections";
import { Feed } from "./feed";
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

  /** Writes down a refusal, or a look at confidential data. Never the data itself. */
  audit({ staffId }: Principal, action: string, target: string, reason: string): void {
    this.#audit.put(newId(), { at: this.nowIso(), staffId, action, target, reason });
  }
}
