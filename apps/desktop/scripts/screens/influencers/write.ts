import type { Influencer } from "../../../../../contracts";
import { amountIn } from "../../../../../contracts/amounts";
import { today } from "../../base/dates";
import { 조사 } from "../../base/korean";
import { nf } from "../../base/numbers";
import { infBaseRate, infTier } from "../../domain/influencers/followers";
import { feeKnown, 제안거절 } from "../../domain/influencers/influencer";
import { toast } from "../../ui/layers/toast";
import { influencerName } from "./payouts";
import { REFUSES } from "./table";

/** How the fields of the table and of the sheet belong to a person. */

export function readField(person: Influencer, field: string): string {
  const value = Reflect.get(person, field);
  if (field === "mailing" && 제안거절(person)) return "";
  return value === true ? "true" : String(value || "");
}

export function writeField(person: Influencer, field: string, text: string): void {
  if (field === "contacted") {
    person.contacted = !!text;
    // The first day is the one that counts.
    if (text) person.contactedAt ||= today();
  } else if (field === "mailing") {
    // They may have refused while the box was on screen.
    if (text && 제안거절(person)) toast(`${조사(influencerName(person), "은")} ${REFUSES}`);
    else person.mailing = !!text;
  } else Reflect.set(person, field, text);
}

/** Somebody without a fee gets that of their size. One that is there was agreed, and stays. */
export function fillFee(person: Influencer, field: string): void {
  if (field !== "followers" || person.price || !feeKnown(person)) return;
  const fee = infBaseRate(person.followers);
  if (!fee) return;
  person.price = String(fee);
  toast(`${infTier(person.followers).label} 기본 단가 ${nf(fee / 10_000)}만원을 넣었어요`);
}

/** What stands below the fee: the amount in full, or the one that would come by itself. */
export function feeNote({ price, followers }: Influencer): string {
  if (price) {
    const fee = amountIn(price);
    return fee
      ? `${nf(fee)}원`
      : fee === undefined
        ? "금액으로 읽지 못해요 — 50만원, 500,000처럼 적어 주세요"
        : "";
  }
  const base = infBaseRate(followers);
  return base
    ? `${infTier(followers).label} 구간 기본 ${nf(base)}원 — 팔로워를 고치면 자동으로 들어갑니다`
    : "30만 이상은 별도 협의예요";
}
