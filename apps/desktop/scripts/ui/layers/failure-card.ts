import { $, fill } from "../../base/dom";
import { html } from "../../base/html";

export interface Failure {
  message: string;
  why: string;
  action: string;
}

let card: HTMLElement | undefined;

/**
 * The page makes room for it, by a class of the body: for a selector that looks for the card, the browser
 * would work out all styles anew.
 */
function show(on: boolean): void {
  card?.classList.toggle("on", on);
  document.body.toggleAttribute("data-failing", on);
}

const hideSaveFailure = (): void => show(false);

/**
 * What was not saved, why, and what to do. Stays until the person closes it, or the answer takes it back; that leaves alone
 * what has come in its place.
 */
export function saveFailureNotice({ message, why, action }: Failure): () => void {
  if (!card) {
    card = document.createElement("div");
    card.className = "fail";
    card.setAttribute("role", "alert");
    document.body.append(card);
  }
  const shown = card;
  fill(
    shown,
    html`<div class="fail-h"><b class="fail-t">${message}</b><button type="button" class="ib fail-x" aria-label="닫기">✕</button></div>
      ${why && html`<p class="fail-s">${why}</p>`}
      ${action && html`<div class="fail-do"><b>이렇게 해보세요</b><br>${action}</div>`}`,
  );
  const close = $(".fail-x", shown);
  close?.addEventListener("click", hideSaveFailure);
  show(true);
  return () => {
    if (close?.isConnected) hideSaveFailure();
  };
}
