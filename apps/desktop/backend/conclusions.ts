import { changedFields, copyOf, type Fields, fieldsOf, same } from "./merge";
import type { AnyRecord } from "./translation";

export type Write = (record: AnyRecord) => void;

/** An edit that was concluded from a record, and what it has written there. */
interface Conclusion {
  edit: Write;
  before: Fields;
  after: Fields;
}

/**
 * Edits that ask the record what follows: "if it is still new, it is contacted now". A page may be hours old, so they
 * are kept until the server has taken them. Should its record turn out newer, what they wrote is taken back, and they
 * are asked once more.
 */
export class Conclusions {
  private readonly open = new Map<string, Conclusion[]>();

  /** An edit that writes nothing is kept as well: it may have something to write into a newer record. */
  conclude(record: AnyRecord, edit: Write): void {
    const was = copyOf(record);
    edit(record);
    const fields = changedFields(was, record);
    const one = { edit, before: fieldsOf(was, fields), after: copyOf(fieldsOf(record, fields)) };
    this.open.set(record.id, [...(this.open.get(record.id) ?? []), one]);
  }

  /**
   * Takes back what the edits wrote, the last one first, and gives those that have to be asked again. Fields
   * that were written over since stay, and so do those that the server has: there `base`, the record as it
   * was on the server, says the same.
   */
  takeBack(record: AnyRecord, base: Fields): Conclusion[] {
    const again: Conclusion[] = [];
    for (const one of [...(this.open.get(record.id) ?? [])].reverse()) {
      const fields = Object.keys(one.after);
      const isIn = (other: Fields) => fields.every((field) => same(other[field], one.after[field]));
      if (!isIn(record) || (fields.length && isIn(base))) continue;
      Object.assign(record, one.before);
      again.unshift(one);
    }
    this.open.delete(record.id);
    return again;
  }

  has = (id: string): boolean => this.open.has(id);

  forget(id: string): void {
    this.open.delete(id);
  }
}
