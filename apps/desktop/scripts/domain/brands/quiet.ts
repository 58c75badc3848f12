import type { Brand } from "../../../../../contracts";
import { DAY_MS } from "../../base/dates";
import { daysFrom } from "../acts";
import { contactLog } from "./contacts";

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

/** The same test for instants as the log has them, for going through thousands. */
export function quietTest(): (lastContact: string | undefined) => boolean {
  const since = new Date(Date.now() - QUIET_DAYS * DAY_MS).toISOString();
  return (at) => !at || at <= since;
}

/** Advertisers without any contact for two weeks. */
export function quietBrands(brands: readonly Brand[]): QuietBrand[] {
  const log = contactLog();
  const quiet = quietTest();
  return brands
    .filter(({ id }) => quiet(log(id).last?.at))
    .map((brand) => ({ brand, days: daysFrom(log(brand.id).last?.at) }));
}
