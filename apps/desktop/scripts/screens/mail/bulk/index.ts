import { html, type Markup } from "../../../base/html";
import { wireActions } from "../../../ui/actions";
import { conversationList } from "../list";
import { recipientActions, recipientCard, wireRecipientField } from "../recipient-field";
import { mailTabsHTML } from "../tabs";

/** One mail to many: whom to choose from at the left, who gets it at the right. */
export const bulkView = (): Markup =>
  html`${mailTabsHTML()}<div class="split">${conversationList("bulk")}<div class="pair"><div class="card pad lead">${recipientCard()}</div></div></div>`;

export function wireBulk(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, recipientActions(view), signal);
  wireRecipientField(view, signal);
}
