import type { Campaign } from "../../../../../contracts";
import { today } from "../../base/dates";
import { DAY_OPEN } from "./round";

/** The days of a round that people enter; the empty text takes one away again. */
export type DayField = "planSent" | "upload" | "shootFrom" | "shootTo" | "cutSentFix" | "cutOkFix" | "gotAt";

/** Filming waits for the product. A round that has come further is never moved back. */
export function setGotProduct(round: Campaign, got: boolean, now = today()): void {
  round.gotProduct = got;
  if (!got) return;
  round.gotAt ||= now;
  if (round.status === "ready") round.status = "product";
}

export function setRoundDay(round: Campaign, field: DayField, day: string): void {
  // Whoever puts a filming off writes its new start first: the old end is no day of it any more.
  if (field === "shootFrom" && round.shootFrom && round.shootTo && round.shootTo < day) round.shootTo = day;
  round[field] = day;
  if (field === "gotAt" && day) setGotProduct(round, true);
  if (field === "upload" && day && round.note === DAY_OPEN) round.note = "";
  const { shootFrom, shootTo } = round;
  if (shootFrom && shootTo && shootFrom > shootTo) [round.shootFrom, round.shootTo] = [shootTo, shootFrom];
}
