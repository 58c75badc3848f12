import { S } from "../../core/store";
import { keepPlace } from "../../ui/fields/paper";
import { settleEdits } from "./document/edits";
import { wireDocument } from "./document/wire";
import { wireStart } from "./start/wire";
import { openContract, openTemplateNow } from "./state";
import { wireTemplate } from "./templates/wire";

export function wireContracts(view: HTMLElement, signal: AbortSignal): void {
  const template = openTemplateNow();
  const contract = openContract();
  keepPlace("contract", view, template?.id ?? contract?.id, signal);
  settleEdits(contract?.id);
  if (template) {
    wireTemplate(view, template.id, signal);
    // The next visit of this screen begins with contracts, not with the open template.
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
}
