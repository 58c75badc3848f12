import type { Campaign, Contract, Inquiry, Proposal } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { addDays, bySigns, dayOf } from "../../base/dates";
import { DB, type Records } from "../../core/store";
import { filmingDay } from "../campaigns/days";
import { campOf } from "../campaigns/round";
import { ordersOf } from "../orders";
import { changedOn, newestOf } from "../papers";
import { ppOf } from "../proposals/proposal";
import { ctIsCast, ctOf, ctWasSigned, oldestFirst, signingDay } from "./contract";

/** Which offer, contract and rounds belong together. Few of them say so: the others go by their days. */

type Known = Pick<Records, "inquiries" | "scripts" | "campaigns" | "proposals" | "projects" | "contracts">;

/** An offer, its contract, or both, and what is filmed for them. */
interface Deal {
  offer?: Proposal;
  contract?: Contract;
  day: string;
  order: Inquiry | undefined;
  films: Campaign[];
}

/** Those that hold, and none with performers. */
const contractsWith = (crm: string, { contracts }: Known): Contract[] =>
  ctOf(crm, contracts).filter((one) => one.status !== "void" && !ctIsCast(one));

/** One that still says nothing waits for its deal. */
const saysDeal = ({ prop, amount }: Contract): boolean => !!prop || amount > 0;

/** A round may be cut so many days before its offer is written. */
const CUT_AHEAD = 7;

/**
 * Each round belongs to the deal whose offer or project it names, else to the last of its order that had begun by its day.
 * Where that one has a film already, it may be for the next, if that follows soon.
 */
function giveFilms(all: readonly Deal[], crm: string, records: Known): void {
  const orderOf = ordersOf(crm, records);
  const deals = all.filter(({ contract, offer }) => contract || offer?.status === "won");
  for (const round of campOf(crm, records.campaigns)) {
    const { prop, proj } = round;
    const offered = prop ?? records.projects.find(({ id }) => id === proj)?.fromProp;
    const named =
      deals.find(({ offer }) => offered && offer?.id === offered) ??
      deals.find((one) => proj && [one.offer?.proj, one.contract?.proj].includes(proj));
    const order = orderOf(round);
    const ofOrder = deals.filter((one) => one.order === order);
    const at = round.at ?? "";
    const begun = ofOrder.findLast(({ day }) => day <= at) ?? ofOrder[0];
    const [from, to] = [begun?.day ?? "", at && addDays(at, CUT_AHEAD)];
    const next = ofOrder.find(({ day, films }) => day >= from && day <= to && !films.length);
    (named ?? next ?? begun)?.films.push(round);
  }
}

/** What an advertiser was offered, and these contracts of theirs, oldest first. */
function dealsOf(crm: string, contracts: readonly Contract[], records: Known): Deal[] {
  const orderOf = ordersOf(crm, records);
  const begin = (paper: Proposal | Contract) => ({
    day: dayOf(paper.at ?? ""),
    order: orderOf(paper),
    films: [],
  });
  const deals: Deal[] = oldestFirst(ppOf(crm, records.proposals)).map((offer) => ({
    offer,
    ...begin(offer),
  }));
  for (const contract of oldestFirst(contracts)) {
    const own = begin(contract);
    // What was settled before an offer had another price. Only a registration has its contract first, and that waits.
    const waits = !!contract.proj && !ctWasSigned(contract);
    const isAbout = ({ offer, day, order }: Deal): boolean =>
      contract.prop
        ? offer?.id === contract.prop
        : offer?.status === "won" && order === own.order && (waits || signingDay(contract, own.day) >= day);
    // Who repeats an offer later has another film made.
    const deal = deals.find((one) => !one.contract && isAbout(one));
    if (deal) deal.contract = contract;
    else deals.push({ contract, ...own });
  }
  deals.sort((a, b) => bySigns(a.day, b.day));
  giveFilms(deals, crm, records);
  return deals;
}

/** The rounds that are filmed for a contract. */
const filmedFor = (contract: Contract, others: readonly Contract[], records: Known): Campaign[] =>
  dealsOf(contract.crm ?? "", [...others, contract], records).find((one) => one.contract === contract)
    ?.films ?? [];

const planned = (rounds: readonly Campaign[]): Campaign[] =>
  rounds.filter(({ planSent, upload }) => planSent && upload);
const inOrder = (rounds: readonly Campaign[]): Campaign[] =>
  rounds.toSorted((a, b) => bySigns(a.upload, b.upload));

/** The films of a contract that is there, in the order in which they come out. */
export function ctFilms(contract: Contract): Campaign[] {
  const others = contractsWith(contract.crm ?? "", DB).filter(
    (one) => one.id !== contract.id && saysDeal(one),
  );
  return inOrder(planned(filmedFor(contract, others, DB)));
}

/** A contract names one day: the first of the filming that comes next. Of what is over, the first contract alone tells. */
function shootDay(rounds: readonly Campaign[], isFirst: boolean, now: string): string {
  const open = rounds.filter(({ status }) => status !== "live" && status !== "hold");
  const round = inOrder(open).find((one) => isFirst || filmingDay(one) >= now);
  const told = round ?? (isFirst ? rounds[0] : undefined);
  return told ? filmingDay(told) : "";
}

/**
 * The offer for the next contract: one that was won and has none yet, else the newest. What fell through has no price to hold
 * to, and what was offered up to another order's deal was for that one.
 */
function nextOffer(deals: readonly Deal[], isOfOther: (contract: Contract) => boolean): Proposal | undefined {
  const last = deals.findLastIndex(({ contract }) => contract && isOfOther(contract));
  const open = deals.slice(last + 1).filter(({ offer }) => offer && offer.status !== "lost");
  const won = open.filter(({ offer, contract }) => offer?.status === "won" && !contract);
  const offers = (won.length ? won : open).flatMap(({ offer }) => offer ?? []);
  return newestOf(offers, changedOn);
}

/**
 * What the next contract with an advertiser is about, and the day of its filming. `proj` is that of a registration, for which
 * nothing is planned yet.
 */
export function nextDeal(
  { crm, proj }: Pick<Contract, "crm" | "proj">,
  records: Known,
  now: string,
): { proposal: Proposal | undefined; shootDate: string; film?: Campaign | undefined } {
  const id = crm ?? "";
  const orderOf = ordersOf(id, records);
  const order = orderOf({ at: now });
  const isOfOther = (one: Contract): boolean => !!proj || orderOf(one) !== order;
  const contracts = contractsWith(id, records);
  const others = contracts.filter((one) => saysDeal(one) || isOfOther(one));
  // What is being filmed was ordered before this registration.
  const deals = dealsOf(id, others, records).filter((one) => !proj || one.contract || !one.films.length);
  const proposal = nextOffer(deals, isOfOther);
  if (proj) return { proposal, shootDate: "" };
  const next = newRecord("contracts", { crm, prop: proposal?.id ?? null, at: now });
  const isFirst = !contracts.some(({ amount }) => amount > 0);
  const films = filmedFor(next, others, records);
  return { proposal, shootDate: shootDay(planned(films), isFirst, now), film: films[0] };
}
