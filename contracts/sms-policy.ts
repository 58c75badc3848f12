import { ENUM_VALUES } from "./enums";
import { AD_MARK, isMarkedAd } from "./mail-policy";
import { SMS_UNSUB_NUMBER } from "./settings";

export { SMS_UNSUB_NUMBER } from "./settings";

/** The queue ticks once a minute. */
export const SMS_QUEUE_PER_TICK = 5;
export const SMS_QUEUE_PER_DAY = 500;
export const SMS_USER_ENQUEUE_PER_DAY = 1500;
export const SMS_USER_DIRECT_PER_DAY = 200;
export const SMS_BATCH_MAX_ITEMS = 200;
export const SMS_MAX_TRIES = 3;
/** Before the second and the third attempt. */
export const SMS_RETRY_BACKOFF_MINUTES = [1, 5] as const;
export const SMS_SEND_LEASE_MINUTES = 5;
/** A longer body goes as a long message. */
export const SMS_BYTES_MAX = 90;
export const LMS_BYTES_MAX = 2000;
export const SMS_TITLE_MAX = 40;
export const SMS_NAME_MAX = 120;
/** Won per message. */
export const SMS_UNIT_PRICE = { sms: 20, lms: 45 } as const;
export const SMS_OPTOUT_SKIP_REASON = "수신거부";
export const SMS_BATCH_STATUS = ENUM_VALUES.mailBatchStatus;
export const SMS_ITEM_STATUS = ENUM_VALUES.mailItemStatus;

export const isOptOutNumber = (text: string): boolean => /^\d{10}$/.test(text);
/** Without an opt-out number no advertising may be sent: the law wants it in every message. */
export const SMS_AD_READY = isOptOutNumber(SMS_UNSUB_NUMBER);
export const SMS_AD_PREFIX = `${AD_MARK} `;
export const SMS_AD_SUFFIX = `\n무료거부 ${SMS_UNSUB_NUMBER}`;

export type SmsKind = keyof typeof SMS_UNIT_PRICE;

/** The provider's count (EUC-KR): Hangul and other signs two, ASCII one. */
export const smsBytes = (text: string | null | undefined): number =>
  Array.from(text ?? "").reduce((sum, sign) => sum + ((sign.codePointAt(0) ?? 0) > 127 ? 2 : 1), 0);

export const smsKind = (text: string | null | undefined): SmsKind =>
  smsBytes(text) > SMS_BYTES_MAX ? "lms" : "sms";

/** The text as it is sent. Senders ask `SMS_AD_READY` before they send advertising. */
export function dressAdSms(text: string | null | undefined, ad: boolean): string {
  const body = text ?? "";
  if (!ad) return body;
  const marked = isMarkedAd(body) ? body : SMS_AD_PREFIX + body;
  return marked.includes(SMS_UNSUB_NUMBER || SMS_AD_SUFFIX) ? marked : marked + SMS_AD_SUFFIX;
}

/** What sending costs, in won. The advertising lines can turn a short message into a long one. */
export function smsCost(text: string | null | undefined, ad: boolean, count: number) {
  const kind = smsKind(dressAdSms(text, ad));
  const unit = SMS_UNIT_PRICE[kind];
  return { kind, unit, total: unit * Math.max(0, count) };
}

export interface SmsTarget {
  name?: string | null;
  contact?: string | null;
}

/** Fills "{{brand}}" and "{{name}}" in one pass, so that a name which looks like a placeholder stays a name. */
export function smsFill(text: string, target?: SmsTarget | null): string {
  if (!target) return text;
  const brand = target.name ?? "";
  const values = { brand, name: target.contact || brand };
  return text.replace(/\{\{(brand|name)\}\}/g, (_, key: keyof typeof values) => values[key]);
}

export const smsCustomIdFor = (itemId: string): string => `kvos-${itemId}`;
