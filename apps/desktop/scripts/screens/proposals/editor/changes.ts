import type { Proposal, ProposalBlock } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { change, type Outcome } from "../../../core/records/save";
import { tellSaved } from "../../../pieces/documents/saving";

/** A change to the proposal by something else than typing. What follows from it goes by `conclude`. */
export async function changeProposal(
  id: string,
  edit: (proposal: Proposal) => void,
  how: typeof change = change,
): Promise<Outcome> {
  const outcome = await how("proposals", id, (proposal) => {
    edit(proposal);
    proposal.updated = today();
  });
  tellSaved("proposals", id, outcome);
  return outcome;
}

/** The same within one piece, unless a colleague has taken it off the paper meanwhile. */
export const changePiece = (
  id: string,
  piece: string,
  edit: (block: ProposalBlock) => void,
): Promise<Outcome> =>
  changeProposal(id, ({ blocks }) => {
    const block = blocks.find((one) => one.id === piece);
    if (block) edit(block);
  });
