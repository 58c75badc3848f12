import { newId, type Principal } from "../contracts";
import { Once } from "./once";
import { Collections } from "./records/collections";
import { Feed } from "./records/feed";
import { RECORD_KINDS, STRICT_KINDS } from "./records/kinds";
import { Sessions } from "./sessions";
import { openSpaces } from "./store/spaces";
import type { Space, Store } from "./store/store";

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
  /** The time in milliseconds, as everything here has it. */
  readonly now: () => number;
  #ahead = 0;
  /** Set while nothing may be written. */
  frozen = false;

  constructor(
    readonly store: Store,
    clock: () => number,
    /** It keeps the fields of the company's own server alone, and brings nothing back. */
    readonly strict = false,
  ) {
    this.now = () => clock() + this.#ahead;
    this.collections = new Collections(store, strict ? STRICT_KINDS : RECORD_KINDS);
    this.sessions = new Sessions(store, this.collections, this.now);
    this.feed = new Feed(store, this.collections, this.now);
    this.once = new Once(store, this.now);
    this.spaces = openSpaces(store);
    this.#audit = store.space("audit");
  }

  /** Lets time pass, with everybody at work all along. */
  pass(minutes: number): void {
    this.#ahead += minutes * 60_000;
    this.sessions.renew();
  }

  nowIso(): string {
    return new Date(this.now()).toISOString();
  }

  /** Writes down a refusal, or what became of confidential data: who looked, who changed it. Never the data itself. */
  audit({ staffId }: Pick<Principal, "staffId">, action: string, target: string, reason: string): void {
    this.#audit.put(newId(), { at: this.nowIso(), staffId, action, target, reason });
  }
}
