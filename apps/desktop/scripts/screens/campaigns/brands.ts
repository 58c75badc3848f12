import type { Brand } from "../../../../../contracts";
import { today } from "../../base/dates";
import { byName } from "../../base/korean";
import { lastingOrder } from "../../base/lasting-order";
import { DB, find, S } from "../../core/store";
import { isContracted } from "../../domain/brands/brands";

/** An advertiser, by its id, with how its rounds stand. */
export interface Rounds {
  id: string;
  brand: Brand;
  count: number;
  live: number;
  /** The next upload, today's included; empty when none is planned. */
  next: string;
}

const inOrder = lastingOrder<Rounds>();
const byCount = (a: Rounds, b: Rounds): number => b.count - a.count || byName(a.brand.brand, b.brand.brand);

/** Advertisers with rounds, most rounds first, then clients without any. */
export function campBrands(): readonly Rounds[] {
  const now = today();
  const rounds = new Map<string | null, Omit<Rounds, "id" | "brand">>();
  for (const { crm, status, upload } of DB.campaigns) {
    const own = rounds.get(crm) ?? { count: 0, live: 0, next: "" };
    own.count++;
    if (status === "live") own.live++;
    if (upload >= now && (!own.next || upload < own.next)) own.next = upload;
    rounds.set(crm, own);
  }
  const clients = DB.crm.filter(isContracted);
  const others = [...rounds.keys()].flatMap((id) => {
    const brand = find("crm", id);
    return brand && !isContracted(brand) ? brand : [];
  });
  const all = [...clients, ...others].map((brand) => {
    const { id } = brand;
    return { id, brand, ...(rounds.get(id) ?? { count: 0, live: 0, next: "" }) };
  });
  return inOrder(all, byCount);
}

let shown: string | undefined;

/** The one that was asked for, or else the first. */
export function chooseShown(list: readonly Rounds[]): Brand | undefined {
  const brand = (list.find(({ brand }) => brand.id === S.camp) ?? list[0])?.brand;
  shown = brand?.id;
  return brand;
}

export const brandShown = (): Brand | undefined => find("crm", shown);
