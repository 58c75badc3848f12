import { type Contract, type Proposal, type ProposalBlock, programOf } from "../../../../../contracts";
import { find } from "../../core/store";
import { removePiece } from "../proposals/pieces";
import { chosenOptions, commissionIn, isOpen, PP_COMMERCE, ppSum } from "../proposals/pricing";

interface Sold {
  name: string;
  /** Its price is still to be agreed. */
  isOpen: boolean;
  /** On what is sold, as "20%"; empty where there is none. */
  commission: string;
}

const nameOf = ({ preset, title }: ProposalBlock): string => programOf(preset)?.n || title;

/** All that the amount of a proposal is for: its pieces, and what was added for selling. */
export const soldIn = (proposal: Pick<Proposal, "blocks" | "commerce">): Sold[] => [
  ...proposal.blocks.map((block) => ({
    name: nameOf(block),
    isOpen: isOpen(block),
    commission: commissionIn(block.rows),
  })),
  ...chosenOptions(proposal).map((one) => ({ name: one.n, isOpen: isOpen(one), commission: one.com })),
];

/** What a proposal comes to without these, reckoned as if they were taken off it. */
export function soldWithout(proposal: Proposal, names: readonly string[]): number {
  const commerce = proposal.commerce.filter((key) => !names.includes(PP_COMMERCE[key]?.n ?? ""));
  const rest = { ...proposal, commerce };
  for (const block of proposal.blocks) if (names.includes(nameOf(block))) removePiece(rest, block.id);
  return ppSum(rest).sup;
}

/** What a contract names and its wording has no place for: pieces without a price, and commissions. */
export function unsaidIn({ prop, program }: Pick<Contract, "prop" | "program">) {
  const proposal = find("proposals", prop);
  const sold = proposal ? soldIn(proposal).filter(({ name }) => name && program.includes(name)) : [];
  return {
    unpriced: sold.flatMap((one) => (one.isOpen ? one.name : [])),
    commissions: sold.flatMap(({ name, commission }) => (commission ? `${name} ${commission}` : [])),
  };
}
