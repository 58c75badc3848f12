import { find, S } from "../../apps/desktop/scripts/core/store";
import { loadMailHTML } from "../../apps/desktop/scripts/pieces/documents/mail/designs";
import { mailFill, mailSubject } from "../../apps/desktop/scripts/pieces/documents/mail/fill";
import { MAIL_ASSETS } from "../../apps/desktop/scripts/pieces/documents/mail/papers";

/** Prepares a mail, as its screen does. */
export const write = (mail: Partial<typeof S>): void => void Object.assign(S, mail);

const brandOf = (id: string) => {
  const brand = find("crm", id);
  if (!brand) throw new Error(`no advertiser ${id}`);
  return brand;
};

/** A mail to an advertiser as it leaves. */
export async function mail(template: string, recipient: string) {
  const brand = brandOf(recipient);
  const { subject, body } = find("templates", template) ?? { subject: "", body: "" };
  return {
    to: brand.email,
    subject: mailSubject(subject, brand),
    text: mailFill(body, brand, { sent: true }),
    html: mailFill(await loadMailHTML(template), brand, { html: true, sent: true }),
  };
}

/** A document as it is made for one recipient. */
export function paper(kind: keyof typeof MAIL_ASSETS, recipient: string): string {
  S.mailFor = brandOf(recipient);
  const page = MAIL_ASSETS[kind].build();
  S.mailFor = undefined;
  return page;
}
