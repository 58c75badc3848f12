/**
 * Many people click everything twice. What the first click opened, closed, scrolled to or drew is not what the second
 * was meant for: it would close the layer again, press something in it or behind it, add to the document that has just
 * opened, or mark the text of another row, to be typed over.
 */
let began: Element | null = null;
/** A button or a whole row. */
let pressed: Element | null = null;

function guard(event: MouseEvent): void {
  const target = event.target instanceof Element ? event.target : null;
  const layer = target?.closest(".veil, .ask") ?? null;
  const place = target?.closest("button, [data-a]") ?? null;
  if (event.detail < 2) {
    began = layer;
    pressed = place;
    return;
  }
  // Pressed on and on, the row that moves up is meant: that is how people clear a list.
  const meetsOther = event.detail === 2 && !!pressed && place !== pressed;
  if (layer !== began || meetsOther || target?.closest("button[aria-expanded]")) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}

window.addEventListener("mousedown", guard, true);
window.addEventListener("click", guard, true);
