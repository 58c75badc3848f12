import { VIEWS, WIRE } from "../../core/render";
import { keepPlace } from "../../ui/paper";
import { editorView } from "./editor/view";
import { wireEditor } from "./editor/wire";
import { listView } from "./list/view";
import { wireList } from "./list/wire";
import { openProposal } from "./state";
import "./proposals.css";

VIEWS.prop = () => {
  const proposal = openProposal();
  return proposal ? editorView(proposal) : listView();
};
WIRE.prop = (view, signal) => {
  const proposal = openProposal();
  if (proposal) wireEditor(proposal.id, view, signal);
  else wireList(view, signal);
  keepPlace("prop", view, proposal?.id, signal);
};
