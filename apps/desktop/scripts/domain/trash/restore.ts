import { newRecord } from "../../../../../contracts/new-record";
import { toBackendError } from "../../../backend/errors";
import { type Fields, same } from "../../../backend/merge";
import { worstOf } from "../../../backend/outcome";
import { may } from "../../core/access";
import { hooks } from "../../core/hooks";
import { changeAll, type Outcome, saveMsg, saveText } from "../../core/records/save";
import { sync } from "../../core/records/sync";
import { untilComplete } from "../../core/records/until-complete";
import { render } from "../../core/render";
import { type Collection, find, type RecordOf } from "../../core/store";
import { wholeCopy } from "../../core/trash/light";
import { contentsOf, type Held, type TrashEntry, trash, trashList } from "../../core/trash/list";
import { isWriting } from "../../core/trash/shelf";
import { ceoId } from "../team/org";
import { changesIn, fitIn, judgedBy } from "./fit";
import { relink } from "./links";
import { takeBack } from "./take-back";

export interface Restored {
  ok: boolean;
  /** Records brought back, collection by collection. */
  done: { coll: Collection; n: number }[];
  /** Records that stand in their list already and were left alone. */
  skipped: number;
  /** Fields that somebody has written in since the change which is taken back. They were left alone. */
  rewritten: number;
  /** Records that stayed, and lead again to what has come back. */
  links: number;
  why?: string;
}

const entryOf = (id: string): TrashEntry | undefined => trashList().find((entry) => entry.id === id);

/** An entry with what it holds of one collection. */
function partOf(entry: TrashEntry, only: Collection | undefined): TrashEntry {
  const held = contentsOf(entry.payload).filter(({ name }) => !only || name === only);
  return { ...entry, payload: Object.fromEntries(held.map(({ key, records }) => [key, records])) };
}

/** What will not come back as it was, in sentences. Ask its person about them first. */
export async function restoreChanges(entryId: string, only?: Collection): Promise<string[]> {
  const entry = entryOf(entryId);
  return entry ? changesIn(partOf(entry, only)) : [];
}

interface Brought {
  /** Missing where there was nothing to give back. */
  outcome?: Outcome;
  /** Fields in which somebody has written since. */
  rewritten?: number;
  /** What stood in the record before, where somebody may want it again. */
  swapped?: { before: Held; fields: string[]; wrote?: Fields };
}

/** Lays fields over a living record. What stood there may be wanted again: the server may have had newer words. */
async function lay(name: Collection, record: Held, fields: readonly string[]): Promise<Brought> {
  const now = find(name, record.id) as unknown as Held;
  const kept = Object.entries(wholeCopy(record, now)).filter(
    ([key, value]) => fields.includes(key) && !same(now[key], value),
  );
  if (!kept.length) return { outcome: "taken" };
  const before = structuredClone(now);
  const edit = (living: object): void =>
    void Object.assign(living, structuredClone(Object.fromEntries(kept)));
  const outcome = await changeAll((step) => step.change(name, record.id, edit), { draw: false });
  const swapped = kept.map(([key]) => key).filter((key) => String(before[key] ?? ""));
  const isWanted = outcome !== "refused" && swapped.length > 0;
  return { outcome, ...(isWanted && { swapped: { before, fields: swapped } }) };
}

/**
 * Brings one record back: by the server, as it was when it was deleted last, by whomever; only when the server has
 * nothing to bring back, as a new record.
 */
async function bringBack(name: Collection, record: Held, entry: TrashEntry): Promise<Brought> {
  const { fields } = entry;
  if (!find(name, record.id)) {
    // A few fields make no record.
    const isWhole = !fields || isWriting(entry);
    // An earlier version may have made the copy, without fields that came later.
    const copy = isWhole && newRecord(name, wholeCopy(record) as unknown as RecordOf<Collection>);
    await sync().restore(name, record.id, copy || undefined);
    if (!find(name, record.id)) return { outcome: "gone" };
  }
  const wrote = entry.wrote?.find(({ id }) => id === record.id) as Held | undefined;
  if (wrote) return takeBack(name, record, wrote);
  return fields ? lay(name, record, fields) : { outcome: "taken" };
}

/** What its records are drawn from comes first, as far as the person may bring that back. */
async function bringAlong(entry: TrashEntry): Promise<void> {
  const lost = contentsOf(entry.along ?? {}).flatMap(({ name, records }) =>
    records.flatMap((record) =>
      !find(name, record.id) && may("delete", name, record as never) ? { name, record } : [],
    ),
  );
  await Promise.all(lost.map(({ name, record }) => bringBack(name, record, entry)));
}

const NOT_LINKED = "서버에서 다 읽지 못해 연결을 모두 잇지는 못했어요 — 잠시 뒤 한 번 더 되살려 주세요";

const failureText = (outcome: Outcome): string | undefined =>
  saveText(outcome, "", "저장하지 못했어요") || undefined;

/** Restores an entry, or only what it holds of one collection. Settles with the server's answer. */
export async function trashRestore(entryId: string, only?: Collection): Promise<Restored> {
  const whole = entryOf(entryId);
  if (!whole)
    return { ok: false, done: [], skipped: 0, rewritten: 0, links: 0, why: "그 항목을 못 찾았어요" };
  const entry = partOf(whole, only);
  const linked = (entry.cuts ?? []).map(({ name }) => name as Collection);
  const isComplete = await untilComplete([...new Set([...judgedBy(entry), ...linked])]);
  const done: Restored["done"] = [];
  const head = ceoId();
  let [skipped, rewritten] = [0, 0];
  let why = isComplete ? undefined : NOT_LINKED;
  const failed = (error: unknown, name: Collection, { id }: Held): Brought => {
    // A delete that was taken back before the server answered: the record is here again, the server learns it later.
    why = find(name, id) ? saveMsg(false, "") : toBackendError(error).userMessage;
    return { outcome: "refused" };
  };
  await bringAlong(entry).catch((error) => console.warn("[휴지통]", error));
  // What others point at comes first in an entry, and has to be there before them.
  for (const { name, records } of contentsOf(entry.payload)) {
    const missing = entry.fields ? records : records.filter(({ id }) => !find(name, id));
    skipped += records.length - missing.length;
    const work = missing.map((record) =>
      bringBack(name, record, entry).catch((error) => failed(error, name, record)),
    );
    render();
    const brought = await Promise.all(work);
    const outcomes = brought.flatMap(({ outcome }) => outcome ?? []);
    const n = outcomes.filter((outcome) => outcome === "taken").length;
    why ??= failureText(worstOf(outcomes));
    for (const one of brought) rewritten += one.rewritten ?? 0;
    if (n) done.push({ coll: name, n });
    const swapped = brought.flatMap((one) => one.swapped ?? []);
    trash.keepSwapped(
      name,
      swapped.map(({ before }) => before),
      [...new Set(swapped.flatMap(({ fields }) => fields))],
      swapped.flatMap(({ wrote }) => (wrote ? [wrote] : [])),
    );
  }
  let links = 0;
  const outcome = await changeAll((step) => {
    links = relink(step, whole);
    fitIn(step, entry, head);
  });
  why ??= failureText(outcome);
  if (done.some(({ coll }) => coll === "rates")) hooks.publishMaterials?.({ prices: true });
  return { ok: done.length + links > 0, done, skipped, rewritten, links, ...(why && { why }) };
}
