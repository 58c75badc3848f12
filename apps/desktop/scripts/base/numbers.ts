import { amountIn } from "../../../../contracts/amounts";

const grouped = new Intl.NumberFormat("ko-KR", { maximumFractionDigits: 3 });
const EOK = 100_000_000;
const MAN = 10_000;

export const clamp = (value: number, low: number, high: number): number =>
  Math.max(low, Math.min(high, value));

export const nf = (n: number | null | undefined): string => grouped.format(n ?? 0);

/** Short amount for screens: "1.5억", "1235만", "9,999". */
export function money(won: number | null | undefined): string {
  const n = won ?? 0;
  if (n >= EOK) return `${(n / EOK).toFixed(1).replace(/\.0$/, "")}억`;
  return n >= MAN ? `${Math.round(n / MAN)}만` : nf(n);
}

/** Too little to be told in units of 10,000 won: rounded, what is sold by the piece would have another price. */
export const isInWon = (won: number): boolean => Math.abs(won) < 100 * MAN && won % MAN !== 0;

/** Amount for documents: "1.0억" tells that the sum is not exactly one. */
export function won(n: number): string {
  if (isInWon(n)) return nf(n);
  return n >= EOK ? `${(n / EOK).toFixed(n % EOK ? 1 : 0)}억` : `${nf(Math.round(n / MAN))}만`;
}

/** Whole units of 10,000 won, as text; the screens write "만" or "만원" behind it. */
export const manwon = (won: number | null | undefined): string => nf(Math.round((won ?? 0) / MAN));

/** Whole won of an amount that stands somewhere as text. What cannot be read is none. */
export const feeNum = (amount: string | number | null | undefined): number =>
  amountIn(String(amount ?? "")) ?? 0;

/** The records that point at each id, from one pass. */
export function listBy<Row>(
  rows: readonly Row[],
  id: (row: Row) => string | null,
): (id: string) => readonly Row[] {
  const lists = new Map<string | null, Row[]>();
  for (const row of rows) {
    const key = id(row);
    const own = lists.get(key);
    if (own) own.push(row);
    else lists.set(key, [row]);
  }
  return (of) => lists.get(of) ?? [];
}

/** Entries under their groups, both in the order in which they come. */
export function inGroups<Entry extends { group: string }>(
  entries: readonly Entry[],
): [group: string, entries: Entry[]][] {
  const groups = new Map<string, Entry[]>();
  for (const entry of entries) groups.set(entry.group, [...(groups.get(entry.group) ?? []), entry]);
  return [...groups];
}

/** How many records point at each id. */
export function countBy<Row>(rows: readonly Row[], id: (row: Row) => string | null): (id: string) => number {
  const counts = new Map<string | null, { count: number }>();
  for (const row of rows) {
    const key = id(row);
    const own = counts.get(key);
    if (own) own.count++;
    else counts.set(key, { count: 1 });
  }
  return (of) => counts.get(of)?.count ?? 0;
}
