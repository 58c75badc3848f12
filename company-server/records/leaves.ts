import { approverOf, isPM, type OrgUnit, type Principal, type WireRecord } from "../../contracts";
import { forbidden } from "../errors";

/**
 * The steps of a leave, and of calling one off. Where it begins follows from the org chart; who took a step, and when,
 * from who asks: nothing that a page says about these counts.
 */

const DECISION = ["ok1ById", "ok1At", "okById", "okAt", "reject"];
const CANCEL = ["cancelById", "cancelAt", "cancelWhy", "cancelOk1ById", "cancelOk1At"];

const without = (fields: WireRecord, keys: readonly string[]): WireRecord =>
  Object.fromEntries(Object.entries(fields).filter(([key]) => !keys.includes(key)));
const noneOf = (keys: readonly string[]): WireRecord => Object.fromEntries(keys.map((key) => [key, null]));

const firstStep = (org: readonly OrgUnit[], staffId: unknown): string =>
  approverOf(org, String(staffId)) ? "wait1" : "wait2";

/** A leave as it is asked for. Only a PM's is approved at once. */
export function beginLeave(me: Principal, leave: WireRecord, org: readonly OrgUnit[]): WireRecord {
  const waits = leave.status === "wait1" || leave.status === "wait2";
  return {
    ...leave,
    ...(waits && !isPM(me) && { status: firstStep(org, leave.staffId) }),
    ...noneOf([...DECISION, "cancelStatus", ...CANCEL]),
  };
}

/** What a change of a leave comes to. Reasons are taken along with the step that they belong to, and by no other way. */
export function leaveChange(
  me: Principal,
  leave: WireRecord,
  patch: WireRecord,
  { org, now }: { org: readonly OrgUnit[]; now: string },
): WireRecord {
  const changes = (key: string) => Object.hasOwn(patch, key) && patch[key] !== leave[key];
  const by = (who: string, when: string): WireRecord => ({ [who]: me.staffId, [when]: now });
  const result = without(patch, [...DECISION, ...CANCEL]);

  if (changes("status")) {
    Object.assign(result, patch.status === "wait2" ? by("ok1ById", "ok1At") : by("okById", "okAt"));
    if (patch.status === "no") result.reject = patch.reject ?? null;
  } else if (DECISION.some(changes)) throw forbidden("결재한 사람과 사유는 결재할 때만 남길 수 있어요.");

  if (!changes("cancelStatus")) {
    if (CANCEL.some(changes)) throw forbidden("취소 요청은 요청한 사람만 남길 수 있어요.");
  } else if (patch.cancelStatus === null) Object.assign(result, noneOf(CANCEL));
  else if (leave.cancelStatus) Object.assign(result, by("cancelOk1ById", "cancelOk1At"));
  else
    Object.assign(result, noneOf(CANCEL), by("cancelById", "cancelAt"), {
      cancelStatus: firstStep(org, leave.staffId),
      cancelWhy: patch.cancelWhy ?? "",
    });
  return result;
}
