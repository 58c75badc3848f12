import type { Influencer } from "../../../../../contracts";
import { lookAgain } from "../../core/records/read-again";
import { DB } from "../../core/store";
import { toast } from "../../ui/layers/toast";
import { isSameAccount } from "../accounts";

/**
 * Who is in the registry under this account already, which the person is told. Colleagues may have entered them since the
 * page was opened.
 */
export async function knownByAccount(account: string): Promise<Influencer | undefined> {
  if (!account) return undefined;
  await lookAgain({ influencers: "all" });
  const known = DB.influencers.find(({ instagram }) => isSameAccount(instagram, account));
  if (known) toast(`그 계정은 이미 목록에 있어요 — ${known.name}`);
  return known;
}
