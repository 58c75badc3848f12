import { createHash, randomBytes } from "node:crypto";
import { menusHeld, type Principal, SESSION_IDLE_HOURS } from "../contracts";
import { signInRequired } from "./errors";
import type { Collections } from "./records/collections";
import type { Space, Store } from "./store/store";

interface Session {
  staffId: string;
  usedAt: number;
}

const IDLE = SESSION_IDLE_HOURS * 3_600_000;
/** The time of last use is written down at most this often. */
const NOTED_EVERY = 5 * 60_000;

const hashOf = (token: string): string => createHash("sha256").update(token).digest("base64url");

/** Who is signed in. Tokens are handed out once and only their hashes are kept. */
export class Sessions {
  readonly #sessions: Space<Session>;
  readonly #usedAt = new Map<string, number>();
  readonly #streams = new Map<string, Set<() => void>>();

  constructor(
    store: Store,
    private readonly collections: Collections,
    private readonly now: () => number,
  ) {
    this.#sessions = store.space("sessions");
  }

  open(staffId: string): string {
    for (const [hash, { usedAt }] of [...this.#sessions.entries()])
      if (this.#isIdle(hash, usedAt)) this.#sessions.remove(hash);
    const token = randomBytes(32).toString("base64url");
    this.#sessions.put(hashOf(token), { staffId, usedAt: this.now() });
    return token;
  }

  /** The person behind a token, as the roster has them now. Counts as use. */
  find(token: string | undefined): Principal | undefined {
    if (!token) return undefined;
    const hash = hashOf(token);
    const session = this.#sessions.get(hash);
    if (!session) return undefined;
    const now = this.now();
    if (this.#isIdle(hash, session.usedAt)) {
      this.end(token);
      return undefined;
    }
    this.#usedAt.set(hash, now);
    if (now - session.usedAt > NOTED_EVERY) this.#sessions.put(hash, { ...session, usedAt: now });
    return this.principal(session.staffId);
  }

  /** Whose token it is, without counting as use. */
  peek(token: string | undefined): string | undefined {
    return token ? this.#sessions.get(hashOf(token))?.staffId : undefined;
  }

  /** As if everybody who is signed in had just done something. */
  renew(): void {
    for (const [hash, session] of this.#sessions.entries()) {
      this.#usedAt.delete(hash);
      this.#sessions.put(hash, { ...session, usedAt: this.now() });
    }
  }

  require(token: string | undefined): Principal {
    const principal = this.find(token);
    if (!principal) throw signInRequired();
    return principal;
  }

  end(token: string): void {
    const hash = hashOf(token);
    this.#sessions.remove(hash);
    this.#usedAt.delete(hash);
    for (const close of [...(this.#streams.get(hash) ?? [])]) close();
  }

  /** Keeps a session in use while a stream is open. The stream is closed when the session ends. */
  hold(token: string, close: () => void): () => void {
    const hash = hashOf(token);
    const streams = this.#streams.get(hash) ?? new Set();
    this.#streams.set(hash, streams.add(close));
    return () => {
      streams.delete(close);
      if (streams.size === 0) this.#streams.delete(hash);
      if (this.#sessions.has(hash)) this.#usedAt.set(hash, this.now());
    };
  }

  #isIdle(hash: string, notedAt: number): boolean {
    return this.now() - (this.#usedAt.get(hash) ?? notedAt) >= IDLE && !this.#streams.has(hash);
  }

  /** Rights come from the roster alone, never from the org chart. */
  principal(staffId: string): Principal | undefined {
    const staff = this.collections.of("staff").getLiving(staffId)?.record;
    if (!staff) return undefined;
    return {
      staffId,
      perm: staff.perm as Principal["perm"],
      menus: menusHeld(staff.menusFull ? null : (staff.menus as string[])),
    };
  }
}
