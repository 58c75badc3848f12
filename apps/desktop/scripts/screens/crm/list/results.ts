import type { Brand } from "../../../../../../contracts";
import { addDays, today } from "../../../base/dates";
import { byName } from "../../../base/korean";
import { staffOf } from "../../../core/people";
import { DB, find, S } from "../../../core/store";
import { STAGES } from "../../../core/words";
import { nlSearchCRM } from "../../../domain/brand-search";
import { isContracted, isOnHold, isOpenLead } from "../../../domain/brands";
import type { Contacts } from "../../../domain/contacts";
import { quietTest } from "../../../domain/quiet-brands";
import { screenFocus } from "../../../ui/focus";
import { type BrandSort, type Segment, segment } from "../state";

/** The log, gone through once for the whole screen. */
export type Log = (crmId: string) => Contacts;

const IN: Partial<Record<Segment, (brand: Brand) => boolean>> = {
  live: isContracted,
  lead: isOpenLead,
  hold: isOnHold,
};

const GRADES: Readonly<Record<string, number>> = { core: 3, key: 2, watch: 1 };
const SORT_BY: Record<BrandSort, (brand: Brand, log: Log) => string | number> = {
  recent: ({ id }, log) => log(id).last?.at ?? "",
  budget: ({ budget }) => budget,
  stage: ({ stage }) => STAGES[stage][2],
  tier: ({ tier }) => GRADES[tier] ?? 0,
  acts: ({ id }, log) => log(id).count,
  brand: ({ brand }) => brand,
  owner: ({ owner }) => staffOf(owner).name,
};

function sorted(brands: readonly Brand[], log: Log): Brand[] {
  const sort = S.crmSort ?? "recent";
  const way = S.crmDir === "asc" ? 1 : -1;
  const isName = sort === "brand" || sort === "owner";
  return brands
    .map((brand) => ({ brand, value: SORT_BY[sort](brand, log) }))
    .sort(({ value: a }, { value: b }) => {
      if (isName) return way * byName(String(a), String(b));
      return a === b ? 0 : a < b ? -way : way;
    })
    .map(({ brand }) => brand);
}

/** Whoever writes in a line of the table goes on there, even when its words no longer fit the search. */
const writtenIn = (): Brand | undefined =>
  find("crm", screenFocus()?.closest<HTMLElement>("#crm-cells [data-crm]")?.dataset.crm);

/** What the screen lists, and how it has understood the search. */
export function results(log: Log): { list: Brand[]; hits: string[] } {
  const inSegment = IN[segment()];
  const all = inSegment ? DB.crm.filter(inSegment) : DB.crm;
  const { list, hits } = nlSearchCRM(S.crmQ ?? "", all);
  const owner = S.crmOwner && S.crmOwner !== "all" ? S.crmOwner : "";
  const found = owner ? list.filter((brand) => brand.owner === owner) : list;
  const written = writtenIn();
  const stays = written && !found.includes(written) ? [written] : [];
  return { list: sorted([...found, ...stays], log), hits };
}

const RECENT_DAYS = 30;

/** Contacts of the last weeks, those entered for later days included. */
export function recentContacts(): number {
  const since = addDays(today(), -RECENT_DAYS);
  return DB.acts.filter(({ at }) => at >= since).length;
}

/** Without an address nobody can write to them. Clients are known by other ways. */
export const lacksEmail = ({ email, kind }: Brand): boolean => !email && kind !== "client";

/** Over all advertisers, whatever is searched for. */
export function counts(log: Log) {
  const isQuiet = quietTest();
  const count = (test: (brand: Brand) => boolean): number => DB.crm.filter(test).length;
  const clients = DB.crm.filter(({ kind }) => kind === "client");
  const noEmail = DB.crm.filter(lacksEmail);
  return {
    all: DB.crm.length,
    clients: clients.length,
    budget: clients.reduce((sum, { budget }) => sum + budget, 0),
    leads: DB.crm.length - clients.length,
    nego: count(({ stage }) => stage === "nego"),
    live: count(isContracted),
    lead: count(isOpenLead),
    hold: count(isOnHold),
    quiet: count(({ id }) => isQuiet(log(id).last?.at)),
    noEmail: noEmail.length,
    found: noEmail.filter(({ source }) => source === "naver-local").length,
    inquiries: DB.inquiries.filter(({ status }) => status === "new").length,
  };
}
