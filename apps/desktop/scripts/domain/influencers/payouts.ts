import { type Campaign, CONTRACT_URL_RE, type Influencer, PAYEE_WORDS } from "../../../../../contracts";
import { digitsOf } from "../../../../../contracts/written-numbers";
import { addDays, dayOf, dDiff, fmt, isDay, parseD, timeOf, today } from "../../base/dates";
import { nf } from "../../base/numbers";

/**
 * How performers are paid. They hand in their data through a form of the server, which alone writes it; here it is only
 * read.
 */
type Payee = Partial<Influencer> | undefined;

/** Data has come in. Older submissions have no time. */
export const payoutHas = (payee: Payee): boolean => !!(payee?.payoutAt || payee?.rrnMask || payee?.bankMask);

const isBefore = (instant: string | null | undefined, day: string | null): boolean =>
  !!instant && isDay(day) && dayOf(instant) < day;

/**
 * It has come in for this round: what was sent before there was one, or was paid before its video was online, was for
 * another fee.
 */
export const payoutHasFor = ({ at, upload }: Pick<Campaign, "at" | "upload">, payee: Payee): boolean =>
  payoutHas(payee) &&
  !isBefore(payee?.payoutAt, at) &&
  !(payoutDone(payee) && isBefore(payee?.payoutDoneAt, upload));

/** Older submissions do not say, and are all from persons. */
export const payeeIsBiz = (payee: Payee): boolean => payee?.payeeType === "business";

/** How each is paid: the name of the mark, and what it means. */
export const payeeWords = (payee: Payee): { n: string; d: string } =>
  payeeIsBiz(payee)
    ? { n: PAYEE_WORDS.business, d: "세금계산서를 받아 정산 · 부가세 10% 별도" }
    : { n: PAYEE_WORDS.person, d: "3.3% 원천징수 후 지급" };

/** "123-45-67890"; what has not ten digits stays as it was written. */
export function fmtBizNum(number: string | null | undefined): string {
  const parts = /^(\d{3})(\d{2})(\d{5})$/.exec(digitsOf(number));
  return parts ? parts.slice(1).join("-") : (number ?? "");
}

/** Stands in a contract where a person's registration number would. */
export const payeeBizIdText = (payee: Payee): string => `해당 없음 (사업자 · ${fmtBizNum(payee?.bizNum)})`;

/** A fee as staff write it, "14만" or "143,000": never rounded, and `feeNum` reads it back. */
export function feeMan(won: number | null | undefined): string {
  if (!won) return "";
  return won % 10_000 ? nf(won) : `${nf(won / 10_000)}만`;
}

/**
 * What somebody costs, to be read. Prices are text: a bare number is an amount, and other words stay as they were
 * written. A nought stands for no price yet.
 */
export function priceText(price: string | null | undefined): string {
  if (!/^\d+$/.test(price?.trim() ?? "")) return price ?? "";
  const fee = feeMan(Number(price));
  return fee && `${fee}원`;
}

interface PayoutTime {
  /** "8월 5일", with the year when it is not the present one. */
  day: string;
  /** "오늘", "어제", "3일 전"; empty from a week on. */
  rel: string;
  /** "2026-08-05 09:07". */
  full: string;
  ts: number;
  /** Less than a week ago. */
  fresh: boolean;
}

const DAYS_FRESH = 7;
/** What has come in since then is fresh. To count among thousands, this is enough. */
export const payoutFreshSince = (now = today()): number => parseD(addDays(now, 1 - DAYS_FRESH)).getTime();

function daysAgo(days: number): string {
  if (days <= 0) return "오늘";
  if (days === 1) return "어제";
  return days < DAYS_FRESH ? `${days}일 전` : "";
}

/** Nothing for a time that nobody has kept: none is made up. */
export function payoutWhen(instant: string | null | undefined, now = today()): PayoutTime | undefined {
  const date = new Date(instant || Number.NaN);
  const ts = date.getTime();
  if (Number.isNaN(ts)) return undefined;
  const key = fmt(date);
  const days = dDiff(key, now);
  const year = key.slice(0, 4) === now.slice(0, 4) ? "" : `${date.getFullYear()}년 `;
  return {
    day: `${year}${date.getMonth() + 1}월 ${date.getDate()}일`,
    rel: daysAgo(days),
    full: `${key} ${timeOf(date.toISOString())}`,
    ts,
    fresh: ts >= payoutFreshSince(now),
  };
}

/** The address of the contract when it may be drawn as a link, else the empty text. */
export function contractLink(payee: Payee): string {
  const address = (payee?.contractUrl ?? "").trim();
  return CONTRACT_URL_RE.test(address) ? address : "";
}

/** The mark names the submission it was made for: one that has arrived since is open again, whatever any clock says. */
export function payoutDone(payee: Payee): boolean {
  if (!payee?.payoutDoneAt) return false;
  const submitted = Date.parse(payee.payoutAt ?? "");
  return Number.isNaN(submitted) || Date.parse(payee.payoutDoneFor ?? "") === submitted;
}
