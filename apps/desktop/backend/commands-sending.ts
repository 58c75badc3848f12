import type { PyxiGenome, PyxiUpstreamBundle } from "../../../contracts/bridge";
import { type ApiBackend, segment } from "./api-adapter";
import { command, PATIENT_MS, queryOf } from "./commands-request";
import { BACKEND_ERROR, BackendError } from "./errors";

interface AiRequest {
  prompt: string;
  system?: string | undefined;
  model?: string | undefined;
  max_tokens?: number | undefined;
}

/** A contract as the server's reader understood it: its text with holes, and what stood in them. */
export interface ReadContract {
  name: string;
  body: string;
  found: { was: string; key: string }[];
}

export interface MailboxItem {
  /** The other party. */
  from: string;
  at: string;
  subject: string;
  snippet: string;
  /** Sent by the company. */
  out?: boolean;
  name?: string;
  contact?: string;
  brand?: string;
  domain?: string;
  attachments?: { filename: string }[];
}

export interface MailSendRequest {
  to: string;
  subject: string;
  text: string;
  cc?: string;
  html?: string;
  /** Their content in base64. */
  attachments?: { filename: string; content: string; contentType: string }[];
}

/** One slice of a batch. Later slices name the batch that the first reply gave. */
interface Slice<Item> {
  batchId?: string | undefined;
  offset?: number | undefined;
  name: string;
  ad: boolean;
  items: Item[];
}
export interface MailBatch
  extends Slice<{ to: string; subject: string; text: string; brand: string; html?: string }> {
  cc: string;
}
export interface SmsBatch extends Slice<{ phone: string; name: string }> {
  text: string;
}

/** A mail that the server took and that has never left. `at` is when it was handed in. */
export interface LeftOut {
  to: string;
  subject: string;
  at: string;
  why: "opted out" | "stopped" | "failed";
}

export interface BatchStatus {
  batches: {
    id: string;
    name: string;
    status: "active" | "done" | "cancelled";
    total: number;
    sent: number;
    failed: number;
    skipped: number;
    doneAt: string | null;
    /** Of mails, where the server tells it. */
    leftOut?: LeftOut[];
  }[];
  today: { sent: number; limit: number; perMinute: number };
  /** Addresses that want no more advertising by mail, where the server tells them. */
  optOuts?: string[];
}

export interface SmsHealth {
  live: boolean;
  sender: string;
  /** In won; the provider names it one way or the other. */
  balance?: { balance?: number; point?: number };
}

export interface SentSms {
  name: string;
  phone: string;
  kind: string;
  ad: boolean;
  at: string;
  text: string;
}

/** A performer's unmasked data, for one document. Never keep it. */
export interface PayoutReveal {
  id: string;
  name: string;
  rrn: string;
  bank: string;
  bankName: string;
}

async function refuse(operation: string, message: string): Promise<never> {
  throw new BackendError(BACKEND_ERROR.INVALID_ARGUMENT, { operation, message, provider: "api" });
}

/** AI, mail, text messages and performers' payouts. */
export function sendingCommands(api: ApiBackend) {
  const read = <Reply>(operation: string, path: string) => command<Reply>(api, operation, path);
  const post = <Reply>(operation: string, path: string, body: object = {}, more: object = {}) =>
    command<Reply>(api, operation, path, { method: "POST", body, ...more });
  const person = (id: string, action: string) => `/influencers/${encodeURIComponent(id)}/${action}`;

  return {
    callAI: (request: AiRequest) =>
      post<{ text: string }>("ai.complete", "/ai/complete", request, { timeoutMs: PATIENT_MS }),
    readContractFile: ({ data, mimeType }: { data: string; mimeType: string }) =>
      post<ReadContract>(
        "contracts.extract",
        "/contracts/extract",
        { data, mimeType },
        { timeoutMs: PATIENT_MS },
      ),

    readMail: ({ days, max, limit }: { days?: number; max?: number; limit?: number } = {}) =>
      read<{ items: MailboxItem[] }>(
        "mailbox.read",
        `/mailbox/messages${queryOf({ days, limit: max ?? limit })}`,
      ),
    /** Whoever tries the same mail or slice again gives the key of the first try, and it goes out once. */
    callSendMail: (mail: MailSendRequest, key?: string) =>
      post<{ id: string; threadId: string; to: string }>("mail.send", "/mail/send", mail, {
        once: key || true,
        ...(mail.attachments?.length && { timeoutMs: PATIENT_MS }),
      }),
    enqueueMailBatch: (batch: MailBatch, key?: string) =>
      post<{ batchId: string; queued: number }>("mail.enqueue", "/mail/batches", batch, {
        once: key || true,
      }),
    mailBatchStatus: () => read<BatchStatus>("mail.status", "/mail/batches"),
    cancelMailBatch: async (id: string) =>
      post<{ ok: boolean }>("mail.cancel", `/mail/batches/${segment(id, "batchId")}/cancel`),

    smsHealth: () => read<SmsHealth>("sms.health", "/sms/health"),
    callSendSms: (sms: { to: string; name?: string; text: string; ad?: boolean }, key?: string) =>
      post<{ id: string; to: string }>("sms.send", "/sms/send", sms, { once: key || true }),
    enqueueSmsBatch: (batch: SmsBatch, key?: string) =>
      post<{ batchId: string; queued: number; skipped: number }>("sms.enqueue", "/sms/batches", batch, {
        once: key || true,
      }),
    smsBatchStatus: () => read<BatchStatus>("sms.status", "/sms/batches"),
    cancelSmsBatch: async (id: string) =>
      post<{ ok: boolean }>("sms.cancel", `/sms/batches/${segment(id, "batchId")}/cancel`),
    smsMessages: () => read<{ items: SentSms[] }>("sms.messages", "/sms/messages"),

    /** The server makes and signs the address: only it has the key. */
    payoutLink: (id: string, campaignId?: string | null) =>
      post<{ url: string; name: string; days: number }>(
        "influencers.payoutLink",
        person(id, "payout-link"),
        campaignId ? { campaignId: String(campaignId) } : {},
      ),
    payoutReveal: (id: string) => post<PayoutReveal>("influencers.payoutReveal", person(id, "payout-reveal")),

    submitPyxiPatterns: (_: PyxiUpstreamBundle): Promise<{ ok: boolean }> =>
      refuse("pyxi.submit", "픽셈 동기화는 보류 중입니다."),
    pullPyxiGenome: (_revision: number): Promise<PyxiGenome> =>
      refuse("pyxi.pull", "픽셈 동기화는 보류 중입니다."),
    attendPunch: () => refuse("attend.punch", "근태 기능은 미지원입니다."),
    attendToday: () => refuse("attend.today", "근태 기능은 미지원입니다."),
  };
}
