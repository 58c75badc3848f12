import type { Campaign, Influencer, Script } from "../../../../../contracts";
import { DB, find } from "../../core/store";
import { feeKnown } from "../influencers/influencer";
import { scriptFilled } from "../scripts/script";
import { DAY_OPEN } from "./round";

/** The script of a round: the one that was chosen, else that of its project. Never one of another round. */
export const campScriptOf = ({ script, proj }: Pick<Campaign, "script" | "proj">): Script | undefined =>
  find("scripts", script) ?? (proj ? DB.scripts.find((one) => one.proj === proj) : undefined);

/** What the advertiser would read of it: nothing while no scene is written. */
export function campShareScriptText(round: Pick<Campaign, "script" | "proj">): string {
  const script = campScriptOf(round);
  return script ? scriptFilled(script) : "";
}

/** What people have noted of a round. That a day is still to be agreed on is our own reminder. */
export const roundNote = ({ note }: Pick<Campaign, "note">): string => note.replace(DAY_OPEN, "").trim();

/**
 * Whether the advertiser reads on their board where this performer lives: only until the product is there. Where the
 * address is kept back from the person, the board may have it all the same.
 */
export const campShowsAddress = (
  { gotProduct }: Pick<Campaign, "gotProduct">,
  performer: Influencer,
): boolean => !gotProduct && (!feeKnown(performer) || !!performer.address.trim());
