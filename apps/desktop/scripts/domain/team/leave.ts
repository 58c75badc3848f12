import type { EnumOf, Leave } from "../../../../../contracts";
import { dDiff, fmt, parseD, today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { isPM } from "../../core/access";
import { pushNote } from "../../core/notes";
import { staffOf } from "../../core/people";
import { lookAgain } from "../../core/records/read-again";
import { DB, find, S } from "../../core/store";
import { addMonths } from "../week";
import { approverOf, ceoId } from "./org";

export const HALF_LABEL: Record<EnumOf<"leaveHalf">, string> = { am: "오전", pm: "오후" };

type Status = EnumOf<"leaveStatus">;
type Step = EnumOf<"leaveCancelStatus">;

/** The direct superior decides first, then the head of the company. */
export const LV_WAIT: readonly Status[] = ["wait1", "wait2"] satisfies Step[];

const isHalfDay = ({ kind }: Pick<Leave, "kind">): boolean => kind === "반차";

/** Emergencies and official duties are not taken off the days of the year. */
const costsDays = (kind: Leave["kind"]): boolean => kind === "연차" || kind === "반차";

/** Older leave has no status, or waits for its only step. */
export function lvStatus({ status }: Pick<Leave, "status">): Status {
  const stored: string = status || "ok";
  return stored === "wait" ? "wait2" : (stored as Status);
}
export const lvWaiting = (leave: Pick<Leave, "status">): boolean => LV_WAIT.includes(lvStatus(leave));

/** "반차 오후". */
export function kindTxt({ kind, half }: Pick<Leave, "kind" | "half">): string {
  const name = kind || "연차";
  return isHalfDay({ kind }) && half ? `${name} ${HALF_LABEL[half]}` : name;
}

/** Days that a leave takes, weekends included. */
export const leaveDays = (leave: Pick<Leave, "kind" | "from" | "to">): number =>
  isHalfDay(leave) ? 0.5 : dDiff(leave.from, leave.to) + 1;

/** Older half days may name a later end. */
export const lastDay = (leave: Pick<Leave, "kind" | "from" | "to">): string =>
  isHalfDay(leave) ? leave.from : leave.to;

/** The person is away on that day, or will be once it is approved. */
export const covers = (leave: Pick<Leave, "kind" | "from" | "to" | "status">, day: string): boolean =>
  leave.from <= day && day <= lastDay(leave) && lvStatus(leave) !== "no";

/** The days of leave that a person has in the present year of service. */
export interface Annual {
  total: number;
  /** By law. */
  base: number;
  /** Given or taken by a PM. */
  adj: number;
  /** Taken or asked for: nobody spends the same days twice while an approval is pending. */
  used: number;
  left: number;
  /** Taken beyond the total. */
  advance: number;
  /** The next day comes in the first year of service, month by month. */
  nextAt: string | null;
  nextAmount: number;
  years: number;
  months: number;
  since: string;
}

const MOST_IN_FIRST_YEAR = 11;

function daysByLaw(years: number, monthsBegun: number): number {
  if (!years) return Math.min(MOST_IN_FIRST_YEAR, monthsBegun);
  return Math.min(25, 15 + Math.floor((years - 1) / 2));
}

/** Freelancers have no yearly leave, and without a day of joining it cannot be told. */
export function annualOf(
  staffId: string,
  now: string = today(),
  leaves: readonly Leave[] = DB.leaves,
): Annual | null {
  const { emp, joinDate, leaveAdj: adj } = staffOf(staffId);
  if (emp === "part" || !joinDate) return null;
  const [joined, present] = [parseD(joinDate), parseD(now)];
  const passed = 12 * (present.getFullYear() - joined.getFullYear()) + present.getMonth() - joined.getMonth();
  const months = Math.max(0, passed - (present.getDate() < joined.getDate() ? 1 : 0));
  const years = Math.floor(months / 12);

  const base = daysByLaw(years, Math.max(0, passed) + 1);
  const grows = !years && base < MOST_IN_FIRST_YEAR;
  const since = fmt(new Date(joined.getFullYear() + years, joined.getMonth(), joined.getDate()));
  const total = Math.max(0, base + adj);
  const used = leaves
    .filter(({ staff, kind, from }) => staff === staffId && from >= since && costsDays(kind))
    .reduce((sum, leave) => sum + (lvStatus(leave) === "no" ? 0 : leaveDays(leave)), 0);
  return {
    total,
    base,
    adj,
    used,
    left: Math.max(0, total - used),
    advance: Math.max(0, used - total),
    nextAt: grows ? `${addMonths(now, 1)}-01` : null,
    nextAmount: grows ? 1 : 0,
    years,
    months,
    since,
  };
}

/** What to tell before somebody asks for leave. None of it keeps them from asking. */
export function leaveWarning(
  { kind, from, to }: Pick<Leave, "kind" | "from" | "to">,
  annual: Annual | null,
  now: string = today(),
): string {
  if (!from) return "";
  const days = dDiff(now, from);
  const warnings: string[] = [];
  if (days < 0) warnings.push("지난 날짜예요");
  else if (days < 7) warnings.push(`1주일이 안 남았어요 (D-${days}) · 팀에 미리 알려주세요`);
  const over = annual && costsDays(kind) ? leaveDays({ kind, from, to: to || from }) - annual.left : 0;
  if (annual && over > 0) warnings.push(`남은 연차(${annual.left}일)보다 ${over}일 많아요`);
  return warnings.join(" · ");
}

/** "9/1". */
export const slashDay = (day: string): string => `${Number(day.slice(5, 7))}/${Number(day.slice(8))}`;

/** A piece of a sentence. */
export interface Words {
  text: string;
  bold?: true;
}

/** "법정 15일 +2일 = 17일 · 3일 사용 · 14일 남음", in pieces, as some of it is bold. */
export function annualTxt(annual: Annual | null): Words[] {
  if (!annual) return [];
  const { total, base, adj, used, left, advance, nextAt, nextAmount } = annual;
  const next = `${slashDay(nextAt ?? "")} (+${nextAmount}일)`;
  if (!total) {
    const more = [nextAt && `다음 연차 ${next}`, advance && `미리 쓴 ${advance}일`];
    return [{ text: dotted("아직 발생 전", ...more) }];
  }
  const words: Words[] = [{ text: `법정 ${base}일` }];
  if (adj) words.push({ text: ` ${adj > 0 ? "+" : ""}${adj}일 = ` }, { text: `${total}일`, bold: true });
  words.push({ text: ` · ${used}일 사용 · ` });
  words.push(advance ? { text: `${advance}일 초과`, bold: true } : { text: `${left}일 남음` });
  if (nextAt) words.push({ text: ` · 다음 ${next}` });
  return words;
}

/**
 * Who decides a step. Where the org chart names nobody who is still here, any PM does: without a head of the company,
 * and where somebody has left, be it who asked or who would have approved.
 */
function deciders(staffId: string, step: Status): string[] {
  if (!LV_WAIT.includes(step)) return [];
  const one = find("staff", step === "wait1" ? approverOf(staffId) : ceoId());
  return one ? [one.id] : DB.staff.filter(({ perm }) => perm === "pm").map(({ id }) => id);
}

/**
 * Reads again who decides on a person's leave. On a page that is hours old the org chart may name somebody else, and
 * then nobody would hear of it who can do anything about it.
 */
export async function lookAtDeciders(staffId: string): Promise<void> {
  await lookAgain({ org: "all" });
  const unknown = [approverOf(staffId), ceoId()].filter((id): id is string => !!id && !find("staff", id));
  if (unknown.length) await lookAgain({ staff: unknown });
}

/** The present person decides the leave now. */
export const lvMyTurn = (leave: Leave): boolean => deciders(leave.staff, lvStatus(leave)).includes(S.me);

/** The present person decides now whether an approved leave is withdrawn. */
export const lvChangeMyTurn = ({ staff, change }: Leave): boolean =>
  !!change && deciders(staff, change.status).includes(S.me);

/** Where a person's request begins, for leave as for its withdrawal. */
export const lvFirstStep = (staffId: string): Step => (approverOf(staffId) ? "wait1" : "wait2");

/** A PM takes back anybody's leave; others only what nobody has approved yet, and PMs their own likewise. */
export const lvMayDrop = (leave: Leave): boolean => (leave.staff === S.me ? lvWaiting(leave) : isPM());

/** Approved leave of one's own is called off by the same two steps that approved it. */
export const lvMayAskOff = (leave: Leave): boolean =>
  leave.staff === S.me && lvStatus(leave) === "ok" && !leave.change;

const tell = (who: readonly string[], title: string, desc: string): void => {
  for (const id of who) pushNote(id, { title, desc, go: "roster" });
};

/** Tells whoever decides the leave now. */
export const lvNotify = (leave: Leave, title: string, desc: string): void =>
  tell(deciders(leave.staff, lvStatus(leave)), title, desc);

/** Tells whoever decides now whether the leave is withdrawn. */
export const lvChangeNotify = ({ staff, change }: Leave, title: string, desc: string): void =>
  tell(deciders(staff, change?.status ?? "ok"), title, desc);
