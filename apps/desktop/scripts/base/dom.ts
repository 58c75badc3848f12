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

/** The same outside the page, where frames do not load yet. */
export function fragmentOf(content: Markup): DocumentFragment {
  const template = document.createElement("template");
  template.innerHTML = content.text;
  return template.content;
}

/** Replaces it with plain text. */
export function write(element: Element | null, text: string): void {
  if (element) element.textContent = text;
}

/** Puts an element elsewhere with its scrolling, the focus and what plays in it. Older browsers begin all that anew. */
export function moveTo(parent: Node, child: Node, before: Node | null): void {
  if (parent instanceof Element && "moveBefore" in parent) parent.moveBefore(child as Element, before);
  else parent.insertBefore(child, before);
}

/** Tells when the size of an element changes, and once at the start. */
export function onResize(element: Element, run: () => void, signal?: AbortSignal): void {
  const watcher = new ResizeObserver(run);
  watcher.observe(element);
  signal?.addEventListener("abort", () => watcher.disconnect());
}

const readings: (() => () => void)[] = [];
/**
 * Reads sizes with the next frame and answers with what to change for them. All are read before anything changes, so
 * that the page is laid out once.
 */
export function onceLaidOut(read: () => () => void): void {
  if (readings.push(read) > 1) return;
  requestAnimationFrame(() => {
    for (const change of readings.splice(0).map((due) => due())) change();
  });
}

/** True when the system asks for reduced motion: no closing animations, no confetti. */
export const reduceMo: boolean =
  typeof matchMedia === "function" && matchMedia("(prefers-reduced-motion: reduce)").matches;
