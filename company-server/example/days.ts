import { kstDay } from "../../contracts";

const DAY = 86_400_000;

/** Days and times around today, as Korea has it. */
export interface Days {
  /** "2026-08-11", so many days from today. */
  day(offset: number): string;
  /** The same, moved on to Monday when it falls on a weekend. */
  workday(offset: number): string;
  /** Korean wall time on such a day, as an instant; what is told of has happened, so never later than now. */
  time(offset: number, clock: string): string;
  /** Monday of the week so many weeks from this one. */
  monday(weeks: number): string;
}

export function daysFrom(now: number): Days {
  const day = (offset: number) => kstDay(now + offset * DAY);
  /** 0 Monday to 6 Sunday. */
  const weekday = (offset: number) => (new Date(day(offset)).getUTCDay() + 6) % 7;
  return {
    day,
    workday: (offset) => day(weekday(offset) > 4 ? offset + 7 - weekday(offset) : offset),
    time: (offset, clock) =>
      new Date(Math.min(now, Date.parse(`${day(offset)}T${clock}:00+09:00`))).toISOString(),
    monday: (weeks) => day(weeks * 7 - weekday(0)),
  };
}

/** Numbers that look thrown and are the same each time, so that ids and references stay. */
export function dice(start: number): (sides: number) => number {
  let state = start;
  return (sides) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
}

/** The entry at a position that may lie behind the end. */
export function at<Entry>(list: readonly Entry[], index: number): Entry {
  const entry = list[index % list.length];
  if (entry === undefined) throw new Error("an empty list has no entries");
  return entry;
}

export const numbered = (prefix: string, index: number): string =>
  `${prefix}-${String(index + 1).padStart(3, "0")}`;
