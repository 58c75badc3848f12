import { type Campaign, type Contract, type Influencer, newId } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { digitsOf } from "../../../../../contracts/written-numbers";
import type { PayoutReveal } from "../../../backend/commands-sending";
import { dayOf, today } from "../../base/dates";
import { feeNum } from "../../base/numbers";
import { DB, find, S } from "../../core/store";
import { filmingDay } from "../campaigns/days";
import { payeeBizIdText, payeeIsBiz } from "../influencers/payouts";
import { derivedId } from "../inquiries";
import { ctIsCast } from "./contract";
import { CT_VAR_NAME } from "./holes";

/** The contract with a performer shows masks on screen. Only the paper that leaves has the real numbers. */

/** What the places of a contract hold here. */
const CT_CAST_WORDS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    company: "출연자",
    bizNum: "주민등록번호",
    ceo: "휴대전화",
    address: "촬영 장소",
    program: "프로그램명",
    amount: "출연료 (원)",
    product: "노출 제품 (PPL)",
    usp: "제품 수령 주소",
    channels: "업로드 플랫폼",
    shootDate: "촬영일",
    guide: "은행 및 계좌번호",
  }),
);

/** What a place of this contract is called, with a performer or with an advertiser. */
export function ctWordOf(contract: Pick<Contract, "tpl">): (key: string) => string {
  const words = ctIsCast(contract) ? CT_CAST_WORDS : undefined;
  return (key) => words?.get(key) ?? CT_VAR_NAME.get(key) ?? key;
}

/**
 * The contract with the performer of a round, on one of the templates for them. Its fields hold other things than those
 * of an advertiser's contract, and of the performer's own numbers only the masks.
 */
export function newCastContract(
  round: Campaign,
  performer: Influencer,
  tpl: string,
  now = today(),
): Contract {
  return newRecord("contracts", {
    id: derivedId(round.id, `cast-${newId().slice(-8)}`),
    crm: round.crm,
    tpl,
    company: performer.name,
    ceo: performer.phone,
    bizNum: payeeIsBiz(performer) ? payeeBizIdText(performer) : (performer.rrnMask ?? ""),
    // Where the filming is, no record says: it is written in by hand.
    address: "",
    usp: performer.address.trim(),
    program: [round.brand, round.product].filter(Boolean).join(" ") || round.round,
    product: round.product,
    channels: round.channel,
    guide: [performer.bankName, performer.bankMask].filter(Boolean).join(" "),
    amount: performerFee(round, performer),
    shootDate: filmingDay(round),
    by: S.me,
    at: now,
    updated: now,
  });
}

/** Ends the id of such a contract: no field of it names the round, so its id is derived from the round's. */
const OF_ROUND = /(?<=-)cast-[0-9a-f]{8}$/;

/**
 * What the performer of a round has signed or will sign for it. A contract that names no round is about any of its
 * advertiser's that were there by then.
 */
export const castContractOf = (
  { id, crm, at }: Pick<Campaign, "id" | "crm" | "at">,
  performer: Influencer,
): Contract | undefined =>
  DB.contracts.find((contract) => {
    if (contract.company !== performer.name || contract.status === "void" || !ctIsCast(contract))
      return false;
    const [part] = OF_ROUND.exec(contract.id) ?? [];
    const isForRound = part
      ? contract.id === derivedId(id, part)
      : (!contract.crm || contract.crm === crm) && (!at || !contract.at || dayOf(contract.at) >= at);
    // Somebody else may have the same name.
    return isForRound && (ctCastInf(contract) ?? performer).id === performer.id;
  });

/** Whether a contract is about no other round of theirs. */
export const isForRoundAlone = (contract: Contract, { id }: Campaign, performer: Influencer): boolean =>
  !DB.campaigns.some(
    (other) =>
      other.id !== id && other.cast === performer.id && castContractOf(other, performer) === contract,
  );

/**
 * What somebody gets for a round: agreed for it, or written in their contract, else their usual fee, which may have
 * changed since. 0 while nobody knows.
 */
export function performerFee(round: Campaign, performer: Influencer): number {
  const agreed = round.cast === performer.id && round.castFee;
  const contract = castContractOf(round, performer);
  const written = contract && isForRoundAlone(contract, round, performer) ? contract.amount : 0;
  return agreed || written || feeNum(performer.price);
}

/** The rounds that such a contract may be about. */
export const castRoundsOf = ({ id, company }: Contract): Campaign[] =>
  DB.campaigns.filter((round) => {
    const performer = find("influencers", round.cast);
    return performer?.name === company && castContractOf(round, performer)?.id === id;
  });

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
