import { $ } from "../../../base/dom";
import { type Actions, wireActions } from "../../../ui/actions";
import { ctProgSheet } from "../programmes/sheet";
import { backToBrand, deleteContract } from "./leave";
import { confirmLicence, openLicence } from "./licence";
import { ctMakePDF } from "./pdf";
import { wireWriting } from "./writing";

export function wireDocument(view: HTMLElement, id: string, signal: AbortSignal): void {
  const actions: Actions = {
    back: () => void backToBrand(id),
    pdf: () => void ctMakePDF(id),
    delete: () => void deleteContract(id),
    licence: (_, button) => void openLicence(id, button),
    confirm: () => void confirmLicence(id),
    programmes: () => ctProgSheet(id),
  };
  wireActions(view, actions, signal);
  const paper = $("#ct-doc", view);
  if (paper) wireWriting(paper, id, signal);
}
