/** Numbers as people write them: "1,500,000", "1천5백만", "1억 5천", "14만 3,000", "300~500만". */

export interface WrittenNumber {
  value: number;
  /** Written with 만 or 억. */
  isLarge: boolean;
  /** Written with commas. */
  isGrouped: boolean;
  before: string;
  after: string;
}

const SIZES = { 십: 10, 백: 100, 천: 1000, 만: 10_000, 억: 100_000_000 } as const;
const sizeOf = (unit: string): number => SIZES[unit as keyof typeof SIZES] ?? 1;

/** "505.000" leaves open whether it is 505 or a thousand times that: no number goes on there. */
const DECIMALS = String.raw`(?:\.(?!\d{3}(?![\d십백천만억km]))\d+)?`;
const PIECE = new RegExp(
  String.raw` ?((?:\d{1,3}(?:,\d{3})+(?![\d,])|\d+)${DECIMALS})([십백천]?)([만억]?)`,
  "iy",
);
/** "50만 3,000원" goes on after the blank, "50만 2회" does not. */
const ENDS = /^\s?(?:[원명]|$|[^\s\d가-힣A-Za-z%％])/;
const FEW_DIGITS = 2;

/** The number that begins there. Its pieces get smaller from one to the next: "1억", "5천만", "3,000". */
function numberAt(text: string, start: number): { end: number; number: WrittenNumber } {
  let [end, total, group] = [start, 0, 0];
  let [large, small] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  let isGrouped = false;
  for (;;) {
    PIECE.lastIndex = end;
    const [piece, digits = "", few = "", many = ""] = PIECE.exec(text) ?? [];
    if (!piece) break;
    const [size, times] = [sizeOf(few), sizeOf(many)];
    if (end > start) {
      const isOdd = !few && !many && small > 1000 && digits.length <= FEW_DIGITS;
      const isApart = piece.startsWith(" ") && !many && !ENDS.test(text.slice(end + piece.length));
      if (size >= small || times >= large || isOdd || isApart) break;
    }
    end += piece.length;
    isGrouped ||= digits.includes(",");
    group += Number(digits.replaceAll(",", "")) * size;
    small = size;
    if (many) {
      total += group * times;
      [group, large, small] = [0, times, Number.POSITIVE_INFINITY];
    }
    if (!few && !many) break;
  }
  // "1억 5천" leaves out the 만 that everybody hears.
  if (large === SIZES.억 && group < SIZES.만) group *= SIZES.만;
  const isLarge = Number.isFinite(large);
  const around = { before: text.slice(0, start), after: text.slice(end) };
  return { end, number: { value: total + group, isLarge, isGrouped, ...around } };
}

/** Out of a narrow column, "4E+06" has lost its digits: it stands for any number near four million. */
const ROUNDED = /(?<![\d.,])\d[\d.,]*E[+-]\d+/gi;

const RANGE = /^\s*[~∼～–-]\s*$/;

/** Every number of a text, in its order. "14.5 만원" has its unit as well, and "300~500만" at both ends. */
export function numbersIn(written: string): WrittenNumber[] {
  const text = written
    .normalize("NFKC")
    .replace(ROUNDED, "#")
    .replace(/(\d)\s+(?=[십백천]?[만억](?:\s?원|[^가-힣]|$)|[백천]\s?원)/g, "$1");
  const found: WrittenNumber[] = [];
  for (let at = text.search(/\d/); at >= 0; ) {
    const { end, number } = numberAt(text, at);
    const [last] = found.slice(-1);
    const between = last ? text.slice(text.length - last.after.length, at) : "";
    const unit = /[십백천만억]+/.exec(text.slice(at, end))?.[0] ?? "";
    if (last && !last.isLarge && unit && RANGE.test(between)) {
      const value = [...unit].reduce((sum, sign) => sum * sizeOf(sign), last.value);
      // "300,000~50만" has it at one end only.
      if (value <= number.value) Object.assign(last, { value, isLarge: number.isLarge });
    }
    found.push(number);
    const next = text.slice(end).search(/\d/);
    at = next < 0 ? -1 : end + next;
  }
  return found;
}

/** The digits of a number that names something: an account, a business, a colleague. It says nothing about how much. */
export const digitsOf = (text: string | null | undefined): string =>
  // biome-ignore lint/plugin: here it is.
  (text ?? "").replace(ROUNDED, "").replace(/\D/g, "");
