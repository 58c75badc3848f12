import type { MailTemplate } from "../../../../../contracts";
import { 조사 } from "../../base/korean";
import { S } from "../../core/store";
import { mailTab } from "../../domain/sending/mail-tabs";
import { applyTemplatePriceMode, recommendedMailTemplate } from "../../domain/sending/templates";
import { everybody } from "./bulk/people";
import { isAsTaken, takenFrom } from "./draft";
// Declares the draft.
import "./state";

/** The text that suits everybody on the list. A typed address is a stranger's, and strangers read no prices. */
export const recommended = (): MailTemplate | undefined => recommendedMailTemplate(everybody());

/** Nobody has written anything of their own yet. */
export const isMailUntouched = (): boolean => !S.mailDraft || isAsTaken(S.mailDraft);

/**
 * Other people are chosen: as long as nobody has written in it, the mail to many takes the text that suits them. Gives
 * what to tell of that, where another text stood there before.
 */
export function syncRecommendedDraft(): string {
  if (mailTab() === "chat" || !isMailUntouched()) return "";
  const template = recommended();
  if (!template) return "";
  const isOther = !!S.mailTpl && S.mailTpl !== template.id;
  const { id, name } = template;
  S.mailTpl = id;
  S.mailDraft = takenFrom(template);
  applyTemplatePriceMode(template);
  const prices = S.prodPrice ? "단가 포함" : "단가 숨김";
  return isOther ? `글을 ${조사(`「${name}」`, "로")} 바꿨어요(${prices})` : "";
}
