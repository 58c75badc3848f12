import type { Activity } from "../../../../contracts";
import { dDiff, today } from "../base/dates";
import { DB } from "../core/store";

/** How many weeks the small drawing of contacts looks back. */
export const WEEKS = 12;

/** What the log holds about one advertiser. */
export interface Contacts {
  last?: Activity;
  count: number;
  /** Entries week by week, the present one last. */
  weeks: readonly number[];
}

type Tally = Contacts & { weeks: number[] };
const nothingYet = (): Tally => ({ count: 0, weeks: Array(WEEKS).fill(0) });

/** The contacts of any advertiser, for drawing many of them: the log is gone through once. */
export function contactLog(): (crmId: string) => Contacts {
  const now = today();
  // Thousands of entries share a few hundred days.
  const weeks = new Map<string, number>();
  const weekOf = (day: string): number => {
    const known = weeks.get(day);
    if (known !== undefined) return known;
    const week = WEEKS - 1 - Math.floor(dDiff(day, now) / 7);
    weeks.set(day, week);
    return week;
  };
  const brands = new Map<string, Tally>();
  for (const act of DB.acts) {
    if (!act.crm) continue;
    const own = brands.get(act.crm) ?? nothingYet();
    own.count++;
    if (act.at > (own.last?.at ?? "")) own.last = act;
    const week = weekOf(act.at.slice(0, 10));
    if (own.weeks[week] !== undefined) own.weeks[week]++;
    brands.set(act.crm, own);
  }
  return (crmId) => brands.get(crmId) ?? nothingYet();
}
