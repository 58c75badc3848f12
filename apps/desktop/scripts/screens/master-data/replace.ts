import type { Rate } from "../../../../../contracts";
import { changeAll, type Outcome } from "../../core/save";
import { DB } from "../../core/store";
import { trashPush, trashWarning } from "../../core/trash/list";

/** Says, before the price list is replaced, that this device has no room for a copy. Empty when it has. */
export const replaceWarning = (): string => (DB.rates.length ? trashWarning({ rates: DB.rates }) : "");

/** Puts new lines in the place of the whole price list, in one step. The trash keeps the old ones. */
export function replaceRates(rates: readonly Rate[], occasion: string): Promise<Outcome> {
  const before = [...DB.rates];
  if (before.length) trashPush("rates", `단가표 ${before.length}개 · ${occasion} 전`, { rates: before });
  return changeAll((step) => {
    step.remove(
      "rates",
      before.map(({ id }) => id),
    );
    step.add("rates", rates);
  });
}
