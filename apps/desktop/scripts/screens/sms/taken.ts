import { smsFill } from "../../../../../contracts/sms-policy";
import { changeAll, type Outcome } from "../../core/records/save";
import { find } from "../../core/store";
import { newAct } from "../../domain/acts";
import { nameInText, type Target, unpick } from "../../domain/sending/text-recipients";

export interface Message {
  text: string;
  ad: boolean;
}

const LOGGED_SIGNS = 120;

/**
 * The server has them: they are chosen no longer, and the log of each advertiser tells of the message, if any has left.
 * One step and one draw, however many there are.
 */
export function noteTaken(
  targets: readonly Target[],
  { text, ad }: Message,
  hasLeft: boolean,
): { logged: number; outcome: Promise<Outcome> } {
  unpick(targets);
  const acts = targets.flatMap((target) => {
    if (!hasLeft || !find("crm", target.crmId)) return [];
    const said = Array.from(smsFill(text, { name: nameInText(target) }))
      .slice(0, LOGGED_SIGNS)
      .join("");
    return newAct("sms", { crm: target.crmId, title: "문자 발송", desc: said + (ad ? " · 광고성" : "") });
  });
  return { logged: acts.length, outcome: changeAll((step) => step.add("acts", acts)) };
}
