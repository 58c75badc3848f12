import { findOrTell } from "../../core/missing";
import { once } from "../../core/once";
import { lookAgain } from "../../core/read-again";
import { beforeChange } from "../../core/save";
import { campOf } from "../campaigns/round";
import { ppOf } from "../proposals/proposal";

const idsOf = (records: readonly { id: string }[]): string[] => records.map(({ id }) => id);

/**
 * Looks again at what a contract with this advertiser takes its amount, its day and its party from: colleagues may have
 * changed them since the page was opened. False where there is nothing to draft: the advertiser is gone, or a press
 * before this one is at it.
 */
export async function mayDraftContract(crm: string): Promise<boolean> {
  const concerned = { crm: [crm], proposals: idsOf(ppOf(crm)), campaigns: idsOf(campOf(crm)) };
  const looked = await once(`contract for ${crm}`, async () => {
    await beforeChange(lookAgain(concerned));
    return !!findOrTell("crm", crm);
  });
  return !!looked;
}
