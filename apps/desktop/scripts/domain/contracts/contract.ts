import {
  type Campaign,
  type Contract,
  type ContractTemplate,
  CT_CAST_NAMES,
  campDates,
  type Proposal,
} from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { addDays, bySigns, dayOf, today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { may } from "../../core/access";
import { DB, find, type Records, S } from "../../core/store";
import { inquiryOf } from "../brands/brands";
import { filmingDay } from "../campaigns/days";
import { campOf } from "../campaigns/round";
import { ordersOf } from "../orders";
import { changedOn, firstText, newestOf, type Sources } from "../papers";
import { ppSum } from "../proposals/pricing";
import { ppOf } from "../proposals/proposal";
import type { Word } from "../words";
import { CT_FMT, CT_LEN } from "./choices";
import { soldIn } from "./sold";

/** Belongs to every change of a contract or a template. */
export function renewContract(paper: Contract | ContractTemplate): void {
  paper.updated = today();
}

/** A void contract is a draft again to whoever reads it. */
export const ctStatus = ({ status }: Pick<Contract, "status">): Word =>
  status === "signed" ? ["서명 완료", "ok"] : status === "confirmed" ? ["확인됨", "a"] : ["초안", ""];

/** Its paper tells what both sides have agreed on, also once it is void. */
export const ctWasSigned = ({ status }: Pick<Contract, "status">): boolean =>
  status === "signed" || status === "void";

/** Without a day of its own, a contract is of the day on which it is read; once signed, of that on which it was printed. */
export const signingDay = (contract: Contract, now: string): string => {
  const { signDate, pdfAt } = contract;
  return signDate || (ctWasSigned(contract) && pdfAt ? dayOf(pdfAt) : now);
};

export const ctOf = (crmId: string, contracts: readonly Contract[] = DB.contracts): Contract[] =>
  contracts.filter(({ crm }) => crm === crmId);

interface Made {
  at: string | null;
}

/** A day alone, on a record that the server has not answered yet, is later than all of its moments. */
const madeAt = ({ at }: Made): string => (at?.includes("T") ? at : `${at ?? ""}~`);

/** Of contracts or templates, the one that was made last. */
export const ctNewest = <One extends Made>(own: readonly One[]): One | undefined => newestOf(own, madeAt);

export const ctTpls = (): ContractTemplate[] => DB.ctTemplates;
export const ctTplOf = (id: string | null | undefined): ContractTemplate | undefined =>
  find("ctTemplates", id);
export const ctTplUsedBy = (id: string): Contract[] => DB.contracts.filter(({ tpl }) => tpl === id);
/** Whatever is written in the template, these say from then on, although both sides have signed something else. */
export const ctTplSigned = (id: string): Contract[] =>
  ctTplUsedBy(id).filter(({ status, body }) => status === "signed" && !body);

/** The wording that a contract has in place of the usual one: its own, or that of its template. */
export const ctBody = ({ body, tpl }: Pick<Contract, "body" | "tpl">): string =>
  body || ctTplOf(tpl)?.body || "";

/** With a performer, not with an advertiser: the name of its template tells. */
export const ctIsCast = ({ tpl }: Pick<Contract, "tpl">): boolean =>
  CT_CAST_NAMES.includes(ctTplOf(tpl)?.name ?? "");

/** By whom it is with, as lists, questions and the paper itself call it. */
export const ctName = (contract: Pick<Contract, "tpl">, who: string): string =>
  `${who} ${ctIsCast(contract) ? "출연 계약서" : "PPL 광고 계약서"}`.trim();

export const ctCanDel = (contract: Contract): boolean => may("delete", "contracts", contract);

type Known = Pick<Records, "inquiries" | "scripts" | "campaigns" | "proposals" | "projects">;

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

const oldestFirst = <One extends Made>(list: readonly One[]): One[] =>
  list.toSorted((a, b) => bySigns(madeAt(a), madeAt(b)));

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

/**
 * A contract with an advertiser (`crm`), filled from their card, inquiry, newest proposal and rounds. What nobody knows
 * stays empty and shows as a hole.
 */
export function newContract(
  fields: Partial<Contract> = {},
  { inquiry: asked, records = DB, now = today() }: Sources = {},
): Contract {
  const { crm = null, proj } = fields;
  const brand = records.crm.find((one) => one.id === crm);
  const inquiry = asked ?? (crm ? inquiryOf(crm, records.inquiries) : undefined);
  const licence = inquiry?.bizInfo;
  const id = crm ?? "";
  const orderOf = ordersOf(id, records);
  const order = orderOf({ at: now });
  const isOfOther = (one: Contract) => (proj ? one.proj !== proj : orderOf(one) !== order);
  const contracts = dealsOf(ctOf(id, records.contracts));
  const done = contracts.filter((one) => saysDeal(one) || isOfOther(one));
  const proposals = oldestFirst(ppOf(id, records.proposals));
  const deals = contractsOf(proposals, done, orderOf);
  const proposal = agreed(proposals, deals, isOfOther);
  const about = newRecord("contracts", { crm, proj: proj ?? null, prop: proposal?.id ?? null, at: now });
  // The inquiry that is being registered is not known as theirs yet: its project alone tells.
  const rounds = filmedFor(about, contracts, records).filter((one) => !proj || one.proj === proj);
  const party = {
    company: [brand?.bizName, licence?.name],
    address: [brand?.bizAddr, licence?.address],
    bizNum: [brand?.bizNum, licence?.bizNum],
    ceo: [brand?.bizCeo, licence?.representative],
  };
  // What the licence adds has been confirmed by nobody, even where the rest of the advertiser's card has.
  const isRead =
    Object.values(party).some(([own, read]) => !own && read) ||
    (!brand?.bizOk && !!(licence?.name || licence?.bizNum || brand?.bizName));
  return newRecord("contracts", {
    prop: proposal?.id ?? null,
    company: firstText(...party.company, brand?.brand),
    address: firstText(...party.address),
    bizNum: firstText(...party.bizNum),
    ceo: firstText(...party.ceo),
    bizFrom: isRead ? "ocr" : "",
    program: proposal ? dotted(...soldIn(proposal).map(({ name }) => name)) : "",
    // A discount may exceed what it is taken from.
    amount: proposal ? Math.max(0, ppSum(proposal).sup) : 0,
    product: inquiry?.product ?? "",
    usp: inquiry?.usp ?? "",
    channels: inquiry?.channels.join(" / ") ?? "",
    guide: [inquiry?.caution, inquiry?.model].filter(Boolean).join("\n"),
    shootDate: shootDay(rounds, !contracts.some(({ amount }) => amount > 0), now),
    len: CT_LEN[0],
    fmt: CT_FMT[0],
    revisions: 2,
    keepMonths: 6,
    termMonths: 6,
    by: S.me,
    at: now,
    updated: now,
    ...fields,
  });
}
