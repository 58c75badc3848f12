import { type Campaign, type Contract, campDates, type Proposal } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { addDays, bySigns, dayOf } from "../../base/dates";
import { DB, type Records } from "../../core/store";
import { filmingDay } from "../campaigns/days";
import { campOf } from "../campaigns/round";
import { ordersOf } from "../orders";
import { changedOn, newestOf } from "../papers";
import { ppOf } from "../proposals/proposal";
import { ctIsCast, ctOf, ctWasSigned, madeAt, oldestFirst, signingDay } from "./contract";

/** Which offer, contract and rounds belong together. Few of them say so: the others go by their days. */

type Known = Pick<Records, "inquiries" | "scripts" | "campaigns" | "proposals" | "projects" | "contracts">;

/** Those with the advertiser that hold. */
const dealsOf = (contracts: readonly Contract[]): Contract[] =>
  contracts.filter((one) => one.status !== "void" && !ctIsCast(one));

/** One that still says nothing waits for its deal. */
const saysDeal = ({ prop, amount }: Contract): boolean => !!prop || amount > 0;

const isPlanned = ({ planSent, upload }: Campaign): boolean => !!planSent && !!upload;
const earliest = (rounds: readonly Campaign[]): Campaign | undefined =>
  rounds.toSorted((a, b) => bySigns(a.upload, b.upload))[0];

/** A contract names one day: the first of the filming that comes next. Of what is over, the first contract alone tells. */
function shootDay(rounds: readonly Campaign[], isFirst: boolean, now: string): string {
  const open = rounds.filter(({ status }) => status !== "live" && status !== "hold");
  const round = earliest(isFirst ? open : open.filter((one) => filmingDay(one) >= now));
  const told = round ?? (isFirst ? rounds[0] : undefined);
  return told ? filmingDay(told) : "";
}

/**
 * The contracts of those proposals that have one. A contract that names none is about the first deal that may be of its own
 * order; a later one that names an offer once more is not about that.
 */
function contractsOf(
  proposals: readonly Proposal[],
  contracts: readonly Contract[],
  orderOf: ReturnType<typeof ordersOf>,
): ReadonlyMap<Proposal, Contract> {
  const found = new Map<Proposal, Contract>();
  const inTurn = oldestFirst(contracts);
  const isAbout = (contract: Contract, deal: Proposal): boolean => {
    const [made, offered] = [dayOf(contract.at ?? ""), dayOf(deal.at ?? "")];
    // Nothing but a registration has its contract before the offer, and what was signed by then had another price.
    if (!contract.proj && made < offered) return false;
    if (ctWasSigned(contract) && signingDay(contract, made) < offered) return false;
    const order = orderOf(deal);
    // Made on the day of the next form, it may have been made before that came.
    return order === orderOf(contract) || dayOf(order?.at ?? "") === deal.at;
  };
  for (const contract of inTurn) {
    const deal = contract.prop
      ? proposals.find(({ id }) => id === contract.prop)
      : proposals.find((one) => one.status === "won" && !found.has(one) && isAbout(contract, one));
    if (deal && !found.has(deal)) found.set(deal, contract);
  }
  return found;
}

/**
 * What was agreed on with an advertiser, oldest first: offers that were won, each with its contract once there is one, and
 * contracts without an offer. One that was made with a registration and says nothing yet keeps its place only from a later
 * contract without an offer: any other may be the deal it waits for.
 */
function dealsBeside(
  contract: Contract,
  others: readonly Contract[],
  proposals: readonly Proposal[],
  orderOf: ReturnType<typeof ordersOf>,
) {
  const said = [...others.filter(saysDeal), contract];
  const about = contractsOf(proposals, said, orderOf);
  const withOffer = new Set(about.values());
  const isLater = said.some((one) => madeAt(one) < madeAt(contract));
  const waiting = others.filter((one) => isLater && !withOffer.has(contract) && !saysDeal(one) && one.proj);
  const offers = proposals.filter((one) => one.status === "won" || about.has(one));
  return oldestFirst([
    ...offers.map((one) => ({ ...one, contract: about.get(one) })),
    ...[...said, ...waiting].filter((one) => !withOffer.has(one)).map((one) => ({ ...one, contract: one })),
  ]).map((deal) => ({ ...deal, day: dayOf(deal.at ?? ""), order: orderOf(deal) }));
}

/** A round may be cut so many days before its offer is written. */
const CUT_AHEAD = 7;

/**
 * The rounds that are filmed for a contract. Each belongs to the deal whose offer or project it names, else to the last of
 * its order that had begun by its day. Where that one has a film already, it may be for the next, if that follows soon.
 */
function filmedFor(contract: Contract, others: readonly Contract[], records: Known = DB): Campaign[] {
  const crm = contract.crm ?? "";
  const orderOf = ordersOf(crm, records);
  const deals = dealsBeside(contract, others, oldestFirst(ppOf(crm, records.proposals)), orderOf);
  const filmed = new Set<unknown>();
  const isOurs = (round: Campaign): boolean => {
    const { prop, proj, at } = round;
    const offer = prop ?? records.projects.find(({ id }) => id === proj)?.fromProp;
    const order = orderOf(round);
    const ofOrder = deals.filter((one) => one.order === order);
    const begun = ofOrder.findLast(({ day }) => day <= (at ?? "")) ?? ofOrder[0];
    const [from, to] = [begun?.day ?? "", at ? addDays(at, CUT_AHEAD) : ""];
    const deal =
      deals.find(({ id }) => id === offer) ??
      deals.find((one) => !!proj && [one.proj, one.contract?.proj].includes(proj)) ??
      ofOrder.find((one) => one.day >= from && one.day <= to && !filmed.has(one)) ??
      begun;
    filmed.add(deal);
    return deal?.contract === contract;
  };
  return campOf(crm, records.campaigns).filter(isOurs).filter(isPlanned);
}

/** When the filming for a contract is, as the schedule reckons: "2026-09-01 ~ 2026-09-10". */
export function ctFilming(contract: Contract): string {
  const others = dealsOf(ctOf(contract.crm ?? "")).filter((one) => one.id !== contract.id);
  const round = earliest(filmedFor(contract, others));
  return round ? campDates(round).shoot : "";
}

/**
 * The proposal for the next contract with an advertiser: one that was won and has none yet, else the newest. A deal that
 * fell through has no price to hold to, and what was offered up to another order's deal was for that one.
 */
function agreed(
  all: readonly Proposal[],
  contracts: ReadonlyMap<Proposal, Contract>,
  isOfOther: (contract: Contract) => boolean,
): Proposal | undefined {
  const ofOther = (one: Proposal): boolean => {
    const contract = contracts.get(one);
    return !!contract && isOfOther(contract);
  };
  const open = all.slice(all.findLastIndex(ofOther) + 1).filter(({ status }) => status !== "lost");
  const won = open.filter((one) => one.status === "won" && !contracts.has(one));
  return newestOf(won.length ? won : open, changedOn);
}

/** What the next contract with an advertiser is about, and the day of its filming. `proj` is that of a registration. */
export function nextDeal(
  { crm, proj = null }: Pick<Contract, "crm" | "proj">,
  records: Known,
  now: string,
): { proposal: Proposal | undefined; shootDate: string } {
  const id = crm ?? "";
  const orderOf = ordersOf(id, records);
  const order = orderOf({ at: now });
  const isOfOther = (one: Contract) => (proj ? one.proj !== proj : orderOf(one) !== order);
  const contracts = dealsOf(ctOf(id, records.contracts));
  const done = contracts.filter((one) => saysDeal(one) || isOfOther(one));
  const proposals = oldestFirst(ppOf(id, records.proposals));
  const proposal = agreed(proposals, contractsOf(proposals, done, orderOf), isOfOther);
  const next = newRecord("contracts", { crm, proj, prop: proposal?.id ?? null, at: now });
  // The inquiry that is being registered is not known as theirs yet: its project alone tells.
  const rounds = filmedFor(next, contracts, records).filter((one) => !proj || one.proj === proj);
  return { proposal, shootDate: shootDay(rounds, !contracts.some(({ amount }) => amount > 0), now) };
}
