import type { PageRecord } from "../../../contracts/entity";
import { entityByName } from "../../../contracts/registry";
import { BACKEND_ERROR } from "./errors";
import type { Job } from "./job";
import { Ledger } from "./ledger";
import { type Outcome, worse } from "./outcome";
import type { Begun } from "./records";
import { unknownCollection } from "./translation";
import type { Unseen } from "./unseen";

/** Waits before the quiet attempts of one run. */
export const TRIES: readonly number[] = [1_000, 4_000];
/** Afterwards what is unsent is tried again this often, and so is a collection that could not be read. */
export const RESEND_MS = 20_000;

/** Records that point at others on the server: a child is refused while its parent is not there. */
export const WRITE_DEPENDS: Readonly<Record<string, readonly string[]>> = {
  projects: ["crm"],
  tasks: ["crm", "projects"],
  sketches: ["tasks"],
  acts: ["crm"],
  channels: ["crm"],
  inquiries: ["crm"],
  taskreqs: ["projects", "tasks"],
  proposals: ["crm", "projects"],
  campaigns: ["crm", "projects", "proposals", "scripts", "influencers"],
  contracts: ["crm", "projects", "proposals", "ctTemplates"],
  files: ["crm", "scripts", "proposals", "projects", "tasks", "files"],
  mails: ["crm"],
  scripts: ["crm", "projects", "proposals"],
};

/** Somebody asked to save, and the moment of gathering is not over. */
export interface Call {
  ids: readonly string[];
  /** What a request that was already on its way has brought. */
  worst: Outcome;
  done(outcome: Outcome): void;
}

/** What failed and is tried again: a record, or the whole lane. */
export interface Attempts {
  tries: number;
  due: number;
}

/** A collection that the server lacks something of. */
export interface Unsent {
  collection: string;
  /** When the first run failed. */
  at: number;
  /** Runs and resends that failed. */
  tries: number;
  /** Code of the last error. */
  why: string;
}

/** Waits for the outcome of what differed when somebody asked to save. */
interface Watcher {
  since: number;
  open: Set<string>;
  worst: Outcome;
  done(outcome: Outcome): void;
}

/** Refused as malformed, and not changed since. */
export const isHeld = (job: Job): boolean => job.malformed !== undefined && job.malformed === job.text;

/** The road of one collection to the server: one request at a time. */
export class Lane {
  /** Nothing is sent before. */
  due = 0;
  tries = 0;
  /** Code of the last error, and when the present run of failures began. */
  why = "";
  failedAt = 0;
  calls: Call[] = [];
  running: Promise<void> | undefined;
  /** The record whose outcome is being settled. */
  current: string | undefined;
  loaded = false;
  /** When the server was last asked for all that it has, or for all that had changed. */
  asOf = 0;
  /** How far the server's history had come by then. Empty where only the whole list tells what it has. */
  place = "";
  private lostAt = 0;
  /** The first list while it is on its way, and what has come of it. */
  arriving: Promise<boolean> | undefined;
  begun: (Begun & { asOf: number; since: number; place: string }) | undefined;
  cancelGather?: () => void;
  cancelWake?: () => void;
  cancelReread?: () => void;
  private watchers: Watcher[] = [];

  constructor(readonly ledger: Ledger) {}

  /** From now on only a whole list will do: a record could not be read, or others may be seen. */
  losePlace(now: number): void {
    this.place = "";
    this.lostAt = now;
  }

  /** Everything has been taken in that the server had at a place of its history. */
  reach(place: string, asOf: number): void {
    if (asOf > this.lostAt) this.place = place;
  }

  /** The server still lacks something after a run has failed. */
  get isUnsent(): boolean {
    const { jobs } = this.ledger;
    const failed = (job: Job) => job.tries > TRIES.length || isHeld(job);
    return jobs.size > 0 && (this.tries > TRIES.length || [...jobs.values()].some(failed));
  }

  /** The same of one record. */
  lacks(id: string): boolean {
    const job = this.ledger.jobs.get(id);
    return !!job && (isHeld(job) || Math.max(job.tries, this.tries) > TRIES.length);
  }

  /** What the server lacks, as people are told. */
  get unsent(): Unsent {
    const { ledger, tries, why, failedAt } = this;
    const jobs = [...ledger.jobs.values()];
    const most = jobs.reduce((all, job) => Math.max(all, job.tries), tries);
    const isResent = jobs.some((job) => !isHeld(job) && Math.max(job.tries, tries) > TRIES.length);
    return {
      collection: ledger.name,
      at: failedAt,
      tries: Math.max(1, most - TRIES.length),
      why: (!isResent && jobs.find(isHeld)?.why) || why,
    };
  }

  /** Plans the next attempt. True when a run has failed. */
  postpone(what: Attempts, why: string, now: number): boolean {
    const isHopeless = why === BACKEND_ERROR.AUTH_REQUIRED || why === BACKEND_ERROR.READ_ONLY;
    what.tries = isHopeless && what.tries <= TRIES.length ? TRIES.length + 1 : what.tries + 1;
    what.due = now + (TRIES[what.tries - 1] ?? RESEND_MS);
    this.why = why;
    if (what.tries <= TRIES.length) return false;
    this.failedAt ||= now;
    return true;
  }

  /** Answers a call once everything it is about has its outcome. */
  watch({ ids, worst, done }: Call, since: number): void {
    const watcher: Watcher = { since, open: new Set(), worst, done };
    for (const id of ids) {
      const job = this.ledger.jobs.get(id);
      if (id === this.current) watcher.open.add(id);
      else if (!job) continue;
      else if (isHeld(job)) watcher.worst = "refused";
      else if (job.tries > TRIES.length) watcher.worst = worse(watcher.worst, "waiting");
      else watcher.open.add(id);
    }
    this.watchers.push(watcher);
    if (!watcher.open.size) this.finish(watcher);
  }

  /** Tells those who wait what became of a record. */
  settle(id: string, outcome: Outcome, sentAt: number): void {
    // The record was put back, with what was written since.
    if (outcome === "refused") for (const call of this.calls) if (call.ids.includes(id)) call.worst = outcome;
    const clean = !this.ledger.jobs.has(id);
    for (const watcher of [...this.watchers]) {
      // A request that left before the person's last change says nothing about that change.
      if (outcome === "taken" && !clean && sentAt < watcher.since) continue;
      if (!watcher.open.delete(id)) continue;
      watcher.worst = worse(watcher.worst, outcome);
      if (!watcher.open.size) this.finish(watcher);
    }
  }

  private finish(watcher: Watcher): void {
    this.watchers.splice(this.watchers.indexOf(watcher), 1);
    watcher.done(watcher.worst);
  }
}

/** Ids are unlike any other text, so a record points at whatever id stands in one of its fields. */
const linksOf = ({ id, ...fields }: PageRecord): unknown[] =>
  Object.values(fields)
    .flat()
    .filter((value) => typeof value === "string" && value !== id);

/** The links of deleted records: where a thousand are deleted, each looks through those of all others. */
const lastLinks = new WeakMap<PageRecord, ReadonlySet<unknown>>();

function pointedAt(removed: PageRecord, id: string): boolean {
  const links = lastLinks.get(removed) ?? new Set(linksOf(removed));
  lastLinks.set(removed, links);
  return links.has(id);
}

/** All collections, and how their records hang together. */
export class Lanes {
  private readonly byName = new Map<string, Lane>();

  constructor(
    records: Readonly<Record<string, PageRecord[]>>,
    time: { tick: number },
    allow: (name: string, record: PageRecord) => boolean,
    unseen: Unseen,
  ) {
    for (const name of Object.keys(records))
      if (entityByName.has(name))
        this.byName.set(name, new Lane(new Ledger(name, records, time, allow, unseen)));
  }

  get all(): Lane[] {
    return [...this.byName.values()];
  }

  of(name: string): Lane {
    const lane = this.byName.get(name);
    if (lane) return lane;
    throw unknownCollection(name);
  }

  parentsOf({ ledger }: Lane): Lane[] {
    return (WRITE_DEPENDS[ledger.name] ?? []).flatMap((parent) => this.byName.get(parent) ?? []);
  }

  childrenOf({ ledger }: Lane): Lane[] {
    return this.all.filter((lane) => WRITE_DEPENDS[lane.ledger.name]?.includes(ledger.name));
  }

  /**
   * The unsettled record that this one has to wait for: a parent not yet created, or a child not yet deleted. A new
   * document that waits for its button has no job.
   */
  awaited(lane: Lane, job: Job): { lane: Lane; job?: Job } | undefined {
    if (job.removed) {
      for (const child of this.childrenOf(lane))
        for (const other of child.ledger.jobs.values())
          if (other.removed && pointedAt(other.removed, job.id)) return { lane: child, job: other };
      return undefined;
    }
    const parents = this.parentsOf(lane);
    const record = parents.length ? lane.ledger.standing(job.id) : undefined;
    for (const value of record ? linksOf(record) : []) {
      const id = value as string;
      for (const parent of parents) {
        const other = parent.ledger.jobs.get(id);
        if (other && !other.removed && !parent.ledger.shadows.has(id)) return { lane: parent, job: other };
        if (!other && parent.ledger.isNew(id)) return { lane: parent };
      }
    }
    return undefined;
  }

  /** What goes out next: deletes, then creates, then updates; a person's few changes before the many of an import. */
  next(lane: Lane, now: number): Job | undefined {
    if (lane.due > now) return undefined;
    let best: Job | undefined;
    let bestRank = Number.POSITIVE_INFINITY;
    for (const job of lane.ledger.jobs.values()) {
      const kind = job.removed ? 0 : lane.ledger.shadows.has(job.id) ? 2 : 1;
      const rank = (job.bulk ? 3 : 0) + kind;
      if (rank >= bestRank || job.due > now || isHeld(job) || this.awaited(lane, job)) continue;
      best = job;
      bestRank = rank;
      if (!rank) break;
    }
    return best;
  }

  /** Collections that the server lacks something of after a failed run, oldest first. */
  unsent(): Unsent[] {
    return this.all
      .filter((lane) => lane.isUnsent)
      .map((lane) => lane.unsent)
      .sort((a, b) => a.at - b.at);
  }

  /** Records that never reached the server: what points at them loses the link and can be sent. */
  unlink(lane: Lane, ids: readonly string[]): void {
    const gone = new Set<unknown>(ids);
    if (!gone.size) return;
    for (const { ledger } of this.childrenOf(lane)) {
      const cut = ledger.all.filter((record) => linksOf(record).some((id) => gone.has(id)));
      for (const record of cut)
        for (const [key, value] of Object.entries(record)) {
          if (key === "id") continue;
          if (gone.has(value)) record[key] = null;
          else if (Array.isArray(value)) record[key] = value.filter((item) => !gone.has(item));
        }
      // A new document that waits for its button goes on waiting.
      ledger.lineUp(cut.map(({ id }) => id).filter(ledger.isSaved));
    }
  }
}
