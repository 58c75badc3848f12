import { closeModal, modalOpen } from "../apps/desktop/scripts/ui/layers/sheet";

/** In the page: takes away whatever lies over the screen, questions and unsaved dialogs included. */
export function clearScreen(): void {
  while (modalOpen()) closeModal();
  // The first press is for a question alone.
  for (const key of ["Escape", "Escape"]) document.dispatchEvent(new KeyboardEvent("keydown", { key }));
}
