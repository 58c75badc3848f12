import { $ } from "../../../base/dom";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { ctProgSheet } from "../programmes/sheet";
import { ctImport } from "../templates/import";
import { ctTplSheet } from "../templates/manager";
import { editOf } from "./edits";
import { backToBrand, deleteContract } from "./leave";
import { confirmLicence, openLicence } from "./licence";
import { ctMakePDF } from "./pdf";
import { ctSetSheet } from "./settings";
import { finishWriting, startWriting, wireWhole } from "./whole";
import { wireContractWriting } from "./writing";

export function wireDocument(view: HTMLElement, id: string, signal: AbortSignal): void {
  const actions: Actions = {
    back: () => void backToBrand(id),
    pdf: () => void ctMakePDF(id),
    delete: () => void deleteContract(id),
    licence: (_, button) => void openLicence(id, button),
    confirm: () => void confirmLicence(id),
    programmes: () => ctProgSheet(id),
    import: ctImport,
    templates: () => ctTplSheet(id),
    settings: () => ctSetSheet(id),
    whole: () => void (editOf(id) ? finishWriting(id) : startWriting(id)),
  };
  wireActions(view, actions, signal);
  const paper = $("#ct-doc", view);
  if (paper && !editOf(id)) wireContractWriting(paper, id, signal);
  wireWhole(view, id, signal);
}
