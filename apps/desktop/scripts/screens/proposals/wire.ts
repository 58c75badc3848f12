import { keepPlace } from "../../ui/fields/paper";
import { wireEditor } from "./editor/wire";
import { wireList } from "./list/wire";
import { openProposal } from "./state";

export function wireProposals(view: HTMLElement, signal: AbortSignal): void {
  const proposal = openProposal();
  if (proposal) wireEditor(proposal.id, view, signal);
  else wireList(view, signal);
  keepPlace("prop", view, proposal?.id, signal);
}
