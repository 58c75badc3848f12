import type { PageRecord, WireRecord } from "../../../contracts/entity";
import { type Clash, replacedIn, stillTheirs, takeBack } from "./clash";
import { Conclusions } from "./conclusions";
import { isIdle, isUnderWay, type Job } from "./job";
import { LivingList } from "./living-list";
import { arrived, become, copyOf, fieldsOf, merge, realClashes, same, shareTexts } from "./merge";
import { type AnyRecord, Translation } from "./translation";
import type { Unseen } from "./unseen";

/** What the server has of one record, as this page last learned it. */
interface Shadow {
  /** The record in page form. It shares no object with the store. */
  record: AnyRecord;
  version: number | null;
  /** When it was learned; see `Ledger.clock`. */
  asOf: number;
  /** The record as the page had it when it differed only in what never reaches the server. */
  alike?: AnyRecord;
  clash?: Clash | undefined;
}

/** What the server shows after something was sent. */
export interface Reply {
  sent: readonly string[];
  /** False when nobody knows whether it arrived. */
  sure: boolean;
}

/** So many changes at once are no longer one person's edit. */
const BULK = 50;

const parse = (text: string): AnyRecord => JSON.parse(text) as AnyRecord;

/**
 * One collection: the living list that the screens change, what the server has of it (the shadows), and what the
 * server still has to hear (the jobs). Nothing here speaks with the server: what differs is lined up by `lineUp`,
 * and everything that comes back enters the list by `take`.
 */
export class Ledger extends LivingList {
  readonly form: Translation;
  readonly shadows = new Map<string, Shadow>();
  readonly jobs = new Map<string, Job>();
  readonly conclusions = new Conclusions();
  /** No longer on the server, and since when: a list that was read before must not bring them back. */
  private readonly gone = new Map<string, number>();
  /** When the newest list that was taken in had been asked for. */
  private listedAt = 0;
  /** Records that have to be looked at again, with the version that gave reason to; see `doubt`. */
  private readonly doubts = new Map<string, number>();

  constructor(
    name: string,
    records: Readonly<Record<string, PageRecord[]>>,
    /** Counts everything that happens between page and server, to tell earlier from later. */
    private readonly clock: { tick: number },
    private readonly allow: (name: string, record: PageRecord) => boolean,
    readonly unseen: Unseen,
  ) {
    super(name, records);
    this.form = new Translation(name);
  }

  /** It is on the server, or somebody has asked to send it. */
  isSaved = (id: string): boolean => this.shadows.has(id) || this.objects.has(id);

  /** It stands in the list and the server has never heard of it. */
  isNew = (id: string): boolean => !this.shadows.has(id) && this.finder.glance(id) !== undefined;

  /** The record as the server has it, in an object of its own. */
  known(id: string): AnyRecord | undefined {
    return copyOf(this.shadows.get(id)?.record);
  }

  versionOf(id: string): number | null {
    return this.shadows.get(id)?.version ?? null;
  }

  /** The fields in which the server lacks what stands here. */
  patchOf(record: PageRecord): WireRecord {
    return this.form.patchOf(this.shadows.get(record.id)?.record, record);
  }

  /**
   * Whether the record says nothing that the server needs to hear. First the quick tests, which nearly always
   * settle it.
   */
  isClean(record: AnyRecord): boolean {
    const shadow = this.shadows.get(record.id);
    if (!shadow) return false;
    if (same(record, shadow.record) || same(record, shadow.alike)) return true;
    if (Object.keys(this.patchOf(record)).length) return false;
    shadow.alike = copyOf(record);
    return true;
  }

  // What goes out.

  /** Remembers records that are about to be saved, so that they cannot get lost on the way. */
  hold(ids: readonly string[]): void {
    for (const record of this.those(ids)) this.objects.set(record.id, record);
  }

  private those(ids: readonly string[]): AnyRecord[] {
    return [...new Set(ids)].flatMap((id) => this.standing(id) ?? []);
  }

  /** Lines up those of the records that differ from the server. */
  lineUp(ids: readonly string[]): void {
    const fresh: Job[] = [];
    for (const record of this.those(ids)) {
      const { id } = record;
      this.objects.set(id, record);
      const text = JSON.stringify(record);
      const job = this.jobs.get(id);
      const idle = !job || isIdle(job);
      // A screen has put it into the list again before the delete went out.
      if (job && idle) job.removed = undefined;
      if (idle && this.isClean(record)) this.settle(id);
      else if (job?.text !== text) fresh.push(this.assign(id, { text }));
    }
    for (const job of fresh) job.bulk = fresh.length > BULK;
  }

  /** After an answer: what was typed meanwhile goes out next. */
  lineUpAgain(id: string): void {
    const job = this.jobs.get(id);
    if (job?.removed) return;
    if (job) Object.assign(job, { due: 0, tries: 0 });
    if (this.standing(id)) this.lineUp([id]);
    else this.settle(id);
  }

  /** The server has nothing more to hear of it. */
  private settle(id: string): void {
    this.jobs.delete(id);
    this.conclusions.forget(id);
  }

  /** Gives a record new work, to be done at once. It keeps its job: a request under way writes its answer there. */
  private assign(id: string, work: Partial<Job>): Job {
    const job = this.jobs.get(id) ?? { id, text: "", bulk: false, hanging: [], revive: false };
    const assigned = Object.assign(job, { due: 0, tries: 0, why: "" }, work);
    this.jobs.set(id, assigned);
    return assigned;
  }

  /** Deletes by name, the only way a record is ever deleted. */
  remove(ids: Iterable<string>): void {
    const named = new Set(ids);
    const bulk = named.size > BULK;
    for (const record of this.list) {
      const { id } = record;
      if (!named.has(id)) continue;
      const job = this.jobs.get(id);
      const neverLeft = !this.shadows.has(id) && (!job || isIdle(job));
      const seen = this.unseen.seenVersion(this.name, id);
      if (neverLeft) this.settle(id);
      // Whatever the server had against its content, it may be deleted.
      else this.assign(id, { removed: record, seen, malformed: undefined, bulk });
    }
    this.drop(named);
  }

  /** A delete that will not happen: the record stands in the list again, unsent typing included. */
  putBack(job: Job): void {
    if (job.removed && !this.find(job.id)) this.put(job.removed);
    job.removed = undefined;
    if (isIdle(job)) this.jobs.delete(job.id);
  }

  /** Gives up what was changed here: the record is again what the server has, or leaves with it. */
  revert(id: string): void {
    this.touched = true;
    const known = this.known(id);
    const mine = this.find(id);
    this.settle(id);
    if (!known) this.depart(new Set([id]));
    else if (mine) become(mine, known);
    else this.put(known);
  }

  /**
   * The colleague's record, and its fields that sending this one would replace, if there are any; given once.
   * Where the person has taken their own writing back, the colleague's stands.
   */
  settleClash(mine: AnyRecord): { record: AnyRecord; fields: string[] } | undefined {
    const shadow = this.shadows.get(mine.id);
    if (!shadow?.clash) return undefined;
    const { theirs, told } = shadow.clash;
    // What follows from the record belongs together: a field that reads as it did before was not taken back.
    if (!this.conclusions.has(mine.id) && takeBack(shadow.clash, mine)) this.touched = true;
    const fields = replacedIn(shadow.clash, mine);
    shadow.clash.told = true;
    return fields.length && !told ? { record: { ...copyOf(shadow.record), ...theirs }, fields } : undefined;
  }

  // What comes in.

  /**
   * The one way in for a record of the server. Fields that the person has not changed take its value, changed
   * ones stay, and the shadow becomes what the server has.
   */
  take(wire: WireRecord, asOf: number, reply?: Reply): void {
    this.enter(wire, asOf, this.standing(this.form.idOf(wire)), reply);
  }

  private enter(wire: WireRecord, asOf: number, shown: AnyRecord | undefined, reply?: Reply): void {
    const id = this.form.idOf(wire);
    const version = typeof wire.version === "number" ? wire.version : null;
    const job = this.jobs.get(id);
    const shadow = this.shadows.get(id);
    if (this.isNoNews(id, version, asOf, reply)) return;

    const [sent] = reply?.sent ?? [];
    const theirs = this.form.pageForm(wire, sent === undefined ? shadow?.record : parse(sent));
    const mine = job?.removed ?? shown;
    shareTexts(theirs, mine ?? shadow?.record);
    if (!mine && !this.allow(this.name, theirs)) return;
    const clash = reply?.sure ? undefined : shadow?.clash;
    if (clash) clash.theirs = stillTheirs(clash, theirs, reply?.sent.map(parse));
    this.shadows.set(id, { record: copyOf(theirs), version, asOf, clash });
    if (!mine) this.comeIn(theirs);
    else if ((reply || !same(theirs, shadow?.record)) && !same(mine, theirs))
      this.blend(mine, theirs, this.baseOf(theirs, shadow, reply), reply?.sure ? undefined : shadow);
  }

  private comeIn(record: AnyRecord): void {
    const before = this.departed.get(record.id);
    // A colleague deleted it and brought it back. A dialog here may still show it as it was before.
    if (before && !same(before, record)) this.unseen.note(this.name, before, record, 0);
    this.put(record);
  }

  /** What the person's changes are measured against: what the server had, and what was sent since. */
  private baseOf(theirs: AnyRecord, shadow: Shadow | undefined, reply?: Reply): AnyRecord {
    const before = shadow?.record ?? { id: theirs.id };
    if (!reply) return before;
    const sent = reply.sent.map(parse);
    if (!reply.sure)
      return sent.reduce((base, one) => arrived(base, one, this.form.inWordsOf(one, theirs)), before);
    // Fields that the server never shows live in the window alone, and stay there.
    return fieldsOf(sent[0], Object.keys({ ...before, ...theirs })) as AnyRecord;
  }

  /**
   * Joins the server's record with what the person has changed since. `seen` is what it was until now, unless this is
   * the answer to the person's own change.
   */
  private blend(mine: AnyRecord, theirs: AnyRecord, base: AnyRecord, seen: Shadow | undefined): void {
    const own = { ...mine };
    const again = this.conclusions.takeBack(own, base);
    const joined = merge(base, this.form.inWordsOf(base, own), theirs);
    const { clashes } = joined;
    let record = joined.record as AnyRecord;
    if (again.length) {
      record = copyOf(record);
      for (const { edit } of again) this.conclusions.conclude(record, edit);
      // The edits have run again on the newer record. Where they wrote the same as before, it is the person's
      // own word; the rest follows from the record.
      const isOwn = (field: string) =>
        again.some(({ after }) => field in after && same(after[field], record[field]));
      clashes.push(...merge(base, record, theirs).clashes.filter(isOwn));
    }
    if (clashes.length) this.noteClash(clashes, theirs, base);
    if (same(record, mine)) return;
    if (seen) this.unseen.note(this.name, mine, record, seen.version);
    become(mine, record);
    this.touched = true;
  }

  private noteClash(clashes: readonly string[], theirs: AnyRecord, base: AnyRecord): void {
    const shadow = this.shadows.get(theirs.id);
    const inOurWords = this.form.inWordsOf(base, theirs);
    const fields = realClashes(this.name, clashes).filter((field) => !same(inOurWords[field], base[field]));
    if (!shadow || !fields.length) return;
    shadow.clash = {
      theirs: { ...shadow.clash?.theirs, ...fieldsOf(theirs, fields) },
      before: { ...fieldsOf(base, fields), ...shadow.clash?.before },
      told: false,
    };
  }

  /** Whether a read has shown nothing new of a record, or nobody can tell: then it is looked at again. */
  private isNoNews(id: string, version: number | null, asOf: number, reply?: Reply): boolean {
    const isOld = asOf < (this.shadows.get(id)?.asOf ?? this.gone.get(id) ?? 0);
    const isOnItsWay = isUnderWay(this.jobs.get(id));
    if (!isOld && (reply || !isOnItsWay)) return false;
    this.doubt(id, version);
    return true;
  }

  /** Takes a whole collection in, record by record. What the server no longer shows leaves, unless it was changed here. */
  takeList(wires: readonly WireRecord[], asOf: number): void {
    // Lists may overtake each other: an older one knows nothing of what has gone since.
    if (asOf < this.listedAt) return;
    this.listedAt = asOf;
    const living = new Map(this.list.map((record) => [record.id, record]));
    const shown = new Set<string>();
    for (const wire of wires) {
      const id = this.form.idOf(wire);
      if (shown.has(id)) continue;
      shown.add(id);
      this.enter(wire, asOf, living.get(id) ?? this.bringBack(id));
    }
    const left = new Set<string>();
    for (const [id, shadow] of this.shadows) {
      if (shown.has(id)) continue;
      const job = this.jobs.get(id);
      // The next attempt to send it will be told that it is gone, and keeps what was typed.
      if (job) job.malformed = undefined;
      const mine = living.get(id) ?? this.objects.get(id);
      if (job || shadow.asOf > asOf || (mine && !this.isClean(mine))) this.doubt(id);
      else left.add(id);
    }
    for (const id of left) {
      this.shadows.delete(id);
      this.gone.set(id, asOf);
    }
    if (left.size) this.depart(left);
  }

  /** Takes word of a change, or of a record that is gone when no version is named. True when it has to be looked at. */
  hears(id: string, version: number | null): boolean {
    if (version !== null) return !this.form.versioned || version > (this.versionOf(id) ?? 0);
    if (this.shadows.has(id)) return true;
    this.miss(id, ++this.clock.tick);
    return false;
  }

  /** A read has shown something of this version, or nothing, at a moment when nobody can tell whether that is news. */
  doubt(id: string, version: number | null = null): void {
    this.doubts.set(id, Math.max(version ?? Number.POSITIVE_INFINITY, this.doubts.get(id) ?? 0));
  }

  /** Records that only a new look can tell about. A doubt about one that is under way waits for its answer. */
  doubtful(): string[] {
    const open = [...this.doubts].filter(([id]) => !isUnderWay(this.jobs.get(id)));
    for (const [id] of open) this.doubts.delete(id);
    return open.filter(([id, seen]) => (this.versionOf(id) ?? 0) < seen).map(([id]) => id);
  }

  /** A look has shown that the server no longer has it. */
  miss(id: string, asOf: number): void {
    // A screen may just have dropped it: it would come back.
    const mine = this.find(id) ?? this.objects.get(id);
    if (!mine) {
      // An answer that comes late may still show it.
      this.gone.set(id, Math.max(asOf, this.gone.get(id) ?? 0));
      return;
    }
    const isBack = (this.shadows.get(id)?.asOf ?? 0) > asOf;
    // What was changed here is kept by the next attempt to send it.
    if (isBack || this.jobs.has(id) || !this.isClean(mine)) this.doubt(id);
    else this.forget(id, asOf);
  }

  /** The server no longer has it. */
  forget(id: string, asOf = ++this.clock.tick): void {
    this.shadows.delete(id);
    this.settle(id);
    this.gone.set(id, asOf);
    this.depart(new Set([id]));
  }
}
