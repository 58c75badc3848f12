import type { Influencer } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { feeNum } from "../../../base/numbers";
import { isPM } from "../../../core/access";
import { add, conclude, type Outcome, saveText, stands } from "../../../core/save";
import { find, S } from "../../../core/store";
import { feeKnown, newInfluencer } from "../../../domain/influencers/influencer";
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

/** Puts somebody into a round. A fee that differs from their usual one holds for this round alone. */
export async function cast(roundId: string, person: Influencer, fee: number): Promise<Outcome> {
  const usual = feeNum(find("influencers", person.id)?.price ?? person.price);
  const outcome = await conclude("campaigns", roundId, (round) => {
    round.cast = person.id;
    if (!feeKnown(person)) return;
    const own = fee && fee !== usual ? fee : null;
    if (own !== (round.castFee ?? null)) round.castFee = own;
  });
  toast(saveText(outcome, "", REFUSED));
  return outcome;
}

export async function uncast(roundId: string): Promise<Outcome> {
  const outcome = await conclude("campaigns", roundId, (round) => {
    round.cast = null;
    if (isPM() && round.castFee) round.castFee = null;
  });
  toast(saveText(outcome, "", "서버가 받지 않아 빼지 못했어요"));
  return outcome;
}
