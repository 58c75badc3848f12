import type { EnumOf, Presence } from "../../../../../contracts";
import { addDays, clock, dayOf, nowISO, timeOf } from "../../base/dates";
import { wait } from "../../base/wait";
import { overBreaks } from "../records/over-breaks";
import { beforeChange, changeAll, type Outcome, readAnew } from "../records/save";
import { concludeIn, sendThese } from "../records/writing";
import { render } from "../render";
import { find, S } from "../store";

export type PresenceState = EnumOf<"presenceState">;

/** How people tell each other where they are. The emoji carries it too, for whom the colours look alike. */
export const PRES: Record<PresenceState, { n: string; e: string; c: string }> = {
  in: { n: "일하는 중", e: "💻", c: "var(--green)" },
  away: { n: "잠깐 자리비움", e: "💤", c: "var(--orange)" },
  field: { n: "외근 중", e: "🚗", c: "var(--purple)" },
  off: { n: "퇴근", e: "🌙", c: "var(--ink-3)" },
};

const LOG_KEPT = 12;

/** Whoever never said anything is not at work. */
export const presOf = (staffId: string): Pick<Presence, "state"> & Partial<Presence> =>
  find("presence", staffId) ?? { id: staffId, state: "off" };

/** Some work past midnight: until then, a day that has begun goes on. */
const MORNING = "06:00";
/** From then on, whoever says that they are working has come in early for the next day. */
const EARLY = "04:00";
/** After so long at home, or without a word, nobody goes on with the night. */
const NIGHT_REST_MS = 3 * 3_600_000;

/** The day of work to which a moment belongs. */
function workDay({ day, inAt, outAt }: Partial<Presence>, at: string, until = MORNING): string {
  const date = dayOf(at);
  const isNight = !!inAt && day === addDays(date, -1) && timeOf(at) < until;
  const isHome = !!outAt && Date.parse(at) - Date.parse(outAt) >= NIGHT_REST_MS;
  return isNight && !isHome ? day : date;
}

/** The person has not chosen a state today. */
export function presStale(staffId: string): boolean {
  const record = presOf(staffId);
  return !record.at || record.day !== workDay(record, nowISO());
}

/** Enters a change of state. The first start of work of a day holds, whatever comes after it. */
function enter(record: Presence, state: PresenceState, at: string): void {
  const isWorking = state === "in" || state === "field";
  const isBack = Date.parse(at) - Date.parse(record.at) < NIGHT_REST_MS;
  const day = workDay(record, at, isWorking && !isBack ? EARLY : MORNING);
  if (record.day !== day) Object.assign(record, { day, inAt: null, outAt: null, log: [] });
  record.state = state;
  record.at = at;
  if (isWorking) record.inAt ||= at;
  record.outAt = state === "off" && record.inAt ? at : null;
  record.log = [...(record.log ?? []), { at, state }].slice(-LOG_KEPT);
}

/** A slow connection may not keep anybody from seeing that they have said it. */
const READ_PATIENCE_MS = 2000;

/**
 * Another window, or the same person at another computer, may have begun the day already. Settles without an answer
 * where the line stays broken.
 */
const learnToday = (tried: () => void): Promise<unknown> =>
  new Promise((goOn) => {
    void overBreaks(() => readAnew("presence").finally(tried), { broken: goOn }).then(goOn, goOn);
  });

export async function setPres(state: PresenceState, who: string = S.me): Promise<Outcome> {
  // The moment of the press counts, however slow the connection is.
  const at = nowISO();
  let tried = (): void => {};
  const firstTry = new Promise<void>((done) => {
    tried = done;
  });
  // Counts as unsaved meanwhile, since people who are done for the day close the window next.
  const learning = beforeChange(learnToday(tried));
  await Promise.race([firstTry, wait(READ_PATIENCE_MS)]);
  if (find("presence", who)) {
    // What the press means for the day follows from the newest record, whatever stood on this screen.
    concludeIn("presence", who, (record) => enter(record, state, at));
    render();
    // The server takes whatever comes: sent before, an old day would take the place of the one that has begun.
    await learning;
    return sendThese("presence", [who]);
  }
  return changeAll((step) => {
    const record: Presence = { id: who, state, at: "", day: "", inAt: null, outAt: null, log: [] };
    enter(record, state, at);
    step.add("presence", record);
  });
}

export interface Attendance {
  inAt: string;
  outAt: string | null;
  /** Minutes worked so far. */
  mins: number;
  /** The same as "8시간 5분". */
  txt: string;
  log: Presence["log"];
}

/** The person's working day, once it has begun. */
export function attendOf(staffId: string): Attendance | undefined {
  const record = find("presence", staffId);
  if (!record?.inAt || record.day !== workDay(record, nowISO())) return undefined;
  const { inAt, outAt, log } = record;
  const until = outAt ? Date.parse(outAt) : clock();
  const mins = Math.max(0, Math.floor((until - Date.parse(inAt)) / 60_000));
  return { inAt, outAt, mins, txt: `${Math.floor(mins / 60)}시간 ${mins % 60}분`, log: log ?? [] };
}
