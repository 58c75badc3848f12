import { $, $$, fill } from "../base/dom";
import { html, type Markup } from "../base/html";
import { redraw } from "../ui/drawing/redraw";
import { changingWords } from "../ui/fields/field-text";
import { handBusy, whenHandFree } from "../ui/hand/hand";
import { leaveFocus } from "../ui/layers/focus";
import { emptyNote, waitNote } from "../ui/lists/empty";
import { canSee } from "./access";
import { updateBackBtn } from "./frame/trail";
import { hooks } from "./hooks";
import { onceRead } from "./records/once-read";
import { wantedFirst } from "./records/reading";
import type { Route } from "./routes";
import { markScrollables } from "./scrolling";
import { S } from "./store";

/** A screen is a pair: what it shows, and how its events are bound. The signal ends at the next draw. */
export const VIEWS: Partial<Record<Route, () => Markup>> = {};
export const WIRE: Partial<Record<Route, (view: HTMLElement, signal: AbortSignal) => void>> = {};

/** The one test for menus, links and the screen to fall back on: the person may see it, and it is there. */
export const isOpen = (route: Route): boolean => canSee(route) && !!VIEWS[route];

let drawn = new AbortController();
let drawnRoute: Route | undefined;

/** A draw straight after a change of the screen is no arrival, but must not cut the entrance short. */
const ENTRANCE_MS = 1000;
let arrived = Number.NEGATIVE_INFINITY;

/** What stands around the screen or lies over it, and shows records too, is drawn with it. */
export const drawnAlong = new Set<() => void>();

/** Runs one piece of a draw. What fails in it goes to the strip at the foot, and takes nothing else along. */
function attempt<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch (error) {
    reportError(error);
    return undefined;
  }
}

const failNote = (): Markup =>
  emptyNote("이 화면을 보여드리지 못했어요", {
    about:
      "다른 화면은 그대로 쓸 수 있고, 쓰시던 내용도 남아 있어요. 아래에 뜬 오류를 관리자에게 알려 주세요.",
  });

/** Draws the screen of the present route. Screens change records and call this; they never draw themselves. */
export const render = (): void => changingWords(drawScreen);

let soon: number | undefined;
/**
 * Draws once the focus has arrived where somebody goes on from a field. Before that nothing has it: the line in which they
 * write would not count as in use, and could go from under their hands.
 */
export function renderSoon(): void {
  clearTimeout(soon);
  soon = window.setTimeout(render);
}

function drawScreen(): void {
  const view = $("#view");
  const draw = VIEWS[S.route];
  if (!view || !draw) return;
  const moved = drawnRoute !== S.route;
  if (!moved && handBusy()) {
    whenHandFree(render);
    return;
  }
  // A field that is left may draw, which must not happen while its screen is being taken away. So it is left
  // before.
  if (moved && view.contains(document.activeElement)) leaveFocus();
  if (moved) arrived = performance.now();
  const comes = !moved && performance.now() - arrived < ENTRANCE_MS;
  wantedFirst.clear();
  const onItsWay = waitNote();
  const content = attempt(() => onceRead(draw, onItsWay));
  const screen = html`<div class="vwrap${moved ? " enter" : comes && " enters"}">${content ?? failNote()}</div>`;
  if (moved) {
    fill(view, screen);
    hooks.mountGuideBtn?.(view);
    view.scrollTop = 0;
    // The button that led here is gone: the keys that scroll, and Tab, go on in the new screen.
    if (document.activeElement === document.body) view.focus({ preventScroll: true });
  } else redraw(view, screen, hooks.mountGuideBtn);
  drawn.abort();
  drawn = new AbortController();
  drawnRoute = S.route;
  const { signal } = drawn;
  if (content && content !== onItsWay) {
    const isBound = attempt(() => {
      WIRE[S.route]?.(view, signal);
      return true;
    });
    // Half of its buttons would do nothing.
    if (!isBound) fill(view, html`<div class="vwrap">${failNote()}</div>`);
  }
  attempt(() => afterDraw(view, signal));
  for (const drawAlong of drawnAlong) attempt(drawAlong);
}

function afterDraw(view: HTMLElement, signal: AbortSignal): void {
  hooks.refreshBell?.();
  updateBackBtn();
  markScrollables(view);
  for (const button of $$("[data-xp]", view))
    button.addEventListener("click", () => hooks.exportSheet?.(button.dataset.xp ?? ""), { signal });
  hooks.slkWireDrag?.(view);
}
