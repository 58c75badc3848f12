import type { PageRecord } from "../../../contracts/entity";
import { finder } from "./finder";
import type { AnyRecord } from "./translation";

/**
 * The records of one collection as the screens have them. These change the list and may even drop a record from it:
 * what belongs there comes back.
 */
export class LivingList {
  /** The list changed by itself since this was last set to false. */
  touched = false;
  /** The records that belong into the list, typing included, should a screen drop one. */
  protected readonly objects = new Map<string, AnyRecord>();
  /** Records that left without the person's doing, as they last stood here: a dialog may still be open on one. */
  readonly departed = new Map<string, AnyRecord>();

  constructor(
    readonly name: string,
    private records: Readonly<Record<string, PageRecord[]>>,
  ) {}

  /** Another person gets the lists: what is still on its way must not turn up among their records. */
  leave(): void {
    this.records = {};
  }

  /** Read at each use: a list of the store may have been replaced. */
  get list(): AnyRecord[] {
    return (this.records[this.name] ?? []) as AnyRecord[];
  }

  protected readonly finder = finder(() => this.list);
  readonly find = this.finder.find;

  /** The record of the list. One that a screen has dropped from it comes back. */
  standing = (id: string): AnyRecord | undefined => this.find(id) ?? this.bringBack(id);

  protected bringBack(id: string): AnyRecord | undefined {
    const dropped = this.objects.get(id);
    if (dropped) this.put(dropped);
    return dropped;
  }

  protected put(record: AnyRecord): void {
    this.list.push(record);
    this.objects.set(record.id, record);
    this.touched = true;
  }

  /** They leave the list without the person's doing. */
  protected depart(ids: ReadonlySet<string>): void {
    for (const id of ids) {
      const record = this.find(id) ?? this.objects.get(id);
      if (record) this.departed.set(id, record);
    }
    this.drop(ids);
  }

  protected drop(ids: ReadonlySet<string>): void {
    for (const id of ids) this.objects.delete(id);
    const { list } = this;
    let kept = 0;
    for (const record of list) if (!ids.has(record.id)) list[kept++] = record;
    if (kept < list.length) this.touched = true;
    list.length = kept;
  }

  /** Every record of the list, and those that a screen has dropped from it. */
  get all(): AnyRecord[] {
    return [...new Set([...this.list, ...this.objects.values()])];
  }
}
