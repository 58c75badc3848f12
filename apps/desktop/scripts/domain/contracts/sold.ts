import { type Contract, type Proposal, programOf } from "../../../../../contracts";
import { find } from "../../core/store";
import { chosenOptions, commissionIn } from "../proposals/pricing";

interface Sold {
  name: string;
  /** Won; 0 while it is to be agreed. */
  price: number;
  /** On what is sold, as "20%"; empty where there is none. */
  commission: string;
}

/** All that the amount of a proposal is for: its pieces, and what was added for selling. */
export const soldIn = (proposal: Pick<Proposal, "blocks" | "commerce">): Sold[] => [
  ...proposal.blocks.map(({ preset, title, price, rows }) => ({
    name: programOf(preset)?.n || title,
    price,
    commission: commissionIn(rows),
  })),
  ...chosenOptions(proposal).map(({ n, price, com }) => ({ name: n, price, commission: com })),
];

/** What a contract names and its wording has no place for: pieces without a price, and commissions. */
export function unsaidIn({ prop, program }: Pick<Contract, "prop" | "program">) {
  const proposal = find("proposals", prop);
  const sold = proposal ? soldIn(proposal).filter(({ name }) => name && program.includes(name)) : [];
  return {
    unpriced: sold.flatMap(({ name, price }) => (price ? [] : name)),
    commissions: sold.flatMap(({ name, commission }) => (commission ? `${name} ${commission}` : [])),
  };
}
