import type { Rate } from "../../../../../contracts";
import { hooks } from "../../core/hooks";
import { add, type Outcome } from "../../core/records/save";
import { DB, find } from "../../core/store";
import { trashWarning } from "../../core/trash/list";
import { throwAway } from "../../domain/trash/throw-away";

/** Says, before the price list is replaced, that this device has no room for a copy. Empty when it has. */
export const replaceWarning = (): string => (DB.rates.length ? trashWarning({ rates: DB.rates }) : "");

/** What stands of these lines leaves the list, with all that was written into them, and the trash keeps it. */
async function throwOut(lines: readonly Rate[], occasion: string): Promise<Outcome> {
  const rates = lines.flatMap(({ id }) => find("rates", id) ?? []);
  const label = `단가표 ${rates.length}개 · ${occasion}`;
  return rates.length ? throwAway({ kind: "rates", label, contents: { rates } }) : "taken";
}

/**
 * Puts new lines in the place of the whole price list. Everybody works with the old ones until the server has all of the
 * new: a single one that it does not take, and the old list stays.
 */
export async function replaceRates(rates: readonly Rate[], occasion: string): Promise<Outcome> {
  const before = [...DB.rates];
  if ((await add("rates", rates)) !== "taken") {
    await throwOut(rates, occasion);
    return "refused";
  }
  const outcome = await throwOut(before, `${occasion} 전`);
  hooks.publishMaterials?.({ prices: true });
  // The new list stands. An old line that a colleague has changed just now stays too, and its own card says so.
  return outcome === "refused" ? "taken" : outcome;
}
