import { $, $$, fill } from "../base/dom";
import { html, type Markup } from "../base/html";
import { focusOnScreen, screenFocus } from "../ui/focus";
import { canSee } from "./access";
import { hooks } from "./hooks";
import { renderFring } from "./progress-ring";
import type { Route } from "./routes";
import { markScrollables } from "./scrolling";
import { S } from "./store";
import { updateBackBtn } from "./trail";

/** A screen is a pair: what it shows, and how its events are bound. The signal ends at the next draw. */
export const VIEWS: Partial<Record<Route, () => Markup>> = {};
export const WIRE: Partial<Record<Route, (view: HTMLElement, signal: AbortSignal) => void>> = {};

/** The one test for menus, links and the screen to fall back on: the person may see it, and it is there. */
export const isOpen = (route: Route): boolean => canSee(route) && !!VIEWS[route];

let drawn = new AbortController();
let drawnRoute: Route | undefined;
let composing = false;
let waiting = false;

/**
 * What the person holds while a screen is replaced under them. A field that belongs to one record has that
 * record's id in its `data-keep`, or the text would turn up at the next record.
 */
interface Held {
  kept: Map<string, { value?: string; checked?: boolean; from?: number | null; to?: number | null }>;
  scrolled: Map<string, { top: number; left: number }>;
  /** Ways to what has the focus and, should its row go, to the rows beside it. */
  focus: string[];
  /** The list in which it was. */
  list: string | undefined;
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;
const isField = (element: Element): element is Field => element.matches("input, textarea, select");

/** A way back to an element after a redraw: by its name, or by its place in the row of a record. */
function pathTo(element: Element | null, view: Element): string | undefined {
  if (!element || element === view || !view.contains(element)) return undefined;
  const keep = element.getAttribute("data-keep");
  if (keep) return `[data-keep="${CSS.escape(keep)}"]`;
  if (element.id) return `#${CSS.escape(element.id)}`;
  const row = element.closest("[data-id]");
  if (!row || !view.contains(row)) return undefined;
  const record = `[data-id="${CSS.escape(row.getAttribute("data-id") ?? "")}"]`;
  const name = element.getAttribute("data-a");
  const act = name ? `[data-a="${CSS.escape(name)}"]` : "";
  if (element === row) return record + act;
  return act ? `${record} ${act}` : undefined;
}

const listOf = (element: Element | null | undefined): string | undefined => element?.closest("ul")?.id;

/** The names of the rows after and before an element's own: a press there only opens them. */
function neighbours(element: Element | null): (Element | undefined)[] {
  const row = element?.closest("li");
  const nameOf = (other: Element | null | undefined) =>
    other ? $$("button", other).find(({ textContent }) => textContent?.trim()) : undefined;
  return [nameOf(row?.nextElementSibling), nameOf(row?.previousElementSibling)];
}

function hold(view: HTMLElement): Held {
  const kept: Held["kept"] = new Map();
  const scrolled: Held["scrolled"] = new Map();
  for (const element of $$("[data-keep]", view)) {
    const name = element.dataset.keep ?? "";
    if (!isField(element)) scrolled.set(name, { top: element.scrollTop, left: element.scrollLeft });
    else if (element instanceof HTMLSelectElement) kept.set(name, { value: element.value });
    else if (element.matches("[type=checkbox], [type=radio]"))
      kept.set(name, { checked: (element as HTMLInputElement).checked });
    else kept.set(name, { value: element.value, from: element.selectionStart, to: element.selectionEnd });
  }
  const now = screenFocus();
  // A button out of reach while its work runs has lost the focus, but the person is still there.
  const focused = now === document.body ? ($("[aria-busy=true]", view) ?? now) : now;
  const focus = [focused, ...neighbours(focused)].map((element) => pathTo(element ?? null, view));
  return { kept, scrolled, focus: focus.filter((path) => path !== undefined), list: listOf(focused) };
}

function giveBack(view: HTMLElement, { kept, scrolled, focus, list }: Held): void {
  for (const element of $$("[data-keep]", view)) {
    const name = element.dataset.keep ?? "";
    const place = scrolled.get(name);
    if (place) element.scrollTo(place);
    const held = kept.get(name);
    if (!held || !isField(element)) continue;
    if (held.value !== undefined) element.value = held.value;
    if (held.checked !== undefined) (element as HTMLInputElement).checked = held.checked;
    if (typeof held.from === "number" && !(element instanceof HTMLSelectElement))
      element.setSelectionRange(held.from, held.to ?? held.from);
  }
  // What surrounds a button may go by its name as well.
  const reached = focus.map((path) => $$(path, view).find(({ tabIndex }) => tabIndex >= 0));
  // A finished task moves to another list, out of sight, while the person goes on with the next one.
  const first = reached.find((element) => element && listOf(element) === list) ?? reached.find(Boolean);
  if (first) focusOnScreen(first);
}

/** Draws the screen of the present route. Screens change records and call this; they never draw themselves. */
export function render(): void {
  const view = $("#view");
  const draw = VIEWS[S.route];
  if (!view || !draw) return;
  // An emptied view is another person's: nothing of where the one before had scrolled to counts.
  const moved = drawnRoute !== S.route || !view.firstElementChild;
  // A syllable that is still being put together would be lost with its field.
  if (composing && !moved) {
    waiting = true;
    return;
  }
  composing = waiting = false;
  const content = draw();
  const held = moved ? undefined : hold(view);
  drawn.abort();
  drawn = new AbortController();
  drawnRoute = S.route;
  fill(view, html`<div class="vwrap${moved ? " enter" : ""}">${content}</div>`);
  if (held) giveBack(view, held);
  else view.scrollTop = 0;
  WIRE[S.route]?.(view, drawn.signal);
  afterDraw(view);
}

function afterDraw(view: HTMLElement): void {
  hooks.refreshBell?.();
  hooks.refreshMenu?.();
  hooks.refreshPresence?.();
  updateBackBtn();
  renderFring();
  markScrollables(view);
  for (const button of $$("[data-xp]", view))
    button.addEventListener("click", () => hooks.exportSheet?.(button.dataset.xp ?? ""));
  hooks.slkWireDrag?.(view);
  hooks.mountGuideBtn?.(view);
}

/** Binds the draw step to the page, once. */
export function installRender(): void {
  const view = $("#view");
  view?.addEventListener("compositionstart", () => {
    composing = true;
  });
  view?.addEventListener("compositionend", () => {
    composing = false;
    // The field's own input event comes after this one and must find the field still there.
    if (waiting) setTimeout(render);
  });
}
