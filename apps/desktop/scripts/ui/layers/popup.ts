import { fill } from "../../base/dom";
import type { Markup } from "../../base/html";
import { clamp } from "../../base/numbers";
import { onEscape, takeEscape } from "./escape";
import { FIELDS, reachable } from "./focus";

/**
 * A panel beside its opener. One is open at a time; a press outside closes it. The opener's own press is left to
 * the opener, whose click then closes what it opened.
 */
const GAP = 8;

let current: { opener: Element; panel: HTMLElement; close: () => void } | undefined;

export const closePop = (): void => current?.close();
/** Closes what is open beside something in there. Answers whether anything was. */
export function closePopIn(box: Element): boolean {
  const isOpen = !!current && box.contains(current.opener);
  if (isOpen) closePop();
  return isOpen;
}
/** A draw may move the opener, and its markup says nothing of the panel. */
export function followOpener(): void {
  if (!current?.opener.isConnected) return;
  current.opener.setAttribute("aria-expanded", "true");
  place(current.opener, current.panel);
}
onEscape(closePop);

/** Below the opener, or above it when there is more room; never over the window's edge. Words about a field stand above. */
function place(opener: Element, panel: HTMLElement): void {
  const at = opener.getBoundingClientRect();
  panel.style.maxHeight = "";
  const { offsetWidth: width, offsetHeight: height } = panel;
  const below = innerHeight - at.bottom - GAP * 2;
  const above = at.top - GAP * 2;
  const up = panel.matches(".pop-say") ? above > height : height > below && above > below;
  const room = Math.max(up ? above : below, 120);
  const left = at.left + width + GAP > innerWidth ? at.right - width : at.left;
  panel.style.maxHeight = `${room}px`;
  panel.style.left = `${clamp(left, GAP, Math.max(GAP, innerWidth - width - GAP))}px`;
  // Fixed at the opener's side, so that it grows away from it.
  panel.style.top = up ? "" : `${at.bottom + GAP}px`;
  panel.style.bottom = up ? `${innerHeight - at.top + GAP}px` : "";
}

function step(panel: HTMLElement, event: KeyboardEvent): void {
  const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  const target = event.target as Element;
  if (!by || event.isComposing || target.matches(`:is(${FIELDS}):not(input)`)) return;
  const all = reachable(panel);
  const at = all.indexOf(document.activeElement as HTMLElement);
  event.preventDefault();
  all[at < 0 ? (by > 0 ? 0 : all.length - 1) : (at + by + all.length) % all.length]?.focus();
}

/** Opens a panel of the page's frame, or closes it when this opener has it open. Answers whether it is open now. */
export function togglePop(
  opener: Element,
  panel: HTMLElement,
  options: { signal?: AbortSignal; onClose?: () => void } = {},
): boolean {
  const again = current?.opener === opener && current.panel === panel;
  closePop();
  if (again) return false;

  const stop = new AbortController();
  const listen = { signal: stop.signal, capture: true };
  // Over a sheet, Escape closes the pop-up alone: the sheet may hold what somebody typed.
  const freeEscape = opener.closest(".mdl") ? takeEscape(closePop) : undefined;
  const close = (): void => {
    current = undefined;
    stop.abort();
    freeEscape?.();
    const hadFocus = panel.contains(document.activeElement);
    panel.classList.remove("on");
    opener.setAttribute("aria-expanded", "false");
    if (hadFocus && opener instanceof HTMLElement && opener.isConnected)
      opener.focus({ preventScroll: true });
    options.onClose?.();
  };
  current = { opener, panel, close };
  panel.classList.add("on");
  opener.setAttribute("aria-expanded", "true");
  place(opener, panel);

  const keepPlace = (event: Event): void => {
    if (event.target instanceof Node && panel.contains(event.target)) return;
    if (opener.isConnected) place(opener, panel);
    else close();
  };
  const outside = (event: Event): void => {
    const target = event.target as Node;
    if (!panel.contains(target) && !opener.contains(target)) close();
  };
  document.addEventListener("pointerdown", outside, listen);
  window.addEventListener("resize", keepPlace, listen);
  window.addEventListener("scroll", keepPlace, listen);
  panel.addEventListener("keydown", (event) => step(panel, event), { signal: stop.signal });
  opener.addEventListener("keydown", (event) => step(panel, event as KeyboardEvent), { signal: stop.signal });
  options.signal?.addEventListener("abort", close, { signal: stop.signal });
  return true;
}

/** The panel stands elsewhere in the page: Tab, and whoever reads on from the opener, would never come to it. */
export const leadInto = (panel: HTMLElement): void => reachable(panel)[0]?.focus({ preventScroll: true });

/** The same with content of the moment, in a panel that goes when it closes. `setup` wires it. */
export function popBeside(
  opener: Element,
  content: Markup,
  setup: (panel: HTMLElement, close: () => void) => void,
): void {
  if (current?.opener === opener) {
    closePop();
    return;
  }
  const panel = document.createElement("div");
  panel.className = "pop";
  fill(panel, content);
  document.body.append(panel);
  togglePop(opener, panel, { onClose: () => panel.remove() });
  setup(panel, closePop);
  // Whoever types in the opener goes on typing; the arrow keys lead into the panel.
  if (!opener.matches(FIELDS)) leadInto(panel);
}
