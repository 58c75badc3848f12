import { may } from "../../core/access";
import { once } from "../../core/once";
import { findOrTell } from "../../core/records/missing";
import { lookAgain } from "../../core/records/read-again";
import { untilComplete } from "../../core/records/until-complete";
import { toast } from "../../ui/layers/toast";
import { ppOf } from "../proposals/proposal";

/** Proposals are read last, and papers that tell of them would say that there are none. False when they do not come. */
export async function untilProposalsRead(): Promise<boolean> {
  const isRead = await untilComplete(["proposals"]);
  if (!isRead) toast("제안서를 아직 불러오지 못해 만들지 않았어요 — 잠시 뒤 다시 해 주세요");
  return isRead;
}

/**
 * Looks again at what papers for an advertiser are filled from. Colleagues may have agreed on other prices and days
 * since the page was opened.
 */
export const lookAtDeals = (crm: string): Promise<void> =>
  lookAgain({
    crm: [crm],
    proposals: ppOf(crm).map(({ id }) => id),
    campaigns: may("read", "campaigns") ? "all" : [],
  });

/** False where there is nothing to draft: the advertiser is gone, or a press before this one is at it. */
export async function mayDraftContract(crm: string): Promise<boolean> {
  const looked = await once(`contract for ${crm}`, async () => {
    if (!(await untilProposalsRead())) return false;
    await lookAtDeals(crm);
    return !!findOrTell("crm", crm);
  });
  return !!looked;
}
