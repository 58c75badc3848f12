import { fillHooks } from "../../core/hooks";
import { VIEWS, WIRE } from "../../core/render";
import { S } from "../../core/store";
import { keepPlace } from "../../ui/paper";
import { settleEdits } from "./document/edits";
import { documentView } from "./document/view";
import { wireDocument } from "./document/wire";
import { ctCastNew } from "./performer";
import { startView } from "./start/view";
import { wireStart } from "./start/wire";
import { openContract, openTemplateNow } from "./state";
import { templateView } from "./templates/view";
import { wireTemplate } from "./templates/wire";
import "./contracts.css";

VIEWS.contract = () => {
  const template = openTemplateNow();
  if (template) return templateView(template);
  const contract = openContract();
  return contract ? documentView(contract) : startView();
};
WIRE.contract = (view, signal) => {
  const template = openTemplateNow();
  const contract = openContract();
  keepPlace("contract", view, template?.id ?? contract?.id, signal);
  settleEdits(contract?.id);
  if (template) {
    wireTemplate(view, template.id, signal);
    // Whoever comes back opens a contract, or begins one.
    signal.addEventListener("abort", () => {
      if (S.route !== "contract") S.ctTpl = undefined;
    });
    return;
  }
  S.ctTpl = undefined;
  if (contract) wireDocument(view, contract.id, signal);
  else {
    S.contract = undefined;
    wireStart(view, signal);
  }
};

fillHooks({ ctCastNew });
