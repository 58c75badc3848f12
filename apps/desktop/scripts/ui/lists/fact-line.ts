import { html, type Markup } from "../../base/html";
import { dotted } from "../../base/korean";

/** The quiet line of a row. Where a day or a number ends it, that stays whole, and the names before it give way. */
export function factLine(...facts: readonly (string | false | null | undefined)[]): Markup {
  const shown = facts.filter(Boolean);
  const last = /\d/.test(String(shown.at(-1))) && shown.pop();
  return html`<span class="it-s facts"><span class="one">${dotted(...shown)}</span>${last && html` <span>${shown.length > 0 && "· "}${last}</span>`}</span>`;
}
