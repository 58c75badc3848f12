import type { Markup } from "../../base/html";
import { editorView } from "./editor/view";
import { listView } from "./list/view";
import { openProposal } from "./state";

export function proposalsView(): Markup {
  const proposal = openProposal();
  return proposal ? editorView(proposal) : listView();
}
