import type { Brand } from "../../../../../contracts";
import { AD_MARK } from "../../../../../contracts/mail-policy";
import { byName } from "../../base/korean";
import { lastingOrder } from "../../base/lasting-order";
import { DB, find, S } from "../../core/store";
import { isContracted, isOnHold, isOpenLead } from "../../domain/brands/brands";
import { type DirectEntry, mailTab } from "../../domain/sending/mail-tabs";
import { later, latestOf, plain, sentMails } from "./sent";
// Declares what is searched for and the mailbox.
import "./state";

/** An advertiser one writes to, or an address that no advertiser has. */
export interface Partner
  extends Pick<Brand, "id" | "brand" | "email" | "contact" | "stage" | "kind" | "hue"> {
  direct?: true;
}

/** The last thing that was written, by whichever side. */
interface Exchange {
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

type Addressed = Pick<Partner, "brand" | "email">;
type LastOf = (who: Addressed) => Exchange | undefined;

/** The last exchange with each advertiser. */
function lastExchanges({ toAddress, toBrand }: ReturnType<typeof sentMails>): LastOf {
  const inMailbox = latestOf(S.mailInbox ?? [], ({ from }) => from);
  return ({ brand, email }) => {
    const address = plain(email);
    const mail = later(address ? toAddress.get(address) : undefined, brand ? toBrand.get(brand) : undefined);
    const item = address ? inMailbox.get(address) : undefined;
    if (item && later<{ at: string }>(mail, item) === item) {
      const out = !!item.out;
      return { at: item.at, subject: out ? withoutMark(item.subject) : item.subject, out };
    }
    return mail && { at: mail.at, subject: mail.subject, out: true };
  };
}

const known = new WeakMap<object, { inbox: typeof S.mailInbox; lastOf: LastOf }>();

/** The same for going through thousands at every draw: what was found holds until a mail, or the address, is another. */
function knownExchanges(): LastOf {
  const sent = sentMails();
  const before = known.get(sent);
  if (before && before.inbox === S.mailInbox) return before.lastOf;
  const lastOf = lastExchanges(sent);
  const found = new WeakMap<Addressed, Addressed & { last: Exchange | undefined }>();
  const remembering: LastOf = (who) => {
    const { brand, email } = who;
    const one = found.get(who);
    if (one && one.brand === brand && one.email === email) return one.last;
    const last = lastOf(who);
    found.set(who, { brand, email, last });
    return last;
  };
  known.set(sent, { inbox: S.mailInbox, lastOf: remembering });
  return remembering;
}

const inOrder = lastingOrder<Conversation>();

/** Newest first, and by name who has had nothing yet. */
const byLast = ({ last: a, who: one }: Conversation, { last: b, who: other }: Conversation): number => {
  const [first, second] = [a?.at ?? "", b?.at ?? ""];
  return first === second ? byName(one.brand, other.brand) : first < second ? 1 : -1;
};

/** Whom mail to many is meant for comes first: strangers, then who has heard of us, then clients. */
const rank = ({ who, last }: Conversation): number => (isContracted(who) ? 2 : last ? 1 : 0);

function withoutBrand(entries: readonly DirectEntry[]): readonly DirectEntry[] {
  if (!entries.length) return entries;
  const known = brandsByAddress();
  return entries.filter(({ email }) => !known.has(plain(email)));
}

/** Both lists: who one talks with, and who may get a mail to many. */
export function mailConvData(mode = mailTab()) {
  const direct = withoutBrand(S.mailDirect ?? []);
  const lastOf = knownExchanges();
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
  const order =
    mode === "bulk" ? (a: Conversation, b: Conversation) => rank(a) - rank(b) || byLast(a, b) : byLast;
  return {
    convs: inOrder(shown, order),
    /** How many there are to write to, whatever is searched for. */
    get counts() {
      const count = (key: keyof typeof fits): number => brands.filter(fits[key]).length;
      return { lead: count("lead"), never: count("never"), all: count("all") };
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
