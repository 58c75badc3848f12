import type { Codec, Entity, PageRecord, WireRecord } from "../../../contracts/entity";
import { codecByName, entityByName } from "../../../contracts/registry";
import { deriveCreateSchema, SERVER_MANAGED_KEYS } from "../../../contracts/wire";
import { BACKEND_ERROR, BackendError } from "./errors";
import { merge, same } from "./merge";

/** What the server has of one record, as this page last learned it. */
interface Shadow {
  /** The record in page form, as text, so that it shares no object with the store. */
  text: string;
  version: number | null;
  /** When it was learned; see `Ledger.tick`. */
  asOf: number;
  /** A text of the page that differs, but only in what never reaches the server. */
  alike?: string;
  /** A colleague's record that the next write will partly replace, and what stood in those fields before us both. */
  clash?: { text: string; was: Record<string, unknown>; told?: boolean };
}

/** A record that differs from the server and waits its turn, is on its way, or hangs. */
export interface Job {
  readonly id: string;
  /** Deleted here by name: the record as it was. */
  removed?: PageRecord;
  /** The text that was last lined up. */
  text: string;
  /** Part of an import or the like: the small changes of the person go first. */
  bulk: boolean;
  due: number;
  tries: number;
  why: string;
  /** On its way. */
  flying?: string;
  /** Sent, but the answer never came: the server may have it or not. */
  unsure?: string;
  /** The person took the delete back when it was already sent. */
  revive?: boolean;
  /** A write that may still arrive. Its fields are written again, so that it finds a newer version. */
  fence?: { text: string; fields: string[] };
  /** Refused as malformed: waits until the person has changed the record. */
  malformed?: string;
  /** A read brought this while the record was under way; it is looked at after the answer. */
  missed?: WireRecord;
}

/** A write sent this text; `sure` when the server answered it. */
export interface Sent {
  text: string;
  sure: boolean;
}

/** So many changes at once are no longer one person's edit. */
const BULK = 50;

/** Nothing of it is on the way, so it may simply be dropped. */
export const isIdle = ({ flying, unsure, revive, fence }: Job): boolean =>
  flying === undefined && unsure === undefined && !revive && !fence;

const managed = new Set<string>(SERVER_MANAGED_KEYS);
const parse = (text: string): PageRecord => JSON.parse(text) as PageRecord;

/** Keeps the object, since an open dialog may hold it, and gives it other content. */
function become(record: PageRecord, content: PageRecord): void {
  for (const key of Object.keys(record)) if (!(key in content)) Reflect.deleteProperty(record, key);
  Object.assign(record, content);
}

/**
 * One collection: the living list that the screens change, and what the server has of it. Nothing here speaks
 * with the server. Everything that comes from it passes `take`.
 */
export class Ledger {
  readonly shadows = new Map<string, Shadow>();
  readonly jobs = new Map<string, Job>();
  /** The records that belong into the list, typing included, should a screen drop one. */
  private readonly objects = new Map<string, PageRecord>();
  /** The list changed by itself since this was last set to false. */
  touched = false;
  /** No longer on the server, and since when: a list that was read before must not bring them back. */
  private readonly gone = new Map<string, number>();
  /** Records that a read has shown as they may have been before a write of this page: only a new look can tell. */
  readonly doubts = new Set<string>();
  private readonly entity: Entity;
  private readonly codec: Codec;
  private readonly keys: readonly string[];

  constructor(
    readonly name: string,
    private readonly records: Readonly<Record<string, PageRecord[]>>,
    /** Counts everything that happens between page and server, to tell earlier from later. */
    private readonly clock: { tick: number },
    private readonly allow: (name: string, record: PageRecord) => boolean,
  ) {
    const entity = entityByName.get(name);
    const codec = codecByName.get(name);
    if (!entity || !codec)
      throw new BackendError(BACKEND_ERROR.INVALID_ARGUMENT, {
        provider: "api",
        message: `알 수 없는 컬렉션: ${name}`,
      });
    this.entity = entity;
    this.codec = codec;
    this.keys = Object.keys(deriveCreateSchema(entity.schema).shape);
  }

  /** Read at each use: a list of the store may have been replaced. */
  get list(): PageRecord[] {
    return this.records[this.name] ?? [];
  }

  get versioned(): boolean {
    return this.entity.versioned;
  }

  idOf(wire: WireRecord): string {
    return String(this.name === "presence" ? wire.staffId : wire.id);
  }

  find(id: string): PageRecord | undefined {
    return this.list.find((record) => record.id === id);
  }

  /** The record as the server has it, in an object of its own. */
  known(id: string): PageRecord | undefined {
    const shadow = this.shadows.get(id);
    return shadow && parse(shadow.text);
  }

  /** What a create sends: the whole record, or these fields of it, without what only the server writes. */
  bodyOf(record: PageRecord, fields?: readonly string[]): WireRecord {
    return Object.fromEntries(
      Object.entries(this.codec.fromLegacy(record)).filter(
        ([key, value]) => value !== undefined && !managed.has(key) && (fields?.includes(key) ?? true),
      ),
    );
  }

  /**
   * What an update sends: the fields that differ on the wire. A codec's fixed null for what only the server
   * keeps is the same on both sides, so it never overwrites anything.
   */
  patchOf(record: PageRecord): WireRecord {
    const shadow = this.shadows.get(record.id);
    const before = shadow ? this.bodyOf(parse(shadow.text)) : {};
    return Object.fromEntries(
      Object.entries(this.bodyOf(record)).filter(([key, value]) => key !== "id" && !same(before[key], value)),
    );
  }

  /**
   * The colleague's record that sending this one would partly replace, if any. Told once. Where the person has
   * taken their own writing back, the colleague's stands.
   */
  settleClash(record: PageRecord): { record: PageRecord; fields: string[] } | undefined {
    const shadow = this.shadows.get(record.id);
    if (!shadow?.clash) return undefined;
    const { text, was, told } = shadow.clash;
    const [mine, theirs] = [record, parse(text)] as unknown as [Record<string, unknown>, typeof was];
    const fields = Object.keys(was).filter((field) => {
      const isBack = same(mine[field], was[field]);
      if (isBack) mine[field] = theirs[field];
      if (isBack) this.touched = true;
      return !same(mine[field], theirs[field]);
    });
    shadow.clash.told = true;
    return fields.length && !told ? { record: parse(text), fields } : undefined;
  }

  /**
   * The one way in for a record of the server. Fields that the person has not changed take its value, changed
   * ones stay, and the shadow becomes what the server has.
   */
  take(wire: WireRecord, asOf: number, sent?: Sent, living?: ReadonlyMap<string, PageRecord>): void {
    const id = this.idOf(wire);
    const job = this.jobs.get(id);
    const mine = job?.removed ?? living?.get(id) ?? this.standing(id, !!living);
    const shadow = this.shadows.get(id);
    if (!sent && job && (job.removed || job.flying !== undefined || job.unsure !== undefined)) {
      // Reads may overtake each other: the newest counts.
      if (!(Number(job.missed?.version) > Number(wire.version))) job.missed = wire;
      return;
    }
    const version = typeof wire.version === "number" ? wire.version : null;
    if (!sent && this.isOld(id, version, asOf)) return;

    const theirs = this.codec.toLegacy(this.withMasked(wire, sent?.text ?? shadow?.text));
    const text = JSON.stringify(theirs);
    if (!mine && !this.allow(this.name, theirs)) return;
    this.shadows.set(id, { text, version, asOf, clash: sent?.sure ? undefined : shadow?.clash });
    if (mine && !sent && text === shadow?.text) return;
    if (mine) this.blend(mine, theirs, text, this.baseOf(theirs, shadow?.text, sent));
    else this.put(theirs);
  }

  private put(record: PageRecord): void {
    this.list.push(record);
    this.objects.set(record.id, record);
    this.touched = true;
  }

  private blend(mine: PageRecord, theirs: PageRecord, text: string, base: PageRecord | undefined): void {
    if (JSON.stringify(mine) === text) return;
    const { record, clashes } = merge(base, mine, theirs);
    const shadow = this.shadows.get(mine.id);
    if (shadow && clashes.length) {
      const before = (base ?? {}) as unknown as Record<string, unknown>;
      const was = Object.fromEntries(clashes.map((field) => [field, before[field]]));
      shadow.clash = { text, was: { ...was, ...shadow.clash?.was } };
    }
    if (same(record, mine)) return;
    become(mine, record);
    this.touched = true;
  }

  /** What the person's changes are measured against. */
  private baseOf(theirs: PageRecord, known: string | undefined, sent?: Sent): PageRecord | undefined {
    const before = known === undefined ? undefined : parse(known);
    if (!sent) return before;
    const given = parse(sent.text) as unknown as Record<string, unknown>;
    const now = theirs as unknown as Record<string, unknown>;
    const was = (before ?? {}) as unknown as Record<string, unknown>;
    const base: Record<string, unknown> = {};
    // What no side of the server ever shows lives in the window only and stays there.
    for (const key of new Set([...Object.keys(now), ...Object.keys(was)])) {
      // Without an answer a field counts as sent only when the server shows it so.
      base[key] = sent.sure || same(given[key], now[key]) ? given[key] : was[key];
    }
    return base as unknown as PageRecord;
  }

  /** A field that is masked for this person is left out by the server; it stays what it was. */
  private withMasked(wire: WireRecord, known: string | undefined): WireRecord {
    if (known === undefined || this.keys.every((key) => key in wire)) return wire;
    return { ...this.codec.fromLegacy(parse(known)), ...wire };
  }

  private isOld(id: string, version: number | null, asOf: number): boolean {
    const known = this.shadows.get(id);
    const since = known?.asOf ?? this.gone.get(id) ?? 0;
    if (known && known.version !== null && version !== null && version !== known.version)
      return version < known.version;
    if (asOf >= since) return false;
    if (!known || version === null) this.doubts.add(id);
    return true;
  }

  /** Takes a whole collection in, record by record. What the server no longer shows leaves, unless it was changed here. */
  takeList(wires: readonly WireRecord[], asOf: number): void {
    const living = new Map(this.list.map((record) => [record.id, record]));
    const shown = new Set<string>();
    for (const wire of wires) {
      const id = this.idOf(wire);
      if (shown.has(id)) continue;
      shown.add(id);
      this.take(wire, asOf, undefined, living);
    }
    const left = new Set<string>();
    for (const [id, shadow] of this.shadows) {
      if (shown.has(id)) continue;
      if (shadow.asOf > asOf) {
        this.doubts.add(id);
        continue;
      }
      const job = this.jobs.get(id);
      // The next attempt to send it will be told that it is gone, and keeps what was typed.
      if (job) delete job.malformed;
      const mine = living.get(id) ?? this.objects.get(id);
      if (job || (mine && !this.isClean(mine))) continue;
      this.shadows.delete(id);
      this.gone.set(id, asOf);
      left.add(id);
    }
    if (left.size) this.drop(left);
  }

  private drop(ids: ReadonlySet<string>): void {
    for (const id of ids) this.objects.delete(id);
    let kept = 0;
    for (const record of this.list) if (!ids.has(record.id)) this.list[kept++] = record;
    if (kept < this.list.length) this.touched = true;
    this.list.length = kept;
  }

  /** Whether the record says nothing that the server needs to hear. Nearly always the texts are the same. */
  isClean(record: PageRecord, text = JSON.stringify(record)): boolean {
    const shadow = this.shadows.get(record.id);
    if (!shadow) return false;
    if (text === shadow.text || text === shadow.alike) return true;
    if (Object.keys(this.patchOf(record)).length) return false;
    shadow.alike = text;
    return true;
  }

  /** Whether somebody else has changed the record since, apart from the write that got no answer. */
  movedOn(wire: WireRecord, unsure: string | undefined): boolean {
    const known = this.shadows.get(this.idOf(wire))?.version;
    if (!this.versioned || typeof known !== "number" || wire.version === known) return false;
    if (!unsure || wire.version !== known + 1) return true;
    return !same(this.bodyOf(this.codec.toLegacy(this.withMasked(wire, unsure))), this.bodyOf(parse(unsure)));
  }

  /**
   * Lines up what differs from the server. Without ids the whole list is looked through; records that a screen
   * left out of the list come back then, and are named in the reply.
   */
  lineUp(ids?: readonly string[]): string[] {
    const back = ids ? [] : this.bringBack();
    const fresh: Job[] = [];
    for (const record of ids ? this.those(ids) : this.list) {
      if (!record?.id) continue;
      const { id } = record;
      this.objects.set(id, record);
      const text = JSON.stringify(record);
      const job = this.jobs.get(id);
      const idle = !job || isIdle(job);
      // A screen has put it into the list again before the delete went out.
      if (job && idle) job.removed = undefined;
      if (this.isClean(record, text)) {
        if (idle) this.jobs.delete(id);
      } else if (!job) {
        const added = { id, text, bulk: false, due: 0, tries: 0, why: "" };
        this.jobs.set(id, added);
        fresh.push(added);
      } else if (job.text !== text) {
        Object.assign(job, { text, due: 0, tries: 0 });
        fresh.push(job);
      }
    }
    for (const job of fresh) job.bulk = fresh.length > BULK;
    return back;
  }

  /** Remembers records that are about to be saved, so that they cannot get lost on the way. */
  hold(ids: readonly string[]): void {
    for (const record of this.those(ids)) this.objects.set(record.id, record);
  }

  /** The named records, which may be thousands. */
  private those(ids: readonly string[]): PageRecord[] {
    const named = new Set(ids);
    const found = this.list.filter(({ id }) => named.delete(id));
    return [...found, ...[...named].flatMap((id) => this.standing(id, true) ?? [])];
  }

  private bringBack(): string[] {
    let known = 0;
    for (const { id } of this.list) if (this.objects.has(id)) known++;
    if (known === this.objects.size) return [];
    const living = new Set(this.list.map(({ id }) => id));
    const missing = [...this.objects.values()].filter(({ id }) => !living.has(id));
    for (const record of missing) this.put(record);
    return missing.map(({ id }) => id);
  }

  /** The record of the list. One that a screen has dropped from it comes back. */
  standing(id: string, isMissing = false): PageRecord | undefined {
    const record = isMissing ? undefined : this.find(id);
    const dropped = record ? undefined : this.objects.get(id);
    if (dropped) this.put(dropped);
    return record ?? dropped;
  }

  /** Deletes by name, the only way a record is ever deleted. */
  remove(ids: Iterable<string>): void {
    const named = new Set(ids);
    for (const record of this.list) {
      if (!named.has(record.id)) continue;
      const job = this.jobs.get(record.id);
      const unknown = !this.shadows.has(record.id) && (!job || isIdle(job));
      if (unknown) this.jobs.delete(record.id);
      else {
        const fresh = { removed: record, revive: false, bulk: named.size > BULK, due: 0, tries: 0, why: "" };
        // The same object: a request that is under way writes its answer into it.
        this.jobs.set(record.id, Object.assign(job ?? { id: record.id, text: "" }, fresh));
      }
    }
    this.drop(named);
  }

  /** The server no longer has it. */
  forget(id: string): void {
    this.shadows.delete(id);
    this.jobs.delete(id);
    this.gone.set(id, ++this.clock.tick);
    this.drop(new Set([id]));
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
    const shadow = this.shadows.get(id);
    const mine = this.find(id);
    this.jobs.delete(id);
    if (!shadow) this.drop(new Set([id]));
    else if (mine) become(mine, parse(shadow.text));
    else this.put(parse(shadow.text));
  }
}
