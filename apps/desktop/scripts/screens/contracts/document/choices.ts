import { $, fill } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { findOrTell } from "../../../core/records/missing";
import { change } from "../../../core/records/save";
import { CT_PICK, type Pick } from "../../../domain/contracts/choices";
import { renewContract } from "../../../domain/contracts/contract";
import { ctPut, ctShown } from "../../../domain/contracts/fields";
import { icon } from "../../../ui/drawing/icons";
import { wireActions } from "../../../ui/hand/actions";
import { closePop, togglePop } from "../../../ui/layers/popup";

/** What is mostly chosen for a place on the paper. Anything else can be typed there. */

function choiceList({ n, unit, choices }: Pick, now: string): Markup {
  const usual = choices.map(String);
  const all = now && !usual.includes(now) ? [now, ...usual] : usual;
  return html`<div class="pop-h">${n}</div>${all.map(
    (choice) =>
      html`<button type="button" class="opt ${choice === now && "on"}" data-a="choose" data-value="${choice}">${choice}${unit}${choice === now && html` <span class="right">${icon("check", "s")}</span>`}</button>`,
  )}<hr class="sep"><button type="button" class="opt" data-a="type">직접 적기</button>`;
}

/** Puts the caret behind what stands there. */
function writeIn(field: HTMLElement): void {
  field.focus();
  getSelection()?.selectAllChildren(field);
  getSelection()?.collapseToEnd();
}

/** Opens the list beside its place, by pointer or by key. */
export function ctFieldPop(id: string, field: HTMLElement): void {
  const panel = $("#ctf-pop");
  const { ck = "", field: place = "" } = field.dataset;
  const pick = CT_PICK[ck as keyof typeof CT_PICK];
  const contract = findOrTell("contracts", id);
  if (!panel || !pick || !contract) return;
  const stop = new AbortController();
  fill(panel, choiceList(pick, ctShown(contract, place).trim()));
  panel.ariaLabel = pick.n;
  const isOpen = togglePop(field, panel, {
    onClose: () => stop.abort(),
  });
  if (!isOpen) return;
  // A press in the list leaves the focus where it was: the place is not written in.
  panel.addEventListener("mousedown", (event) => event.preventDefault(), { signal: stop.signal });
  const choose = (_: string, { dataset }: HTMLElement): void => {
    closePop();
    void change("contracts", id, (one) => {
      ctPut(one, place, dataset.value ?? "");
      renewContract(one);
    });
  };
  const type = (): void => {
    closePop();
    writeIn(field);
  };
  wireActions(panel, { choose, type }, stop.signal);
}
