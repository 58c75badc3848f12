import type { Activity, Brand } from "../../../../../contracts";
import { DAY_MS } from "../../base/dates";
import { DB } from "../../core/store";

/** How many lines a widget shows of the log, or of the advertisers that wait for somebody. */
const SHOWN = 20;
const QUIET_DAYS = 10;
/** An advertiser nobody ever spoke with stands beside those left alone for so long. */
const NEVER_DAYS = 99;

/** The first few of many, without putting all of them in order. */
function firstFew<T>(items: Iterable<T>, isBefore: (a: T, b: T) => boolean): T[] {
  const few: T[] = [];
  for (const item of items) {
    const last = few[SHOWN - 1];
    if (last && !isBefore(item, last)) continue;
    let at = few.length;
    while (at > 0 && isBefore(item, few[at - 1] as T)) at--;
    few.splice(at, 0, item);
    if (few.length > SHOWN) few.pop();
  }
  return few;
}

/** The newest entries, and when each advertiser was last spoken with. */
interface Log {
  newest: Activity[];
  last: ReadonlyMap<string, string>;
}

function readLog(): Log {
  const last = new Map<string, string>();
  function* entries() {
    // From the end, where the newest mostly stand: hardly any of the others is looked at twice.
    for (let at = DB.acts.length - 1; at >= 0; at--) {
      const act = DB.acts[at] as Activity;
      if (act.crm && act.at > (last.get(act.crm) ?? "")) last.set(act.crm, act.at);
      yield act;
    }
  }
  return { newest: firstFew(entries(), (a, b) => a.at > b.at), last };
}

let read: Log | undefined;

/** However many widgets of one draw ask, tens of thousands of entries are gone through once. */
function log(): Log {
  if (!read) {
    read = readLog();
    queueMicrotask(() => {
      read = undefined;
    });
  }
  return read;
}

export const newestActs = (): readonly Activity[] => log().newest;

export interface LeftAlone {
  brand: Brand;
  /** Whole days since anybody spoke with them; nothing when nobody ever has. */
  days: number | undefined;
}

/** Advertisers that need a word, the longest left alone first. */
export function leftAlone(): LeftAlone[] {
  const { last } = log();
  const now = Date.now();
  const before = (days: number): string => new Date(now - days * DAY_MS).toISOString();
  const [quiet, never] = [before(QUIET_DAYS), before(NEVER_DAYS)];
  const found: { brand: Brand; at: string | undefined; rank: string }[] = [];
  for (const brand of DB.crm) {
    const at = last.get(brand.id);
    if (!at || at <= quiet) found.push({ brand, at, rank: at ?? never });
  }
  return firstFew(found, (a, b) => a.rank < b.rank).map(({ brand, at }) => ({
    brand,
    days: at ? Math.floor((now - Date.parse(at)) / DAY_MS) : undefined,
  }));
}
