import { type Proposal, type ProposalBlock, programOf } from "../../../../../contracts";
import { amountIn } from "../../../../../contracts/amounts";
import { isInWon, nf } from "../../base/numbers";
import { FREE, saysFree, writtenPrice } from "./pricing";

/**
 * Where a text of a proposal lives: "lead", "bullets.0", "blocks.ID.rows.2.v". Pieces go by their id: a colleague may
 * take another one off the paper while somebody writes.
 */
const TEN_THOUSAND = 10_000;

/** Amounts of pieces are written in units of 10,000 won, the discount in won. */
const unitOf = (place: string): number | undefined =>
  place.endsWith(".price") ? TEN_THOUSAND : place === "pkgDis" ? 1 : undefined;

/**
 * From a million on, the paper shows prices in whole units of 10,000 won: one with a remainder would read otherwise
 * there, and is not taken. Nor is a discount below 10,000 won: whoever writes "50" means 50만.
 */
function wonIn(text: string, unit: number): number | undefined {
  const won = amountIn(text, unit);
  if (!won) return won;
  const isShown = unit === 1 ? won >= TEN_THOUSAND : won % unit === 0 || isInWon(won);
  return isShown ? won : undefined;
}

/** Whether a text could stand at that place. */
export function fitsPlace(place: string, text: string): boolean {
  const unit = unitOf(place);
  return !unit || wonIn(text, unit) !== undefined;
}

function within(value: unknown, step: string): unknown {
  if (!Array.isArray(value)) return (value as Record<string, unknown> | null | undefined)?.[step];
  return value.find((item) => item?.id === step) ?? value[Number(step)];
}

/** What stands at a place; the missing value itself where a step of the way is missing. */
export const ppGet = (proposal: Proposal, place: string): unknown =>
  place.split(".").reduce<unknown>(within, proposal);

/** A piece without a price is agreed later: that it is free, its remark has to say. */
function rememberFree(piece: ProposalBlock, typed: string): void {
  if (saysFree(typed)) piece.priceNote = FREE;
  else if (saysFree(piece.priceNote)) piece.priceNote = programOf(piece.preset)?.priceNote ?? "";
}

/** A place that is gone by now takes nothing, and none takes an amount that cannot be read. */
export function ppSet(proposal: Proposal, place: string, text: string): void {
  const way = place.split(".");
  const last = way.pop() ?? "";
  const holder = way.reduce<unknown>(within, proposal);
  const unit = unitOf(place);
  const value = unit ? wonIn(text, unit) : text;
  if (typeof holder !== "object" || !holder || value === undefined) return;
  Reflect.set(holder, last, value);
  if (last === "price") rememberFree(holder as ProposalBlock, text);
}

/** What a place shows. */
export function shownAt(proposal: Proposal, place: string): string {
  if (place === "pkgDis") return nf(proposal.pkgDis);
  if (!unitOf(place)) return String(ppGet(proposal, place) ?? "");
  const piece = ppGet(proposal, place.replace(/\.price$/, "")) as ProposalBlock | undefined;
  return piece ? writtenPrice(piece) : "";
}
