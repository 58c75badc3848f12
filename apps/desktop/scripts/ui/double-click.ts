import { idOf } from "./actions";

/**
 * Many people click everything twice. What the first click opened, closed, scrolled to or drew is not what the second
 * was meant for: it would close the layer again, press something in it or behind it, add to the document that has just
 * opened, or mark the text of another row, to be typed over.
 */
let began: Element | null = null;
let pressed = "";

/** What was pressed, a button or a whole row, also after it was drawn anew. */
function nameOf(target: Element | null): string {
  const place = target?.closest<HTMLElement>("button, [data-a]");
  return place ? `${place.tagName} ${place.id} ${place.dataset.a} ${idOf(place)}` : "";
}

function guard(event: MouseEvent): void {
  const target = event.target instanceof Element ? event.target : null;
  const layer = target?.closest(".veil, .ask") ?? null;
  if (event.detail < 2) {
    began = layer;
    pressed = nameOf(target);
    return;
  }
  // Pressed on and on, the row that moves up is meant: that is how people clear a list.
  const meetsOther = event.detail === 2 && !!pressed && nameOf(target) !== pressed;
  if (layer !== began || meetsOther || target?.closest("button[aria-expanded]")) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}

window.addEventListener("mousedown", guard, true);
window.addEventListener("click", guard, true);
