import { $, $$, onResize } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { type IconName, icon } from "../drawing/icons";

export interface Segment {
  /** Key. */
  k: string;
  /** Label. */
  n: string;
  /** Drawn in place of the label, which is its name then. */
  icon?: IconName;
  /** Further attributes. */
  more?: Markup;
}

interface Place {
  left: number;
  width: number;
}

// Where each thumb last stood: a draw leaves it there, and from there it slides on to the new choice.
const places = new Map<string, Place>();

const styleOf = ({ left, width }: Place): string => `width:${width}px;transform:translateX(${left}px)`;

/** A strip of buttons of which one is on. */
export const seg = (id: string, items: readonly Segment[], current: string): Markup => {
  const place = places.get(id);
  return html`
  <div class="seg" id="${id}" role="group"><span class="seg-th"${place && html` style="${styleOf(place)}"`}></span>${items.map(
    ({ k, n, icon: name, more }) =>
      html`<button type="button" class="seg-b ${k === current && "on"}" id="${id}-${k}" data-k="${k}" aria-pressed="${String(k === current)}"${name && html` title="${n}" aria-label="${n}"`}${more && html` ${more}`}>${name ? icon(name, "s") : n}</button>`,
  )}</div>`;
};

export function wireSeg(id: string, signal: AbortSignal, onPick: (key: string) => void): void {
  const control = document.getElementById(id);
  const thumb = control && $(".seg-th", control);
  if (!control || !thumb) return;

  const place = (): void => {
    const active = $(".seg-b.on", control);
    if (!active?.offsetWidth) return;
    const to = { left: active.offsetLeft, width: active.offsetWidth };
    const style = styleOf(to);
    if (thumb.getAttribute("style") === style) return;
    // The first time, nothing slides.
    if (!thumb.hasAttribute("style")) {
      thumb.setAttribute("style", `${style};transition:none`);
      thumb.getBoundingClientRect();
    }
    thumb.setAttribute("style", style);
    places.set(id, to);
  };
  // Fonts, the window or a fold change it as well.
  onResize(control, place, signal);

  const pick = ({ target }: Event): void => {
    const button = (target as Element).closest<HTMLElement>(".seg-b");
    if (!button) return;
    for (const other of $$(".seg-b", control)) {
      other.classList.toggle("on", other === button);
      other.setAttribute("aria-pressed", String(other === button));
    }
    onPick(button.dataset.k ?? "");
    place();
  };
  control.addEventListener("click", pick, { signal });
}
