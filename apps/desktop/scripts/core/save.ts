import { device } from "../base/device";
import { render } from "./render";
import { type Collection, DB, find, type RecordOf } from "./store";

/** What became of a change: the server has it, it will be sent again, or it was refused and put back. */
export type Outcome = "taken" | "waiting" | "refused";

/** Several changes as one step: applied together, drawn once, saved parents first. */
export interface Step {
  change<C extends Collection>(
    collection: C,
    ids: string | readonly string[],
    edit: (record: RecordOf<C>) => void,
  ): void;
  add<C extends Collection>(collection: C, records: RecordOf<C> | readonly RecordOf<C>[]): void;
  remove(collection: Collection, ids: string | readonly string[]): void;
}

const listOf = <T>(one: T | readonly T[]): readonly T[] => (Array.isArray(one) ? one : [one as T]);

/** Saves a collection whose records were changed in place. True when the server took everything. */
export async function save(collection: Collection): Promise<boolean> {
  return device.write(`kovi8:${collection}`, DB[collection]);
}

export async function changeAll(work: (step: Step) => void): Promise<Outcome> {
  const touched = new Set<Collection>();
  work({
    change(collection, ids, edit) {
      for (const id of listOf(ids)) {
        const record = find(collection, id);
        if (record) edit(record);
      }
      touched.add(collection);
    },
    add(collection, records) {
      (DB[collection] as unknown[]).push(...listOf(records));
      touched.add(collection);
    },
    remove(collection, ids) {
      const gone = new Set(listOf(ids));
      const list = DB[collection] as { id: string }[];
      list.splice(0, list.length, ...list.filter(({ id }) => !gone.has(id)));
      touched.add(collection);
    },
  });
  render();
  const results = await Promise.all([...touched].map(save));
  return results.every(Boolean) ? "taken" : "waiting";
}

/** The one way a screen alters records: looked up by id, edited, drawn, saved. */
export const change = <C extends Collection>(
  collection: C,
  ids: string | readonly string[],
  edit: (record: RecordOf<C>) => void,
): Promise<Outcome> => changeAll((step) => step.change(collection, ids, edit));

export const add = <C extends Collection>(
  collection: C,
  records: RecordOf<C> | readonly RecordOf<C>[],
): Promise<Outcome> => changeAll((step) => step.add(collection, records));

/** The only way a record is deleted. Its absence from a list deletes nothing. */
export const remove = (collection: Collection, ids: string | readonly string[]): Promise<Outcome> =>
  changeAll((step) => step.remove(collection, ids));

export const saveMsg = (ok: boolean, success: string): string =>
  ok ? success : "서버가 아직 못 받았어요 — 계속 다시 보내는 중이에요";

/** What to tell the person. A refusal has its own card, so nothing more is said of it here. */
export const saveText = (outcome: Outcome, success: string): string =>
  outcome === "refused" ? "" : saveMsg(outcome === "taken", success);
