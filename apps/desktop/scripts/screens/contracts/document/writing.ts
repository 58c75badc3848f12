import { $, $$, write } from "../../../base/dom";
import { imeEnter } from "../../../base/korean";
import { wireTyping } from "../../../core/records/typing";
import { find, S } from "../../../core/store";
import { renewContract } from "../../../domain/contracts/contract";
import { ctKeyOf, ctPut, ctShown, isNoTerm } from "../../../domain/contracts/fields";
import { amountFault } from "../../../ui/fields/amounts";
import { RECORD_FIELD, rememberSeen } from "../../../ui/fields/field-text";
import { closePop } from "../../../ui/layers/popup";
import { ctFieldPop } from "./choices";

/** The same word in other sentences follows at each letter. */
function showEverywhere(paper: HTMLElement, id: string, written: HTMLElement): void {
  const contract = find("contracts", id);
  const key = ctKeyOf(written.dataset.field ?? "");
  if (!contract) return;
  const text = ctShown(contract, key);
  for (const other of $$(RECORD_FIELD, paper)) {
    if (other === written || ctKeyOf(other.dataset.field ?? "") !== key) continue;
    write(other, text);
    other.removeAttribute("data-empty");
    rememberSeen(other, text);
  }
}

/** Why a text cannot stand at a place of the contract, if it cannot. */
export function placeFault(place: string, text: string): string | undefined {
  if (ctKeyOf(place) === "amount") return amountFault(text);
  return isNoTerm(place, text)
    ? `「${text.trim()}」 — 몇 개월인지 읽지 못해 그대로 뒀어요. 6개월, 1년 6개월처럼 적어 주세요`
    : undefined;
}

/** Binds the places of the paper to their contract: what is typed there, and the lists that they open. */
export function wireContractWriting(paper: HTMLElement, id: string, signal: AbortSignal): void {
  wireTyping(
    paper,
    {
      collection: "contracts",
      id,
      read: ctShown,
      write(contract, place, text) {
        ctPut(contract, place, text);
        renewContract(contract);
      },
      fault: placeFault,
      // Amounts get their commas, and the sum at the side follows.
      redraws: () => true,
    },
    signal,
  );
  const on = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    run: (place: HTMLElement, event: HTMLElementEventMap[Name]) => void,
  ): void =>
    paper.addEventListener(
      name,
      (event) => {
        const place = (event.target as Element).closest<HTMLElement>(".doc-e");
        if (place) run(place, event);
      },
      { signal },
    );
  const opensList = (place: HTMLElement): boolean => !!place.dataset.ck && place !== document.activeElement;

  on("input", (place) => showEverywhere(paper, id, place));
  // Pressed for its list, a place is not written in; where the caret is already, a press only moves it.
  let pressed: HTMLElement | undefined;
  on("mousedown", (place, event) => {
    pressed = opensList(place) ? place : undefined;
    if (!pressed) return;
    event.preventDefault();
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  });
  on("click", (place) => {
    if (pressed === place) ctFieldPop(id, place);
  });
  on("keydown", (place, event) => {
    if (place.dataset.ck && event.key === "ArrowDown" && place.ariaExpanded !== "true") {
      event.preventDefault();
      ctFieldPop(id, place);
      $("#ctf-pop .opt")?.focus();
    }
    const presses = imeEnter(event) || event.key === " ";
    if (place.role !== "button" || !presses) return;
    event.preventDefault();
    place.click();
  });
  // The list stays through draws, and goes with its contract.
  signal.addEventListener("abort", () => {
    if (S.route !== "contract" || S.contract !== id) closePop();
  });
}
