import type { Brand } from "../../../../contracts";
import { DB } from "../core/store";

const QUIET_DAYS = 14;
const DAY_MS = 86_400_000;

export interface QuietBrand {
  brand: Brand;
  /** Whole days since anything happened; missing when nothing ever did. */
  days: number | undefined;
}

const wholeDays = (since: string | undefined): number | undefined =>
  since ? Math.floor((Date.now() - Date.parse(since)) / DAY_MS) : undefined;

/** Advertisers without any contact for two weeks. Reads the log once, however many advertisers there are. */
export function quietBrands(brands: readonly Brand[]): QuietBrand[] {
  const last = new Map<string, string>();
  for (const { crm, at } of DB.acts) if (crm && at > (last.get(crm) ?? "")) last.set(crm, at);
  return brands
    .map((brand) => ({ brand, days: wholeDays(last.get(brand.id)) }))
    .filter(({ days }) => days === undefined || days >= QUIET_DAYS);
}
