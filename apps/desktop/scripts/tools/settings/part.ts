import { html, type Markup } from "../../base/html";
import { redraw } from "../../ui/drawing/redraw";

/** One part of the settings sheet. `wire` gets a way to draw the part anew when its state has changed, and a signal that ends with that. */
export interface SettingsPart {
  /** Nothing when the part has no place on this sheet. */
  view(): Markup | undefined;
  wire?(box: HTMLElement, draw: () => void, signal: AbortSignal): void;
}

export function mountPart(box: HTMLElement, part: SettingsPart): void {
  let drawn = new AbortController();
  const draw = (): void => {
    const content = part.view();
    box.hidden = !content;
    if (!content) return;
    redraw(box, content);
    drawn.abort();
    drawn = new AbortController();
    part.wire?.(box, draw, drawn.signal);
  };
  draw();
}

export const settingTitle = (text: string, note = ""): Markup =>
  html`<h3 class="part-t">${text}${note && html`<span class="note">${note}</span>`}</h3>`;

export const settingCaption = (text: string | Markup): Markup => html`<p class="part-s">${text}</p>`;

/** One setting: words at the left, its control at the right. */
export const settingLine = (text: string | Markup, note: string | Markup, control: Markup): Markup => html`
  <div class="line">
    <div class="grow"><div class="line-t">${text}</div>${note && html`<div class="note">${note}</div>`}</div>
    ${control}
  </div>`;
