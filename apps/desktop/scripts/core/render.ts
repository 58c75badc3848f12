import { $, $$, fill } from "../base/dom";
import { html, type Markup } from "../base/html";
import { hooks } from "./hooks";
import type { Route } from "./routes";
import { S } from "./store";

/** A screen is a pair: what it shows, and how its events are bound. The signal ends at the next draw. */
export const VIEWS: Partial<Record<Route, () => Markup>> = {};
export const WIRE: Partial<Record<Route, (view: HTMLElement, signal: AbortSignal) => void>> = {};

let drawn = new AbortController();
let drawnRoute: Route | undefined;
let composing = false;
let waiting = false;

/** What the person holds while a screen is replaced under them. */
interface Held {
  fields: Map<string, { value: string; from: number | null; to: number | null }>;
  focus: string | undefined;
}

type Field = HTMLInputElement | HTMLTextAreaElement;

/** A way back to an element after a redraw: by its name, or by its place in the row of a record. */
function pathTo(element: Element | null, view: Element): string | undefined {
  if (!element || element === view || !view.contains(element)) return undefined;
  const keep = element.getAttribute("data-keep");
  if (keep) return `[data-keep="${CSS.escape(keep)}"]`;
  if (element.id) return `#${CSS.escape(element.id)}`;
  const row = element.closest("[data-id]");
  if (!row || !view.contains(row)) return undefined;
  const record = `[data-id="${CSS.escape(row.getAttribute("data-id") ?? "")}"]`;
  const act = element.getAttribute("data-act");
  return element === row ? record : act ? `${record} [data-act="${CSS.escape(act)}"]` : undefined;
}

function hold(view: HTMLElement): Held {
  const fields: Held["fields"] = new Map();
  for (const field of $$<Field>("[data-keep]", view)) {
    const { value, selectionStart: from, selectionEnd: to } = field;
    fields.set(field.dataset.keep ?? "", { value, from, to });
  }
  return { fields, focus: pathTo(document.activeElement, view) };
}

function giveBack(view: HTMLElement, { fields, focus }: Held): void {
  for (const field of $$<Field>("[data-keep]", view)) {
    const held = fields.get(field.dataset.keep ?? "");
    if (!held) continue;
    field.value = held.value;
    if (held.from !== null) field.setSelectionRange(held.from, held.to);
  }
  if (focus) $(focus, view)?.focus({ preventScroll: true });
}

/** Draws the screen of the present route. Screens change records and call this; they never draw themselves. */
export function render(): void {
  const view = $("#view");
  const draw = VIEWS[S.route];
  if (!view || !draw) return;
  const moved = drawnRoute !== S.route;
  // A syllable that is still being put together would be lost with its field.
  if (composing && !moved) {
    waiting = true;
    return;
  }
  waiting = false;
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
