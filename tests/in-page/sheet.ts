import { html } from "../../apps/desktop/scripts/base/html";
import { openModal } from "../../apps/desktop/scripts/ui/sheet";

/** A sheet with a list to choose from. */
export const openWithList = (): void =>
  openModal(html`<select class="field pick" id="list"><option>하나</option><option>둘</option></select>`);
