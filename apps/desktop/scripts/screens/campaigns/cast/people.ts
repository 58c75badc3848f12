import type { Influencer } from "../../../../../../contracts";
import { byName, dotted } from "../../../base/korean";
import { lastingEach } from "../../../base/lasting-each";
import { lastingOrder } from "../../../base/lasting-order";
import { feeNum, nf } from "../../../base/numbers";
import { searchedAccount } from "../../../domain/accounts";
import { infFollowerText, infFollowerVal, infTier } from "../../../domain/influencers/followers";
import { namedFirst, searchTexts } from "../../../ui/lists/search-key";

/** Performers to choose from, as they are found and compared. */
export interface PerformerCandidate {
  id: string;
  person: Influencer;
  read: string;
  /** What a search goes through. */
  words: string;
  /** Followers in 만; -1 where nothing is written. */
  size: number;
  fee: number;
}

export type PerformerSortKey = "name" | "fol" | "fee";
export interface PerformerSort {
  key: PerformerSortKey;
  /** 1 is ascending. */
  dir: 1 | -1;
}
/** Names from the beginning, followers and fees from the top. */
export const FIRST_DIR: Readonly<Record<PerformerSortKey, PerformerSort["dir"]>> = {
  name: 1,
  fol: -1,
  fee: -1,
};

function wordsOf({ name, instagram, followers, gender }: Influencer, fee: number): string {
  const { key, label } = infTier(followers);
  const amounts = fee > 0 ? [nf(fee), fee, `${Math.round(fee / 10_000)}만`] : [];
  return [name, instagram, followers, infFollowerText(followers), label, key, ...amounts, gender]
    .filter(Boolean)
    .join(" ");
}

/** What is read out of a person, in one text: thousands are gone through whenever the dialog opens. */
const readOf = ({ name, instagram, followers, gender, price }: Influencer): string =>
  `${name} ${instagram} ${followers} ${gender} ${price}`;

export const candidates = lastingEach<Influencer, PerformerCandidate>(
  (person) => {
    const fee = feeNum(person.price);
    const { id, followers } = person;
    const words = wordsOf(person, fee);
    return { id, person, read: readOf(person), words, size: infFollowerVal(followers), fee };
  },
  ({ read }, person) => read === readOf(person),
);

const ORDER: Readonly<Record<PerformerSortKey, (a: PerformerCandidate, b: PerformerCandidate) => number>> = {
  name: (a, b) => byName(a.person.name, b.person.name),
  fol: (a, b) => a.size - b.size,
  fee: (a, b) => a.fee - b.fee,
};

const inOrder = lastingOrder<PerformerCandidate>();

/** Every word has to fit, so that each narrows the others: "마이크로 50만". Enter takes the first: who is called just so. */
export function foundPerformers(
  all: readonly PerformerCandidate[],
  query: string,
  { key, dir }: PerformerSort,
): PerformerCandidate[] {
  const wanted = searchedAccount(query);
  const fits = searchTexts(wanted);
  const found = inOrder(all, (a, b) => ORDER[key](a, b) * dir).filter((one) => fits(one.words));
  // With all that was searched, or any name that only holds the words would stand before a larger following.
  return namedFirst(wanted, found, ({ person, words }) => dotted(person.name, person.instagram, words));
}
