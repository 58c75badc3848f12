import type { Brand } from "../../../../../../contracts";
import { addDays, today } from "../../../base/dates";
import { byName } from "../../../base/korean";
import { lastingEach } from "../../../base/lasting-each";
import { lastingOrder } from "../../../base/lasting-order";
import { personName } from "../../../core/people";
import { DB, find, S } from "../../../core/store";
import { doneActs } from "../../../domain/acts";
import { isContracted, isOnHold, isOpenLead } from "../../../domain/brands/brands";
import type { Contacts } from "../../../domain/brands/contacts";
import { quietCount } from "../../../domain/brands/quiet";
import { nlSearchCRM } from "../../../domain/brands/search";
import { STAGES } from "../../../domain/words";
import { rowInUse } from "../../../ui/fields/cells";
import { type BrandSegment, type BrandSort, segment } from "../state";
import { isOf, ownerShown } from "./owners";

/** The log, gone through once for the whole screen. */
export type Log = (crmId: string) => Contacts;

const IN: Partial<Record<BrandSegment, (brand: Brand) => boolean>> = {
  live: isContracted,
  lead: isOpenLead,
  hold: isOnHold,
};

const GRADES: Readonly<Record<string, number>> = { core: 3, key: 2, watch: 1 };
const SORT_BY: Record<BrandSort, (brand: Brand, log: Log) => string | number> = {
  recent: ({ id }, log) => log(id).lastAt,
  budget: ({ budget }) => budget,
  stage: ({ stage }) => STAGES[stage][2],
  tier: ({ tier }) => GRADES[tier] ?? 0,
  acts: ({ id }, log) => log(id).count,
  brand: ({ brand }) => brand,
  owner: ({ owner }) => personName(owner),
};

interface Valued {
  id: string;
  brand: Brand;
  value: string | number;
}
type Compare = (a: Valued, b: Valued) => number;

interface Valuing {
  read(brand: Brand): string | number;
  /** All values are those of the last time: what they follow from has not changed. */
  isKnown: boolean;
}

const valued = lastingEach(
  (brand: Brand, { read }: Valuing): Valued => ({ id: brand.id, brand, value: read(brand) }),
  ({ value }, brand, { read, isKnown }) => isKnown || value === read(brand),
);
/** These follow from the log alone. */
const BY_LOG: readonly BrandSort[] = ["recent", "acts"];
let last: { sort?: BrandSort; log?: Log } = {};
const inOrder = lastingOrder<Valued>({ fixed: true });

const byValue: Compare = ({ value: a }, { value: b }) => (a === b ? 0 : a < b ? -1 : 1);
const byText: Compare = ({ value: a }, { value: b }) => byName(String(a), String(b));
const turned =
  (compare: Compare): Compare =>
  (a, b) =>
    compare(b, a);
const ORDERS = {
  values: { asc: byValue, desc: turned(byValue) },
  texts: { asc: byText, desc: turned(byText) },
};

/** In the order that the person has chosen. */
export function sortedBrands(brands: readonly Brand[], log: Log): Brand[] {
  const sort = S.crmSort ?? "recent";
  const orders = ORDERS[sort === "brand" || sort === "owner" ? "texts" : "values"];
  const isKnown = BY_LOG.includes(sort) && last.sort === sort && last.log === log;
  last = { sort, log };
  const all = valued(brands, { read: (brand) => SORT_BY[sort](brand, log), isKnown });
  return inOrder(all, orders[S.crmDir === "asc" ? "asc" : "desc"]).map(({ brand }) => brand);
}

/** What the screen lists, in no order yet, and how it has understood the search. */
export function foundBrands(): { list: Brand[]; hits: string[] } {
  const inSegment = IN[segment()];
  const all = inSegment ? DB.crm.filter(inSegment) : DB.crm;
  const { list, hits } = nlSearchCRM(S.crmQ ?? "", all);
  const found = list.filter(isOf(ownerShown()));
  const written = find("crm", rowInUse("#crm-cells"));
  const stays = written && !found.includes(written) ? [written] : [];
  return { list: [...found, ...stays], hits };
}

const RECENT_DAYS = 30;

/** Contacts of the last weeks, those entered for later days included. */
export function recentContacts(): number {
  const since = addDays(today(), -RECENT_DAYS);
  return doneActs().filter(({ at }) => at >= since).length;
}

/** Without an address nobody can write to them. Clients are known by other ways. */
export const lacksEmail = ({ email, kind }: Brand): boolean => !email && kind !== "client";

/** Over all advertisers, whatever is searched for: they are gone through once. */
export function brandCounts() {
  const count = { clients: 0, budget: 0, nego: 0, live: 0, lead: 0, hold: 0, noEmail: 0, found: 0 };
  for (const brand of DB.crm) {
    if (brand.kind === "client") {
      count.clients++;
      count.budget += brand.budget;
    }
    if (brand.stage === "nego") count.nego++;
    if (isContracted(brand)) count.live++;
    if (isOpenLead(brand)) count.lead++;
    if (isOnHold(brand)) count.hold++;
    if (!lacksEmail(brand)) continue;
    count.noEmail++;
    if (brand.source === "naver-local") count.found++;
  }
  return {
    ...count,
    quiet: quietCount(),
    all: DB.crm.length,
    leads: DB.crm.length - count.clients,
    inquiries: DB.inquiries.filter(({ status }) => status === "new").length,
  };
}
