import type { Campaign } from "../../../../../contracts";
import { dDiff, isDay, today } from "../../base/dates";
import { may } from "../../core/access";
import { DB } from "../../core/store";

const CAMP_KEEP_DAYS = 30;

/**
 * Rounds long over, which the person may delete and nobody has chosen to keep. Where the work goes on, a day that has
 * passed ends nothing.
 */
export const campStale = (rounds: readonly Campaign[] = DB.campaigns, now = today()): Campaign[] =>
  rounds.filter(
    (round) =>
      round.status === "live" &&
      isDay(round.upload) &&
      dDiff(round.upload, now) > CAMP_KEEP_DAYS &&
      !round.keep &&
      may("delete", "campaigns", round),
  );
