import { type EnumOf, kstDay, newId, type Principal } from "../../contracts";
import type { Company } from "../company";
import { conflict, notFound, rateLimited } from "../errors";
import type { Space } from "../store/store";

interface Batch {
  id: string;
  staffId: string;
  name: string;
  status: EnumOf<"mailBatchStatus">;
  total: number;
  sent: number;
  failed: number;
  skipped: number;
  doneAt: string | null;
}

interface Waiting<Message> {
  id: string;
  batchId: string;
  message: Message;
  /** When it was handed in. */
  at: string;
  tries: number;
  dueAt: number;
}

interface Limits {
  perTick: number;
  perDay: number;
  perPerson: number;
  tries: number;
  waitMinutes: readonly number[];
}

/** Why a message of a batch has never left: it was stopped before, or the other side takes nothing. */
type NeverLeft = "stopped" | "failed";

const MINUTE = 60_000;

/** Korean local time: the boards compare its date with the day on the wall. */
const koreanTime = (time: number): string =>
  new Date(time + 9 * 60 * MINUTE).toISOString().replace("Z", "+09:00");

/**
 * Sends a few messages a minute and leaves the rest of the day's surplus for tomorrow. No timer runs: the
 * minutes that have passed are worked off whenever somebody looks.
 */
export class SendQueue<Message> {
  readonly #batches: Space<Batch>;
  readonly #waiting: Space<Waiting<Message>>;
  readonly #counts: Space<number>;
  #minute: number;

  constructor(
    private readonly company: Company,
    name: string,
    private readonly limits: Limits,
    /** Hands one message over; false when the other side did not take it. */
    private readonly deliver: (id: string, message: Message, time: number) => boolean,
    /** Hears of each message that will never leave, within the write that decides so. */
    private readonly leftOut: (
      message: Message,
      about: { batchId: string; at: string; why: NeverLeft },
    ) => void = () => {},
  ) {
    this.#batches = company.store.space(`${name}/batches`);
    this.#waiting = company.store.space(`${name}/waiting`);
    this.#counts = company.store.space(`${name}/counts`);
    this.#minute = this.#currentMinute();
  }

  /** Takes a slice of a batch. Part of the write that answers the request. */
  enqueue(
    { staffId }: Principal,
    slice: { batchId?: string | undefined; offset?: number | undefined; name: string },
    messages: readonly Message[],
    skipped: number,
  ): string {
    this.count(`${staffId} queued`, messages.length, this.limits.perPerson);
    const known = slice.batchId ? this.#batches.get(slice.batchId) : undefined;
    if (slice.batchId && known?.staffId !== staffId) throw notFound("이어 보낼 발송이 없습니다.");
    if (known && known.status === "cancelled") throw conflict("중지된 발송입니다.");
    if ((slice.offset ?? 0) !== (known?.total ?? 0)) throw conflict("명단의 순서가 맞지 않습니다.");

    const batch = known ?? {
      id: newId(),
      staffId,
      name: slice.name,
      total: 0,
      sent: 0,
      failed: 0,
      skipped: 0,
    };
    // From the next minute on: the present one, and some before it, may still wait to be worked off for other
    // batches.
    const dueAt = (this.#currentMinute() + 1) * MINUTE;
    const at = this.company.nowIso();
    for (const message of messages) {
      const id = newId();
      this.#waiting.put(id, { id, batchId: batch.id, message, at, tries: 0, dueAt });
    }
    this.#put({
      ...batch,
      status: "active",
      doneAt: null,
      total: batch.total + messages.length + skipped,
      skipped: batch.skipped + skipped,
    });
    return batch.id;
  }

  status() {
    this.advance();
    const batches = [...this.#batches.values()].reverse().map(({ staffId: _, ...batch }) => batch);
    const sent = this.#counts.get(this.#today("sent")) ?? 0;
    return { batches, today: { sent, limit: this.limits.perDay, perMinute: this.limits.perTick } };
  }

  cancel(id: string): void {
    this.advance();
    const batch = this.#batches.get(id);
    if (!batch) throw notFound("그런 발송이 없습니다.");
    if (batch.status !== "active") return;
    this.company.store.write(() => {
      for (const item of [...this.#waiting.values()]) if (item.batchId === id) this.#giveUp(item, "stopped");
      this.#batches.put(id, { ...batch, status: "cancelled" });
    });
  }

  /** Counts towards a limit of the day, or refuses. */
  count(what: string, more: number, limit: number): void {
    const key = this.#today(what);
    const count = (this.#counts.get(key) ?? 0) + more;
    if (count > limit) throw rateLimited(`하루에 보낼 수 있는 ${limit}건을 넘었습니다.`);
    this.#counts.put(key, count);
  }

  advance(): void {
    const minute = this.#currentMinute();
    if (this.#waiting.size > 0 && this.#minute < minute)
      this.company.store.write(() => {
        for (let next = this.#minute + 1; next <= minute && this.#waiting.size > 0; next++)
          this.#tick(next * MINUTE);
      });
    this.#minute = minute;
  }

  #tick(time: number): void {
    const today = this.#today("sent", time);
    const left = Math.min(this.limits.perTick, this.limits.perDay - (this.#counts.get(today) ?? 0));
    const due: Waiting<Message>[] = [];
    for (const item of this.#waiting.values()) {
      if (due.length >= left) break;
      if (item.dueAt <= time) due.push(item);
    }
    for (const item of due) {
      const tries = item.tries + 1;
      const sent = this.deliver(item.id, item.message, time);
      if (sent) this.#counts.put(today, (this.#counts.get(today) ?? 0) + 1);
      else if (tries < this.limits.tries) {
        const wait = (this.limits.waitMinutes[tries - 1] ?? 0) * MINUTE;
        this.#waiting.put(item.id, { ...item, tries, dueAt: time + wait });
        continue;
      }
      if (sent) this.#waiting.remove(item.id);
      else this.#giveUp(item, "failed");
      const batch = this.#batches.get(item.batchId);
      const outcome = sent ? "sent" : "failed";
      if (batch) this.#put({ ...batch, [outcome]: batch[outcome] + 1 }, time);
    }
  }

  #giveUp({ id, batchId, message, at }: Waiting<Message>, why: NeverLeft): void {
    this.#waiting.remove(id);
    this.leftOut(message, { batchId, at, why });
  }

  /** Stores a batch, done when nothing of it is left. */
  #put(batch: Batch, time = this.company.now()): void {
    const isDone = batch.sent + batch.failed + batch.skipped >= batch.total;
    this.#batches.put(batch.id, isDone ? { ...batch, status: "done", doneAt: koreanTime(time) } : batch);
  }

  #today(what: string, time = this.company.now()): string {
    return `${kstDay(time)} ${what}`;
  }

  #currentMinute(): number {
    return Math.floor(this.company.now() / MINUTE);
  }
}
