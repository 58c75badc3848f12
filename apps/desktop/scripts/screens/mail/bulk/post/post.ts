import { server } from "../../../../core/server";
import { find, S } from "../../../../core/store";
import type { Recipient } from "../../../../domain/sending/recipients";
import { emptyMail } from "../../draft";
import type { Writing } from "../../letter/letter";
import { canGetMail } from "../../recipients";
import { countPeople } from "../people";
import { bulkDraft } from "../text";

/** So many mails at once are advertising, and go at the server's pace. */
export const MANY = 10;

/** Few people get their mail one by one, each with documents of their own. */
export const goesDirectly = (people: readonly Recipient[]): boolean =>
  people.filter(canGetMail).length < MANY || !server.client?.enqueueMailBatch;

export function writingNow(): Writing {
  const { subject, body } = bulkDraft();
  return {
    subject: subject.trim(),
    body: body.trim(),
    template: find("templates", S.mailTpl),
    prices: !!S.prodPrice,
    hasPapers: true,
  };
}

const isStill = ({ subject, body }: Writing): boolean => {
  const now = bulkDraft();
  return now.subject.trim() === subject && now.body.trim() === body;
};

/** Everybody has their mail: the next one begins afresh. What somebody has written meanwhile stays. */
export function beginAfresh(sent: Writing): void {
  if (!countPeople() && isStill(sent)) emptyMail();
}
