import type { Campaign, Influencer } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { dotted } from "../../../base/korean";
import { feeNum } from "../../../base/numbers";
import { isPM } from "../../../core/access";
import { lookAgain } from "../../../core/records/read-again";
import { add, conclude, type Outcome, saveText, stands } from "../../../core/records/save";
import { find, S } from "../../../core/store";
import { ctWasSigned, renewContract } from "../../../domain/contracts/contract";
import { ctSays } from "../../../domain/contracts/holes";
import { castContractOf, isForRoundAlone, performerFee } from "../../../domain/contracts/performer";
import { feeKnown, newInfluencer } from "../../../domain/influencers/influencer";
import { feeMan } from "../../../domain/influencers/payouts";
import { toast } from "../../../ui/layers/toast";

const REFUSED = "서버가 받지 않아 저장하지 못했어요";

/** Enters somebody whom the registry does not have. Nobody comes back where the server refuses. */
export async function registerPerformer(
  name: string,
  account: string,
  fee: number,
): Promise<Influencer | undefined> {
  const person = newInfluencer({
    name,
    instagram: account,
    price: fee ? String(fee) : "",
    contacted: true,
    contactedAt: today(),
    progress: "",
    manager: S.me,
  });
  const outcome = await add("influencers", person);
  if (stands(outcome)) return person;
  toast("서버가 받지 않아 만들지 못했어요");
  return undefined;
}

/** The first fee that is agreed with somebody becomes their usual one; it is never replaced from here. */
export async function keepFirstFee(id: string, fee: number): Promise<boolean> {
  const person = find("influencers", id);
  if (!person || !fee || !feeKnown(person)) return true;
  const outcome = await conclude("influencers", id, (one) => {
    if (!feeNum(one.price)) one.price = String(fee);
  });
  if (outcome === "refused") toast(REFUSED);
  return outcome !== "refused";
}

/** The performer and the fee of a round, as far as the person at its dialog knows. */
export interface Seen extends Pick<Campaign, "cast"> {
  fee: number;
}

export function seenIn(round: Campaign): Seen {
  const performer = find("influencers", round.cast);
  return { cast: round.cast, fee: performer && feeKnown(performer) ? performerFee(round, performer) : 0 };
}

function newsSince(seen: Seen, { cast, fee }: Seen): string {
  if (cast === seen.cast) return `출연료가 ${fee ? `${feeMan(fee)}원으로 ` : ""}바뀌었어요`;
  if (!cast) return "출연자가 빠졌어요";
  const name = find("influencers", cast)?.name;
  return `${name ? `${name}님` : "다른 분"}으로 정해졌어요`;
}

/**
 * Whether nobody has decided on the performer meanwhile. Where a colleague has, the person reads so, and their next press
 * counts.
 */
export async function isAsSeen(roundId: string, seen: Seen): Promise<boolean> {
  await lookAgain({ campaigns: [roundId] });
  const round = find("campaigns", roundId);
  const now = round && seenIn(round);
  if (!now || (now.cast === seen.cast && now.fee === seen.fee)) return true;
  toast(`그 사이 ${newsSince(seen, now)} — 그래도 바꾸려면 한 번 더 눌러 주세요`);
  Object.assign(seen, now);
  return false;
}

/** Puts somebody into a round. The fee is agreed for this round: their usual one may change later. */
export async function cast(roundId: string, person: Influencer, fee: number): Promise<Outcome> {
  const outcome = await conclude("campaigns", roundId, (round) => {
    round.cast = person.id;
    if (feeKnown(person) && fee !== (round.castFee || 0)) round.castFee = fee || null;
  });
  toast(saveText(outcome, "", REFUSED));
  return outcome;
}

/** A fee that was agreed anew goes into the contract as long as nobody has signed it. */
async function renewFee(round: Campaign, person: Influencer): Promise<string> {
  const { castFee: fee } = round;
  const contract = castContractOf(round, person);
  if (!fee || !contract || contract.amount === fee) return "";
  const isMeant = isForRoundAlone(contract, round, person) && ctSays(contract, "amount");
  const outcome = await conclude("contracts", contract.id, (one) => {
    if (!isMeant || ctWasSigned(one)) return;
    one.amount = fee;
    renewContract(one);
  });
  const now = find("contracts", contract.id);
  if (!now) return "";
  return now.amount === fee
    ? saveText(outcome, `출연 계약서 금액도 바꿨어요${now.pdfAt ? " — PDF 를 다시 만들어 주세요" : ""}`)
    : `${ctWasSigned(now) ? "서명된 " : ""}출연 계약서는 그대로예요`;
}

/**
 * Brings the contract of a round up to what was just decided. Says what became of it, and of that with somebody who
 * performs there no longer: both lie on another screen.
 */
export async function settleContracts(roundId: string, seen: Seen): Promise<string> {
  const decided = find("campaigns", roundId);
  const isReplaced = decided?.cast !== seen.cast;
  // Where neither person nor fee is new, another amount may have been written into the contract on purpose.
  if (!isPM() || (!isReplaced && (decided?.castFee || 0) === seen.fee)) return "";
  await lookAgain({ contracts: "all", ctTemplates: "all" });
  const round = find("campaigns", roundId);
  if (!round) return "";
  const person = find("influencers", round.cast);
  const former = isReplaced ? find("influencers", seen.cast) : undefined;
  return dotted(
    person && (await renewFee(round, person)),
    former && castContractOf(round, former) && `${former.name}님 출연 계약서가 서류에 남아 있어요`,
  );
}

export async function uncast(roundId: string): Promise<Outcome> {
  const outcome = await conclude("campaigns", roundId, (round) => {
    round.cast = null;
    if (isPM() && round.castFee) round.castFee = null;
  });
  toast(saveText(outcome, "", "서버가 받지 않아 빼지 못했어요"));
  return outcome;
}
