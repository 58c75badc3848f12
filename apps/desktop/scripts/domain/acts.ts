import type { Activity, Brand, Proposal } from "../../../../contracts";
import { newRecord } from "../../../../contracts/new-record";
import { clock, DAY_MS, newerFirst, nowISO } from "../base/dates";
import { add, type Outcome } from "../core/records/save";
import { DB, S } from "../core/store";
import { neverDone } from "./sending/never-left";
import { PROP_STATUS, STAGES } from "./words";

interface ActFields {
  crm?: string | null;
  proj?: string | null;
  title: string;
  desc?: string;
}

/** An entry of the business log, for a step that adds it together with what it tells of. */
export const newAct = (type: Activity["type"], { crm, proj, ...texts }: ActFields): Activity =>
  newRecord("acts", { at: nowISO(), by: S.me, type, crm: crm || null, proj: proj || null, ...texts });

/** Writes what happened into the log of an advertiser or a project. Nobody has to wait for it. */
export const logAct = (type: Activity["type"], fields: ActFields): Promise<Outcome> =>
  add("acts", newAct(type, fields));

/** What the log says when somebody is moved to another stage, and when their proposal is. */
export const stageMoved = (stage: Brand["stage"]): string => `단계 변경 → ${STAGES[stage][0]}`;
export const proposalMoved = (status: Proposal["status"]): string => `제안서 ${PROP_STATUS[status][0]}`;
/** A change in the table leaves no entry. */
const ON_HOLD = [stageMoved("lost"), proposalMoved("lost")];
export const putsOnHold = ({ title }: Pick<Activity, "title">): boolean => ON_HOLD.includes(title);

/** The log, without mails to many that have never left. */
export function doneActs(): readonly Activity[] {
  const undone = neverDone();
  return undone.size ? DB.acts.filter(({ id }) => !undone.has(id)) : DB.acts;
}

/** An advertiser's log, newest first. */
export function actsOf(crmId: string): Activity[] {
  const own: Activity[] = [];
  for (const act of doneActs()) if (act.crm === crmId) own.push(act);
  return own.sort(newerFirst);
}

export function lastAct(crmId: string): Activity | undefined {
  let last: Activity | undefined;
  for (const act of doneActs()) if (act.crm === crmId && (!last || act.at > last.at)) last = act;
  return last;
}

/** Whole days from a moment until now. A colleague's clock may be ahead by a minute or two: that is no day to come. */
export const daysFrom = (at: string | undefined): number | undefined =>
  at ? Math.max(0, Math.floor((clock() - Date.parse(at)) / DAY_MS)) : undefined;

/** Whole days since anything happened with an advertiser. */
export const daysSince = (crmId: string): number | undefined => daysFrom(lastAct(crmId)?.at);
