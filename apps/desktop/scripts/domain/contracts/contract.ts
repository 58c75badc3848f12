import {
  type Campaign,
  type Contract,
  type ContractTemplate,
  CT_CAST_NAMES,
  type Influencer,
  type Proposal,
  programOf,
} from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { bySigns, today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { may } from "../../core/access";
import { DB, find, S } from "../../core/store";
import { inquiryOf } from "../brands/brands";
import { campDates } from "../campaigns/days";
import { campOf, performerFee } from "../campaigns/round";
import { payeeBizIdText, payeeIsBiz } from "../influencers/payouts";
import { changedOn, firstText, newestOf, type Sources } from "../papers";
import { ppSum } from "../proposals/pricing";
import { ppOf } from "../proposals/proposal";
import type { Word } from "../words";
import { CT_FMT, CT_LEN } from "./choices";

/** Belongs to every change of a contract or a template. */
export function renewContract(paper: Contract | ContractTemplate): void {
  paper.updated = today();
}

/** A void contract is a draft again to whoever reads it. */
export const ctStatus = ({ status }: Pick<Contract, "status">): Word =>
  status === "signed" ? ["서명 완료", "ok"] : status === "confirmed" ? ["확인됨", "a"] : ["초안", ""];

export const ctOf = (crmId: string, contracts: readonly Contract[] = DB.contracts): Contract[] =>
  contracts.filter(({ crm }) => crm === crmId);

/**
 * The newest contract with the advertiser themselves, by the moment it was made: a day alone, on a record that the
 * server has not answered yet, is later than all of its moments.
 */
export function ctNewest(own: readonly Contract[]): Contract | undefined {
  const madeAt = ({ at }: Contract): string => (at?.includes("T") ? at : `${at ?? ""}~`);
  return newestOf(own, madeAt);
}

export const ctTpls = (): ContractTemplate[] => DB.ctTemplates;
export const ctTplOf = (id: string | null | undefined): ContractTemplate | undefined =>
  find("ctTemplates", id);
export const ctTplUsedBy = (id: string): Contract[] => DB.contracts.filter(({ tpl }) => tpl === id);

/** With a performer, not with an advertiser: the name of its template tells. */
export const ctIsCast = ({ tpl }: Pick<Contract, "tpl">): boolean =>
  CT_CAST_NAMES.includes(ctTplOf(tpl)?.name ?? "");

/** By whom it is with, as lists, questions and the paper itself call it. */
export const ctName = (contract: Pick<Contract, "tpl">, who: string): string =>
  `${who} ${ctIsCast(contract) ? "출연 계약서" : "PPL 광고 계약서"}`.trim();

export const ctCanDel = (contract: Contract): boolean => may("delete", "contracts", contract);

const programsOf = (proposal: Proposal | undefined): string =>
  dotted(...(proposal?.blocks ?? []).map(({ preset, title }) => programOf(preset)?.n || title));

const isPlanned = ({ planSent, upload }: Campaign): boolean => !!planSent && !!upload;
const earliest = (rounds: readonly Campaign[]): Campaign | undefined =>
  rounds.toSorted((a, b) => bySigns(a.upload, b.upload))[0];

/** When the next filming for an advertiser is, as the schedule reckons: "2026-09-01 ~ 2026-09-10". */
export function ctFilming(crmId: string): string {
  const round = earliest(campOf(crmId).filter(isPlanned));
  return round ? campDates(round).shoot : "";
}

/** A contract names one day: the first of the filming that comes next. */
function shootDay(rounds: readonly Campaign[]): string {
  const planned = rounds.filter(isPlanned);
  const round =
    earliest(planned.filter(({ status }) => status !== "live" && status !== "hold")) ?? planned[0];
  if (!round) return "";
  const { shootFrom, shootTo } = campDates(round);
  return shootFrom || shootTo;
}

/**
 * The proposal that a contract is about: one that was won and has none yet, else the newest. A deal that fell through has
 * no price to hold to, and that of another order is not this one's.
 */
function agreed(crm: string, proj: string | null | undefined, records: NonNullable<Sources["records"]>) {
  const hasContract = ({ id }: Proposal) =>
    records.contracts.some(({ prop, status }) => prop === id && status !== "void");
  const open = ppOf(crm, records.proposals).filter(
    (one) => one.status !== "lost" && !(proj && hasContract(one)),
  );
  const won = open.filter((one) => one.status === "won" && !hasContract(one));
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
  const brand = records.crm.find(({ id }) => id === crm);
  const inquiry = asked ?? (crm ? inquiryOf(crm, records.inquiries) : undefined);
  const licence = inquiry?.bizInfo;
  const proposal = crm ? agreed(crm, proj, records) : undefined;
  // The rounds of another order say nothing about the filming of this one.
  const rounds = crm ? campOf(crm, records.campaigns).filter((round) => !proj || round.proj === proj) : [];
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
    program: programsOf(proposal),
    // A discount may exceed what it is taken from.
    amount: proposal ? Math.max(0, ppSum(proposal).sup) : 0,
    product: inquiry?.product ?? "",
    usp: inquiry?.usp ?? "",
    channels: inquiry?.channels.join(" / ") ?? "",
    guide: [inquiry?.caution, inquiry?.model].filter(Boolean).join("\n"),
    shootDate: shootDay(rounds),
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

/**
 * The contract with the performer of a round, on one of the templates for them. Its fields hold other things than those
 * of an advertiser's contract, and of the performer's own numbers only the masks.
 */
export function newCastContract(
  round: Campaign,
  performer: Influencer,
  tpl: string,
  now = today(),
): Contract {
  const { shootFrom, shootTo } = campDates(round);
  return newRecord("contracts", {
    crm: round.crm,
    tpl,
    company: performer.name,
    ceo: performer.phone,
    bizNum: payeeIsBiz(performer) ? payeeBizIdText(performer) : (performer.rrnMask ?? ""),
    address: round.channel,
    usp: performer.address.trim(),
    program: [round.brand, round.product].filter(Boolean).join(" ") || round.round,
    product: round.product,
    channels: round.channel,
    guide: [performer.bankName, performer.bankMask].filter(Boolean).join(" "),
    amount: performerFee(round, performer),
    shootDate: shootFrom || shootTo,
    by: S.me,
    at: now,
    updated: now,
  });
}
