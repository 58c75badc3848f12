import { amountIn } from "../../../../../contracts/amounts";
import { $$ } from "../../base/dom";
import { nf } from "../../base/numbers";
import { sayAt } from "../layers/say-at";
import { showWords } from "./field-text";

const EXAMPLE = "500만원, 1,500,000처럼 적어 주세요";

/** Why a text is no amount, for the field of a record that then keeps its own. */
export const amountFault = (text: string): string | undefined =>
  amountIn(text) === undefined
    ? `「${text.trim()}」 — 금액으로 읽지 못해 그대로 뒀어요. ${EXAMPLE}`
    : undefined;

/** The amount in a field of a dialog. Nothing where it cannot be read: that is said there, and the caret is back. */
export function amountOf(field: HTMLInputElement | null): number | undefined {
  const amount = amountIn(field?.value ?? "");
  if (field && amount === undefined) {
    field.focus();
    field.select();
    sayAt(field, `금액을 읽지 못했어요 — ${EXAMPLE}`);
  }
  return amount;
}

/** Once left, the amounts of a dialog stand there as they were read. */
export function wireAmounts(sheet: HTMLElement, fields: string): void {
  sheet.addEventListener("focusout", ({ target }) => {
    const field = $$<HTMLInputElement>(fields, sheet).find((one) => one === target);
    const amount = amountIn(field?.value ?? "");
    if (field?.value && amount) showWords(field, nf(amount));
  });
}
