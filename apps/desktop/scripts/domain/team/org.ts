import type { EnumOf, OrgJob, OrgUnit } from "../../../../../contracts";
import * as chart from "../../../../../contracts/org";
import { DB } from "../../core/store";

export { orgPeople, orgRankOf } from "../../../../../contracts/org";

/** What a rank is called, most senior first. */
export const ORG_RANK: Record<EnumOf<"orgRank">, string> = {
  ceo: "대표",
  head: "본부장",
  div: "사업부장",
  lead: "팀장",
  member: "팀원",
};

/** Colours of the departments at the top, in turn. Those below have the colour of theirs. */
export const OG_HUES = [
  "var(--accent)",
  "var(--purple)",
  "var(--red)",
  "var(--teal)",
  "var(--orange)",
  "#d6409f",
  "var(--green)",
] as const;

type Org = readonly OrgUnit[];

/** Who approves a person's leave first, and who leads the company: the server judges by the same rules. */
export const approverOf = (staffId: string, org: Org = DB.org): string | null =>
  chart.approverOf(org, staffId);
export const ceoId = (org: Org = DB.org): string | null => chart.ceoId(org);
export const isCEO = (staffId: string, org: Org = DB.org): boolean => !!staffId && ceoId(org) === staffId;

/**
 * The department above one. There is none where the parent is gone, and none above the first of a ring: two people make
 * one when they move departments under each other at once, and nobody would ever see those again.
 */
export function orgAbove(unit: OrgUnit, org: Org = DB.org): OrgUnit | null {
  const parentOf = (one: OrgUnit) => org.find(({ id }) => id === one.parent);
  const passed = [unit];
  let next = parentOf(unit);
  for (; next && !passed.includes(next); next = parentOf(next)) passed.push(next);
  const isFirstOfRing = next === unit && org.find((one) => passed.includes(one)) === unit;
  return isFirstOfRing ? null : (parentOf(unit) ?? null);
}

/** All departments above one, the nearest first. */
export function orgPath(unit: OrgUnit, org: Org = DB.org): OrgUnit[] {
  const above = orgAbove(unit, org);
  return above ? [above, ...orgPath(above, org)] : [];
}

/** The departments right below one; those at the top for null. */
export const orgKids = (parentId: string | null, org: Org = DB.org): OrgUnit[] =>
  org.filter((unit) => (orgAbove(unit, org)?.id ?? null) === parentId);

/** Each post of a person. Several in one department are possible, and several departments. */
export const orgOf = (staffId: string, org: Org = DB.org): { unit: OrgUnit; job: OrgJob }[] =>
  org.flatMap((unit) =>
    (unit.jobs ?? []).filter(({ who }) => who?.includes(staffId)).map((job) => ({ unit, job })),
  );

/** Who is shown as the head of a department: its most senior person, the first of equals. */
export const orgLeadOf = (unit: OrgUnit): string | null =>
  chart.orgPeople(unit).sort((a, b) => chart.rankIndex(unit, a) - chart.rankIndex(unit, b))[0] ?? null;
