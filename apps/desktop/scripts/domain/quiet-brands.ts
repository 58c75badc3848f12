import type { Brand } from "../../../../contracts";
import { daysFrom, lastContacts } from "./acts";

const QUIET_DAYS = 14;

export interface QuietBrand {
  brand: Brand;
  /** Whole days since anything happened; missing when nothing ever did. */
  days: number | undefined;
}

/** Advertisers without any contact for two weeks. */
export function quietBrands(brands: readonly Brand[]): QuietBrand[] {
  const last = lastContacts();
  return brands
    .map((brand) => ({ brand, days: daysFrom(last.get(brand.id)) }))
    .filter(({ days }) => days === undefined || days >= QUIET_DAYS);
}
