import type { Activity, Mail } from "../../../../../contracts";
import { isMarkedAd } from "../../../../../contracts/mail-policy";
import { dayOf } from "../../base/dates";
import { senderName } from "../../core/people";
import { S } from "../../core/store";
import { contactLog } from "../../domain/brands/contacts";
import { BRAND } from "../../domain/company";
import { withoutMark } from "../../domain/sending/mailbox";
import { plain, type Recipient } from "../../domain/sending/recipients";
import { byTime, mailsTo, sentMails } from "../../domain/sending/sent";
import type { Partner } from "./conversations";
import { inboxNow, writerOf } from "./inbox";

/** One letter of a thread. */
export interface Entry {
  id: string;
  at: string;
  /** Written by the company. */
  out: boolean;
  who: string;
  /** The address it came from. */
  from?: string;
  /** The server took it, and it has never left. */
  unsent?: boolean;
  /** The advertiser it came from. */
  crm?: string | undefined;
  /** Its title and its text. */
  t: string;
  b: string;
}

const MAILS = 20;
const ANSWERS = 10;
const ANSWER = /회신|답장|받음|reply/i;

const answersOf = (id: string): Activity[] =>
  contactLog()(id)
    .acts.filter(({ title, desc }) => ANSWER.test(`${title}${desc}`))
    .sort(byTime);

/** Our mails to them, whichever of their people got one. */
const mailsWith = (who: Partner): readonly Mail[] => {
  const addresses = [who.email, ...inboxNow().addressesOf(who)];
  return [...new Set(addresses.flatMap((email) => mailsTo({ ...who, email })))].sort(byTime);
};

const showsAll = ({ id }: Partner): boolean => S.mailEarlier === id;

/** How many letters and answers came before those on show. */
export const earlierIn = (who: Partner): number =>
  showsAll(who)
    ? 0
    : Math.max(0, mailsWith(who).length - MAILS) + Math.max(0, answersOf(who.id).length - ANSWERS);

/** Whether letters or answers of theirs stand in the conversation, whatever their card says. */
export const hasWritten = (who: Recipient): boolean =>
  inboxNow()
    .of(who)
    .some(({ out }) => !out) ||
  (!!who.id && answersOf(who.id).length > 0);

/** What was written to and fro with an advertiser, oldest first: the latest of it, until somebody asks for all. */
export function mailThreadData(who: Partner): Entry[] {
  const latest = <One>(all: readonly One[], most: number) => (showsAll(who) ? all : all.slice(-most));
  const mails = latest(mailsWith(who), MAILS);
  const { unsent } = sentMails();
  const sent = mails.filter(({ id }) => !unsent.has(id));
  const crm = who.direct ? undefined : who.id;

  /** The mailbox returns what we have sent. Mail to many is marked there, and left when the server got to it. */
  const isOwnCopy = (subject: string, at: string): boolean => {
    const [words, day] = [withoutMark(subject), dayOf(at)];
    return sent.some((mail) => {
      const left = dayOf(mail.at);
      return withoutMark(mail.subject) === words && (isMarkedAd(subject) ? left <= day : left === day);
    });
  };
  const items = inboxNow()
    .of(who)
    .filter(({ out, subject, at }) => !(out && isOwnCopy(subject, at)));

  return [
    ...mails.map(({ id, at, by, subject, body }) => ({
      id,
      at,
      out: true,
      who: senderName(by || S.me),
      t: subject,
      b: body,
      unsent: unsent.has(id),
    })),
    ...items.map((item) => {
      const { from, at, out, subject, snippet } = item;
      return {
        // Letters have no id. Machines answer for two people at once, and alike. Markup changes the line breaks of a text.
        id: [at, from, subject, snippet].join(" ").replace(/\s+/g, " "),
        at,
        out: !!out,
        from,
        crm,
        // Of several people, the address tells who it was.
        who: out ? BRAND.mailSender : writerOf(item) || (plain(from) === plain(who.email) ? who.brand : from),
        t: out ? withoutMark(subject) : subject,
        b: snippet,
      };
    }),
    ...latest(answersOf(who.id), ANSWERS).map(({ id, at, title, desc }) => ({
      id,
      at,
      out: false,
      who: who.contact || who.brand,
      from: who.email,
      crm,
      t: title,
      b: desc ?? "",
    })),
  ].sort(byTime);
}
