import { hooks } from "../../../core/hooks";
import { closeModal, isShown } from "../../../ui/layers/sheet";

/** Leads from a dialog that took the card's place back to it. Whoever has gone on to something else meanwhile stays there. */
export function backToCard(sheet: HTMLElement, id: string): void {
  const goesOn = isShown(sheet);
  closeModal(sheet);
  if (goesOn) hooks.crmSheet?.(id);
}
