import { $ } from "../base/dom";

let hiding = 0;

/** One short line at the foot of the window. A new one takes the place of the last; no text, no toast. */
export function toast(text: string): void {
  const element = $("#toast");
  if (!element || !text) return;
  element.textContent = text;
  element.classList.add("on");
  clearTimeout(hiding);
  hiding = window.setTimeout(() => element.classList.remove("on"), 2400);
}
