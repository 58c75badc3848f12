import { html } from "../../apps/desktop/scripts/base/html";
import { openModal } from "../../apps/desktop/scripts/ui/layers/sheet";

/** A sheet with a text to go on with and a list to choose from. */
export const openFilled = (): void =>
  void openModal(html`<input class="field" id="text" value="적던 글" data-focus>
    <select class="field pick" id="list"><option>하나</option><option>둘</option></select>`);

/** Somebody quick goes to the list at once. */
export function openAndChoose(): void {
  openFilled();
  document.getElementById("list")?.focus();
}
