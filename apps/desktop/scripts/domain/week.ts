import { addDays, dDiff, pad, parseD, shortDay, today } from "../base/dates";

/** The Monday of a day's week. */
export const mondayOf = (day: string): string => addDays(day, -((parseD(day).getDay() + 6) % 7));

export const thisWeek = (): string => mondayOf(today());

const around = (offset: number, here: readonly [last: string, now: string, next: string], unit: string) => {
  if (offset > 1) return `${offset}${unit} 후`;
  return offset < -1 ? `${-offset}${unit} 전` : (here[offset + 1] ?? "");
};

export interface Period {
  /** "이번 주", "2개월 전". */
  name: string;
  /** "2026. 8.03 – 8.09", "2026년 8월". */
  dates: string;
}

export const weekPeriod = (monday: string): Period => ({
  name: around(Math.round(dDiff(thisWeek(), monday) / 7), ["지난 주", "이번 주", "다음 주"], "주"),
  dates: `${monday.slice(0, 4)}. ${shortDay(monday)} – ${shortDay(addDays(monday, 6))}`,
});

const monthsOf = (month: string): number => Number(month.slice(0, 4)) * 12 + Number(month.slice(5, 7)) - 1;

export const monthPeriod = (month: string): Period => ({
  name: around(monthsOf(month) - monthsOf(today()), ["지난 달", "이번 달", "다음 달"], "개월"),
  dates: `${month.slice(0, 4)}년 ${Number(month.slice(5, 7))}월`,
});

export function addMonths(month: string, by: number): string {
  const months = monthsOf(month) + by;
  return `${Math.floor(months / 12)}-${pad((months % 12) + 1)}`;
}

/** The days of a month as a calendar shows them: whole weeks from Monday, `null` outside the month. */
export function monthDays(month: string): (string | null)[] {
  const first = `${month}-01`;
  const before = dDiff(mondayOf(first), first);
  const last = dDiff(first, `${addMonths(month, 1)}-01`);
  return Array.from({ length: Math.ceil((before + last) / 7) * 7 }, (_, at) =>
    at >= before && at < before + last ? addDays(first, at - before) : null,
  );
}

/** Cells of a row, first and last included. */
export interface Stretch {
  from: number;
  to: number;
}

/** The days of a week that a period covers, or nothing when it lies elsewhere. */
export function inWeek(monday: string, start: string, end: string): Stretch | undefined {
  if (end < monday || start > addDays(monday, 6)) return undefined;
  return { from: Math.max(0, dDiff(monday, start)), to: Math.min(6, dDiff(monday, end)) };
}

/** Stacks bars so that none lies over another: each takes the highest lane that is free where it stands. */
export function packLanes<Bar extends Stretch>(bars: readonly Bar[]): { bar: Bar; lane: number }[] {
  // Bars come from left to right, so the end of the last one says whether a lane is free.
  const ends: number[] = [];
  return [...bars]
    .sort((a, b) => a.from - b.from)
    .map((bar) => {
      const free = ends.findIndex((end) => end < bar.from);
      const lane = free < 0 ? ends.length : free;
      ends[lane] = bar.to;
      return { bar, lane };
    });
}
