import { campDates, type EnteredDays } from "../../../../../contracts";
import { dDiff, isDay, today } from "../../base/dates";

/** An upload this near is urgent. */
export const HOT_DAYS = 3;

/** Days from today; nothing where no real day is entered. */
export const daysTo = (day: string): number | undefined => (isDay(day) ? dDiff(today(), day) : undefined);

/** The one day of a filming that its contracts name. */
export function filmingDay(round: EnteredDays): string {
  const { shootFrom, shootTo } = campDates(round);
  return shootFrom || shootTo;
}

/** How a step stands on the schedule by its day: behind, near, or still to come. */
export function stepLook(day: string): "past" | "now" | "" {
  const left = daysTo(day);
  return left === undefined || left > HOT_DAYS ? "" : left < 0 ? "past" : "now";
}

/** The filming counts by its last day. */
const COUNTED = ["planSent", "planOk", "shootTo", "cutSent", "cutOk", "upload"] as const;

/** How far a round is, in percent. Steps without a day are still to come. */
export function campProgress(round: EnteredDays, now = today()): number {
  const dates = campDates(round);
  const passed = COUNTED.filter((step) => dates[step] && dates[step] <= now);
  return Math.round((passed.length / COUNTED.length) * 100);
}
