import type { Rate } from "../../../../../contracts";
import { hooks } from "../../core/hooks";
import { add, type Outcome } from "../../core/records/save";
import { takeBackAdded } from "../../core/records/save-many";
import { DB, find } from "../../core/store";
import { trashWarning } from "../../core/trash/list";
import { throwAway } from "../../domain/trash/throw-away";

/** Says, before the price list is replaced, that this device has no room for a copy. Empty when it has. */
export const replaceWarning = (): string => (DB.rates.length ? trashWarning({ rates: DB.rates }) : "");

/**
 * Puts new lines in the place of the whole price list. Everybody works with the old ones until the server has all of the
 * new: a single one that it does not take, and the old list stays. The trash keeps it.
 */
export async function replaceRates(rates: readonly Rate[], occasion: string): Promise<Outcome> {
  const before = [...DB.rates];
  if ((await add("rates", rates)) !== "taken") {
    await takeBackAdded("rates", rates);
    return "refused";
  }
  const old = before.flatMap(({ id }) => find("rates", id) ?? []);
  const label = `단가표 ${old.length}개 · ${occasion} 전`;
  const outcome = old.length ? await throwAway({ kind: "rates", label, contents: { rates: old } }) : "taken";
  hooks.publishMaterials?.({ prices: true });
  return outcome;
}
