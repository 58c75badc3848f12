import type { Brand } from "../../../../../contracts";
import { clock, DAY_MS } from "../../base/dates";
import { DB, find } from "../../core/store";
import { daysFrom } from "../acts";
import { contactedSince, contactLog } from "./contacts";

/** Without any contact for so long, an advertiser needs somebody. */
export const QUIET_DAYS = 14;
const WEEK = 7;

/** Nothing has happened with the advertiser for two weeks, or ever. `days` as `daysFrom` gives them. */
export const isQuiet = (days: number | undefined): boolean => days === undefined || days >= QUIET_DAYS;

/** How long ago the last contact was, and how well that stands. */
export function freshness(days: number | undefined): { look: "hot" | "warm" | "cold"; text: string } {
  if (days === undefined) return { look: "cold", text: "접촉 기록 없음" };
  if (days >= QUIET_DAYS) return { look: "cold", text: `${days}일째 무접촉` };
  return { look: days < WEEK ? "hot" : "warm", text: days < 1 ? "오늘 접촉" : `${days}일 전 접촉` };
}

export interface QuietBrand {
  brand: Brand;
  /** Whole days since anything happened; missing when nothing ever did. */
  days: number | undefined;
}

/** An advertiser whose last contact was before this moment needs somebody. */
const quietSince = (): string => new Date(clock() - QUIET_DAYS * DAY_MS).toISOString();

/** How many of all advertisers nobody has been in touch with for two weeks. */
export const quietCount = (): number =>
  DB.crm.length - contactedSince(quietSince()).filter((id) => find("crm", id)).length;

/** Advertisers without any contact for two weeks. */
export function quietBrands(brands: readonly Brand[]): QuietBrand[] {
  const log = contactLog();
  const since = quietSince();
  return brands
    .filter(({ id }) => log(id).lastAt <= since)
    .map((brand) => ({ brand, days: daysFrom(log(brand.id).last?.at) }));
}
