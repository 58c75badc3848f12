import type { Brand } from "../../../../../contracts";
import { byName } from "../../base/korean";
import { lastingEach } from "../../base/lasting-each";
import { lastingOrder } from "../../base/lasting-order";
import { DB, find, S } from "../../core/store";
import { putsOnHold } from "../../domain/acts";
import { isContracted, isOnHold, isOpenLead } from "../../domain/brands/brands";
import { contactLog } from "../../domain/brands/contacts";
import { newestOf } from "../../domain/papers";
import { type DirectEntry, mailTab } from "../../domain/sending/mail-tabs";
import { withoutMark } from "../../domain/sending/mailbox";
import { addressOwners } from "../../domain/sending/owners";
import { later, sentMails } from "../../domain/sending/sent";
import { searchTexts } from "../../ui/lists/search-key";
import { type Inbox, inboxNow, lastLetter } from "./inbox";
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

/** As a row of the list: its id is the partner's, and so is what puts it into order. */
export interface Conversation extends Pick<Partner, "id" | "brand" | "email" | "stage" | "kind"> {
  who: Partner;
  last: Exchange | undefined;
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

/** The last exchange with each advertiser. */
function lastExchanges({ toAddress, toBrand }: ReturnType<typeof sentMails>, inbox: Inbox) {
  return (who: Partner): Exchange | undefined => {
    const mail = inbox
      .addressesOf(who)
      .map((address) => toAddress.get(address))
      .reduce(later, who.brand ? toBrand.get(who.brand) : undefined);
    const item = newestOf(inbox.of(who));
    if (item && later<{ at: string }>(mail, item) === item) {
      const out = !!item.out;
      return { at: item.at, subject: out ? withoutMark(item.subject) : item.subject, out };
    }
    return mail && { at: mail.at, subject: mail.subject, out: true };
  };
}

function readTalks(inbox: Inbox) {
  const lastOf = lastExchanges(sentMails(), inbox);
  const talkOf = (who: Partner): Conversation => {
    const { id, brand, email, stage, kind } = who;
    return { id, brand, email, stage, kind, who, last: lastOf(who) };
  };
  const holds = (talk: Conversation, { brand, email, stage, kind }: Partner): boolean =>
    talk.brand === brand && talk.email === email && talk.stage === stage && talk.kind === kind;
  return { talkOf, brandTalks: lastingEach(talkOf, holds) };
}

const known = new WeakMap<Inbox, ReturnType<typeof readTalks>>();

/** There are thousands at every draw: what was found holds until a mail comes or goes. */
function talks(inbox: Inbox): ReturnType<typeof readTalks> {
  const now = known.get(inbox) ?? readTalks(inbox);
  known.set(inbox, now);
  return now;
}

const inOrder = lastingOrder<Conversation>({ fixed: true });

/** Newest first, and by name who has had nothing yet. */
const byLast = (a: Conversation, b: Conversation): number => {
  const [first, second] = [a.last?.at ?? "", b.last?.at ?? ""];
  return first === second ? byName(a.brand, b.brand) : first < second ? 1 : -1;
};

/** Whom mail to many is meant for comes first: strangers, then who has heard of us, then clients. */
const rank = (talk: Conversation): number => (isContracted(talk) ? 2 : talk.last ? 1 : 0);
const byRank = (a: Conversation, b: Conversation): number => rank(a) - rank(b) || byLast(a, b);

function withoutBrand(entries: readonly DirectEntry[]): readonly DirectEntry[] {
  if (!entries.length) return entries;
  const { brandAt } = addressOwners();
  return entries.filter(({ email }) => !brandAt(email));
}

const AUDIENCES = {
  all: (talk: Conversation) => !isOnHold(talk),
  lead: (talk: Conversation) => isOpenLead(talk),
  never: (talk: Conversation) => !talk.last && isOpenLead(talk),
};

/** Somebody has written since they were put on hold: one talks with them again, whatever the log tells of that. */
function isBack(talk: Conversation, inbox: Inbox): boolean {
  const letter = isOnHold(talk) ? lastLetter(talk, inbox) : undefined;
  return !!letter && !contactLog()(talk.id).acts.some((act) => act.at > letter.at && putsOnHold(act));
}

/** Both lists: who one talks with, and who may get a mail to many. */
export function mailConvData(mode = mailTab()) {
  const inbox = inboxNow();
  const { talkOf, brandTalks } = talks(inbox);
  const brands = brandTalks(DB.crm);
  const direct = withoutBrand(S.mailDirect ?? [])
    .map(partnerOf)
    .map(talkOf);
  const audience = mode === "chat" ? "all" : (S.mailAudience ?? "lead");
  const fits = AUDIENCES[audience];
  const chosen = new Set(S.mailTo);
  const words = (S.mailQ ?? "").trim();
  const fitsWords = searchTexts(words);
  // By the address of any of their people: one looks for whoever has written.
  const isFound = (talk: Conversation): boolean =>
    !words || fitsWords([talk.brand, ...inbox.addressesOf(talk)].join(" "));
  const isShown = (talk: Conversation): boolean =>
    fits(talk) || chosen.has(talk.id) || (mode === "chat" && isBack(talk, inbox));
  const shown = brands.filter((talk) => !!talk.email && isShown(talk) && isFound(talk));
  return {
    convs: inOrder([...shown, ...direct.filter(isFound)], mode === "bulk" ? byRank : byLast),
    /** How many there are to write to, whatever is searched for. */
    get counts() {
      const count = { lead: 0, never: 0, all: 0 };
      for (const talk of brands)
        if (talk.email)
          for (const key of ["lead", "never", "all"] as const) if (AUDIENCES[key](talk)) count[key]++;
      return count;
    },
    audience,
  };
}

/** Whose conversation is open. An address that an advertiser has by now is that advertiser. */
export function mailChatSingle(): Partner | undefined {
  const [id] = S.mailTo ?? [];
  const brand = find("crm", id);
  const entry = brand ? undefined : S.mailDirect?.find((one) => one.id === id);
  return brand ?? (entry && (addressOwners().brandAt(entry.email) ?? partnerOf(entry)));
}
