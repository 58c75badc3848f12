import type { Proposal } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { conclude } from "../../../core/records/save";
import { wireTyping } from "../../../core/records/typing";
import { render } from "../../../core/render";
import { find, S } from "../../../core/store";
import { autoDiscount, chooseOption } from "../../../domain/proposals/pieces";
import { fitsPlace, ppSet, shownAt } from "../../../domain/proposals/places";
import { scOf } from "../../../domain/scripts/script";
import { tellSaved } from "../../../pieces/documents/saving";
import { askLeaveDoc } from "../../../tools/doc-guard";
import { openBrand, openDoc } from "../../../tools/open-record";
import { removeProposal } from "../../../tools/remove-proposal";
import { amountFault } from "../../../ui/fields/amounts";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { toast } from "../../../ui/layers/toast";
import { linkBrand, unlinkBrand } from "./brand";
import { changePiece, changeProposal } from "./changes";
import { addLink } from "./links";
import { handToMail, printProposal, saveAsPage } from "./output";
import { fillSlot } from "./pictures";
import { dropPiece, toggleProgram } from "./pieces";
import { statusModal } from "./status";

async function backToList(id: string): Promise<void> {
  if (!(await askLeaveDoc("proposal", id))) return;
  if (S.prop === id) S.prop = undefined;
  render();
}

function openScriptOf(id: string): void {
  const crm = find("proposals", id)?.crm;
  const [script] = crm ? scOf(crm) : [];
  if (script) openDoc("script", script.id);
}

const toolbar = (id: string): Actions => ({
  back: () => void backToList(id),
  brand: () => openBrand(find("proposals", id)?.crm ?? ""),
  script: () => openScriptOf(id),
  status: () => statusModal(id),
  "save-page": () => void saveAsPage(id),
  print: () => void printProposal(id),
  mail: () => handToMail(id),
  delete: () => void removeProposal(id),
});

/** On the paper the piece is the nearest record around a button. */
const paper = (id: string): Actions => ({
  "drop-piece": (piece) => void dropPiece(id, piece),
  "drop-link": (piece, { dataset }) =>
    void changePiece(id, piece, ({ links }) => void links.splice(Number(dataset.at), 1)),
  picture: (piece, { dataset }) => void fillSlot(id, piece, Number(dataset.at)),
});

const side = (id: string): Actions => ({
  link: () => void linkBrand(id),
  unlink: () => unlinkBrand(id),
  program: (preset) => void toggleProgram(id, preset),
  "add-link": () => addLink(id),
  package: () =>
    void changeProposal(id, (proposal) => {
      proposal.pkgOn = !proposal.pkgOn;
    }),
  commerce(key) {
    const isOn = !find("proposals", id)?.commerce.includes(key);
    void changeProposal(id, (proposal) => chooseOption(proposal, key, isOn), conclude);
  },
  "auto-discount"() {
    const apply = (proposal: Proposal): void => {
      proposal.pkgDis = autoDiscount(proposal);
    };
    void changeProposal(id, apply, conclude);
    toast("묶음 할인을 적용했어요");
  },
});

const tooFine = (place: string, text: string): string =>
  `「${text.trim()}」 — ${place === "pkgDis" ? "할인은 만 원부터" : "여기는 만 원 단위로만"} 적을 수 있어 그대로 뒀어요`;

/** Totals and the title follow from these. */
const redraws = (place: string): boolean =>
  place.endsWith(".price") || place === "pkgDis" || place === "brand";

export function wireEditor(id: string, view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, { ...toolbar(id), ...paper(id), ...side(id) }, signal);
  wireTyping(
    view,
    {
      collection: "proposals",
      id,
      read: shownAt,
      write(proposal, place, text) {
        ppSet(proposal, place, text);
        proposal.updated = today();
      },
      fault: (place, text) =>
        fitsPlace(place, text) ? undefined : (amountFault(text) ?? tooFine(place, text)),
      redraws,
      saved: (outcome) => tellSaved("proposals", id, outcome),
    },
    signal,
  );
}
