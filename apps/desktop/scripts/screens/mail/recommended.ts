import { find, S } from "../../core/store";
import { mailTab } from "../../domain/sending/mail-tabs";
import { applyTemplatePriceMode, recommendedMailTemplate } from "../../domain/sending/templates";
// Declares the draft.
import "./state";

/** Nobody has written anything of their own yet. */
export function isUntouched(): boolean {
  if (!S.mailDraft) return true;
  const template = find("templates", S.mailTpl);
  return template?.subject === S.mailDraft.subject && template.body === S.mailDraft.body;
}

/** Other people are chosen: as long as nobody has written in it, the mail to many takes the text that suits them. */
export function syncRecommendedDraft(): void {
  if (mailTab() === "chat" || !isUntouched()) return;
  const template = recommendedMailTemplate((S.mailTo ?? []).flatMap((id) => find("crm", id) ?? []));
  if (!template) return;
  S.mailTpl = template.id;
  S.mailDraft = { subject: template.subject, body: template.body };
  applyTemplatePriceMode(template);
}
