/**
 * Many people click everything twice. Where the first click opened or closed a layer, the second would meet what
 * lies there now: it would close the layer again, or press something in it or behind it.
 */
let began: Element | null = null;

function guard(event: MouseEvent): void {
  const target = event.target instanceof Element ? event.target : null;
  const layer = target?.closest(".veil, .ask") ?? null;
  if (event.detail < 2) began = layer;
  else if (layer !== began || target?.closest("button[aria-expanded]")) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}

window.addEventListener("mousedown", guard, true);
window.addEventListener("click", guard, true);

export {};
