import type { Brand } from "../../../../../contracts";
import { today } from "../../base/dates";
import { byName } from "../../base/korean";
import { DB, find, S } from "../../core/store";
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
    .filter((brand) => isContracted(brand) || rounds.has(brand.id))
    .map((brand) => ({ brand, ...(rounds.get(brand.id) ?? { count: 0, live: 0, next: "" }) }))
    .sort((a, b) => b.count - a.count || byName(a.brand.brand, b.brand.brand));
}

let shown: string | undefined;

/** The one that was asked for, or else the first. */
export function chooseShown(list: readonly Rounds[]): Brand | undefined {
  const brand = (list.find(({ brand }) => brand.id === S.camp) ?? list[0])?.brand;
  shown = brand?.id;
  return brand;
}

/** The advertiser on show. */
export const brandShown = (): Brand | undefined => find("crm", shown);
