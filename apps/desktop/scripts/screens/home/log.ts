import type { Activity, Brand } from "../../../../../contracts";
import { DAY_MS } from "../../base/dates";
import { onPersonChange } from "../../core/person";
import { DB } from "../../core/store";

/** How many lines a widget shows of the log, or of the advertisers that wait for somebody. */
const SHOWN = 20;
const QUIET_DAYS = 10;
/** An advertiser nobody ever spoke with stands beside those left alone for so long. */
const NEVER_DAYS = 99;

/** Keeps the first few of what it is given, so that nobody puts tens of thousands in order. */
class FirstFew<T> {
  readonly items: T[] = [];
  readonly #isBefore: (a: T, b: T) => boolean;

  constructor(isBefore: (a: T, b: T) => boolean) {
    this.#isBefore = isBefore;
  }

  offer(item: T): void {
    const { items } = this;
    const last = items[SHOWN - 1];
    if (last && !this.#isBefore(item, last)) return;
    let at = items.length;
    while (at > 0 && this.#isBefore(item, items[at - 1] as T)) at--;
    items.splice(at, 0, item);
    if (items.length > SHOWN) items.pop();
  }
}

/** What home tells of the log: the newest entries, and when each advertiser was last spoken with. */
const nothingRead = () => ({
  newest: new FirstFew<Activity>((a, b) => a.at > b.at),
  last: new Map<string, string>(),
  /** So many entries are in it, and this is the last of them. */
  count: 0,
  end: undefined as string | undefined,
});
let log = nothingRead();
onPersonChange(() => {
  log = nothingRead();
});

/** The log has tens of thousands of entries and grows at its end. After anything else, all of it is read anew. */
function readLog(): typeof log {
  const { acts } = DB;
  if (acts[log.count - 1]?.id !== log.end) log = nothingRead();
  const { newest, last, count } = log;
  // The newest mostly come last: from there, hardly any of the others is kept for a while.
  for (let index = acts.length - 1; index >= count; index--) {
    const act = acts[index] as Activity;
    const { crm, at } = act;
    newest.offer(act);
    if (!crm) continue;
    const known = last.get(crm);
    if (known === undefined || at > known) last.set(crm, at);
  }
  log.count = acts.length;
  log.end = acts.at(-1)?.id;
  return log;
}

export const newestActs = (): readonly Activity[] => readLog().newest.items;

export interface LeftAlone {
  brand: Brand;
  /** Whole days since anybody spoke with them; nothing when nobody ever has. */
  days: number | undefined;
}

/** Advertisers that need a word, the longest left alone first. */
export function leftAlone(): LeftAlone[] {
  const { last } = readLog();
  const now = Date.now();
  const before = (days: number): string => new Date(now - days * DAY_MS).toISOString();
  const [quiet, never] = [before(QUIET_DAYS), before(NEVER_DAYS)];
  const longest = new FirstFew<{ brand: Brand; at: string | undefined; rank: string }>(
    (a, b) => a.rank < b.rank,
  );
  for (const brand of DB.crm) {
    const at = last.get(brand.id);
    if (!at || at <= quiet) longest.offer({ brand, at, rank: at ?? never });
  }
  return longest.items.map(({ brand, at }) => ({
    brand,
    days: at ? Math.floor((now - Date.parse(at)) / DAY_MS) : undefined,
  }));
}
