import type { Brand, Inquiry } from "../../../../../contracts";
import { lastingEach } from "../../base/lasting-each";
import { DB, find } from "../../core/store";
import { registeredFor } from "../inquiries";
import { plain } from "./recipients";
import { byTime, sentMails } from "./sent";

type Known = Pick<Brand, "id" | "brand" | "email">;

const advertisers = lastingEach(
  ({ id, brand, email }: Brand): Known => ({ id, brand, email }),
  (made, { brand, email }) => made.brand === brand && made.email === email,
);

const askers = lastingEach(
  (one: Inquiry) => ({ email: one.email, at: one.at, crmId: registeredFor(one) }),
  (made, one) => made.email === one.email && made.at === one.at && made.crmId === registeredFor(one),
);

/** The first one counts. */
function idsBy(brands: readonly Known[], keyOf: (one: Known) => string): ReadonlyMap<string, string> {
  const ids = new Map<string, string>();
  for (const one of brands) {
    const key = keyOf(one);
    if (key && !ids.has(key)) ids.set(key, one.id);
  }
  return ids;
}

function findOwners(
  brands: readonly Known[],
  sent: ReturnType<typeof sentMails>,
  asked: ReturnType<typeof askers>,
) {
  const byAddress = idsBy(brands, ({ email }) => plain(email));
  const byName = idsBy(brands, ({ brand }) => brand);
  const names = new Map(brands.map(({ id, brand }) => [id, brand]));
  // Of several inquiries, the last one that somebody has registered.
  const askedFor = new Map(
    asked.toSorted(byTime).flatMap(({ email, crmId }) => {
      const name = names.get(crmId ?? "");
      return name ? [[plain(email), name]] : [];
    }),
  );
  /** The name of the advertiser with whom an address belongs that is on no card. */
  const nameBehind = (address: string): string | undefined => {
    const key = plain(address);
    if (!key || byAddress.has(key)) return undefined;
    return sent.namesAt(key).find((name) => byName.has(name)) ?? askedFor.get(key);
  };
  return {
    /** The advertiser who has an address on their card. */
    brandAt: (address: string): Brand | undefined => find("crm", byAddress.get(plain(address))),
    nameBehind,
    ownerOf: (address: string): string | undefined =>
      byAddress.get(plain(address)) ?? byName.get(nameBehind(address) ?? ""),
  };
}

let known: { made: ReturnType<typeof findOwners>; from: readonly unknown[] } | undefined;

/**
 * Whose an address is. Contact persons change: one that no advertiser has on their card belongs to the one under whose
 * name our own mails went there, or for whom somebody has asked from it. The answer is the same object until any of that
 * changes.
 */
export function addressOwners(): ReturnType<typeof findOwners> {
  const [brands, sent, asked] = [advertisers(DB.crm), sentMails(), askers(DB.inquiries)];
  const from = [brands, sent, asked];
  if (!known || from.some((one, at) => one !== known?.from[at]))
    known = { made: findOwners(brands, sent, asked), from };
  return known.made;
}
