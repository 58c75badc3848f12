import type { Activity } from "../../../../contracts";
import { dDiff, today } from "../base/dates";
import { DB } from "../core/store";

/** How many weeks the small drawing of contacts looks back. */
export const WEEKS = 12;

/** What the log holds about one advertiser. */
export interface Contacts {
  last?: Activity | undefined;
  readonly count: number;
  /** Entries week by week, the present one last. */
  readonly weeks: readonly number[];
}

function weekByWeek(acts: readonly Activity[]): number[] {
  const now = today();
  const weeks: number[] = Array(WEEKS).fill(0);
  for (const { at } of acts) {
    const week = WEEKS - 1 - Math.floor(dDiff(at.slice(0, 10), now) / 7);
    if (weeks[week] !== undefined) weeks[week]++;
  }
  return weeks;
}

/** Of thousands only a few are on show: their weeks are counted when somebody looks. */
const contactsIn = (acts: Activity[]) => ({
  acts,
  last: undefined as Activity | undefined,
  get count() {
    return acts.length;
  },
  get weeks() {
    return weekByWeek(acts);
  },
});

type Log = ReadonlyMap<string, Contacts>;

function readLog(): Log {
  const brands = new Map<string, ReturnType<typeof contactsIn>>();
  for (const act of DB.acts) {
    if (!act.crm) continue;
    let own = brands.get(act.crm);
    if (!own) {
      own = contactsIn([]);
      brands.set(act.crm, own);
    }
    own.acts.push(act);
    if (!own.last || act.at > own.last.at) own.last = act;
  }
  return brands;
}

const NONE: Contacts = contactsIn([]);
let known: { log: Log; entries: number } | undefined;

/**
 * The contacts of any advertiser, for drawing many of them. The log is gone through once, however many parts of one
 * draw ask.
 */
export function contactLog(): (crmId: string) => Contacts {
  if (known?.entries !== DB.acts.length) {
    known = { log: readLog(), entries: DB.acts.length };
    queueMicrotask(() => {
      known = undefined;
    });
  }
  const { log } = known;
  return (crmId) => log.get(crmId) ?? NONE;
}
