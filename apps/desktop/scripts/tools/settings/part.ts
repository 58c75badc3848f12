import { fill } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { reachable } from "../../ui/layers/focus";

/** One part of the settings sheet. `wire` gets a way to draw the part anew when its state has changed. */
export interface SettingsPart {
  /** Nothing when the part has no place on this sheet. */
  view(): Markup | undefined;
  wire?(box: HTMLElement, redraw: () => void): void;
}

export function mountPart(box: HTMLElement, part: SettingsPart): void {
  const content = part.view();
  box.hidden = !content;
  if (!content) return;
  // A box of its own for each drawing: the listeners of the last one go with it.
  const inner = document.createElement("div");
  fill(inner, content);
  box.replaceChildren(inner);
  part.wire?.(inner, () => {
    const at = reachable(box).indexOf(document.activeElement as HTMLElement);
    mountPart(box, part);
    const left = reachable(box);
    left[Math.min(at, left.length - 1)]?.focus();
  });
}

export const title = (text: string, note = ""): Markup =>
  html`<h3 class="part-t">${text}${note && html`<span class="note">${note}</span>`}</h3>`;

export const caption = (text: string | Markup): Markup => html`<p class="part-s">${text}</p>`;

/** One setting: words at the left, its control at the right. */
export const line = (text: string | Markup, note: string | Markup, control: Markup): Markup => html`
  <div class="line">
    <div class="grow"><div class="line-t">${text}</div>${note && html`<div class="note">${note}</div>`}</div>
    ${control}
  </div>`;
