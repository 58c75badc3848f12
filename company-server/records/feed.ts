import {
  CHANGES_RETENTION_DAYS,
  type ChangeEvent,
  canRead,
  type Principal,
  SSE_HEARTBEAT_SECONDS,
  SSE_RESET_EVENT,
  type WireRecord,
} from "../../contracts";
import type { Space, Store } from "../store/store";
import type { Collections } from "./collections";

/** A change with the people who could read the record before it and cannot any more. */
interface FeedEntry extends ChangeEvent {
  lostBy?: string[];
}

const KEPT = CHANGES_RETENTION_DAYS * 86_400_000;
/** So many changes are made ready ahead of whoever reads them: many only ask how far the history has come. */
const AHEAD = 100;

/** The workspace's feed of committed changes, and the streams that follow it. */
export class Feed {
  readonly #entries: Space<FeedEntry>;
  readonly #followers = new Set<{ wake(): void; close(): void }>();
  #first = 1;
  #last = 0;

  constructor(
    store: Store,
    private readonly collections: Collections,
    private readonly now: () => number,
  ) {
    this.#entries = store.space("changes");
    for (const { seq } of this.#entries.values()) {
      if (this.#last === 0) this.#first = seq;
      this.#last = seq;
    }
    store.onWrite = () => {
      for (const follower of this.#followers) follower.wake();
    };
  }

  /** Position of the newest change. A write that was undone takes its entry with it. */
  get last(): number {
    while (this.#last >= this.#first && !this.#entries.has(String(this.#last))) this.#last--;
    return this.#last;
  }

  /** Part of the write that makes the change. */
  add(change: Omit<ChangeEvent, "seq" | "at">, lostBy: string[] = []): void {
    const seq = this.last + 1;
    const at = new Date(this.now()).toISOString();
    this.#last = seq;
    this.#entries.put(String(seq), { seq, ...change, at, ...(lostBy.length > 0 ? { lostBy } : {}) });
    this.#forgetOld(this.now() - KEPT);
  }

  /** Follows the feed from behind a position, or from the oldest change kept. */
  follow(options: {
    lastEventId: string | undefined;
    reader(): Principal | undefined;
    /** Gives the way to end the stream, and gets told when it has ended. */
    onOpen(close: () => void): () => void;
  }): ReadableStream<Uint8Array> {
    const encoder = new TextEncoder();
    let release = () => {};
    let wake = () => {};
    const start = (controller: ReadableStreamDefaultController<Uint8Array>) => {
      const send = (text: string) => controller.enqueue(encoder.encode(text));
      let sent = this.#resume(options.lastEventId) ?? -1;
      send(":\n\n");
      if (sent < 0) {
        sent = this.last;
        send(`id: ${sent}\nevent: ${SSE_RESET_EVENT}\ndata: {}\n\n`);
      }
      const close = () => {
        release();
        controller.close();
      };
      wake = () => {
        const principal = options.reader();
        if (!principal) return close();
        for (const last = this.last; sent < last && (controller.desiredSize ?? 0) > 0; ) {
          const entry = this.#entries.get(String(++sent));
          const change = entry && this.#shownTo(principal, entry);
          if (change) send(`id: ${change.seq}\nevent: change\ndata: ${JSON.stringify(change)}\n\n`);
        }
      };
      const heartbeat = setInterval(() => send(":\n\n"), SSE_HEARTBEAT_SECONDS * 1000);
      heartbeat.unref();
      const follower = { wake, close };
      this.#followers.add(follower);
      const ended = options.onOpen(close);
      release = () => {
        clearInterval(heartbeat);
        this.#followers.delete(follower);
        ended();
      };
    };
    return new ReadableStream(
      { start, pull: () => wake(), cancel: () => release() },
      { highWaterMark: AHEAD },
    );
  }

  closeStreams(): void {
    for (const follower of [...this.#followers]) follower.close();
  }

  /** The position to go on from; nothing when the history between is not kept. */
  #resume(lastEventId: string | undefined): number | undefined {
    if (!lastEventId) return this.#first - 1;
    const seq = /^\d{1,15}$/.test(lastEventId) ? Number(lastEventId) : -1;
    return seq >= this.#first - 1 && seq <= this.last ? seq : undefined;
  }

  /** What a person may know of a change. A record that went out of their sight is gone for them. */
  #shownTo(principal: Principal, { lostBy, ...change }: FeedEntry): ChangeEvent | undefined {
    const record = this.#recordOf(change);
    if (record ? canRead(principal, change.entity, record) : canRead(principal, change.entity)) return change;
    return lostBy?.includes(principal.staffId) ? { ...change, op: "d" } : undefined;
  }

  #recordOf({ entity, entityId }: ChangeEvent): WireRecord | undefined {
    return entity === "_meta" ? undefined : this.collections.of(entity).get(entityId)?.record;
  }

  #forgetOld(before: number): void {
    for (; this.#first < this.#last; this.#first++) {
      const entry = this.#entries.get(String(this.#first));
      if (entry && Date.parse(entry.at) >= before) return;
      this.#entries.remove(String(this.#first));
    }
  }
}
