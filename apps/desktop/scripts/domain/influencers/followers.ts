import { numbersIn, type WrittenNumber } from "../../../../../contracts/written-numbers";
import { nf } from "../../base/numbers";

/**
 * Followers as people write them: "12.3만", "1만 이하", "1.2M", 123000. The text stays as it is, and every screen
 * reads it here, so that a person has the same size and fee everywhere.
 */
type Written = string | null | undefined;

/** Offered for choice; any other text is taken as well. */
export const INF_FOLLOWERS = [
  "1만 이하",
  "1만~",
  "5만~",
  "10만~",
  "20만~",
  "30만~",
  "50만~",
  "100만~",
  "150만~",
  "200만~",
] as const;

const UP_TO = "이하";

const BY_LETTER = { m: 1_000_000, k: 1000 } as const;
const MAN = 10_000;

/** Nothing where the number counts something else, or nobody knows what: "2Mio", "3년차", "1,2만". */
function headsIn({ value, isLarge, before, after }: WrittenNumber): number | undefined {
  if (/\d[.,]$/.test(before) || /^[.,]\d/.test(after)) return undefined;
  const [, letter] = /^\s?([mk])(?![a-z])/i.exec(after) ?? [];
  if (letter) return value * BY_LETTER[letter.toLowerCase() as keyof typeof BY_LETTER];
  if (isLarge) return value;
  if (!/^\s?(?:명|이상|이하|정도|팔로워|follower|[^\s\da-z가-힣%]|$)/i.test(after)) return undefined;
  // "12.3" leaves out the 만: nobody has 12.3 followers.
  return Number.isInteger(value) ? value : value * MAN;
}

/** Each draw asks for thousands, and most of them say the same. */
const known = new Map<string, number>();
const MOST_KNOWN = 5000;

/** In units of 만; -1 where nothing is written, 0 where nobody can read it. */
export function infFollowerVal(followers: Written): number {
  const text = (followers ?? "").trim();
  if (!text) return -1;
  const before = known.get(text);
  if (before !== undefined) return before;
  const value = read(text);
  if (known.size > MOST_KNOWN) known.clear();
  known.set(text, value);
  return value;
}

function read(text: string): number {
  const heads =
    numbersIn(text)
      .map(headsIn)
      .find((count) => count !== undefined) ?? 0;
  const below = heads >= MAN && text.includes(UP_TO) ? MAN / 2 : 0;
  return Math.round(heads - below) / MAN;
}

export type TierKey = "mega" | "macro" | "micro" | "nano" | "none";

export const TIER_LABEL: Record<TierKey, string> = {
  mega: "메가",
  macro: "매크로",
  micro: "마이크로",
  nano: "나노",
  none: "미분류",
};

export const INF_TIER_HUE: Record<TierKey, string> = {
  mega: "#b9821f",
  macro: "#805ad5",
  micro: "#2f7cf6",
  nano: "#17a363",
  none: "#8a8a8a",
};

function tierKey(followers: Written): TierKey {
  if (followers?.includes(UP_TO)) return "nano";
  const value = infFollowerVal(followers);
  if (value >= 100) return "mega";
  if (value >= 10) return "macro";
  if (value >= 1) return "micro";
  return value > 0 ? "nano" : "none";
}

export function infTier(followers: Written): { key: TierKey; label: string } {
  const key = tierKey(followers);
  return { key, label: TIER_LABEL[key] };
}

/** A plain count in words: "12만 9,302". What a person has put in words stays as it is. */
export function infFollowerText(followers: Written): string {
  const text = (followers ?? "").trim();
  const count = /^[\d,]+$/.test(text) ? Number(text.replaceAll(",", "")) : 0;
  if (!count) return text;
  if (count < 10_000) return `${nf(count)}명`;
  const [man, rest] = [Math.floor(count / 10_000), count % 10_000];
  if (!rest) return `${man}만`;
  return rest % 1000 ? `${man}만 ${nf(rest)}` : `${man}만 ${rest / 1000}천`;
}

interface Band {
  upTo: number;
  기본: number;
  /** For campaigns with 100 influencers or more. */
  대량?: number;
}

/** Won for one appearance without VAT, by 만 followers. Above the last band the fee is agreed, never 0. */
export const INF_RATE_TABLE: readonly Band[] = [
  { upTo: 1, 기본: 200_000, 대량: 100_000 },
  { upTo: 3, 기본: 300_000, 대량: 250_000 },
  { upTo: 5, 기본: 500_000, 대량: 400_000 },
  { upTo: 10, 기본: 1_000_000 },
  { upTo: 20, 기본: 2_000_000 },
  { upTo: 30, 기본: 3_000_000 },
];

export function infBaseRate(followers: Written, { 대량 = false } = {}): number | null {
  const value = infFollowerVal(followers);
  const band = value > 0 ? INF_RATE_TABLE.find(({ upTo }) => value <= upTo) : undefined;
  return (대량 ? band?.대량 : undefined) ?? band?.기본 ?? null;
}
