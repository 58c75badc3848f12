import type { Influencer } from "../../../../../../../contracts";
import { byName } from "../../../../base/korean";
import { lastingOrder } from "../../../../base/lasting-order";
import { DB, S } from "../../../../core/store";
import { infFollowerVal } from "../../../../domain/influencers/followers";
import { managerName, 제안거절 } from "../../../../domain/influencers/influencer";
import { byFollowers } from "../../../../domain/sending/lineup";
import type { FollowerRange, LineupSort } from "../state";

/** Everybody who has a name, and whom nobody may offer. */
export function lineupCandidates(): { open: Influencer[]; refused: number } {
  const named = DB.influencers.filter(({ name }) => !!name);
  const open = named.filter((person) => !제안거절(person));
  return { open, refused: named.length - open.length };
}

/** In units of 10,000 followers. */
const RANGES: Record<Exclude<FollowerRange, "all">, (value: number) => boolean> = {
  u1: (value) => value < 1,
  mid: (value) => value >= 1 && value < 10,
  high: (value) => value >= 10,
};

const ageOf = ({ added, id }: Influencer): string => added || id;
const byAge = (a: Influencer, b: Influencer): number =>
  ageOf(a) < ageOf(b) ? 1 : ageOf(a) > ageOf(b) ? -1 : 0;
const inOrder = lastingOrder<Influencer>();
const SORTS: Record<LineupSort, (people: readonly Influencer[]) => readonly Influencer[]> = {
  new: (people) => inOrder(people, byAge),
  fol: byFollowers,
  name: (people) => people.toSorted((a, b) => byName(String(a.name), String(b.name))),
};

/** Those that fit what is chosen above the list, in its order. */
export function listed(open: readonly Influencer[]): readonly Influencer[] {
  const { mailInfRange = "all", mailInfMgr = "all", mailInfSort = "new" } = S;
  const inRange = mailInfRange === "all" ? undefined : RANGES[mailInfRange];
  const fits = open.filter(
    (person) =>
      (!inRange || inRange(infFollowerVal(person.followers))) &&
      (mailInfMgr === "all" || managerName(person) === mailInfMgr),
  );
  return SORTS[mailInfSort](fits);
}
