/*
 * Checks, fills in and sends the company's text messages, and keeps the delivered ones in a log.
 * `write` turns a template and a recipient into the finished message for both ways of sending: a
 * single one goes straight to `deliver`, a batch through `SendQueue`, which calls `deliver` later.
 * Balance and message list are computed from the log, so the queue is advanced before it is read.
 */
import { z } from "zod";
import {
  dressAdSms,
  formatPhone,
  hasMenu,
  isSendablePhone,
  LMS_BYTES_MAX,
  newId,
  normalizePhone,
  SMS_AD_READY,
  SMS_BATCH_MAX_ITEMS,
  SMS_MAX_TRIES,
  SMS_MENUS,
  SMS_NAME_MAX,
  SMS_QUEUE_PER_DAY,
  SMS_QUEUE_PER_TICK,
  SMS_RETRY_BACKOFF_MINUTES,
  SMS_UNIT_PRICE,
  SMS_USER_DIRECT_PER_DAY,
  SMS_USER_ENQUEUE_PER_DAY,
  type SmsKind,
  smsBytes,
  smsFill,
  smsKind,
} from "../../contracts";
import { answerOnce, readJson } from "../bodies";
import type { Company } from "../company";
import { checked, forbidden, invalid, textUpTo } from "../errors";
import type { App } from "../http";
import { SendQueue } from "./send-queue";

export interface SentSms {
  id: string;
  at: string;
  phone: string;
  name: string;
  text: string;
  kind: SmsKind;
  ad: boolean;
}

/**
 * The number is checked as typed and then normalized. Everything after this sees one form, so "+82
 * 10-1234-5678" and "01012345678" find the same opt-out entry.
 */
const Phone = textUpTo(60)
  .refine(isSendablePhone, "문자를 받을 수 없는 번호입니다.")
  .transform(normalizePhone);
const MOST = `한글 ${LMS_BYTES_MAX / 2}자까지 보낼 수 있어요.`;
/**
 * The pattern asks for at least one character that is not white space, so a text of blanks is
 * refused.
 */
const Text = textUpTo(LMS_BYTES_MAX, `글이 너무 길어요. ${MOST}`).regex(/\S/, "보낼 글이 없습니다.");
const Name = z.string().max(SMS_NAME_MAX).default("");

const SendBody = z.strictObject({
  to: Phone,
  name: Name,
  text: Text,
  ad: z.boolean().default(false),
});
const BatchBody = z.strictObject({
  batchId: z.string().optional(),
  offset: z.number().int().min(0).optional(),
  name: Name,
  ad: z.boolean(),
  text: Text,
  items: z
    .array(z.strictObject({ phone: Phone, name: Name }))
    .min(1)
    .max(SMS_BATCH_MAX_ITEMS),
});

const SENDER = "0215990000";
const CREDIT = 200_000;

type Outgoing = Omit<SentSms, "id" | "at">;

/** Text messages of the company. Nothing leaves the machine: what is sent lands in the log. */
export function smsRoutes(workspace: App, company: Company): { outbox(): SentSms[] } {
  const log = company.store.space<SentSms>("sms/log");
  const { smsOptOuts } = company.spaces;

  /** A number that ends in 0000 takes nothing, so that failed messages can be seen. */
  const deliver = (id: string, sms: Outgoing, time: number): boolean => {
    if (sms.phone.endsWith("0000")) return false;
    log.put(id, { id, at: new Date(time).toISOString(), ...sms });
    return true;
  };

  // No listener for lost messages is given: a failed or stopped text shows only in the figures and
  // status of its batch.
  const queue = new SendQueue<Outgoing>(
    company,
    "sms",
    {
      perTick: SMS_QUEUE_PER_TICK,
      perDay: SMS_QUEUE_PER_DAY,
      perPerson: SMS_USER_ENQUEUE_PER_DAY,
      tries: SMS_MAX_TRIES,
      waitMinutes: SMS_RETRY_BACKOFF_MINUTES,
    },
    deliver,
  );

  const write = (
    { phone, name }: { phone: string; name: string },
    template: string,
    ad: boolean,
  ): Outgoing => {
    // Length and kind are taken from the finished text, because the name and the advertising dress
    // can make it longer than the template. A template that passes the schema may thus still be
    // refused for one recipient.
    const text = dressAdSms(smsFill(template, { name }), ad);
    if (smsBytes(text) > LMS_BYTES_MAX)
      throw invalid(`${formatPhone(phone)}에 보낼 글이 너무 길어요. ${MOST}`);
    return { phone, name, text, kind: smsKind(text), ad };
  };
  const checkAd = (ad: boolean) => {
    if (ad && !SMS_AD_READY) throw invalid("무료 수신거부 번호가 없어 광고 문자를 보낼 수 없습니다.");
  };

  // Registered before the routes below, since Hono runs handlers in the order they were added; a
  // route placed above it would go unchecked.
  workspace.use("/sms/*", async (c, next) => {
    if (!hasMenu(c.get("principal"), SMS_MENUS)) throw forbidden("문자를 쓸 권한이 없습니다.");
    await next();
  });

  workspace.get("/sms/health", (c) => {
    queue.advance();
    // Nothing stores the balance: it is the starting credit less the price of each logged message
    // by its kind, and it stops at 0.
    const spent = [...log.values()].reduce((sum, { kind }) => sum + SMS_UNIT_PRICE[kind], 0);
    return c.json({ live: true, sender: SENDER, balance: { balance: Math.max(0, CREDIT - spent) } });
  });

  workspace.get("/sms/messages", (c) => {
    queue.advance();
    return c.json({ items: [...log.values()].reverse() });
  });

  workspace.post("/sms/send", async (c) => {
    const { to, name, text, ad } = checked(SendBody, await readJson(c));
    // Checked before `answerOnce`, so a refused advertisement uses up none of the day's allowance.
    checkAd(ad);
    return answerOnce(c, company, () => {
      queue.count(`${c.get("principal").staffId} direct`, 1, SMS_USER_DIRECT_PER_DAY);
      const id = newId();
      deliver(id, write({ phone: to, name }, text, ad), company.now());
      return { id, to };
    });
  });

  workspace.post("/sms/batches", async (c) => {
    const { items, text, ad, ...slice } = checked(BatchBody, await readJson(c));
    checkAd(ad);
    return answerOnce(c, company, () => {
      const wanted = items.filter(({ phone }) => !smsOptOuts.has(phone));
      // All messages are written before any is queued, so a single one that is too long refuses
      // the whole slice.
      const messages = wanted.map((item) => write(item, text, ad));
      // Opted-out numbers still count towards the batch's total, and the next slice's `offset`
      // must include them.
      const skipped = items.length - wanted.length;
      const batchId = queue.enqueue(c.get("principal"), slice, messages, skipped);
      return { batchId, queued: messages.length, skipped };
    });
  });

  workspace.get("/sms/batches", (c) => c.json(queue.status()));
  workspace.post("/sms/batches/:id/cancel", (c) => {
    queue.cancel(c.req.param("id"));
    return c.json({ ok: true });
  });

  return {
    outbox: () => {
      // Works off the minutes that have passed, so that messages already due are in the log when
      // it is read.
      queue.advance();
      return [...log.values()];
    },
  };
}
