import type { Brand, Mail } from "../../../../../contracts";
import { AD_MARK } from "../../../../../contracts/mail-policy";
import { DB, find, S } from "../../core/store";
import { isContracted, isOnHold, isOpenLead } from "../../domain/brands";
import { type DirectEntry, mailTab } from "../../domain/sending/mail-tabs";
// Declares what is searched for and the mailbox.
import "./state";

/** An advertiser one writes to, or an address that no advertiser has. */
export interface Partner
  extends Pick<Brand, "id" | "brand" | "email" | "contact" | "stage" | "kind" | "hue"> {
  direct?: true;
}

/** The last thing that was written, by whichever side. */
export interface Exchange {
  at: string;
  subject: string;
  /** Written by the company. */
  out: boolean;
}

/** As a row of the list: its id is the partner's. */
export interface Conversation {
  id: string;
  who: Partner;
  last: Exchange | undefined;
}

const plain = (address: string | null | undefined): string => (address ?? "").trim().toLowerCase();

/** Advertisers by their address, for going through many mails. The first one counts. */
export function brandsByAddress(): Map<string, Brand> {
  const found = new Map<string, Brand>();
  for (const brand of DB.crm) {
    const address = plain(brand.email);
    if (address && !found.has(address)) found.set(address, brand);
  }
  return found;
}

const partnerOf = ({ id, email, label }: DirectEntry): Partner => ({
  id,
  brand: label || email,
  email,
  contact: "",
  stage: "new",
  kind: "lead",
  hue: 200,
  direct: true,
});

/** What the server puts before the subject of a mail to many is none of our words. */
export const withoutMark = (subject: string): string =>
  subject.startsWith(AD_MARK) ? subject.slice(AD_MARK.length).trimStart() : subject;

/** The last exchange with each advertiser: one pass over the mails and the mailbox. */
export function lastExchanges(): (who: Pick<Partner, "brand" | "email">) => Exchange | undefined {
  const toAddress = new Map<string, Mail>();
  const toBrand = new Map<string, Mail>();
  const keep = (mails: Map<string, Mail>, key: string, mail: Mail): void => {
    if (key && !(mail.at < (mails.get(key)?.at ?? ""))) mails.set(key, mail);
  };
  for (const mail of DB.mails) {
    keep(toAddress, plain(mail.to), mail);
    keep(toBrand, mail.brand, mail);
  }
  const inMailbox = new Map<string, Exchange>();
  for (const { from, at, subject, out } of S.mailInbox ?? []) {
    const key = plain(from);
    const item = { at, subject: out ? withoutMark(subject) : subject, out: !!out };
    if (!(at < (inMailbox.get(key)?.at ?? ""))) inMailbox.set(key, item);
  }
  return ({ brand, email }) => {
    const address = plain(email);
    const [first, second] = [address && toAddress.get(address), brand && toBrand.get(brand)];
    const mail = first && second ? (first.at < second.at ? second : first) : first || second;
    const item = address ? inMailbox.get(address) : undefined;
    // At the same moment the mailbox is the later one.
    if (item && !(mail && mail.at > item.at)) return item;
    return mail ? { at: mail.at, subject: mail.subject, out: true } : undefined;
  };
}

const { compare } = new Intl.Collator("ko");

/** Newest first, and by name who has had nothing yet. */
const byLast = ({ last: a, who: one }: Conversation, { last: b, who: other }: Conversation): number => {
  const [first, second] = [a?.at ?? "", b?.at ?? ""];
  return first === second ? compare(one.brand, other.brand) : first < second ? 1 : -1;
};

/** Whom mail to many is meant for comes first: strangers, then who has heard of us, then clients. */
const rank = ({ who, last }: Conversation): number => (isContracted(who) ? 2 : last ? 1 : 0);

/** Both lists: who one talks with, and who may get a mail to many. */
export function mailConvData(mode = mailTab()) {
  const known = brandsByAddress();
  const direct = (S.mailDirect ?? []).filter(({ email }) => !known.has(plain(email)));
  const lastOf = lastExchanges();
  const talkOf = (who: Partner): Conversation => ({ id: who.id, who, last: lastOf(who) });
  const brands = DB.crm.filter(({ email }) => !!email).map(talkOf);
  const audience = mode === "chat" ? "all" : (S.mailAudience ?? "lead");
  const fits = {
    all: ({ who }: Conversation) => !isOnHold(who),
    lead: ({ who }: Conversation) => isOpenLead(who),
    never: ({ who, last }: Conversation) => !last && isOpenLead(who),
  };
  const chosen = new Set(S.mailTo);
  const words = (S.mailQ ?? "").trim().toLowerCase();
  const shown = [...brands, ...direct.map(partnerOf).map(talkOf)].filter((talk) => {
    const { id, who } = talk;
    if (!who.direct && !chosen.has(id) && !fits[audience](talk)) return false;
    return !words || who.brand.toLowerCase().includes(words) || who.email.toLowerCase().includes(words);
  });
  const inOrder =
    mode === "bulk" ? (a: Conversation, b: Conversation) => rank(a) - rank(b) || byLast(a, b) : byLast;
  return {
    convs: shown.sort(inOrder),
    counts: {
      lead: brands.filter(fits.lead).length,
      never: brands.filter(fits.never).length,
      all: brands.filter(fits.all).length,
    },
    audience,
  };
}

/** Whose conversation is open. An address that an advertiser has by now is that advertiser. */
export function mailChatSingle(): Partner | undefined {
  const [id] = S.mailTo ?? [];
  const brand = find("crm", id);
  const entry = brand ? undefined : S.mailDirect?.find((one) => one.id === id);
  return brand ?? (entry && (brandsByAddress().get(plain(entry.email)) ?? partnerOf(entry)));
}
