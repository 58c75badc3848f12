import type { Markup } from "./html";

export const $ = <E extends Element = HTMLElement>(selector: string, root: ParentNode = document): E | null =>
  root.querySelector<E>(selector);

export const $$ = <E extends Element = HTMLElement>(selector: string, root: ParentNode = document): E[] => [
  ...root.querySelectorAll<E>(selector),
];

/** Replaces what an element holds. Takes markup only, so text that nobody escaped does not compile. */
export function fill(element: Element | null, content: Markup): void {
  if (element) element.innerHTML = content.text;
}

/** The same before it is in the page: frames in it ask for nothing yet. */
export function fragmentOf(content: Markup): DocumentFragment {
  const template = document.createElement("template");
  template.innerHTML = content.text;
  return template.content;
}

/** Replaces it with plain text. */
export function write(element: Element | null, text: string): void {
  if (element) element.textContent = text;
}

/** True when the system asks for reduced motion: no closing animations, no confetti. */
export const reduceMo: boolean =
  typeof matchMedia === "function" && matchMedia("(prefers-reduced-motion: reduce)").matches;
