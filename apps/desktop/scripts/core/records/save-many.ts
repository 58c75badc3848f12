import { worstOf } from "../../../backend/outcome";
import { 조사 } from "../../base/korean";
import { type Collection, find, type RecordOf } from "../store";
import { add, changeEach, delMsg, listOf, type Outcome, remove, type Step, saveText, stands } from "./save";
import { sendThese } from "./writing";

/** What became of each record of a step, by its id. */
export type EachOutcome = ReadonlyMap<string, Outcome>;

/**
 * One step over many records, like `changeAll`, for a message that counts them: one that a colleague has deleted, or
 * that the server refuses, says nothing about the others.
 */
export async function changeMany(work: (step: Step) => void): Promise<EachOutcome> {
  const each = new Map<string, Outcome | Promise<Outcome>>();
  const touched: [collection: Collection, id: string][] = [];
  const edited = new Map<string, Collection>();
  const touch = (collection: Collection, ids: string | readonly string[]): void => {
    for (const id of listOf(ids))
      if (find(collection, id)) touched.push([collection, id]);
      else each.set(id, "gone");
  };
  const whole = changeEach((step) =>
    work({
      change(collection, ids, edit, seen) {
        touch(collection, ids);
        for (const id of listOf(ids)) edited.set(id, collection);
        step.change(collection, ids, edit, seen);
      },
      conclude(collection, ids, edit) {
        touch(collection, ids);
        for (const id of listOf(ids)) edited.set(id, collection);
        step.conclude(collection, ids, edit);
      },
      add(collection, records) {
        step.add(collection, records);
        touch(
          collection,
          listOf(records).map(({ id }) => id),
        );
      },
      remove(collection, ids) {
        touch(collection, ids);
        step.remove(collection, ids);
      },
    }),
  );
  // In the same moment, so it all leaves together; each answer comes by itself.
  for (const [collection, id] of touched) each.set(id, sendThese(collection, [id]));
  await whole;
  const settled = await Promise.all([...each].map(async ([id, outcome]) => [id, await outcome] as const));
  // The server had none left to change.
  const isGone = (id: string): boolean => edited.has(id) && !find(edited.get(id) as Collection, id);
  return new Map(
    settled.map(([id, outcome]) => [id, outcome === "refused" && isGone(id) ? "gone" : outcome]),
  );
}

/**
 * Adds records that mean something only together: where the server refuses one of them, the others go again, and the
 * next try begins anew.
 */
export async function addTogether<C extends Collection>(
  collection: C,
  records: readonly RecordOf<C>[],
): Promise<Outcome> {
  const outcome = await add(collection, records);
  if (outcome === "refused") await takeBackAdded(collection, records);
  return outcome;
}

/** For records that were added a moment ago, as far as they still stand there. */
export async function takeBackAdded(
  collection: Collection,
  records: readonly { id: string }[],
): Promise<void> {
  const left = records.map(({ id }) => id).filter((id) => find(collection, id));
  if (left.length) await remove(collection, left);
}

/** Whether the server has, or soon gets, any of it. */
export const someStand = (each: EachOutcome): boolean => [...each.values()].some(stands);

export const countOf = (each: EachOutcome, outcome: Outcome): number =>
  [...each.values()].filter((one) => one === outcome).length;

const LEFT: Partial<Record<Outcome, string>> = {
  refused: "서버가 받지 않았어요",
  gone: "그 사이 삭제됐어요",
  waiting: "계속 다시 보내는 중이에요",
};

/** What became of those that were not taken, to stand behind what was done: " · 1곳은 …". */
const restText = (each: EachOutcome, unit: string): string =>
  Object.entries(LEFT)
    .map(([outcome, what]) => [countOf(each, outcome as Outcome), what] as const)
    .map(([count, what]) => (count ? ` · ${조사(`${count}${unit}`, "은")} ${what}` : ""))
    .join("");

interface Words {
  /** What records are counted in: "곳", "건", "개". */
  unit: string;
  /** Where none was taken. A refusal has its card, which says why. */
  refused?: string;
}

/**
 * "3곳 중 2곳을 …": `done` gets the count in those words, and whether that is all of them, for a sentence that counts only
 * where something is missing.
 */
export function manyText(
  each: EachOutcome,
  { unit, refused }: Words,
  done: (count: string, isAll: boolean) => string,
): string {
  const taken = countOf(each, "taken");
  if (each.size && !taken) return saveText(worstOf([...each.values()]), "", refused);
  const isAll = taken === each.size;
  return (
    done(isAll ? `${taken}${unit}` : `${each.size}${unit} 중 ${taken}${unit}`, isAll) + restText(each, unit)
  );
}

/**
 * The same for a delete that has taken other records along: `failed` names the collections of which something was not
 * taken. What the server refused stands in its list again.
 */
export function manyDeleted(
  collection: Collection,
  ids: readonly string[],
  unit: string,
  failed: readonly string[],
  done: (count: string) => string,
): string {
  const left = ids.filter((id) => find(collection, id)).length;
  if (!left || left === ids.length) return delMsg(failed, done(`${ids.length}${unit}`));
  const part = done(`${ids.length}${unit} 중 ${ids.length - left}${unit}`);
  return `${part} · ${조사(`${left}${unit}`, "은")} ${LEFT.refused}`;
}
