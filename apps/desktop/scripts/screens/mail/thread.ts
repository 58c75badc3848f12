import type { Activity } from "../../../../../contracts";
import { isMarkedAd } from "../../../../../contracts/mail-policy";
import { dayOf } from "../../base/dates";
import { senderName } from "../../core/people";
import { S } from "../../core/store";
import { contactLog } from "../../domain/brands/contacts";
import { BRAND } from "../../domain/company";
import { type Partner, withoutMark } from "./conversations";
import { byTime, mailsTo, plain } from "./sent";

/** One letter of a thread. */
export interface Entry {
  id: string;
  at: string;
  /** Written by the company. */
  out: boolean;
  who: string;
  /** The address it came from. */
  from?: string;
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
    .sort(byTime)
    .slice(-ANSWERS);

/** What was written to and fro with an advertiser, oldest first. */
export function mailThreadData(who: Partner): Entry[] {
  const mails = mailsTo(who).slice(-MAILS);
  const address = plain(who.email);

  /** The mailbox returns what we have sent. Mail to many is marked there, and left when the server got to it. */
  const isOwnCopy = (subject: string, at: string): boolean => {
    const [words, day] = [withoutMark(subject), dayOf(at)];
    return mails.some((mail) => {
      const sent = dayOf(mail.at);
      return withoutMark(mail.subject) === words && (isMarkedAd(subject) ? sent <= day : sent === day);
    });
  };
  const items = (S.mailInbox ?? []).filter(
    ({ from, out, subject, at }) => !!address && plain(from) === address && !(out && isOwnCopy(subject, at)),
  );

  return [
    ...mails.map(({ id, at, by, subject, body }) => ({
      id,
      at,
      out: true,
      who: senderName(by || S.me),
      t: subject,
      b: body,
    })),
    ...items.map(({ from, at, out, contact, name, subject, snippet }) => ({
      id: `${at} ${subject}`,
      at,
      out: !!out,
      from,
      // Where a letter tells no name, its address stands there.
      who: out ? BRAND.mailSender : contact || (plain(name) !== address && name) || who.brand,
      t: out ? withoutMark(subject) : subject,
      b: snippet,
    })),
    ...answersOf(who.id).map(({ id, at, title, desc }) => ({
      id,
      at,
      out: false,
      who: who.contact || who.brand,
      from: who.email,
      t: title,
      b: desc ?? "",
    })),
  ].sort(byTime);
}
