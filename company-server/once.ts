import { createHash } from "node:crypto";
import { IDEMPOTENCY_RETENTION_DAYS, type Principal } from "../contracts";
import { conflict } from "./errors";
import type { Space, Store } from "./store/store";

interface Answered {
  request: string;
  reply: string;
  at: number;
  /** The record that it was about, empty for a command. Missing in what an earlier version wrote. */
  record?: string;
}

/** The record that a request makes, and whether the reply of an earlier try still holds. */
interface Made {
  record: string;
  stands(): boolean;
}

const KEPT = IDEMPOTENCY_RETENTION_DAYS * 86_400_000;

/** Answers a repeated request with the recorded reply instead of doing its work twice. */
export class Once {
  readonly #answered: Space<Answered>;

  constructor(
    private readonly store: Store,
    private readonly now: () => number,
  ) {
    this.#answered = store.space("answered");
  }

  /**
   * Runs the work, which gives the reply's JSON text, and records it under the person's key in the same write. A key
   * belongs to its request; where that makes a record it may come again with other content once the record is gone.
   */
  run(
    { staffId }: Principal,
    key: string | undefined,
    request: string,
    work: () => string,
    made?: Made,
  ): string {
    if (!key) return this.store.write(work);
    const name = `${staffId} ${key}`;
    const hash = createHash("sha256").update(request).digest("base64url");
    const record = made?.record ?? "";
    const known = this.#answered.get(name);
    if (known && this.now() - known.at < KEPT) {
      const isOther = known.record !== undefined && known.record !== record;
      if (isOther || !made || made.stands()) {
        if (known.request !== hash)
          throw conflict("이미 보낸 요청이 다른 내용으로 다시 왔어요. 새로고침한 뒤 다시 해 주세요.");
        return known.reply;
      }
    }
    return this.store.write(() => {
      const reply = work();
      this.#forgetOld();
      this.#answered.remove(name);
      this.#answered.put(name, { request: hash, record, reply, at: this.now() });
      return reply;
    });
  }

  #forgetOld(): void {
    for (const [name, { at }] of this.#answered.entries()) {
      if (this.now() - at < KEPT) return;
      this.#answered.remove(name);
    }
  }
}
