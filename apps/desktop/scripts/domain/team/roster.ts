import type { Leave, Schedule } from "../../../../../contracts";
import { addDays, bySigns, shortDay, today } from "../../base/dates";
import { DB } from "../../core/store";
import { covers, lvStatus } from "./leave";

/** A working block names its day by the place in this list. */
export const ROSTER_DAYS = ["월", "화", "수", "목", "금", "토", "일"] as const;

/** "8.03–8.09", from a Monday to its Sunday. */
export const weekLabel = (monday: string): string => `${shortDay(monday)}–${shortDay(addDays(monday, 6))}`;

/** Full-time hours come back every week, a freelancer's stand in one. */
const holdsIn = ({ week }: Schedule, monday: string): boolean => !week || week === monday;

const byStart = (a: Schedule, b: Schedule): number => bySigns(a.start, b.start);

const hours = ({ start, end }: Schedule): string => `${start}–${end}`;

export interface RosterDay {
  date: string;
  /** Working hours, the earliest first. */
  blocks: Schedule[];
  /** Also while it waits for approval. */
  leave: Leave | undefined;
}

/** Everybody's seven days of a week, by staff id. However many people ask, all hours and leave are read once. */
export function rosterWeek(
  monday: string,
  schedules: readonly Schedule[] = DB.schedules,
  leaves: readonly Leave[] = DB.leaves,
): (staffId: string) => RosterDay[] {
  const dates = ROSTER_DAYS.map((_, day) => addDays(monday, day));
  const working = schedules.filter((block) => holdsIn(block, monday)).sort(byStart);
  const away = leaves.filter((leave) => dates.some((date) => covers(leave, date)));
  return (staffId) =>
    dates.map((date, day) => ({
      date,
      blocks: working.filter((block) => block.staff === staffId && block.day === day),
      leave: away.find((leave) => leave.staff === staffId && covers(leave, date)),
    }));
}

/** "월화수목금 · 10:00–19:00": the hours that come back every week, as on the first of these days. */
export function routineText(staffId: string, schedules: readonly Schedule[] = DB.schedules): string {
  const weekly = schedules.filter(({ staff, week }) => staff === staffId && !week);
  const working = ROSTER_DAYS.flatMap((_, day) => weekly.find((block) => block.day === day) ?? []);
  const [first] = working;
  return first ? `${working.map(({ day }) => ROSTER_DAYS[day]).join("")} · ${hours(first)}` : "";
}

/** On leave today, with approval. */
export const isAway = (
  staffId: string,
  day: string = today(),
  leaves: readonly Leave[] = DB.leaves,
): boolean =>
  leaves.some((leave) => leave.staff === staffId && covers(leave, day) && lvStatus(leave) === "ok");
