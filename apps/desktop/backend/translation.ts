import { z } from "zod";
import { addedFieldsOf } from "../../../contracts/added-fields";
import type { Entity, PageRecord, WireRecord } from "../../../contracts/entity";
import type { ForgivingCodec } from "../../../contracts/forgiving";
import { codecByName, entityByName } from "../../../contracts/registry";
import { recordsIn } from "../../../contracts/values";
import { deriveCreateSchema, SERVER_MANAGED_KEYS } from "../../../contracts/wire";
import { BACKEND_ERROR, BackendError } from "./errors";
import { changedFields, copyOf, type Fields, fieldsOf, same } from "./merge";

/** A record as the page has it, whatever its kind. */
export type AnyRecord = PageRecord & Fields;

const managed = new Set<string>(SERVER_MANAGED_KEYS);

export const unknownCollection = (name: string): BackendError =>
  new BackendError(BACKEND_ERROR.INVALID_ARGUMENT, {
    provider: "api",
    message: `알 수 없는 컬렉션: ${name}`,
  });

/**
 * A body as far as it can be compared: files of an inquiry get new ids at each conversion, and new times where it has
 * none. By that alone they would be sent with every save, and be cut off what the server keeps of them.
 */
const lasting = (body: WireRecord): WireRecord =>
  Array.isArray(body.attachments)
    ? {
        ...body,
        attachments: recordsIn<WireRecord>(body.attachments).map(({ id, createdAt, ...file }) => file),
      }
    : body;

/** One kind of record between the page's form and the server's. */
export class Translation {
  private readonly entity: Entity;
  private readonly codec: ForgivingCodec;
  private readonly keys: readonly string[];
  /** What fields that came later say where they are not set. A server that is older than this page refuses them. */
  private readonly unset: WireRecord;
  /** Added fields that no record of the server has shown so far. Before the first record nobody can tell. */
  private unheard: readonly string[] | undefined;

  constructor(private readonly name: string) {
    const entity = entityByName.get(name);
    const codec = codecByName.get(name);
    if (!entity || !codec) throw unknownCollection(name);
    this.entity = entity;
    this.codec = codec;
    this.keys = Object.keys(deriveCreateSchema(entity.schema).shape);
    this.unset = Object.fromEntries(
      Object.entries(entity.schema.shape).flatMap(([key, field]) =>
        field instanceof z.ZodDefault ? [[key, field.def.defaultValue]] : [],
      ),
    );
  }

  /** Without versions nobody can tell a colleague's newer record from an older one: the last write wins. */
  get versioned(): boolean {
    return this.entity.versioned;
  }

  idOf(wire: WireRecord): string {
    return String(this.name === "presence" ? wire.staffId : wire.id);
  }

  /** What a create sends: all that the record says. */
  newBodyOf(record: PageRecord): WireRecord {
    return this.differing(this.unset, this.bodyOf(record));
  }

  /** The added fields in a body of which nobody can tell yet whether the server knows them. */
  untried(body: WireRecord): string[] {
    return this.unheard ? [] : addedFieldsOf(this.name).filter((key) => key in body);
  }

  /** The whole record without what only the server writes. */
  bodyOf(record: PageRecord): WireRecord {
    return Object.fromEntries(
      Object.entries(this.codec.fromLegacy(record)).filter(
        ([key, value]) => value !== undefined && !managed.has(key),
      ),
    );
  }

  /**
   * What an update sends: the fields that differ on the wire. A codec's fixed null for what only the server
   * keeps is the same on both sides, so it never overwrites anything.
   */
  patchOf(known: PageRecord | undefined, record: PageRecord): WireRecord {
    const { id, ...body } = this.differing(
      { ...this.unset, ...(known && this.bodyOf(known)) },
      this.bodyOf(record),
    );
    return body;
  }

  private differing(before: WireRecord, body: WireRecord): WireRecord {
    const [was, is] = [lasting(before), lasting(body)];
    return Object.fromEntries(
      Object.entries(body).filter(([key]) => !this.unheard?.includes(key) && !same(was[key], is[key])),
    );
  }

  /** Whether both records say the same to the server. */
  alike(one: PageRecord, other: PageRecord): boolean {
    return same(lasting(this.bodyOf(one)), lasting(this.bodyOf(other)));
  }

  /**
   * The server's record in the page's form. A field that is kept back from this person is missing on the wire: it
   * stays what it was in the record known here, also when it was not there. So does one that the server has not got.
   */
  pageForm(wire: WireRecord, known: AnyRecord | undefined): AnyRecord {
    this.unheard = (this.unheard ?? addedFieldsOf(this.name)).filter((key) => !(key in wire));
    const shown = this.codec.forScreens(wire) as AnyRecord;
    if (known === undefined || this.keys.every((key) => key in wire)) return shown;
    const before = copyOf(known);
    const filled = this.codec.forScreens({ ...this.codec.fromLegacy(before), ...wire }) as AnyRecord;
    for (const hidden of changedFields(shown, filled)) shown[hidden] = before[hidden];
    return shown;
  }

  /**
   * The record in the words of another one, wherever both mean the same to the server: an empty text may be
   * nothing to it.
   */
  inWordsOf(other: AnyRecord, record: AnyRecord): AnyRecord {
    const stored = ({ ...one }: AnyRecord) => this.codec.toLegacy(this.codec.fromLegacy(one)) as AnyRecord;
    const [theirs, own] = [stored(other), stored(record)];
    const alike = Object.keys(other).filter((key) => key in theirs && same(theirs[key], own[key]));
    return { ...record, ...fieldsOf(other, alike) };
  }
}
