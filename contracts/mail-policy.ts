import { MAIL_DOMAIN, MAIL_SENDER } from "./settings";

export { MAIL_CC, MAIL_SENDER } from "./settings";

/**
 * One address and nothing beside it. Only the first dot after the "@" is looked for: trying every dot, a text
 * full of them would take minutes. Half a character, as a public form may bring, can stand in no link to opt out by.
 */
export const MAIL_ADDRESS_RE = /^(?!.*\p{Cs})[^\s@<>,;]+@[^\s@<>,;][^\s@<>,;.]*\.[^\s@<>,;]+$/u;

/** The queue ticks once a minute. */
export const MAIL_QUEUE_PER_TICK = 5;
export const MAIL_QUEUE_PER_DAY = 500;
export const MAIL_USER_ENQUEUE_PER_DAY = 1500;
export const MAIL_USER_DIRECT_PER_DAY = 200;
export const MAIL_BATCH_MAX_ITEMS = 200;
export const MAIL_NAME_MAX = 120;
export const MAIL_SUBJECT_MAX = 500;
export const MAIL_TEXT_MAX = 100_000;
export const MAIL_HTML_MAX = 300_000;
export const MAIL_BRAND_MAX = 120;
export const MAIL_MAX_TRIES = 3;
/** Before the second and the third attempt. */
export const MAIL_RETRY_BACKOFF_MINUTES = [1, 5] as const;
/** How long a worker holds a mail that it is sending. */
export const MAIL_SEND_LEASE_MINUTES = 5;
export const OPTOUT_SKIP_REASON = "수신거부";
export const UNSUB_SIG_HEX_LEN = 32;
export const MAIL_WATCH_QUERY = "in:inbox newer_than:1d -from:me";
export const MAIL_WATCH_MAX_RESULTS = 25;
export const MAIL_WATCH_SCORE_THRESHOLD = 2;

const KOREA_AHEAD_MS = 9 * 3_600_000;

/** The calendar day in Korea. Daily caps count by it. */
export const kstDay = (instant: Date | number | string = new Date()): string =>
  new Date(new Date(instant).getTime() + KOREA_AHEAD_MS).toISOString().slice(0, 10);

/** The same for every attempt, so that a repeated mail is recognised as one. */
export const mailMessageIdFor = (itemId: string): string => `<kvos-${itemId}@${MAIL_DOMAIN}>`;

/** The law wants promotional messages to begin with this. */
export const AD_MARK = "(광고)";
export const isMarkedAd = (text: string): boolean => text.trimStart().startsWith(AD_MARK);

export interface MailBody {
  subject: string;
  text?: string;
  html?: string;
}

const escapeHtml = (text: string): string =>
  text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;").replaceAll('"', "&quot;");

const COMPANY_LINE = `KOVARIN(코바리) · ${MAIL_SENDER}`;

const textFooter = (unsubUrl: string): string =>
  [
    "\n",
    "─".repeat(30),
    COMPANY_LINE,
    "본 메일은 광고성 정보를 포함하고 있습니다.",
    "수신을 원치 않으시면 아래 링크를 눌러 주세요. 이후 발송에서 자동으로 제외됩니다.",
    `수신거부: ${unsubUrl}`,
  ].join("\n");

/** Width and margin are those of our mail designs. */
const htmlFooter = (unsubUrl: string): string =>
  `<div style="max-width:560px;margin:0 auto;padding:4px 20px 24px">` +
  `<div style="padding-top:12px;border-top:1px solid #ddd;font-size:12px;line-height:1.6;color:#6b6e77;word-break:keep-all">` +
  `${escapeHtml(COMPANY_LINE)}<br>본 메일은 광고성 정보를 포함하고 있습니다. 수신을 원치 않으시면 ` +
  `<a href="${escapeHtml(unsubUrl)}" style="color:#6b6e77">수신거부</a>` +
  `를 눌러 주세요. 이후 발송에서 자동으로 제외됩니다.</div></div>`;

function withHtmlFooter(html: string, footer: string): string {
  const end = html.search(/<\/body\s*>/i);
  return end < 0 ? html + footer : html.slice(0, end) + footer + html.slice(end);
}

/** The advertising form of a mail: marked subject, and a way out in the header and in each body. */
export function dressAdMail({ subject, text = "", html = "" }: MailBody, unsubUrl: string) {
  const footer = textFooter(unsubUrl);
  return {
    subject: isMarkedAd(subject) ? subject : `${AD_MARK} ${subject}`,
    text: text ? text + footer : html ? "" : footer.trim(),
    html: html ? withHtmlFooter(html, htmlFooter(unsubUrl)) : "",
    headers: { "List-Unsubscribe": `<${unsubUrl}>` },
  };
}
