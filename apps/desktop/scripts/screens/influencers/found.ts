import type { Influencer } from "../../../../../contracts";
import { fmtPhone } from "../../base/contact";
import { byName } from "../../base/korean";
import { lastingOrder } from "../../base/lasting-order";
import { DB, find, S } from "../../core/store";
import { searchedAccount } from "../../domain/accounts";
import { infFollowerText, infFollowerVal, infTier } from "../../domain/influencers/followers";
import { managerOf } from "../../domain/influencers/influencer";
import { payoutHas } from "../../domain/influencers/payouts";
import { rowInUse } from "../../ui/fields/cells";
import { searchTexts } from "../../ui/lists/search-key";
import { type InfluencerSort, type InfluencerSortKey, NOBODY, STEP } from "./state";

/** The words are looked for as one piece: the search would take each by itself. */
const asOne = (text: string): string => text.trim().replace(/\s+/g, "_");

function searchTest(typed: string): (person: Influencer) => boolean {
  const words = searchedAccount(typed);
  const fits = searchTexts(asOne(words));
  // A single word needs no such care, and thousands of people are gone through.
  return /\s/.test(words) ? (person) => fits(asOne(textOf(person))) : (person) => fits(textOf(person));
}

function textOf(person: Influencer): string {
  const { name, manager, followers, instagram, progress, note, phone, address, bizName, bizNum } = person;
  const about = [
    name,
    manager,
    find("staff", managerOf(person))?.name,
    followers,
    infFollowerText(followers),
  ];
  const numbers = [phone, phone && fmtPhone(phone)];
  return [...about, instagram, progress, note, ...numbers, address, bizName, bizNum].join(" ");
}

/** How the list is sorted now; not at all means the newest first. */
export function sortNow(): InfluencerSort | undefined {
  if (S.infPayoutOnly) return S.infSort ?? { key: "payoutAt", dir: -1 };
  // Its column is there with the payouts alone.
  return S.infSort?.key === "payoutAt" ? undefined : S.infSort;
}

const SORT_BY: Record<InfluencerSortKey, (person: Influencer) => string | number> = {
  name: ({ name }) => name,
  followers: ({ followers }) => infFollowerVal(followers),
  progress: ({ progress }) => progress ?? "",
  contacted: ({ contacted }) => Number(!!contacted),
  mailing: ({ mailing }) => Number(!!mailing),
  payoutAt: ({ payoutAt }) => Date.parse(payoutAt ?? "") || 0,
};

const newestFirst = (a: Influencer, b: Influencer): number => {
  const [dayA, dayB] = [a.added ?? "", b.added ?? ""];
  if (dayA !== dayB) return dayA < dayB ? 1 : -1;
  return a.id < b.id ? 1 : -1;
};

const inOrder = lastingOrder<Influencer>();

function sorted(people: readonly Influencer[]): readonly Influencer[] {
  const sort = sortNow();
  if (!sort) return inOrder(people, newestFirst);
  const { key, dir } = sort;
  return people
    .map((person) => ({ person, value: SORT_BY[key](person) }))
    .sort(({ value: a }, { value: b }) => {
      if (typeof a === "string" || typeof b === "string") return dir * byName(String(a), String(b));
      // Nobody knows when they handed it in: last, whichever way the others stand.
      if (key === "payoutAt" && (!a || !b)) return Number(!a) - Number(!b);
      return dir * (a - b);
    })
    .map(({ person }) => person);
}

const inUse = (): string | undefined => rowInUse("#inf-table");

/** Whom the screen lists, before it is cut to what is shown. */
export function foundInfluencers(): readonly Influencer[] {
  const { infTierF: tier = "all", infMgr: manager = "all", infQ, infMailOnly, infPayoutOnly } = S;
  const fits = infQ ? searchTest(infQ) : undefined;
  const written = inUse();
  const isListed = (person: Influencer): boolean =>
    (tier === "all" || infTier(person.followers).key === tier) &&
    (manager === "all" || managerOf(person) === (manager === NOBODY ? "" : manager)) &&
    (!infMailOnly || !!person.mailing) &&
    (!infPayoutOnly || payoutHas(person)) &&
    (!fits || fits(person));
  return sorted(DB.influencers.filter((person) => person.id === written || isListed(person)));
}

/** The first of them, and whoever is being written about further down. */
export function shownInfluencers(found: readonly Influencer[]): readonly Influencer[] {
  const written = inUse();
  const most = S.infMore ?? STEP;
  return found.filter(({ id }, at) => at < most || id === written);
}
