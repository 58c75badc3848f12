import type { Campaign, Contract, Proposal } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { bySigns, dayOf } from "../../base/dates";
import { DB, type Records } from "../../core/store";
import { inquiryOf } from "../brands/brands";
import { filmingDay } from "../campaigns/days";
import { campOf } from "../campaigns/round";
import { ordersOf } from "../orders";
import { changedOn, newestOf } from "../papers";
import { ppOf } from "../proposals/proposal";
import { ctIsCast, ctOf, oldestFirst, signingDay } from "./contract";

/** Which offer and which rounds a contract is about. Few of them say so: the others go by their days. */

type Known = Pick<Records, "inquiries" | "scripts" | "campaigns" | "proposals" | "projects" | "contracts">;

/** Those that hold, and none with performers. */
const contractsWith = (crm: string, { contracts }: Known): Contract[] =>
  ctOf(crm, contracts).filter((one) => one.status !== "void" && !ctIsCast(one));

/** A registration brings one that says nothing until there is an offer. */
const isFilled = ({ prop, amount }: Contract): boolean => !!prop || amount > 0;

/**
 * The rounds that are filmed for a contract. Each belongs to the one whose offer or project it names, else to the last of its
 * order that had begun by its day.
 */
function filmedFor(contract: Contract, records: Known): Campaign[] {
  const crm = contract.crm ?? "";
  const orderOf = ordersOf(crm, records);
  const others = contractsWith(crm, records).filter((one) => one.id !== contract.id && isFilled(one));
  const deals = [...others, contract].map((one) => {
    const offer = records.proposals.find(({ id }) => id === one.prop);
    const at = offer?.at ?? one.at ?? "";
    return { one, at: dayOf(at), order: orderOf({ proj: one.proj, at }), projects: [one.proj, offer?.proj] };
  });
  deals.sort((a, b) => bySigns(a.at, b.at));
  return campOf(crm, records.campaigns).filter((round) => {
    const { prop, proj, at, planSent, upload } = round;
    const offer = prop ?? records.projects.find(({ id }) => id === proj)?.fromProp;
    const named =
      deals.findLast(({ one }) => offer && one.prop === offer) ??
      deals.find(({ projects }) => proj && projects.includes(proj));
    const ofOrder = deals.filter(({ order }) => order === orderOf(round));
    const deal = named ?? ofOrder.findLast((one) => one.at <= dayOf(at ?? "")) ?? ofOrder[0];
    return planSent && upload && deal?.one === contract;
  });
}

const inOrder = (rounds: readonly Campaign[]): Campaign[] =>
  rounds.toSorted((a, b) => bySigns(a.upload, b.upload));

/** The films of a contract that is there, in the order in which they come out. */
export const ctFilms = (contract: Contract): Campaign[] => inOrder(filmedFor(contract, DB));

/** The registration of an order, or whoever asks for a contract on an advertiser's card. */
type Begun = Pick<Contract, "crm" | "proj">;

/**
 * The offer for the next contract: one that was won and has none yet, else the newest. What fell through has no price to hold
 * to, and what earlier orders were offered was for them, wherever their contracts are: their films are made.
 */
function nextOffer(
  { crm, proj }: Begun,
  records: Known,
  now: string,
  isOfOther: (contract: Contract) => boolean,
): Proposal | undefined {
  const id = crm ?? "";
  const ordered = proj ? now : dayOf(inquiryOf(id, records.inquiries)?.at ?? "");
  const made = campOf(id, records.campaigns).filter(
    (round) =>
      dayOf(round.at ?? "") < ordered && (round.status === "live" || (filmingDay(round) || now) < now),
  );
  const isMade = ({ at }: Proposal): boolean =>
    made.some((round) => (round.planSent || round.at || "") >= dayOf(at ?? ""));
  const offers = oldestFirst(ppOf(id, records.proposals));
  const orderOf = ordersOf(id, records);
  const contracts = contractsWith(id, records);
  const written = contracts.filter(isFilled).map(orderOf);
  const isTaken = (offer: Proposal, by: readonly Contract[]): boolean =>
    by.some((one) => {
      if (one.prop || offer.status !== "won") return one.prop === offer.id;
      const since = signingDay(one, dayOf(one.at ?? ""));
      if (isFilled(one)) return since >= dayOf(offer.at ?? "");
      // An empty one waits for the first that is won, unless its order has its contract or they have ordered again by then.
      const first = offers.find(({ status, at }) => status === "won" && dayOf(at ?? "") >= since);
      return first === offer && orderOf(one) === orderOf(offer) && !written.includes(orderOf(one));
    });
  const others = contracts.filter(isOfOther);
  const lastWon = offers.findLastIndex(({ status }) => status === "won");
  // Nobody has answered what was offered besides, and then another was won, or came the contract.
  const isOver = ({ status, at }: Proposal, place: number): boolean =>
    status === "lost" ||
    (status !== "won" && (place < lastWon || others.some((one) => dayOf(one.at ?? "") > dayOf(at ?? ""))));
  const open = offers.filter(
    (offer, place) => !isOver(offer, place) && !isMade(offer) && !isTaken(offer, others),
  );
  const won = open.filter((offer) => offer.status === "won" && !isTaken(offer, contracts.filter(isFilled)));
  return newestOf(won.length ? won : open, changedOn);
}

/** What the next contract with an advertiser is about, and the day of its filming. A registration has none planned yet. */
export function nextDeal(
  begun: Begun,
  records: Known,
  now: string,
): { proposal: Proposal | undefined; shootDate: string } {
  const id = begun.crm ?? "";
  const orderOf = ordersOf(id, records);
  const isOfOther = (one: Contract): boolean => !!begun.proj || orderOf(one) !== orderOf({ at: now });
  const proposal = nextOffer(begun, records, now, isOfOther);
  if (begun.proj) return { proposal, shootDate: "" };
  const draft = newRecord("contracts", { crm: id, prop: proposal?.id ?? null, at: now });
  const films = filmedFor(draft, records);
  const next = inOrder(films.filter(({ status }) => status !== "live" && status !== "hold"));
  // Of what is over, the first contract alone tells.
  const isFirst = !contractsWith(id, records).some((one) => isFilled(one) || isOfOther(one));
  const film = next.find((one) => filmingDay(one) >= now) ?? (isFirst ? (next[0] ?? films[0]) : undefined);
  return { proposal, shootDate: film ? filmingDay(film) : "" };
}

/** The offer that has come since a contract was drafted empty, as a registration does: a new one would be about it too. */
export function offerSince(contract: Contract): string | null {
  const { id, crm, at } = contract;
  if (isFilled(contract) || ctIsCast(contract)) return null;
  const contracts = DB.contracts.filter((one) => one.id !== id);
  return nextDeal({ crm, proj: null }, { ...DB, contracts }, at ?? "").proposal?.id ?? null;
}
