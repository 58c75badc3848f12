/*
 * Puts the mail routes on two apps: staff routes on `workspace`, each behind `mayMail`, and the
 * opt-out page on `open`, which a signed link guards. A request body passes a strict schema first.
 * A single mail then goes straight to `deliver`, while a batch goes through `SendQueue`, which
 * calls the same `deliver` as its minutes are worked off. Delivered mail is kept in the outbox
 * space, and batch mail that will never go out in the left-out space. No timer drives the queue,
 * so whatever reads the results has to advance it first.
 */
import { createHmac, randomBytes } from "node:crypto";
import { html } from "hono/html";
import { z } from "zod";
import {
  dressAdMail,
  hasMenu,
  MAIL_ADDRESS_RE,
  MAIL_BATCH_MAX_ITEMS,
  MAIL_BRAND_MAX,
  MAIL_HTML_MAX,
  MAIL_MAX_TRIES,
  MAIL_NAME_MAX,
  MAIL_QUEUE_PER_DAY,
  MAIL_QUEUE_PER_TICK,
  MAIL_RETRY_BACKOFF_MINUTES,
  MAIL_SENDER,
  MAIL_SUBJECT_MAX,
  MAIL_TEXT_MAX,
  MAIL_USER_DIRECT_PER_DAY,
  MAIL_USER_ENQUEUE_PER_DAY,
  MENU_MAP,
  mailMessageIdFor,
  newId,
  type Principal,
  UNSUB_SIG_HEX_LEN,
} from "../../contracts";
import { answerOnce, FILES_LIMIT, readJson } from "../bodies";
import type { Company } from "../company";
import { checked, forbidden, invalid, notFound, textUpTo } from "../errors";
import { type App, countIn, originOf } from "../http";
import { showPage } from "../public/pages";
import { SendQueue } from "./send-queue";

export interface SentMail {
  id: string;
  messageId: string;
  at: string;
  from: string;
  to: string;
  cc: string;
  subject: string;
  text: string;
  html: string;
  headers: Record<string, string>;
  attachments: { filename: string; contentType: string; size: number }[];
  brand: string;
}

const Address = textUpTo(320).regex(MAIL_ADDRESS_RE, "메일 주소가 올바르지 않습니다.");
/**
 * Line breaks are refused because these values stand for single header lines: a subject with
 * "\nBcc: ..." in it would otherwise carry a second header.
 */
const lineUpTo = (max: number) => textUpTo(max).regex(/^[^\r\n]*$/, "줄을 바꿀 수 없습니다.");
const Subject = lineUpTo(MAIL_SUBJECT_MAX);
const CopyList = lineUpTo(10_000)
  .refine(
    (list) => list.split(",").every((entry) => !entry.trim() || Address.safeParse(entry.trim()).success),
    "메일 주소가 올바르지 않습니다.",
  )
  .default("");

const SendBody = z.strictObject({
  to: Address,
  subject: Subject,
  text: z.string().max(MAIL_TEXT_MAX),
  html: z.string().max(MAIL_HTML_MAX).default(""),
  cc: CopyList,
  attachments: z
    .array(z.strictObject({ filename: lineUpTo(300), content: z.base64(), contentType: lineUpTo(200) }))
    .default([]),
});

/**
 * Long lists come in slices. The first has no `batchId`; later ones name it, and their `offset`
 * must equal the number of items the batch already holds.
 */
const BatchBody = z.strictObject({
  batchId: z.string().optional(),
  offset: z.number().int().min(0).optional(),
  name: z.string().max(MAIL_NAME_MAX),
  cc: CopyList,
  ad: z.boolean(),
  items: z
    .array(
      z.strictObject({
        to: Address,
        subject: Subject,
        text: z.string().max(MAIL_TEXT_MAX),
        html: z.string().max(MAIL_HTML_MAX).default(""),
        brand: z.string().max(MAIL_BRAND_MAX).default(""),
      }),
    )
    .min(1)
    .max(MAIL_BATCH_MAX_ITEMS),
});

type Outgoing = Omit<SentMail, "id" | "messageId" | "at" | "from">;

/** A mail of a batch that has never left. `at` is when it was handed in. */
interface LeftOut extends Pick<SentMail, "to" | "subject" | "at"> {
  batchId: string;
  /**
   * "opted out" is written by the batch route when the mail is handed in; the other two come from
   * the queue, when it cancels a batch or runs out of tries.
   */
  why: "opted out" | "stopped" | "failed";
}

/** Mail of the company. Nothing leaves the machine: what is sent lands in the outbox. */
export function mailRoutes(workspace: App, open: App, company: Company): { outbox(): SentMail[] } {
  const { store } = company;
  const outbox = store.space<SentMail>("mail/outbox");
  const { inbox, mailOptOuts: optOuts } = company.spaces;
  const leftOut = store.space<LeftOut>("mail/left-out");
  const keys = store.space<string>("keys");

  /** An address whose name begins with "bounce" takes nothing, so that failed mail can be seen. */
  const deliver = (id: string, mail: Outgoing, time: number): boolean => {
    if (mail.to.toLowerCase().startsWith("bounce")) return false;
    const sent = { id, messageId: mailMessageIdFor(id), at: new Date(time).toISOString(), from: MAIL_SENDER };
    outbox.put(id, { ...sent, ...mail });
    return true;
  };

  // The last argument turns the queue's notice of a lost message into a left-out row, keeping only
  // the address and subject of the mail.
  const queue = new SendQueue<Outgoing>(
    company,
    "mail",
    {
      perTick: MAIL_QUEUE_PER_TICK,
      perDay: MAIL_QUEUE_PER_DAY,
      perPerson: MAIL_USER_ENQUEUE_PER_DAY,
      tries: MAIL_MAX_TRIES,
      waitMinutes: MAIL_RETRY_BACKOFF_MINUTES,
    },
    deliver,
    ({ to, subject }, about) => leftOut.put(newId(), { to, subject, ...about }),
  );

  // The key is made on first use and then kept in the store: if it were replaced, every opt-out
  // link already mailed would stop working. Lower-casing the address makes the signature the same
  // however the address is written.
  const signatureOf = (address: string): string => {
    if (!keys.has("opt-out")) keys.put("opt-out", randomBytes(32).toString("hex"));
    const key = keys.get("opt-out") ?? "";
    return createHmac("sha256", key).update(address.toLowerCase()).digest("hex").slice(0, UNSUB_SIG_HEX_LEN);
  };
  const optOutLink = (origin: string, address: string): string =>
    `${origin}/public/opt-out/${encodeURIComponent(address)}/${signatureOf(address)}`;

  const mayMail = (principal: Principal) => {
    if (!hasMenu(principal, MENU_MAP.crm ?? [])) throw forbidden("메일을 쓸 권한이 없습니다.");
  };

  workspace.post("/mail/send", async (c) => {
    mayMail(c.get("principal"));
    const body = checked(SendBody, await readJson(c, FILES_LIMIT));
    // Only the decoded size of a file is kept; its content is dropped here and never reaches the
    // outbox.
    const attachments = body.attachments.map(({ content, ...file }) => ({
      ...file,
      size: Buffer.byteLength(content, "base64"),
    }));
    return answerOnce(c, company, () => {
      // Single mails have their own count per person and Korean day, apart from the "queued" one,
      // so a large batch does not use up the direct allowance.
      queue.count(`${c.get("principal").staffId} direct`, 1, MAIL_USER_DIRECT_PER_DAY);
      const id = newId();
      // Unlike in the queue there is no second try: a refused address is reported to the sender at
      // once.
      if (!deliver(id, { ...body, attachments, headers: {}, brand: "" }, company.now()))
        throw invalid("받을 수 없는 주소입니다.");
      return { id, threadId: id, to: body.to };
    });
  });

  workspace.post("/mail/batches", async (c) => {
    mayMail(c.get("principal"));
    const { items, cc, ad, ...slice } = checked(BatchBody, await readJson(c, FILES_LIMIT));
    return answerOnce(c, company, () => {
      const isUnwanted = ({ to }: { to: string }): boolean => optOuts.has(to.toLowerCase());
      // Opted-out items still count towards the batch. With 200 items of which 3 are unwanted, 197
      // are queued, 3 are skipped and the total grows by 200, so the next slice has offset 200.
      const wanted = items.filter((item) => !isUnwanted(item));
      const messages = wanted.map(({ brand, ...item }): Outgoing => {
        // Each advertising mail carries a link signed for its own recipient, so it has to be
        // dressed one by one.
        const dressed = ad ? dressAdMail(item, optOutLink(originOf(c), item.to)) : { ...item, headers: {} };
        return { ...dressed, to: item.to, cc, brand, attachments: [] };
      });
      const batchId = queue.enqueue(c.get("principal"), slice, messages, items.length - wanted.length);
      // These rows are written after `enqueue` because a new batch has no id before, and a refused
      // slice leaves none. Their subject is the one handed in, without the advertising mark that
      // stopped and failed mails show.
      const at = company.nowIso();
      for (const { to, subject } of items.filter(isUnwanted))
        leftOut.put(newId(), { to, subject, at, batchId, why: "opted out" });
      return { batchId, queued: messages.length };
    });
  });

  workspace.get("/mail/batches", (c) => {
    mayMail(c.get("principal"));
    const status = queue.status();
    if (company.strict) return c.json(status);
    // Read after `queue.status()`, which advances the queue and may itself add failed mails.
    const all = [...leftOut.values()];
    const leftOutOf = (id: string) => all.flatMap(({ batchId, ...mail }) => (batchId === id ? mail : []));
    const batches = status.batches.map((batch) => ({ ...batch, leftOut: leftOutOf(batch.id) }));
    return c.json({ ...status, batches, optOuts: [...optOuts.entries()].map(([address]) => address) });
  });
  workspace.post("/mail/batches/:id/cancel", (c) => {
    mayMail(c.get("principal"));
    queue.cancel(c.req.param("id"));
    return c.json({ ok: true });
  });

  workspace.get("/mailbox/messages", (c) => {
    mayMail(c.get("principal"));
    queue.advance();
    const days = countIn(c, "days", 30);
    const limit = countIn(c, "limit", 50);
    // Times are compared as text, which gives the right order for UTC times in the one form
    // `toISOString` writes.
    const since = new Date(company.now() - days * 86_400_000).toISOString();
    const newest = <Mail extends { at: string }>(mails: Iterable<Mail>) =>
      [...mails]
        .filter(({ at }) => at >= since)
        .sort((a, b) => (a.at < b.at ? 1 : -1))
        .slice(0, limit);
    // Each side by itself: one batch to many would leave no room for the answers.
    const received = newest(inbox.values()).map((mail) => ({ ...mail, out: false }));
    // `from` is always the other party.
    const sent = newest(outbox.values()).map(({ to, at, subject, text, brand, attachments }) => ({
      from: to,
      at,
      subject,
      snippet: text.slice(0, 200),
      out: true,
      name: "KOVARIN",
      contact: "",
      brand,
      attachments: attachments.map(({ filename }) => ({ filename })),
    }));
    // The limit applies to each side, so up to twice `limit` items come back.
    const items = [...received, ...sent]
      .sort((a, b) => (a.at < b.at ? 1 : -1))
      .map((mail) => ({ ...mail, domain: mail.from.split("@")[1] ?? "" }));
    return c.json({ items });
  });

  // Mail programs open links by themselves: only the button takes an address off the list.
  open.on(["GET", "POST"], "/public/opt-out/:address/:signature", (c) => {
    const address = c.req.param("address");
    // The signature covers the address alone, so a link cannot be altered to opt out somebody
    // else.
    if (c.req.param("signature") !== signatureOf(address)) throw notFound();
    if (c.req.method === "POST") optOuts.put(address.toLowerCase(), company.nowIso());
    // Looked up after the write, so one page serves both as question and as confirmation. The form
    // has no action and therefore posts to the same address, signature included.
    const body = optOuts.has(address.toLowerCase())
      ? html`<h1>수신거부</h1><p class="lead">${address} 주소로는 광고 메일을 더 보내지 않습니다.</p>`
      : html`<h1>수신거부</h1><p class="lead">${address} 주소로 오는 광고 메일을 그만 받으시겠어요?</p>
          <form method="post"><button class="btn main">수신거부</button></form>`;
    return showPage(c, "수신거부", body);
  });

  return {
    outbox: () => {
      queue.advance();
      return [...outbox.values()];
    },
  };
}
