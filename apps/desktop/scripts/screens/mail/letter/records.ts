import type { Brand, MailTemplate, Task } from "../../../../../../contracts";
import { newRecord } from "../../../../../../contracts/new-record";
import { cutText } from "../../../../../../contracts/values";
import { addDays, nowISO, today } from "../../../base/dates";
import { workerFor } from "../../../core/people";
import { changeAll, type Step } from "../../../core/records/save";
import { DB, find, S } from "../../../core/store";
import { newAct } from "../../../domain/acts";
import { afterMail } from "../../../domain/brands/brands";
import { addShown } from "../../../domain/brands/memory";
import { BRAND } from "../../../domain/company";
import type { Recipient } from "../../../domain/sending/recipients";
import { FOLLOW_UP_DAYS } from "../../../domain/sending/templates";
import { newTask } from "../../../domain/tasks/task";
import type { Letter } from "./letter";

/** A mail that has left. */
export interface SentLetter {
  recipient: Recipient;
  letter: Letter;
  /** The proposal that it carried: another one may be picked for the next mail by now. */
  proposal?: string | undefined;
}

/** What all mails of one press have in common. */
export interface MailSending {
  template?: MailTemplate | undefined;
  cc: string;
  /** Names of what went with it. */
  files: readonly string[];
}

const BODY_MAX = 4_000;
const FOLLOW_UP = "mail-followup";

const followUpOn = (template: MailTemplate | undefined): string =>
  addDays(today(), template?.followUpDays || FOLLOW_UP_DAYS);

function followUp({ id, brand, owner }: Brand, template: MailTemplate | undefined): Task {
  const day = followUpOn(template);
  return newTask({
    text: `${brand} 이메일 후속 확인`,
    owner: workerFor(owner),
    start: day,
    due: day,
    crm: id,
    source: FOLLOW_UP,
    mailTemplate: template?.id ?? null,
  });
}

function record(
  step: Step,
  { recipient, letter }: SentLetter,
  sending: MailSending,
  followed: Set<string>,
): void {
  const { template, cc, files } = sending;
  const { subject, text, to, introduces } = letter;
  const mail = newRecord("mails", {
    to,
    brand: recipient.brand,
    subject,
    body: cutText(text, BODY_MAX),
    at: nowISO(),
    by: S.me,
    sender: BRAND.mailSender,
    cc,
    template: template?.id ?? null,
    followUpAt: followUpOn(template),
    att: [...files],
  });
  step.add("mails", mail);
  const brand = find("crm", recipient.id);
  if (!brand) return;
  if (introduces.length) addShown(brand.id, introduces);
  const attached = files.length ? ` · 첨부 ${files.join(", ")}` : "";
  step.add("acts", newAct("mail", { crm: brand.id, title: "메일 발송", desc: subject + attached }));
  step.conclude("crm", brand.id, afterMail);
  if (followed.has(brand.id)) return;
  followed.add(brand.id);
  step.add("tasks", followUp(brand, template));
}

/**
 * Writes down what has left, as one step: the history, the advertiser's log and stage, and a task to ask again unless
 * one is open. A draft of a proposal counts as sent with the first mail that carried it.
 */
export function recordSent(sent: readonly SentLetter[], sending: MailSending): void {
  if (!sent.length) return;
  const followed = new Set(
    DB.tasks.flatMap(({ source, crm, done }) => (source === FOLLOW_UP && crm && !done ? crm : [])),
  );
  // The save path says by itself what the server has not taken.
  void changeAll((step) => {
    for (const one of sent) record(step, one, sending, followed);
    for (const id of new Set(sent.flatMap(({ proposal }) => find("proposals", proposal)?.id ?? [])))
      step.conclude("proposals", id, (one) => {
        if (one.status === "draft") Object.assign(one, { status: "sent", updated: today() });
      });
  });
}
