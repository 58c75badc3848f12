import { html, type Markup } from "../../../base/html";
import { icon } from "../../../ui/drawing/icons";
import { countPeople } from "./people";
import { isMailSending, progressNow } from "./post/progress";

/** Says how many mails leave, or how far they have come. */
export function sendButton(): Markup {
  const sending = isMailSending();
  return html`<button type="button" class="btn pri" id="m-send-all" data-a="send-all"${sending && html` disabled aria-busy="true"`}>${icon("mail", "s")}<span data-label>${sending ? progressNow() : `${countPeople()}건 발송`}</span></button>`;
}

export const previewButton = (): Markup =>
  html`<button type="button" class="btn" id="m-preview" data-a="preview">미리보기</button>`;
