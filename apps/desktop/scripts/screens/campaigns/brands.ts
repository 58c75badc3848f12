import type { Brand } from "../../../../../contracts";
import { today } from "../../base/dates";
import { byName } from "../../base/korean";
import { DB, S } from "../../core/store";
import { isContracted } from "../../domain/brands/brands";

export interface Rounds {
  brand: Brand;
  count: number;
  live: number;
  /** The next upload, today's included; empty when none is planned. */
  next: string;
}

/** Advertisers with rounds, most rounds first, then clients without any. */
export function campBrands(): Rounds[] {
  const now = today();
  const rounds = new Map<string | null, Omit<Rounds, "brand">>();
  for (const { crm, status, upload } of DB.campaigns) {
    const own = rounds.get(crm) ?? { count: 0, live: 0, next: "" };
    own.count++;
    if (status === "live") own.live++;
    if (upload >= now && (!own.next || upload < own.next)) own.next = upload;
    rounds.set(crm, own);
  }
  return DB.crm
    .flatMap((brand) => {
      const own = rounds.get(brand.id);
      return own || isContracted(brand) ? { brand, ...(own ?? { count: 0, live: 0, next: "" }) } : [];
    })
    .sort((a, b) => b.count - a.count || byName(a.brand.brand, b.brand.brand));
}

/** The advertiser on show. */
export const brandShown = (list: readonly Rounds[] = campBrands()): Brand | undefined =>
  (list.find(({ brand }) => brand.id === S.camp) ?? list[0])?.brand;
