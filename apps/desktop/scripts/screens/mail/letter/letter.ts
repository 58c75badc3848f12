import type { MailTemplate } from "../../../../../../contracts";
import { S } from "../../../core/store";
import { lineupNamesFor } from "../../../domain/sending/lineup";
import { ownLinksBlock } from "../../../domain/sending/links";
import { linkedProposal } from "../../../domain/sending/offer";
import type { Recipient } from "../../../domain/sending/recipients";
import { hasHTMLTemplate, loadMailHTML, withWords } from "../../../pieces/documents/mail/designs";
import { mailFill, mailSubject } from "../../../pieces/documents/mail/fill";
import type { Written } from "../state";

/** What somebody has written, with its placeholders. */
export interface MailWriting extends Written {
  template?: MailTemplate | undefined;
  /** Whether the public sales plan that it names is the one with prices. */
  prices: boolean;
  /** For many: what is picked beside it goes along. A conversation has no place to see any of that. */
  hasPapers?: boolean;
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

/** What somebody has written before and after the text of the template; nothing where they have changed that itself. */
function besideTemplate({ body, template, from }: MailWriting): string[] | undefined {
  if (!from || from.id !== template?.id) return undefined;
  const text = from.body.trim();
  const at = body.indexOf(text);
  if (at < 0) return undefined;
  return [body.slice(0, at), body.slice(at + text.length)].map((words) => words.trim()).filter(Boolean);
}

/**
 * The designed page of a writing. Mail programs show nothing else, so it holds what somebody has added to the text of
 * its template. Where that text itself reads otherwise, the mail goes without the page.
 */
export async function designOf(writing: MailWriting): Promise<string | undefined> {
  const added = besideTemplate(writing);
  const page = added && (await loadMailHTML(writing.template?.id));
  return page && withWords(page, added);
}

export const losesDesign = (writing: MailWriting): boolean =>
  hasHTMLTemplate(writing.template?.id) && !besideTemplate(writing);

const SIGNATURE = "{{signature}}";

/** The text with all that goes with it, also where its writer has left no place for that. */
function withPapers(body: string, recipient: Recipient, links: OwnLinks): string {
  const isMissing = (place: string) => !body.includes(place);
  const missing = [
    isMissing("{{programs}}") && !links.proposal && linkedProposal(recipient) && "{{programs}}",
    isMissing("{{links}}") && ownLinksBlock(),
  ]
    .filter(Boolean)
    .join("\n\n");
  if (!missing) return body;
  return isMissing(SIGNATURE)
    ? `${body}\n\n${missing}`
    : body.replace(SIGNATURE, () => `${missing}\n\n${SIGNATURE}`);
}

/** Runs while the blocks of a mail see what goes with this writing, and nothing else. */
export function withinWriting<T>({ prices, hasPapers }: MailWriting, links: OwnLinks, run: () => T): T {
  const { prodPrice, mailLinkUrls, mailProds, mailProposalId, mailInf } = S;
  const nothing = { mailProds: [], mailProposalId: undefined, mailInf: [] };
  Object.assign(S, { prodPrice: prices, mailLinkUrls: links, ...(!hasPapers && nothing) });
  try {
    return run();
  } finally {
    Object.assign(S, { prodPrice, mailLinkUrls, mailProds, mailProposalId, mailInf });
  }
}

/**
 * Makes the mail for one recipient. Previews, single mails, batches and the records of what was sent all come from
 * here, so they say the same.
 */
export function makeLetter(
  recipient: Recipient,
  writing: MailWriting,
  { design, links = {} }: { design?: string | undefined; links?: OwnLinks } = {},
): Letter {
  const { subject, body, hasPapers } = writing;
  return withinWriting(writing, links, () => ({
    to: recipient.email.trim(),
    subject: mailSubject(subject, recipient),
    text: mailFill(hasPapers ? withPapers(body, recipient, links) : body, recipient, { sent: true }),
    ...(design && { html: mailFill(design, recipient, { html: true, sent: true }) }),
    introduces: links.lineup || body.includes("{{lineup}}") ? lineupNamesFor(recipient) : [],
  }));
}
