import type { MailTemplate } from "../../../../../contracts";
import { DB, S } from "../../core/store";
import { hasReplied, type Recipient } from "./recipients";

/** The standard texts for strangers and for those who have answered. The second id is that of older companies. */
const COLD = ["t-cold", "t1"];
const WARM = ["t-warm", "t2"];

/** One stranger among the recipients, and all get the text for strangers. */
export function recommendedMailTemplate(
  recipients: readonly Partial<Recipient>[],
  templates: readonly MailTemplate[] = DB.templates,
): MailTemplate | undefined {
  const ids = !recipients.length ? COLD.slice(0, 1) : recipients.every(hasReplied) ? WARM : COLD;
  const standard = ids.map((id) => templates.find((template) => template.id === id));
  return standard.find((template) => !!template) ?? templates[0];
}

export const templateShowsPrices = (template: MailTemplate | null | undefined): boolean =>
  !!template && (template.prices || WARM.includes(template.id));

/** The documents of the mail being written show prices when its template does. */
export function applyTemplatePriceMode(template: MailTemplate | null | undefined): void {
  S.prodPrice = templateShowsPrices(template);
}
