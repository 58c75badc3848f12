import {
  canCreate,
  canDelete,
  canRead,
  canRestore,
  canUpdate,
  codecByName,
  decodeCursor,
  encodeCursor,
  isPM,
  LIST_MAX_LIMIT,
  normalizeNoteCreate,
  type OrgUnit,
  POLICIES,
  type Principal,
  versionFromEtag,
  type WireRecord,
  withApprovers,
} from "../../contracts";
import type { Company } from "../company";
import { checked, checkId, conflict, forbidden, invalid, notFound } from "../errors";
import { checkNamed } from "../files/stored-files";
import { having, keep, stampOf } from "./changes";
import type { Collection, Row } from "./collections";
import { isDeleted, type Kind, keyOf, storedRecord, versionOf } from "./kinds";
import { beginLeave, leaveChange } from "./leaves";

/** Signs after which a page ends: hundreds of proposals, each full of pictures, are more than one reply can carry. */
const PAGE_SIZE = 8_000_000;

/** The records plane: who may see and change what, one record at a time. Replies are JSON already. */
export class Records {
  constructor(private readonly company: Company) {}

  list(principal: Principal, name: string, limit: number, cursor?: string): Buffer<ArrayBuffer> {
    const collection = this.company.collections.of(name);
    if (limit > LIST_MAX_LIMIT) throw invalid(`limit: ${LIST_MAX_LIMIT}까지의 수여야 합니다.`);

    const rows = collection.living();
    const texts: string[] = [];
    let index = cursor ? this.#indexAfter(collection, cursor) : 0;
    let end: Row | undefined;
    let size = 0;
    for (; index < rows.length; index++) {
      const row = rows[index];
      if (!row || !canRead(principal, name, row.record)) continue;
      if (texts.length === limit || size > PAGE_SIZE) break;
      const text = this.#shown(principal, name, row);
      texts.push(text);
      size += text.length;
      end = row;
    }
    const more = index < rows.length && end;
    const next = more ? `,"nextCursor":"${encodeCursor(collection.positionOf(more))}"` : "";
    // Encoded one by one: joining a thousand Korean texts first takes several times as long.
    const items = texts.flatMap((text, place) => (place ? [",", text] : [text]));
    return Buffer.concat(['{"items":[', ...items, `]${next}}`].map((part) => Buffer.from(part)));
  }

  read(principal: Principal, name: string, id: string): string {
    return this.#shown(principal, name, this.#living(principal, this.company.collections.of(name), id));
  }

  create(principal: Principal, name: string, body: unknown, idempotencyKey?: string): string {
    const collection = this.company.collections.of(name);
    const { kind } = collection;
    const fields = checked(kind.createSchema, body);
    const id = keyOf(kind, fields);
    checkId(id, kind.key);

    const record = this.#created(principal, kind, fields);
    if (!canCreate(principal, name, record)) throw this.#refused(principal, "create", name, id, "rule");

    const work = () => {
      if (collection.has(id)) throw conflict("같은 id의 기록이 이미 있습니다.");
      this.#check(kind, record, kind.fields);
      checkNamed(this.company, principal, name, record);
      return this.#shown(principal, name, keep(this.company, name, record, "c"));
    };
    // A reply for a record that was deleted since would bring it back on the page alone.
    const stands = () => collection.getLiving(id) !== undefined;
    return this.company.once.run(principal, idempotencyKey, `${name} ${JSON.stringify(fields)}`, work, {
      record: `${name}/${id}`,
      stands,
    });
  }

  patch(principal: Principal, name: string, id: string, body: unknown, ifMatch?: string): string {
    const collection = this.company.collections.of(name);
    const { kind } = collection;
    const stored = this.#living(principal, collection, id).record;
    let patch: WireRecord = checked(kind.patchSchema, body);

    const { allowed, reason } = canUpdate(principal, name, this.#judged(name, stored), patch);
    if (!allowed) throw this.#refused(principal, "update", name, id, reason);
    this.#checkVersion(kind, stored, ifMatch);
    if (name === "files") this.#separateLink(patch);
    if (name === "campaigns") this.#endAgreedFee(principal, stored, patch);
    if (name === "leaves")
      patch = leaveChange(principal, stored, patch, { org: this.#org(), now: this.company.nowIso() });

    const record = { ...stored, ...patch, ...stampOf(this.company, kind, stored, principal.staffId) };
    this.#check(kind, record, Object.keys(patch));
    checkNamed(this.company, principal, name, record, stored);
    return this.#shown(principal, name, keep(this.company, name, record, "u", stored));
  }

  delete(principal: Principal, name: string, id: string, ifMatch?: string): void {
    const collection = this.company.collections.of(name);
    const { kind } = collection;
    const stored = this.#living(principal, collection, id).record;
    if (!canDelete(principal, name, this.#judged(name, stored)))
      throw this.#refused(principal, "delete", name, id, "rule");
    this.#checkVersion(kind, stored, ifMatch);

    if (kind.softDelete) {
      const marks = { deletedAt: this.company.nowIso(), deletedById: principal.staffId };
      const stamp = stampOf(this.company, kind, stored, principal.staffId);
      keep(this.company, name, { ...stored, ...stamp, ...having(kind, marks) }, "d", stored);
      return;
    }
    this.company.store.write(() => {
      collection.remove(id);
      this.company.feed.add({ entity: name, entityId: id, op: "d", version: versionOf(stored) });
    });
  }

  /** Brings a deleted record back as it was. A living one gets a new version, so that a late delete fails. */
  restore(principal: Principal, name: string, id: string): string {
    const collection = this.company.collections.of(name);
    const { kind } = collection;
    const stored = collection.get(id)?.record;
    if (!stored || !canRead(principal, name, stored)) throw notFound();
    if (!canRestore(principal, name, this.#judged(name, stored)))
      throw this.#refused(principal, "restore", name, id, "rule");
    const marks = having(kind, { deletedAt: null, deletedById: null });
    const record = { ...stored, ...stampOf(this.company, kind, stored, principal.staffId), ...marks };
    return this.#shown(principal, name, keep(this.company, name, record, "r", stored));
  }

  /** A record as it enters the store, everything that only the server fills included. */
  #created(principal: Principal, kind: Kind, fields: WireRecord): WireRecord {
    const now = this.company.nowIso();
    const given = { ...fields };
    if (kind.name === "notes") normalizeNoteCreate(given, now);
    if (kind.name === "files") this.#separateLink(given);
    const record = storedRecord(kind, given, { now, staffId: principal.staffId });
    return kind.name === "leaves" ? beginLeave(principal, record, this.#org()) : record;
  }

  #living(principal: Principal, collection: Collection, id: string): Row {
    checkId(id);
    const row = collection.getLiving(id);
    if (!row || !canRead(principal, collection.kind.name, row.record)) throw notFound();
    return row;
  }

  /** The JSON text of a record without what the person may not see of it. */
  #shown(principal: Principal, name: string, row: Row): string {
    const masked = POLICIES[name]?.maskFields?.(row.record, principal).filter((key) => key in row.record);
    if (!masked?.length) return row.text;
    return JSON.stringify(
      Object.fromEntries(Object.entries(row.record).filter(([key]) => !masked.includes(key))),
    );
  }

  /** The stored record with what the policy wants to know beside it. */
  #judged(name: string, stored: WireRecord): WireRecord {
    return name === "leaves" ? withApprovers(stored, this.#org()) : stored;
  }

  #org(): OrgUnit[] {
    const units = this.company.collections.of("org").living();
    return units.map(({ record }) => codecByName.get("org")?.forScreens(record) as OrgUnit);
  }

  #checkVersion(kind: Kind, stored: WireRecord, ifMatch?: string): void {
    if (!kind.versioned || ifMatch === undefined) return;
    const version = versionFromEtag(ifMatch);
    if (version === undefined) throw invalid("If-Match: 버전을 읽을 수 없습니다.");
    if (version !== stored.version) throw conflict("다른 분이 먼저 고쳤습니다.");
  }

  /** Rules over several fields, then the records that the changed fields name. */
  #check(kind: Kind, record: WireRecord, changed: readonly string[]): void {
    const fault = kind.crossField?.(record);
    if (fault) throw invalid(fault);
    if (changed.includes("parentId") && this.#isBelowItself(kind, record))
      throw invalid("자기 아래에 있는 곳으로는 옮길 수 없어요.");
    for (const field of changed) {
      const target = kind.references[field];
      const id = record[field];
      if (!target || id === null || id === undefined) continue;
      const known = this.company.collections.of(target).get(String(id));
      // A deleted record still holds its place; a notice needs somebody who can read it.
      if (!known || (target === "staff" && isDeleted(known.record)))
        throw invalid(`${field}: 가리키는 기록이 없습니다 (${target}).`);
    }
  }

  /** Two folders within each other stand nowhere any more, with all that is in them. */
  #isBelowItself(kind: Kind, record: WireRecord): boolean {
    const collection = this.company.collections.of(kind.name);
    const passed = new Set<unknown>([keyOf(kind, record)]);
    for (let above = record.parentId; above; above = collection.get(String(above))?.record.parentId) {
      if (passed.has(above)) return true;
      passed.add(above);
    }
    return false;
  }

  /** A round's fee was agreed with one performer. Who cannot see it cannot take it back when casting another. */
  #endAgreedFee(principal: Principal, stored: WireRecord, patch: WireRecord): void {
    if (!("castFee" in stored) || isPM(principal)) return;
    if ("castId" in patch && patch.castId !== stored.castId) patch.castFee = null;
  }

  /** The page has one link for scripts and proposals; which of them it names is known only here. */
  #separateLink(fields: WireRecord): void {
    if (!("scriptId" in fields)) return;
    const link = fields.scriptId;
    const { collections } = this.company;
    const isProposal =
      typeof link === "string" &&
      !collections.of("scripts").has(link) &&
      collections.of("proposals").has(link);
    if (isProposal) Object.assign(fields, { scriptId: null, proposalId: link });
    else fields.proposalId ??= null;
  }

  #refused(principal: Principal, action: string, name: string, id: string, reason: string) {
    this.company.audit(principal, action, `${name}/${id}`, reason);
    return forbidden(`이 작업을 할 권한이 없습니다 (${name} · ${reason}).`);
  }

  #indexAfter(collection: Collection, cursor: string): number {
    const position = decodeCursor(cursor);
    const isForeign =
      position &&
      !collection.has(position.id) &&
      [...this.company.collections].some((other) => other.has(position.id));
    if (!position || isForeign) throw invalid("cursor: 이 목록의 것이 아닙니다.");
    return collection.indexAfter(position);
  }
}
