import { $, $$ } from "../base/dom";
import { FIELDS } from "../ui/layers/focus";
import { type Slide, targetsOf } from "./slide";

/** Marks the copied elements that a scene acts on: the copy has no ids to find them by. */
const MARK = "data-gd";

export const marked = (picture: Element, selector: string): HTMLElement | null =>
  $(`[${MARK}="${CSS.escape(selector)}"]`, picture);

/** Copies with their marks, and leaves the live screen as it was whatever happens. */
function copyMarked(part: HTMLElement, selectors: readonly string[]): HTMLElement {
  const touched = new Set<Element>();
  try {
    for (const selector of selectors)
      for (const element of $$(selector)) {
        element.setAttribute(MARK, selector);
        touched.add(element);
      }
    return part.cloneNode(true) as HTMLElement;
  } finally {
    for (const element of touched) element.removeAttribute(MARK);
  }
}

/**
 * A picture of the part of the screen that a slide speaks of: a fresh copy, so that it always looks like the screen
 * in front of the person. It must not be mistaken for the original, by id, by radio group or by the keyboard.
 */
export function pictureOf(slide: Slide): HTMLElement | undefined {
  const part = slide.shot ? $(slide.shot) : null;
  if (!slide.shot || !part) return undefined;
  const copy = copyMarked(part, targetsOf(slide));
  copy.setAttribute(MARK, slide.shot);
  for (const element of [copy, ...$$("*", copy)]) {
    element.removeAttribute("id");
    if (element.matches("[type=radio]")) element.removeAttribute("name");
    if (element.matches(`:is(a, button, ${FIELDS}, [tabindex])`)) element.tabIndex = -1;
  }
  return copy;
}
