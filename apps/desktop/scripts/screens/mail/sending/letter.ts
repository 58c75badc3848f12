import type { MailTemplate } from "../../../../../../contracts";
import { S } from "../../../core/store";
import { lineupNamesFor, mailLineup } from "../../../domain/sending/lineup";
import type { Recipient } from "../../../domain/sending/recipients";
import { loadMailHTML } from "../../../pieces/documents/mail/designs";
import { mailFill, mailSubject } from "../../../pieces/documents/mail/fill";

/** What somebody has written, with its placeholders. */
export interface Writing {
  subject: string;
  body: string;
  template?: MailTemplate | undefined;
  /** Whether the public sales plan that it names is the one with prices. */
  prices: boolean;
}

/** The mail that one recipient gets, and what the thread and the history say of it. */
export interface Letter {
  to: string;
  subject: string;
  text: string;
  html?: string;
  /** Names of the influencers that the recipient knows from now on. */
  introduces: readonly string[];
}

/** Documents made for this recipient alone, by where they can be read. */
export type OwnLinks = NonNullable<typeof S.mailLinkUrls>;

/**
 * The designed page of a writing. Mail programs show nothing but the design, so it goes out only while the text is
 * still the template's: what somebody has added would not be in it.
 */
export async function designOf({ body, template }: Writing): Promise<string | undefined> {
  return template && body.trim() === template.body.trim() ? loadMailHTML(template.id) : undefined;
}

/**
 * Makes the mail for one recipient. Previews, single mails, batches and the records of what was sent all come from
 * here, so they say the same.
 */
export function makeLetter(
  recipient: Recipient,
  { subject, body, prices }: Writing,
  { design, links = {} }: { design?: string | undefined; links?: OwnLinks } = {},
): Letter {
  const { prodPrice, mailLinkUrls } = S;
  Object.assign(S, { prodPrice: prices, mailLinkUrls: links });
  try {
    const named = body.includes("{{lineup}}") ? mailLineup(recipient).shown : [];
    return {
      to: recipient.email.trim(),
      subject: mailSubject(subject, recipient),
      text: mailFill(body, recipient, { sent: true }),
      ...(design && { html: mailFill(design, recipient, { html: true, sent: true }) }),
      introduces: links.lineup ? lineupNamesFor(recipient) : named.map(({ name }) => String(name)),
    };
  } finally {
    Object.assign(S, { prodPrice, mailLinkUrls });
  }
}
