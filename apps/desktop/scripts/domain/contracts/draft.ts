import { may } from "../../core/access";
import { findOrTell } from "../../core/missing";
import { once } from "../../core/once";
import { lookAgain } from "../../core/read-again";
import { beforeChange } from "../../core/save";
import { ppOf } from "../proposals/proposal";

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
    await beforeChange(lookAtDeals(crm));
    return !!findOrTell("crm", crm);
  });
  return !!looked;
}
