import { FIELDS } from "./focus";

/**
 * Many people click everything twice. Where the first click opened or closed a layer, the second would meet what
 * lies there now: it would close the layer again, or press something in it or behind it. And where the first one
 * scrolled, such as to a new row, it would mark the text of a field that has come to lie there, to be typed over.
 */
let began: Element | null = null;
let beganOnButton = false;

function guard(event: MouseEvent): void {
  const target = event.target instanceof Element ? event.target : null;
  const layer = target?.closest(".veil, .ask") ?? null;
  if (event.detail < 2) {
    began = layer;
    beganOnButton = !!target?.closest("button");
    return;
  }
  const meetsField = beganOnButton && !!target?.closest(FIELDS);
  if (layer !== began || meetsField || target?.closest("button[aria-expanded]")) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}

window.addEventListener("mousedown", guard, true);
window.addEventListener("click", guard, true);
