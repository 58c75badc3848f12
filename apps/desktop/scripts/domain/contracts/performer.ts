import type { Contract, Influencer } from "../../../../../contracts";
import { digitsOf } from "../../../../../contracts/written-numbers";
import type { PayoutReveal } from "../../../backend/commands-sending";
import { DB } from "../../core/store";
import { payeeIsBiz } from "../influencers/payouts";

/** The contract with a performer shows masks on screen. Only the paper that leaves has the real numbers. */

/** What the places of a contract hold here. */
export const CT_CAST_WORDS: Readonly<Record<string, string>> = {
  company: "출연자",
  ceo: "휴대전화",
  address: "촬영 장소",
  program: "프로그램명",
  amount: "출연료 (원)",
  product: "노출 제품 (PPL)",
  usp: "제품 수령 주소",
  channels: "업로드 플랫폼",
  shootDate: "촬영일",
};

const isBusinessText = (text: string): boolean => text.startsWith("해당 없음");

const isNumberOf = (text: string, person: Influencer): boolean =>
  !text ||
  text === person.rrnMask ||
  (payeeIsBiz(person) && isBusinessText(text) && digitsOf(text) === digitsOf(person.bizNum));

/** The answer of the server, and the phone on record. */
export type Revealed = Pick<PayoutReveal, "rrn" | "bank" | "bankName"> & { phone: string };

/** With whom it is. Nobody where two people fit: one would get the other's number. */
export function ctCastInf(
  { company, bizNum }: Pick<Contract, "company" | "bizNum">,
  people: readonly Influencer[] = DB.influencers,
): Influencer | undefined {
  const [found, ...more] = people.filter((person) => person.name === company && isNumberOf(bizNum, person));
  return more.length ? undefined : found;
}

/**
 * The contract with the real numbers in place of the masks, to be drawn once and never kept. Bank and account come from
 * one answer: the performer may have changed banks since the contract was drafted.
 */
export function ctSwapMasks(contract: Contract, { rrn, bank, bankName, phone }: Revealed): Contract {
  const { bizNum, ceo, guide } = contract;
  return {
    ...contract,
    // Whoever sends invoices is named by their business, also when an older number of theirs is on record.
    bizNum: isBusinessText(bizNum) ? bizNum : rrn || bizNum,
    ceo: phone || ceo,
    guide: bank ? [bankName, bank].filter(Boolean).join(" ") : guide,
  };
}
