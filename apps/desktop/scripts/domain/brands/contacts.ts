import type { Activity } from "../../../../../contracts";
import { clock, dayOf, dDiff, today } from "../../base/dates";
import { FirstFew } from "../../base/first-few";
import { DB } from "../../core/store";
import { neverDone } from "../sending/never-left";

/** How many weeks the small drawing of contacts looks back. */
export const WEEKS = 12;

/** What the log holds about one advertiser. */
export interface Contacts {
  readonly acts: readonly Activity[];
  last?: Activity | undefined;
  /** When that was, for going through thousands; empty without any. */
  readonly lastAt: string;
  readonly count: number;
  /** Entries week by week, the present one last. */
  readonly weeks: readonly number[];
}

function weekByWeek(acts: readonly Activity[]): number[] {
  const now = today();
  const weeks: number[] = Array(WEEKS).fill(0);
  for (const { at } of acts) {
    const week = WEEKS - 1 - Math.floor(dDiff(dayOf(at), now) / 7);
    if (weeks[week] !== undefined) weeks[week]++;
  }
  return weeks;
}

/** Of thousands only a few are on show: their weeks are counted when somebody looks. */
const contactsIn = (acts: Activity[]) => ({
  acts,
  last: undefined as Activity | undefined,
  lastAt: "",
  get count() {
    return acts.length;
  },
  get weeks() {
    return weekByWeek(acts);
  },
});

const NEWEST = 20;
/** Entries are hardly ever changed. Those that were show when the whole log is read again, after so long. */
const KNOWN_MS = 60_000;

const nothingRead = (list?: readonly Activity[], undone?: ReadonlySet<string>) => ({
  brands: new Map<string, ReturnType<typeof contactsIn>>(),
  // Several are written in one moment: they keep their places, however the log is read.
  newest: new FirstFew<Activity>(NEWEST, (a, b) => a.at > b.at || (a.at === b.at && a.id > b.id)),
  since: clock(),
  list,
  undone,
  /** Who was in touch with us lately, since when, and in how many entries that was looked for. */
  lately: { since: "", count: 0, ids: [] as readonly string[] },
  of: undefined as ((crmId: string) => Contacts) | undefined,
  /** How many entries of the log have been read, and the last of them. */
  count: 0,
  end: undefined as string | undefined,
});
let log = nothingRead();

/**
 * The log has tens of thousands of entries, every draw asks for it, and it grows at its end: there only what is new is
 * gone through. After anything else, all of it is.
 */
function readLog(): typeof log {
  const { acts } = DB;
  const undone = neverDone();
  const grew = acts === log.list && undone === log.undone && acts[log.count - 1]?.id === log.end;
  if (!grew || clock() - log.since > KNOWN_MS) log = nothingRead(acts, undone);
  const { brands, newest, count } = log;
  // Backwards, as the newest mostly come last: of the others, hardly any takes a place among the first few
  // for a while.
  for (let index = acts.length - 1; index >= count; index--) {
    const act = acts[index] as Activity;
    if (undone.has(act.id)) continue;
    newest.offer(act);
    if (!act.crm) continue;
    let own = brands.get(act.crm);
    if (!own) {
      own = contactsIn([]);
      brands.set(act.crm, own);
    }
    own.acts.push(act);
    if (!own.last || act.at > own.lastAt) [own.last, own.lastAt] = [act, act.at];
  }
  if (acts.length > count) log.of = undefined;
  log.count = acts.length;
  log.end = acts.at(-1)?.id;
  return log;
}

const NONE: Contacts = contactsIn([]);

/** The contacts of any advertiser, for drawing many of them. It is the same function until the log has grown. */
export function contactLog(): (crmId: string) => Contacts {
  const now = readLog();
  now.of ??= (crmId) => now.brands.get(crmId) ?? NONE;
  return now.of;
}

/** The advertisers with a contact since then, to the minute: there are few of them, and looking for them takes long. */
export function contactedSince(instant: string): readonly string[] {
  const { brands, count, lately } = readLog();
  const since = instant.slice(0, 16);
  if (lately.since !== since || lately.count !== count) {
    const ids = [...brands].filter(([, { lastAt }]) => lastAt > since).map(([id]) => id);
    log.lately = { since, count, ids };
  }
  return log.lately.ids;
}

/** What happened last, whoever it was about. */
export const newestActs = (): readonly Activity[] => readLog().newest.items;
