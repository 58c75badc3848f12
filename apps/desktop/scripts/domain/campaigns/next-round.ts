import type { Campaign } from "../../../../../contracts";
import { 조사 } from "../../base/korean";
import { lookAgain } from "../../core/records/read-again";
import type { Outcome } from "../../core/records/save";
import { toast } from "../../ui/layers/toast";
import { addMade } from "../made";
import { campOf, campWantDate, newRound } from "./round";

/**
 * Whether an advertiser's rounds are all on show. Colleagues, or the registration of an inquiry, may have added the next
 * one since the page was opened: then it shows now, and the person decides again.
 */
export async function knowsRounds(crm: string): Promise<boolean> {
  const known = new Set(campOf(crm).map(({ id }) => id));
  await lookAgain({ campaigns: "all" });
  const added = campOf(crm).find(({ id }) => !known.has(id));
  if (added)
    toast(`그 사이 ${조사(added.round || "진행표", "가")} 추가됐어요 — 더 필요하면 한 번 더 눌러 주세요`);
  return !added;
}

export function addNextRound(crm: string): { round: Campaign; saved: Promise<Outcome> } {
  const round = newRound({ crm, upload: campWantDate(crm) });
  return { round, saved: addMade("campaigns", round) };
}
