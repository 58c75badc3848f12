import { dDiff, isDay, today } from "../../base/dates";

/** An upload this near is urgent. */
export const HOT_DAYS = 3;

/** Days from today; nothing where no real day is entered. */
export const daysTo = (day: string): number | undefined => (isDay(day) ? dDiff(today(), day) : undefined);
