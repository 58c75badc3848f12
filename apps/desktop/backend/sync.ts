import type { PageRecord, WireRecord } from "../../../contracts/entity";
import { type Clock, wallClock } from "./clock";
import type { Write } from "./conclusions";
import { create, deliver } from "./deliver";
import { type EditOptions, editRecord } from "./edit";
import { BACKEND_ERROR, BackendError, toBackendError } from "./errors";
import type { Changes, News } from "./history";
import { isIdle, isUnderWay, type Job } from "./job";
import { type Attempts, isHeld, type Lane, Lanes, RESEND_MS, TRIES, type Unsent } from "./lanes";
import type { Loss, Outcome } from "./outcome";
import { isFew, type RecordServer } from "./records";
import { type Delivery, keptByServer, settleFailure } from "./settle";
import type { AnyRecord } from "./translation";
import { turns } from "./turns";
import { Unseen } from "./unseen";

/** Changes that follow each other this closely go out together. */
const GATHER_MS = 200;
/** Thousands may be brought back at once. */
const RESTORES = 4;
/** What has come of a first list is old by then. */
const BEGUN_MS = 600_000;

interface SyncEvents {
  /** The store changed by itself: draw anew. */
  changed(name: string): void;
  /** A run failed, or the record of this id was refused: the error says it in the person's words. */
  failed(error: BackendError, name: string, refused?: string): void;
  /** Work that left the screen; it belongs into the trash. */
  lost(loss: Loss): void;
  /** What waits, runs or is unsent may have changed. */
  progress(): void;
}

interface SyncOptions {
  /** The store: a list of living records for each collection. Other keys of it are no collections. */
  records: Readonly<Record<string, PageRecord[]>>;
  /** The client of the person signed in. It may be replaced by a new one of the same person. */
  server: () => RecordServer | null;
  on: SyncEvents;
  clock?: Clock;
  /** Records that this page must not show, though the server sent them. */
  allow?: (name: string, record: PageRecord) => boolean;
}

export type Sync = ReturnType<typeof createSync>;

/**
 * Keeps the store and the company server in step for one person. A change takes this road, top to bottom here:
 *
 * `save` waits a moment for more · `begin` has the ledger line up what differs · `run` sends it, one request at a
 * time, with `deliver` · the reply enters the store through the ledger's `take` · `settle` tells whoever asked.
 *
 * What colleagues changed comes by `read` and enters the store in the same way.
 */
export function createSync({ records, server, on, clock = wallClock, allow = () => true }: SyncOptions) {
  const time = { tick: 0 };
  const tick = () => ++time.tick;
  const unseen = new Unseen();
  const lanes = new Lanes(records, time, allow, unseen);
  const inTurn = turns(RESTORES);
  let outdated = 0;
  let ended = false;

  const client = (): RecordServer | null => (ended ? null : server());

  function connected(): RecordServer {
    const present = client();
    if (present) return present;
    throw new BackendError(BACKEND_ERROR.UNAVAILABLE, { provider: "api" });
  }

  /** Sends what was changed in these records, shortly after the last call. Settles when each has its outcome. */
  function save(name: string, ids: readonly string[]): Promise<Outcome> {
    const lane = lanes.of(name);
    lane.ledger.hold(ids);
    return new Promise((done) => {
      lane.calls.push({ ids, worst: "taken", done });
      lane.cancelGather?.();
      lane.cancelGather = clock.after(GATHER_MS, () => begin(lane));
      on.progress();
    });
  }

  /** Takes records out of the list and off the server. Tell `save` their ids to learn the outcome. */
  function remove(name: string, ids: readonly string[]): void {
    const lane = lanes.of(name);
    const { ledger } = lane;
    const fresh = ids.filter((id) => !ledger.shadows.has(id));
    ledger.remove(ids);
    ledger.touched = false;
    lanes.unlink(lane, fresh);
  }

  /** Lines up what was changed since, and starts sending. */
  function begin(lane: Lane): void {
    lane.cancelGather?.();
    // Parents saved in the same moment have to be known before their children leave.
    for (const parent of lanes.parentsOf(lane)) if (parent !== lane && parent.calls.length) begin(parent);
    const calls = lane.calls.splice(0);
    lane.ledger.lineUp(calls.flatMap(({ ids }) => ids));
    if (lane.tries > TRIES.length) Object.assign(lane, { tries: 0, due: 0 });
    for (const call of calls) lane.watch(call, tick());
    void work(lane);
  }

  const nextJob = (lane: Lane): Job | undefined => (ended ? undefined : lanes.next(lane, clock.now()));

  function work(lane: Lane): Promise<void> {
    lane.running ??= run(lane).finally(() => {
      lane.running = undefined;
      rest(lane);
    });
    return lane.running;
  }

  async function run(lane: Lane): Promise<void> {
    let sent = false;
    for (let job = nextJob(lane); job; job = nextJob(lane)) {
      sent = true;
      lane.current = job.id;
      await send(lane, job);
      lane.current = undefined;
    }
    await clearDoubts(lane);
    redraw(lane);
    if (!sent) return;
    for (const other of new Set([...lanes.parentsOf(lane), ...lanes.childrenOf(lane)]))
      if (other !== lane) void work(other);
  }

  async function send(lane: Lane, job: Job): Promise<void> {
    const { ledger } = lane;
    // A create that is repeated word for word says nothing about what was typed since the first.
    const sentAt = job.hanging.length ? 0 : tick();
    const delivery: Delivery = {
      ledger,
      get server() {
        return connected();
      },
      tick,
      lost: on.lost,
      tell: (error) => on.failed(error, ledger.name, job.id),
      unlink: (id) => lanes.unlink(lane, [id]),
    };
    let outcome: ReturnType<typeof settleFailure>;
    try {
      outcome = await deliver(delivery, job);
      job.flying = undefined;
      lane.tries = 0;
    } catch (failure) {
      const error = toBackendError(failure, { fallbackCode: BACKEND_ERROR.INTERNAL, provider: "api" });
      if (ended) return;
      outcome = settleFailure(delivery, job, error);
      if (outcome === "wait" || outcome === "later") {
        const isAll = outcome === "wait";
        const isOver = postpone(lane, isAll ? lane : job, error);
        if (isOver)
          for (const id of isAll ? ledger.jobs.keys() : [job.id]) lane.settle(id, "waiting", sentAt);
        return;
      }
    }
    await clearDoubts(lane);
    ledger.lineUpAgain(job.id);
    lane.settle(job.id, outcome, sentAt);
    redraw(lane);
    on.progress();
  }

  /** Plans the next attempt of a record or of the whole lane. True when a run has failed: people are told then. */
  function postpone(lane: Lane, what: Attempts, error: BackendError): boolean {
    const isFirst = what.tries <= TRIES.length;
    if (!lane.postpone(what, error.code, clock.now())) return false;
    // The lock screen speaks for itself.
    if (isFirst && error.code !== BACKEND_ERROR.AUTH_REQUIRED) on.failed(error, lane.ledger.name);
    return true;
  }

  /** Nothing can go now: answer those who wait in vain, and come back when something is due. */
  function rest(lane: Lane): void {
    lane.cancelWake?.();
    let due = Number.POSITIVE_INFINITY;
    for (const job of lane.ledger.jobs.values()) {
      if (isHeld(job)) continue;
      const other = lanes.awaited(lane, job);
      if (!other) due = Math.min(due, job.due);
      else if (!other.job || isHeld(other.job) || Math.max(other.job.tries, other.lane.tries) > TRIES.length)
        lane.settle(job.id, "waiting", time.tick);
    }
    if (!lane.isUnsent) lane.failedAt = 0;
    if (!ended && due < Number.POSITIVE_INFINITY)
      lane.cancelWake = clock.after(Math.max(due, lane.due) - clock.now(), () => void work(lane));
    on.progress();
  }

  /**
   * Brings a collection up to date, or only the few records that are said to have changed; gives whether the page's
   * records changed by it. When that fails it is tried again by itself, and the caller learns why.
   */
  async function read(name: string, changes?: Changes): Promise<boolean> {
    const lane = lanes.of(name);
    if (!lane.loaded) {
      // Whoever asks while the first list is on its way gets that one.
      lane.arriving ??= readWhole(lane).finally(() => {
        lane.arriving = undefined;
      });
      return lane.arriving;
    }
    const { ledger } = lane;
    const asOf = tick();
    const since = changes ? undefined : await changedSince(lane);
    const told = changes ?? since?.changes;
    const news = told && [...told].filter(([id, version]) => ledger.hears(id, version));
    if (!news || !isFew(name, news.length, ledger.shadows.size)) return readWhole(lane, since?.place);
    for (const [id, version] of news) ledger.doubt(id, ledger.form.versioned ? version : null);
    await clearDoubts(lane);
    if (since) arrive(lane, since.place, asOf);
    return redraw(lane);
  }

  /** What has changed since a list was last read: pictures make megabytes, which nobody waits for after each break. */
  async function changedSince({ ledger, place }: Lane): Promise<News | undefined> {
    return place ? client()?.changesBehind?.(ledger.name, place) : undefined;
  }

  /** The page has all that the server had at a place of its history. */
  function arrive(lane: Lane, place: string, asOf: number): void {
    // A newer answer has overtaken this one: the page is not as old as that again.
    if (asOf < lane.asOf) return;
    // Screens wait for this list, even if it is empty.
    if (!lane.loaded || lane.asOf < outdated) lane.ledger.touched = true;
    lane.loaded = true;
    lane.asOf = asOf;
    lane.reach(place, asOf);
  }

  async function readWhole(lane: Lane, place = ""): Promise<boolean> {
    const { name } = lane.ledger;
    lane.cancelReread?.();
    let begun: Lane["begun"] = { asOf: tick(), since: clock.now(), place, records: [], cursor: "" };
    if (!lane.loaded) {
      // Reading a list may take minutes: after a break it goes on, and the list counts as old as its
      // beginning.
      if (lane.begun && begun.since - lane.begun.since < BEGUN_MS) begun = lane.begun;
      lane.begun = begun;
    }
    try {
      // What changes while the list is on its way lies behind this place.
      if (!begun.cursor) begun.place ||= (await connected().changesBehind?.(name, ""))?.place ?? "";
      const wires = await connected().listRecords(name, begun);
      if (ended) return false;
      arrive(lane, begun.place, begun.asOf);
      lane.begun = undefined;
      lane.ledger.takeList(wires, begun.asOf);
      await clearDoubts(lane);
      void work(lane);
      return redraw(lane);
    } catch (failure) {
      const error = toBackendError(failure, { fallbackCode: BACKEND_ERROR.UNAVAILABLE, provider: "api" });
      if (!error.retryable) lane.begun = undefined;
      readLater(name);
      throw error;
    }
  }

  function readLater(name: string): void {
    const lane = lanes.of(name);
    lane.cancelReread?.();
    if (!ended) lane.cancelReread = clock.after(RESEND_MS, () => void read(name).catch(() => {}));
  }

  /** Looks at single records again, of which a list could not tell what is new. */
  async function clearDoubts(lane: Lane): Promise<void> {
    const { ledger } = lane;
    const ids = ledger.doubtful();
    const readWholeLater = (): void => {
      lane.losePlace(tick());
      readLater(ledger.name);
    };
    if (!isFew(ledger.name, ids.length, ledger.shadows.size)) return readWholeLater();
    try {
      for (const id of ids) {
        const asOf = tick();
        const wire = await connected().fetchRecord(ledger.name, id);
        if (wire) ledger.take(wire, asOf);
        else ledger.miss(id, asOf);
      }
    } catch {
      readWholeLater();
    }
  }

  /**
   * Reads records again that something is about to be made of. Unlike `read`, it leaves nothing for later: when it
   * settles, the store has them as the server does, and it fails where the server cannot say.
   */
  async function readThese(name: string, ids: readonly string[]): Promise<void> {
    const lane = lanes.of(name);
    const { ledger } = lane;
    // What is just being sent brings the server's record back with its answer.
    if (ids.some((id) => isUnderWay(ledger.jobs.get(id)))) await lane.running;
    const sent = ids.filter((id) => !ledger.isNew(id));
    if (!isFew(name, sent.length)) return void (await read(name));
    const asOf = tick();
    const wires = await Promise.all(sent.map((id) => connected().fetchRecord(name, id)));
    sent.forEach((id, at) => {
      const wire = wires[at];
      if (wire) ledger.take(wire, asOf);
      else ledger.miss(id, asOf);
    });
    await clearDoubts(lane);
    redraw(lane);
  }

  function redraw({ ledger }: Lane): boolean {
    const { touched, name } = ledger;
    ledger.touched = false;
    if (touched) on.changed(name);
    return touched;
  }

  /**
   * Brings a deleted record back into the list, as the server had it, or as it stood here while the delete was not
   * settled: then it is "kept". One that a colleague has brought back already is shown as it is now; "missing" means
   * that the server has nothing to bring back. Then a whole `copy` is added as a new record; this fails where the server
   * keeps the old id.
   */
  async function restore(
    name: string,
    id: string,
    copy?: PageRecord,
  ): Promise<"kept" | "restored" | "alive" | "missing"> {
    const lane = lanes.of(name);
    const { ledger } = lane;
    const job = ledger.jobs.get(id);
    if (job?.removed) {
      const isSent = !isIdle(job);
      ledger.putBack(job);
      if (isSent) Object.assign(job, { revive: ledger.shadows.has(id), due: 0, tries: 0 });
      redraw(lane);
      // It may have been edited before it was deleted.
      if ((await save(name, [id])) === "taken") return "kept";
      throw new BackendError(BACKEND_ERROR.UNAVAILABLE, { provider: "api" });
    }
    let asOf = 0;
    let alive = true;
    const wire = await inTurn(async () => {
      asOf = tick();
      const there = await connected().fetchRecord(name, id);
      if (there) return there;
      alive = false;
      asOf = tick();
      return (await connected().restoreRecord(name, id)) ?? (copy ? addAgain(lane, copy) : null);
    });
    if (!wire) return "missing";
    ledger.take(wire, asOf);
    await clearDoubts(lane);
    redraw(lane);
    return alive ? "alive" : "restored";
  }

  async function addAgain({ ledger }: Lane, copy: PageRecord): Promise<WireRecord> {
    try {
      return await create({ ledger, server: connected() }, copy);
    } catch (error) {
      const isTaken = error instanceof BackendError && error.code === BACKEND_ERROR.CONFLICT;
      throw isTaken ? keptByServer(ledger.name) : error;
    }
  }

  /** Sends everything that waits at once, and settles when nothing more can go now. */
  async function flush(): Promise<void> {
    for (const lane of lanes.all) {
      if (lane.calls.length) begin(lane);
      lane.due = 0;
      for (const job of lane.ledger.jobs.values()) job.due = 0;
    }
    const busy = () => lanes.all.filter((lane) => lane.running || nextJob(lane));
    for (let open = busy(); open.length; open = busy()) await Promise.all(open.map(work));
  }

  return {
    save,
    remove,
    edit: (name: string, id: string, write: Write, options?: EditOptions): boolean =>
      editRecord(lanes.of(name).ledger, on, id, write, options),
    /** Somebody looks at the records as they stand now, and decides on them. */
    look: (): void => unseen.look(),
    /** For a decision that waits for something: call the result before it is carried out. */
    hold: (): (() => void) => unseen.hold(),
    /** The record of the list. One that a screen has dropped from it comes back. */
    find: (name: string, id: string): AnyRecord | undefined => lanes.of(name).ledger.standing(id),
    /** The record as the server has it, as far as this page has learned. */
    known: (name: string, id: string): AnyRecord | undefined => lanes.of(name).ledger.known(id),
    read,
    readThese,
    restore,
    unsent: (): Unsent[] => lanes.unsent(),
    /** The server lacks this record as it stands here, after a failed attempt. */
    lacks: (name: string, id: string): boolean => lanes.of(name).lacks(id),
    /** Nobody knows yet what the server makes of what was done to this record. */
    isUnderWay: (name: string, id: string): boolean => isUnderWay(lanes.of(name).ledger.jobs.get(id)),
    flush,
    /** The collection was read whole at least once. */
    isLoaded: (name: string): boolean => lanes.of(name).loaded,
    /** What was read so far is from another day, or from before the person went away. */
    outdate(): void {
      outdated = tick();
    },
    /** The server shows this person other records from now on: what has changed does not tell of them. */
    losePlaces(): void {
      for (const lane of lanes.all) lane.losePlace(tick());
    },
    /** It has not been read since then. */
    isOutdated: (name: string): boolean => lanes.of(name).asOf < outdated,
    /** Records that the server does not have yet as they are here. */
    waiting: (): number => lanes.all.reduce((sum, { ledger }) => sum + ledger.jobs.size, 0),
    /** Anything waits, runs or is unsent: closing now would lose it. */
    isBusy: (): boolean =>
      lanes.all.some(({ calls, running, ledger }) => calls.length || running || ledger.jobs.size),
    /** Nothing is sent or read any more. What is unsent is lost with it. */
    end(): void {
      ended = true;
      for (const { ledger, cancelGather, cancelWake, cancelReread } of lanes.all) {
        ledger.leave();
        for (const cancel of [cancelGather, cancelWake, cancelReread]) cancel?.();
      }
    },
  };
}
