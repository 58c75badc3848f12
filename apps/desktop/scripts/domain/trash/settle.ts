import { wait } from "../../base/wait";
import { hooks } from "../../core/hooks";
import { changeAll } from "../../core/records/save";
import { isAnswered, sync, untilAnswered } from "../../core/records/sync";
import { find } from "../../core/store";
import { contentsOf, trash } from "../../core/trash/list";
import type { Cut, TrashEntry } from "../../core/trash/shelf";
import { markGcalDeleted } from "../calendar";
import { relink } from "./links";

type Payload = TrashEntry["payload"];

const held = (payload: Payload) =>
  contentsOf(payload).map(({ name, records }) => ({ name, ids: records.map(({ id }) => id) }));
export const idsIn = (payload: Payload): string[] => held(payload).flatMap(({ ids }) => ids);

export const isSettled = (payload: Payload): boolean =>
  held(payload).every(({ name, ids }) => isAnswered(name, ids));

/**
 * Waits for what the server says to a delete. What it refuses stands in its list again: a copy would be one too many,
 * and whatever led there leads there again. What is really gone leaves the calendar as well. With `isLeft`, another tab
 * may still be sending the delete, and the copy stays in any case.
 */
export async function settle(payload: Payload, cuts: Cut[] = [], isLeft = false): Promise<void> {
  const all = held(payload);
  await Promise.all(all.map(({ name, ids }) => untilAnswered(name, ids)));
  const standing = all.flatMap(({ name, ids }) => ids.filter((id) => find(name, id)));
  trash.settle(idsIn(payload), isLeft ? [] : standing);
  for (const { records } of contentsOf(payload))
    for (const { id, gcalId } of records)
      if (typeof gcalId === "string" && !standing.includes(id)) markGcalDeleted(gcalId);
  if (standing.length && cuts.length) await changeAll((step) => void relink(step, { payload, cuts }));
}

/** What the last window has sent on a bad line may still arrive. */
const LATE_MS = 30_000;

/** The same for deletes that the last window has not seen through. Everything has been read. */
export async function settleLeft(): Promise<void> {
  if (!trash.open().length) return;
  await wait(LATE_MS);
  for (const { payload, cuts } of trash.open()) {
    if (!isSettled(payload)) continue;
    try {
      for (const { name, ids } of held(payload)) await sync().readThese(name, ids);
    } catch {
      // The next start looks again.
      continue;
    }
    await settle(payload, cuts, true);
  }
}
hooks.settleLeft = settleLeft;
