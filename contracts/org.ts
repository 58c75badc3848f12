import type { WireRecord } from "./entity";
import { ENUM_VALUES, type EnumOf } from "./enums";
import type { OrgUnit } from "./kinds/people";

/** Most senior first. */
export const RANK_ORDER = ENUM_VALUES.orgRank;

const MAX_LEVELS_UP = 20;

/** The people on a department's jobs, in order of appearance. */
export const orgPeople = (unit: OrgUnit): string[] => [
  ...new Set((unit.jobs ?? []).flatMap((job) => job.who ?? [])),
];

/** A missing or unknown rank reads as "member". */
export const orgRankOf = (unit: OrgUnit, staffId: string): EnumOf<"orgRank"> =>
  RANK_ORDER.find((rank) => rank === unit.ranks?.[staffId]) ?? "member";

export const rankIndex = (unit: OrgUnit, staffId: string): number =>
  RANK_ORDER.indexOf(orgRankOf(unit, staffId));

/** The head of the company. A rank counts only while its person holds a job in that department. */
export function ceoId(org: readonly OrgUnit[]): string | null {
  for (const unit of org) {
    const people = orgPeople(unit);
    const ceo = Object.keys(unit.ranks ?? {}).find((id) => unit.ranks[id] === "ceo" && people.includes(id));
    if (ceo) return ceo;
  }
  return null;
}

interface Superior {
  staffId: string;
  rank: number;
}

/** The least senior of those given; the first of equals. */
const leastSenior = (superiors: readonly Superior[]): Superior | undefined =>
  superiors.reduce<Superior | undefined>(
    (least, one) => (least && least.rank >= one.rank ? least : one),
    undefined,
  );

/** Who stands next above a person in one department, or in the nearest department above that has anybody. */
function superiorIn(org: readonly OrgUnit[], home: OrgUnit, staffId: string): Superior | undefined {
  const others = (unit: OrgUnit): Superior[] =>
    orgPeople(unit)
      .filter((id) => id !== staffId)
      .map((id) => ({ staffId: id, rank: rankIndex(unit, id) }));

  const own = rankIndex(home, staffId);
  let found = leastSenior(others(home).filter(({ rank }) => rank < own));
  let unit: OrgUnit | undefined = home;
  for (let level = 0; !found && level < MAX_LEVELS_UP; level++) {
    const above: string | null = unit.parent;
    unit = org.find(({ id }) => id === above);
    if (!unit) return undefined;
    found = leastSenior(others(unit));
  }
  return found;
}

/** Who approves a person's leave first: the least senior superior over all posts the person holds. */
export function approverOf(org: readonly OrgUnit[], staffId: string): string | null {
  if (!staffId) return null;
  const superiors = org
    .filter((unit) => orgPeople(unit).includes(staffId))
    .flatMap((unit) => superiorIn(org, unit, staffId) ?? []);
  return leastSenior(superiors)?.staffId ?? null;
}

/** A leave as its rules want it: with who approves its first step, and with the head of the company. */
export const withApprovers = (leave: WireRecord, org: readonly OrgUnit[]): WireRecord => ({
  ...leave,
  __approverId: approverOf(org, String(leave.staffId)),
  __ceoId: ceoId(org),
});
