import { reduceMo } from "../../scripts/base/dom";

/** Brings a part of the page into view, at once for whoever asks for less motion. */
export const bring = (part: Element | null, block: ScrollLogicalPosition = "start"): void =>
  part?.scrollIntoView({ behavior: reduceMo ? "auto" : "smooth", block });

/** Focus that comes after the way there. Whoever has gone on to another field by then stays in it. */
export function focusAfter(ms: number, element: HTMLElement | null): void {
  const before = document.activeElement;
  setTimeout(() => {
    if (document.activeElement === before) element?.focus({ preventScroll: true });
  }, ms);
}
