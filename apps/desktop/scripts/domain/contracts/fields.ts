import type { Contract } from "../../../../../contracts";
import { digitsOf } from "../../../../../contracts/written-numbers";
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

/** More digits than any amount or number of months has. */
const DIGITS = 15;
const whole = (text: string): number => Number(digitsOf(text).slice(0, DIGITS));

/** Takes over what was typed or chosen there. */
export function ctPut(contract: Contract, place: string, text: string): void {
  const key = ctKeyOf(place);
  if (key === "amount") contract.amount = feeNum(text);
  else if (isNumber(key)) contract[key] = whole(text);
  else Reflect.set(contract, key, text.trim());
}
