import type { Campaign, Influencer } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { feeNum } from "../../../base/numbers";
import { isPM } from "../../../core/access";
import { lookAgain } from "../../../core/records/read-again";
import { add, conclude, type Outcome, saveText, stands } from "../../../core/records/save";
import { find, S } from "../../../core/store";
import { performerFee } from "../../../domain/campaigns/round";
import { ctWasSigned, renewContract } from "../../../domain/contracts/contract";
import { castContractOf } from "../../../domain/contracts/performer";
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
export type Seen = Pick<Campaign, "cast" | "castFee">;

function newsSince({ cast }: Seen, now: Seen): string {
  if (now.cast === cast) return `출연료가 ${now.castFee ? `${feeMan(now.castFee)}원으로 ` : ""}바뀌었어요`;
  if (!now.cast) return "출연자가 빠졌어요";
  const name = find("influencers", now.cast)?.name;
  return `${name ? `${name}님` : "다른 분"}으로 정해졌어요`;
}

/**
 * Whether nobody has decided on the performer meanwhile. Where a colleague has, the person reads so, and their next press
 * counts.
 */
export async function isAsSeen(roundId: string, seen: Seen): Promise<boolean> {
  await lookAgain({ campaigns: [roundId] });
  const now = find("campaigns", roundId);
  if (!now || (now.cast === seen.cast && (now.castFee || 0) === (seen.castFee || 0))) return true;
  toast(`그 사이 ${newsSince(seen, now)} — 그래도 바꾸려면 한 번 더 눌러 주세요`);
  Object.assign(seen, { cast: now.cast, castFee: now.castFee });
  return false;
}

/** Puts somebody into a round. The fee is agreed for this round: their usual one may change later. */
export async function cast(roundId: string, person: Influencer, fee: number): Promise<Outcome> {
  const outcome = await conclude("campaigns", roundId, (round) => {
    round.cast = person.id;
    if (!feeKnown(person)) return;
    const own = fee || null;
    if (own !== (round.castFee ?? null)) round.castFee = own;
  });
  toast(saveText(outcome, "", REFUSED));
  return outcome;
}

/**
 * A fee that was agreed anew goes into the contract as long as nobody has signed it. Says what became of it, as the paper
 * lies on another screen.
 */
export async function renewContractFee(roundId: string, seen: Seen): Promise<string> {
  const round = find("campaigns", roundId);
  const person = find("influencers", round?.cast);
  if (!round || !person) return "";
  const fee = performerFee(round, person);
  const isSame = seen.cast === person.id && performerFee(seen, person) === fee;
  if (!fee || isSame) return "";
  await lookAgain({ contracts: "all" });
  const contract = castContractOf(round, person);
  if (!contract || contract.amount === fee) return "";
  if (ctWasSigned(contract)) return `서명된 출연 계약서는 ${feeMan(contract.amount)}원 그대로예요`;
  const outcome = await conclude("contracts", contract.id, (one) => {
    if (ctWasSigned(one)) return;
    one.amount = fee;
    renewContract(one);
  });
  return saveText(outcome, `출연 계약서도 ${feeMan(fee)}원으로 바꿨어요`);
}

export async function uncast(roundId: string): Promise<Outcome> {
  const outcome = await conclude("campaigns", roundId, (round) => {
    round.cast = null;
    if (isPM() && round.castFee) round.castFee = null;
  });
  toast(saveText(outcome, "", "서버가 받지 않아 빼지 못했어요"));
  return outcome;
}
