import {
  bundlePercent,
  COMMERCE_PROGRAMS,
  type ProgramKey,
  type Proposal,
  type ProposalBlock,
  programOf,
  programRows,
  rowText,
} from "../../../../../contracts";
import { dotted } from "../../base/korean";
import { isInWon, manwon, nf } from "../../base/numbers";

export interface CommerceOption {
  n: string;
  price: number;
  preset: ProgramKey;
  bullets: string[];
  /** Commission on what is sold, as "20%"; empty where there is none. */
  com: string;
}

/** What the facts of a programme say of its commission: "20%". */
export const commissionIn = (rows: ProposalBlock["rows"]): string =>
  (rowText(rows, "커미션") ?? "").replace(/^판매 커미션\s*/, "");

function commerceOption(preset: ProgramKey): [key: string, option: CommerceOption][] {
  const program = programOf(preset);
  if (!program?.commerceKey) return [];
  const rows = programRows(preset);
  const bullets = (rowText(rows, "구성") ?? program.d)
    .split(/[\n·]/)
    .map((piece) => piece.trim())
    .filter(Boolean);
  const { n, price, commerceKey } = program;
  return [[commerceKey, { n, price, preset, bullets, com: commissionIn(rows) }]];
}

/** What can be added to a proposal for selling, by the keys that stored proposals hold. */
export const PP_COMMERCE: Readonly<Record<string, CommerceOption>> = Object.fromEntries(
  COMMERCE_PROGRAMS.flatMap(commerceOption),
);

/** What was added to a proposal for selling. A key that the product master no longer has adds nothing. */
export const chosenOptions = ({ commerce }: Pick<Proposal, "commerce">): CommerceOption[] =>
  commerce.flatMap((key) => PP_COMMERCE[key] ?? []);

type Priced = Pick<ProposalBlock, "price"> & Partial<Pick<ProposalBlock, "priceNote">>;

/** What the bundle discount is measured by. */
export const ppBlocksSum = (blocks: readonly Priced[] | undefined): number =>
  (blocks ?? []).reduce((sum, { price }) => sum + (price || 0), 0);

/** The discount for buying several pieces together, in whole 10,000 won. */
export const ppAutoDis = (count: number, sum: number): number =>
  Math.round(((sum || 0) * bundlePercent(count)) / 1_000_000) * 10_000;

export interface Totals {
  blocks: number;
  /** Commerce options. */
  com: number;
  dis: number;
  /** Before VAT. Below zero when the discount is larger than everything else. */
  sup: number;
  vat: number;
  tot: number;
  /** How many pieces. */
  n: number;
}

export function ppSum(proposal: Pick<Proposal, "blocks" | "commerce" | "pkgOn" | "pkgDis">): Totals {
  const blocks = ppBlocksSum(proposal.blocks);
  const com = chosenOptions(proposal).reduce((sum, { price }) => sum + price, 0);
  const dis = proposal.pkgOn ? proposal.pkgDis || 0 : 0;
  const sup = blocks + com - dis;
  // Whole numbers up to the last division: 1.1 is a little more than it says, and halves would go the wrong way.
  const [vat, tot] = [Math.round(sup / 10), Math.round((sup * 11) / 10)];
  return { blocks, com, dis, sup, vat, tot, n: proposal.blocks.length };
}

type Unit = "만원" | "만 원" | "만";
const AGREED = "협의";
export const FREE = "무료";

/** An amount as advertisers read it: "500만원", "35,000원". Where the unit stands behind it already: "500". */
export const amountText = (won: number, unit: Unit | "" = ""): string =>
  isInWon(won) ? `${nf(won)}원` : `${manwon(won)}${unit}`;

/** Typed as a price, or remarked on one of 0. */
export const saysFree = (text: string | null | undefined): boolean =>
  /^(?:무료|무상|서비스|0 ?만? ?원)(?: ?제공)?$/.test(text?.trim() ?? "");

/** Whether its price is agreed later. */
export const isOpen = ({ price, priceNote }: Priced): boolean => !price && !saysFree(priceNote);

/** What one thing costs. Without a price it is agreed later. */
export const costText = (won: number, unit: Unit, sign = ""): string =>
  won ? sign + amountText(won, unit) : AGREED;

/** The same to the last won. */
export const wonText = (won: number, remark: string): string =>
  won ? `${nf(won)}원` : saysFree(remark) ? FREE : AGREED;

/** What is written as the price of a piece: nothing while it is agreed later, as the paper says so there. */
export const writtenPrice = (piece: Priced): string =>
  piece.price ? amountText(piece.price) : isOpen(piece) ? "" : FREE;

/** A few words that say by themselves what something without a price costs: "수량에 따라 협의", "무료". */
export const saysCost = (price: number, remark: string | undefined): remark is string =>
  !price && (saysFree(remark) || /^.{0,10}협의$/.test(remark?.trim() ?? ""));

/** Remarks that only say that there is no price. */
const NO_PRICE: readonly (string | undefined)[] = [AGREED, FREE, "상담 후 안내"];

/** What one thing costs, and what is remarked on that. "협의" stands there once, and no longer beside an amount. */
export const costOf = (price: number, remark: string | undefined, unit: Unit) =>
  saysCost(price, remark)
    ? { cost: remark, remark: "" }
    : { cost: costText(price, unit), remark: price && NO_PRICE.includes(remark) ? "" : (remark ?? "") };

/** What several things cost together. All of them may be free. */
export function sumText(parts: readonly Priced[], unit: Unit): string {
  const isFree = parts.length > 0 && !parts.some((one) => one.price || isOpen(one));
  return isFree ? FREE : costText(ppBlocksSum(parts), unit);
}

/** Whether any part of it has a price. Else the whole is free or agreed later, whatever a discount says. */
export const isPriced = ({ blocks, com }: Pick<Totals, "blocks" | "com">): boolean => blocks + com > 0;

export function totalText(proposal: Parameters<typeof ppSum>[0]): string {
  const totals = ppSum(proposal);
  return isPriced(totals)
    ? `${nf(totals.tot)}원`
    : sumText([...proposal.blocks, ...chosenOptions(proposal)], "만원");
}

/** Said beside a sum that leaves out what is agreed later. */
export const besideSum = (parts: readonly Priced[]): string => (parts.some(isOpen) ? "협의 항목 별도" : "");

/** Said beside the total of a proposal. */
export const besideTotal = (proposal: Pick<Proposal, "blocks" | "commerce">): string =>
  dotted("VAT 포함", besideSum([...proposal.blocks, ...chosenOptions(proposal)]));
