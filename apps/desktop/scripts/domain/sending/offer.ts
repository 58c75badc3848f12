import {
  type ProgramKey,
  type Proposal,
  type ProposalBlock,
  programFor,
  programOf,
  type Rate,
} from "../../../../../contracts";
import { namesAmount } from "../../../../../contracts/amounts";
import { calledName } from "../../../../../contracts/called";
import { find, S } from "../../core/store";
import { crmBrandKey } from "../brands/names";
import { BRAND } from "../company";
import { costOf, ppAutoDis, ppBlocksSum, saysCost } from "../proposals/pricing";
import { nameOn, newBlock, newProposal, ppBlock, UNNAMED } from "../proposals/proposal";
import { priceOfLine } from "../proposals/rates";
// Declares what the mail being written offers.
import "./draft";
import type { Recipient } from "./recipients";

/** The products picked from the price list, in the order picked. */
export const selectedRates = (): Rate[] => (S.mailProds ?? []).flatMap((id) => find("rates", id) ?? []);

/** Whether a remark of the price list speaks of the price alone. */
const isOnPrice = ({ price, note }: Pick<Rate, "price" | "note">): boolean =>
  namesAmount(note) || saysCost(price, note);

/** What a product costs and what the list remarks on it, for somebody who reads amounts or does not. */
export const costInList = (rate: Rate, showAmounts: boolean) =>
  showAmounts
    ? costOf(priceOfLine(rate), rate.note, "만원")
    : { cost: "", remark: isOnPrice(rate) ? "" : rate.note };

/** The programme whose details go along with a line of the price list: the name of one may be a part of the other's. */
export const rateToPreset = (rate: Pick<Rate, "item">): ProgramKey | undefined =>
  programFor(rate, (name, own) => name.includes(own) || own.includes(name));

/** A line that sells several films for one price: "길거리 인터뷰 2편 패키지". */
const SEVERAL = /(?:[2-9]|\d\d|두|세)\s*편(?!집)/;

/** What a proposal says of a product: all that the product master knows, at the price of the list. */
export function ppBlockFromRate(rate: Rate): ProposalBlock {
  const preset = rateToPreset(rate);
  const price = priceOfLine(rate);
  const { item, group, spec, note } = rate;
  // By the programme's name, offer and contract would sell a single film for the price of all.
  if (preset) return { ...ppBlock(preset), price, ...(SEVERAL.test(item) && { preset: null, title: item }) };
  const [remark, priceNote] = isOnPrice(rate) ? ["", note] : [note, ""];
  const facts = [
    { k: "구성", v: spec },
    { k: "비고", v: remark },
  ].filter(({ v }) => !!v);
  return newBlock({
    title: item || group || "콘텐츠",
    price,
    priceNote,
    rows: facts.length ? facts : [{ k: "구분", v: "" }],
  });
}

const nameFor = (recipient: Partial<Recipient> | undefined): string =>
  calledName(recipient?.brand) || UNNAMED;

/** Whether a name is the recipient's own. An address that somebody has typed without one may be anybody's. */
function isCalled({ id, brand }: Partial<Recipient>, name: string): boolean {
  const own = calledName(brand);
  return own ? own === name || crmBrandKey(own) === crmBrandKey(name) : !id;
}

/**
 * The linked proposal, for those it is meant for: one that was made for an advertiser, or has a name on it, shows nobody
 * else that name and those prices. One made for nobody yet is addressed to whoever gets it.
 */
export function linkedProposal(recipient: Partial<Recipient> | undefined): Proposal | undefined {
  const proposal = find("proposals", S.mailProposalId);
  if (!proposal || !recipient) return proposal;
  const { crm } = proposal;
  if (crm) return crm === recipient.id ? proposal : undefined;
  const name = nameOn(proposal);
  if (name) return isCalled(recipient, name) ? proposal : undefined;
  return { ...proposal, crm: recipient.id ?? null, brand: nameFor(recipient) };
}

/** Who gets the linked proposal, and who gets what is picked instead. */
export function readersOfProposal(people: readonly Recipient[]): Record<"readers" | "others", Recipient[]> {
  const readers = people.filter(linkedProposal);
  return { readers, others: people.filter((one) => !readers.includes(one)) };
}

/**
 * The picked products as pieces of a proposal, and what they take off together, as the sales plan behind the same mail says:
 * those that have a price by now, and none that are added to others. What the plan does not sell has no part in it: a sticker
 * would make a film cheaper.
 */
export function pickedPieces(): Pick<Proposal, "blocks" | "pkgDis"> {
  const blocks = selectedRates().map(ppBlockFromRate);
  const sold = blocks.filter(({ preset, price }) => price && programOf(preset)?.kind === "program");
  return { blocks, pkgDis: ppAutoDis(sold.length, ppBlocksSum(sold)) };
}

/** Never stored: made anew from what is picked. */
const TEMPORARY = "_tmp";

/** The proposal that goes with the mail, for the recipient whose documents are being made, else for the first one. */
export function mailProposalObj(): Proposal | undefined {
  if (S.mailProposalId && !find("proposals", S.mailProposalId)) return undefined;
  const recipient = S.mailFor ?? (S.mailTo ?? []).flatMap((id) => find("crm", id) ?? [])[0];
  const linked = linkedProposal(recipient);
  if (linked) return linked;
  const { blocks, pkgDis } = pickedPieces();
  if (!blocks.length) return undefined;
  return newProposal({
    id: TEMPORARY,
    crm: recipient?.id ?? null,
    brand: nameFor(recipient),
    lead: "본 캠페인은 아래 프로그램으로 제안드립니다.",
    bullets: [],
    blocks,
    pkgOn: pkgDis > 0,
    pkgDis,
    foot: `KOVARIN · 광고 문의 ${BRAND.mailSender}`,
  });
}
