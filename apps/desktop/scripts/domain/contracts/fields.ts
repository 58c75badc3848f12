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
/** The first term that is named: "1년", "1년 6개월", "반년", "12개월 (자동 연장 6개월)". */
const TERM =
  /(?<years>\d{1,3})\s*년(?:\s*(?:(?<more>\d{1,3})\s*(?:개월|달)|(?<half>반)))?|(?<only>반)\s*년|(?<months>\d{1,15})/;

function monthsOf(text: string): number {
  const { years = 0, more = 0, months = 0, half, only } = TERM.exec(text)?.groups ?? {};
  return 12 * Number(years) + Number(more) + Number(months) + (half || only ? 6 : 0);
}

/** Takes over what was typed or chosen there. */
export function ctPut(contract: Contract, place: string, text: string): void {
  const key = ctKeyOf(place);
  if (key === "amount") contract.amount = feeNum(text);
  else if (key === "revisions") contract[key] = Number(COUNT.exec(text)?.[0] ?? 0);
  else if (isNumber(key)) contract[key] = monthsOf(text);
  else Reflect.set(contract, key, text.trim());
}
