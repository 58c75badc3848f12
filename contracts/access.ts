import type { WireRecord } from "./entity";
import { hasMenu, isPM, leadUp, POLICIES, type Policy, type Principal, type Rule } from "./policy";

const policyOf = (entity: string): Policy | undefined =>
  Object.hasOwn(POLICIES, entity) ? POLICIES[entity] : undefined;

export function evalRule(rule: Rule, me: Principal, policy: Policy, record?: WireRecord): boolean {
  const owns = () => record !== undefined && (policy.owners?.(record) ?? []).includes(me.staffId);
  switch (rule) {
    case "anyLinked":
      return true;
    case "pmOnly":
      return isPM(me);
    case "leadUp":
      return leadUp(me);
    case "ownerOnly":
    case "recipientOnly":
      return owns();
    case "pmOrOwner":
      return isPM(me) || owns();
    case "serverOnly":
    case "none":
      return false;
    default:
      return hasMenu(me, rule);
  }
}

export function canRead(me: Principal, entity: string, record?: WireRecord): boolean {
  const policy = policyOf(entity);
  if (!policy || !evalRule(policy.read, me, policy, record)) return false;
  return !record || (policy.rowVisible?.(record, me) ?? true);
}

/** Whether a field that only changes in certain steps may go from one value to another. */
function isStep(
  { transitions = [] }: Policy,
  me: Principal,
  record: WireRecord,
  field: string,
  [before, after]: [unknown, unknown],
): boolean {
  const step = transitions.find(
    ({ field: own, from, to }) =>
      own === field && from.includes(String(before)) && to.includes(String(after)),
  );
  return step?.allow(me, record) === true;
}

/**
 * Judges the record as the server will store it, creator included. What may be changed right after may come along: a
 * page that has not heard of its new record sends both as one.
 */
export function canCreate(me: Principal, entity: string, record: WireRecord): boolean {
  const policy = policyOf(entity);
  if (!policy || !evalRule(policy.create, me, policy, record)) return false;
  if (policy.rowWritable?.(record, me) === false || policy.rowCreatable?.(record, me) === false) return false;
  return (policy.serverOnlyOnCreate ?? []).every(
    (key) => (record[key] ?? "") === "" || isStep(policy, me, record, key, [null, record[key]]),
  );
}

export interface UpdateAnswer {
  allowed: boolean;
  reason: "ok" | "rule" | "row" | "fields" | "transition";
}

const refused = (reason: UpdateAnswer["reason"]): UpdateAnswer => ({ allowed: false, reason });

export function canUpdate(
  me: Principal,
  entity: string,
  stored: WireRecord,
  patch: WireRecord,
): UpdateAnswer {
  const policy = policyOf(entity);
  if (!policy) return refused("rule");
  if (!canRead(me, entity, stored)) return refused("row");
  if (!evalRule(policy.update, me, policy, stored)) return refused("rule");
  if (policy.rowWritable?.(stored, me) === false) return refused("row");

  const writable = policy.writableFields?.(me, stored) ?? "all";
  if (writable !== "all" && Object.keys(patch).some((key) => !writable.includes(key)))
    return refused("fields");
  const changes = (key: string) => Object.hasOwn(patch, key) && patch[key] !== stored[key];
  if (policy.fixedFields?.(me, stored).some(changes)) return refused("fields");

  const guarded = new Set(policy.transitions?.map(({ field }) => field));
  for (const field of guarded)
    if (changes(field) && !isStep(policy, me, stored, field, [stored[field], patch[field]]))
      return refused("transition");
  return { allowed: true, reason: "ok" };
}

function canRemove(me: Principal, entity: string, stored: WireRecord, action: "delete" | "restore"): boolean {
  const policy = policyOf(entity);
  if (!policy || !canRead(me, entity, stored)) return false;
  const rule = policy[action] ?? policy.delete;
  if (!evalRule(rule, me, policy, stored) && !policy.mayAlsoDelete?.(stored, me)) return false;
  return (policy.rowDeletable ?? policy.rowWritable)?.(stored, me) ?? true;
}

export const canDelete = (me: Principal, entity: string, stored: WireRecord): boolean =>
  canRemove(me, entity, stored, "delete");

export const canRestore = (me: Principal, entity: string, stored: WireRecord): boolean =>
  canRemove(me, entity, stored, "restore");

/** Company settings, each written whole under its key. The company deck is for PMs alone. */
export const canWriteMetadata = (me: Principal, key: string): boolean =>
  isPM(me) || (leadUp(me) && key !== "deck");
