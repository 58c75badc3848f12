import { SWITCH } from "../fields/field-text";
import { FIELDS } from "../layers/focus";

/**
 * Many people click everything twice. What the first click opened, closed, scrolled to or drew is not what the second
 * was meant for: it would close the layer again, press something in it or behind it, add to the document that has just
 * opened, or mark the text of another row, to be typed over. On the same button it would make a second one, or take the
 * first back. Whoever presses again a moment later means it.
 */
let began: Element | null = null;
/** A button or a whole row. */
let pressed: Element | null = null;

/**
 * A button that leads on by a week, a month or a bit of zoom is pressed as often as there are steps to go.
 */
const STEPS = "[data-by]";

const PLACES = `button, [data-a], label:has(${SWITCH}), ${FIELDS}`;

function placeOf(target: Element | null): Element | null {
  const place = target?.closest(PLACES) ?? null;
  // Two clicks mark a word there.
  return place?.matches(`:is(${FIELDS}):not(${SWITCH})`) ? null : place;
}

function guard(event: MouseEvent): void {
  const target = event.target instanceof Element ? event.target : null;
  const layer = target?.closest(".veil, .ask") ?? null;
  const place = placeOf(target);
  if (event.detail < 2) {
    began = layer;
    pressed = place;
    return;
  }
  // Pressed on and on, the row that moves up is meant: that is how people clear a list.
  const isSecond = event.detail === 2;
  const meetsOther = isSecond && !!pressed && place !== pressed;
  const repeats = isSecond && event.type === "click" && !!place && !place.matches(STEPS);
  if (layer !== began || meetsOther || repeats) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}

window.addEventListener("mousedown", guard, true);
window.addEventListener("click", guard, true);

// An Enter that is held down presses its button again and again.
window.addEventListener(
  "keydown",
  (event) => {
    const button = event.target instanceof Element ? event.target.closest("button") : null;
    if (event.repeat && event.key === "Enter" && button && !button.matches(STEPS)) event.preventDefault();
  },
  true,
);
