import type { Contract } from "../../../../../contracts";
import { feeNum, nf } from "../../base/numbers";

/** The words of a contract that are written on its paper. "company.title": the same word may stand in several places. */
const NUMBERS = ["revisions", "keepMonths", "termMonths"] as const;

export const ctKeyOf = (place: string): string => place.split(".")[0] ?? "";

const isNumber = (key: string): key is (typeof NUMBERS)[number] =>
  (NUMBERS as readonly string[]).includes(key);

/** As the paper shows it. An amount that nobody has agreed on is no amount. */
export function ctShown(contract: Contract, place: string): string {
  const key = ctKeyOf(place);
  if (key === "amount") return contract.amount ? nf(contract.amount) : "";
  return String(Reflect.get(contract, key) ?? "");
}

/** No more digits than a number can hold. */
const COUNT = /\d{1,15}/;
/** The first term that is named: "1년", "1년 6개월", "반년", "12개월 (자동 연장 6개월)". "2027년 12월까지" is none. */
const TERM =
  /(?<![\d.])(?<years>\d{1,2})\s*년(?:\s*(?:(?<more>\d{1,3})\s*(?:개월|달)|(?<half>반)))?|(?<only>반)\s*년|(?<![\d.])(?<months>\d{1,3})(?![\d.]|\s*[년월일])/;

function monthsOf(text: string): number | undefined {
  const found = TERM.exec(text)?.groups;
  if (!found) return undefined;
  const { years = 0, more = 0, months = 0, half, only } = found;
  return 12 * Number(years) + Number(more) + Number(months) + (half || only ? 6 : 0);
}

/** Whether a place for a term could not tell how long it is. */
export const isNoTerm = (place: string, text: string): boolean =>
  /^(?:keep|term)Months/.test(place) && !!text.trim() && monthsOf(text) === undefined;

/** Takes over what was typed or chosen there. */
export function ctPut(contract: Contract, place: string, text: string): void {
  const key = ctKeyOf(place);
  if (key === "amount") contract.amount = feeNum(text);
  else if (key === "revisions") contract[key] = Number(COUNT.exec(text)?.[0] ?? 0);
  else if (isNumber(key)) contract[key] = monthsOf(text) ?? 0;
  else Reflect.set(contract, key, text.trim());
}
