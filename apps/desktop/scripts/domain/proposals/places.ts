import type { Proposal } from "../../../../../contracts";
import { manwon, nf } from "../../base/numbers";

/**
 * Where a text of a proposal lives: "lead", "bullets.0", "blocks.ID.rows.2.v". Pieces go by their id: a colleague may
 * take another one off the paper while somebody writes.
 */
const TEN_THOUSAND = 10_000;
/** In won. More would be no amount any more, and numbers of that size are not exact. */
const MOST = 999_999_999_999;

/** Amounts of pieces are written in units of 10,000 won, the discount in won. */
const unitOf = (place: string): number | undefined =>
  place.endsWith(".price") ? TEN_THOUSAND : place === "pkgDis" ? 1 : undefined;

/** The number formed by the digits of a text: 0 where there are none. */
const wonIn = (text: string, unit: number): number => Math.min(MOST, Number(text.replace(/\D/g, "")) * unit);

function within(value: unknown, step: string): unknown {
  if (!Array.isArray(value)) return (value as Record<string, unknown> | null | undefined)?.[step];
  return value.find((item) => item?.id === step) ?? value[Number(step)];
}

/** What stands at a place; the missing value itself where a step of the way is missing. */
export const ppGet = (proposal: Proposal, place: string): unknown =>
  place.split(".").reduce<unknown>(within, proposal);

/** A place that is gone by now takes nothing. */
export function ppSet(proposal: Proposal, place: string, text: string): void {
  const way = place.split(".");
  const last = way.pop() ?? "";
  const holder = way.reduce<unknown>(within, proposal);
  const unit = unitOf(place);
  if (typeof holder === "object" && holder) Reflect.set(holder, last, unit ? wonIn(text, unit) : text);
}

/** What a place shows. */
export function shownAt(proposal: Proposal, place: string): string {
  const value = ppGet(proposal, place);
  if (!unitOf(place)) return String(value ?? "");
  if (place === "pkgDis") return nf(value as number);
  // A piece without a price is agreed later: the paper says so there, in place of a number.
  return value ? manwon(value as number) : "";
}
