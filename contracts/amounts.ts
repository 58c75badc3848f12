import { numbersIn, type WrittenNumber } from "./written-numbers";

/**
 * Finds one of these words right after a number, particles included: "명이", "회 이상". It has to end there: "회당"
 * is another word.
 */
const followedBy = (words: string): RegExp =>
  new RegExp(`^\\s?(?:${words})(?=[을를이가은는에로도]|이상|이하|정도|기준|보장|[^가-힣]|$)`);
const AUDIENCE = followedBy("명|뷰|회|팔로워|구독자|조회수?");
const AUDIENCE_BEFORE = /(?:팔로워|구독자|조회) ?수? ?[:：]? ?$/;
const FOREIGN = followedBy("달러|불|엔|유로|위안");
/** "300만 월 2회" is an amount, "3 월" is none. */
const OTHER = followedBy("[%％]|퍼센트|년|개|개월|편|건|컷|종|팀|곳|주|월|일|차|시간|분|초|배|위|세");

const hasWon = (number: WrittenNumber): boolean => /^\s?원/.test(number.after) || /₩\s?$/.test(number.before);
const countsPeople = (number: WrittenNumber): boolean =>
  AUDIENCE.test(number.after) || AUDIENCE_BEFORE.test(number.before);

/**
 * Not readable after these: "1,5억" and "1억5" leave open what was meant, "-50만" is less than nothing, and
 * "$500" is not in won.
 */
const BROKEN_BEFORE = /(?:[십백천만억]|\d[.,]|(?:^|\s)[-−]|[$€¥])$/;
/** Next to these a bare number may belong to a date, a telephone number or a word: "S24", "5G". */
const PIECE_BEFORE = /(?:[A-Za-z]|\d[-./:])$/;
const PIECE_AFTER =
  /^(?:[./:]\d|-\d+-|(?!원|정|선|대|내외|이상|이하|미만|부터|까지|씩|쯤|에|별도|포함|협의|vat|krw)[a-z가-힣])/i;

function isAmount(number: WrittenNumber): boolean {
  const { isLarge, before, after } = number;
  if (BROKEN_BEFORE.test(before) || /^,?\d/.test(after)) return false;
  if (hasWon(number)) return true;
  if (countsPeople(number) || FOREIGN.test(after)) return false;
  return isLarge || !(OTHER.test(after) || PIECE_BEFORE.test(before) || PIECE_AFTER.test(after));
}

const NUMERALS = "영일이삼사오육칠팔구";
const IN_WORDS = /^(?:일?금\s*)?([일이삼사오육칠팔구십백천만억\s]*[십백천만억]\s?원?)정?$/;

/** "오백만원" and "천만원" are amounts like any other. */
const inDigits = (text: string): string =>
  IN_WORDS.exec(text)?.[1]
    ?.replace(/[일이삼사오육칠팔구]/g, (numeral) => String(NUMERALS.indexOf(numeral)))
    .replace(/(?<!\d)[십백천]|^[만억]/g, "1$&") ?? text;

/** "3 000 000", where nothing else stands: in a text, "3 500" may well be two numbers. */
const IN_GROUPS = /^\d{1,3}(?: \d{3})+(?= ?원?$)/;

/** What a spreadsheet shows in a column too narrow for the number, or for a formula that fails: "####", "#REF!". */
const NOT_SHOWN = /^#(?:#|[A-Z]|$)/i;

/** A longer number is a slip of the keyboard. */
const MOST = 999_999_999_999;
/** From here on, a number in a field that counts in units of 10,000 won was meant in won. */
export const MOST_UNITS = 100_000;

/**
 * Whole won of an amount as people write it: "500만원", "1.5억", "3,000,000 ~ 5,000,000", "500,000원 (VAT 10% 별도)".
 * The first one counts, and a number alone has the unit of its field. Words without a number are no amount yet: 0.
 * Nothing where it cannot be read.
 */
export function amountIn(text: string, unit = 1): number | undefined {
  const written = inDigits(text.normalize("NFKC").trim());
  if (NOT_SHOWN.test(written)) return undefined;
  if (!/\d/.test(written)) return 0;
  if (/^0\d/.test(written)) return undefined;
  // While digits are added and taken out, the commas stay where they were.
  const typed = /^[\d,]+$/.test(written)
    ? written.replaceAll(",", "")
    : written.replace(IN_GROUPS, (groups) => groups.replaceAll(" ", ""));
  const amounts = numbersIn(typed).filter(isAmount);
  const found = amounts.find((one) => one.isLarge || one.isGrouped || hasWon(one)) ?? amounts[0];
  if (!found) return undefined;
  const isWon = found.isLarge || hasWon(found) || found.value >= MOST_UNITS;
  const amount = found.value * (isWon ? 1 : unit);
  const whole = Math.round(amount);
  return whole <= MOST && Math.abs(whole - amount) < 0.01 ? whole : undefined;
}

/** Whether a remark names an amount, as "편당 200만 (VAT 별도)". Who reads no prices must not learn them from remarks. */
export const namesAmount = (remark: string | null | undefined): boolean =>
  /₩|[십백천만억]\s?원/.test(remark ?? "") ||
  numbersIn(remark ?? "").some(
    (one) => hasWon(one) || FOREIGN.test(one.after) || (one.value >= 1000 && isAmount(one)),
  );
