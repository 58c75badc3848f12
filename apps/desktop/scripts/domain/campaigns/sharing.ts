import type { Campaign, Script } from "../../../../../contracts";
import { DB, find } from "../../core/store";
import { DRAFT_REST } from "../scripts/draft";
import { scriptFilled } from "../scripts/script";

/** The script of a round: the one that was chosen, else that of its project. Never one of another round. */
export const campScriptOf = ({ script, proj }: Pick<Campaign, "script" | "proj">): Script | undefined =>
  find("scripts", script) ?? (proj ? DB.scripts.find((one) => one.proj === proj) : undefined);

/** What the advertiser would read of it: nothing while no scene is written. */
export function campShareScriptText(round: Pick<Campaign, "script" | "proj">): string {
  const script = campScriptOf(round);
  return script ? scriptFilled(script) : "";
}

/** What people have noted, without what is left of the machine's draft. */
export const notedByPeople = ({ note }: Pick<Script, "note">): string =>
  (note ?? "").split(DRAFT_REST, 1)[0]?.trim() ?? "";
