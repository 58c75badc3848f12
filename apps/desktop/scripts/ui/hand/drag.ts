import { takeEscape } from "../layers/escape";
import { FIELDS } from "../layers/focus";

/** Where a drag stands. `dx` and `dy` count from the press and include what was scrolled meanwhile. */
interface DragPoint {
  x: number;
  y: number;
  dx: number;
  dy: number;
}

/** What one drag does. `cancel` puts the picture back. */
export interface Drag {
  move(point: DragPoint): void;
  drop(point: DragPoint): void;
  cancel?(): void;
}

const SLOP = 4;
const EDGE = 40;

let running = false;
/** True while something is being dragged. */
export const dragging = (): boolean => running;

/** What lies under the pointer, also below something that is being dragged. */
export const under = (x: number, y: number, selector: string): HTMLElement | undefined =>
  document.elementsFromPoint(x, y).flatMap((element) => element.closest<HTMLElement>(selector) ?? [])[0];

function scrollerOf(element: Element | null): Element | null {
  for (let at = element; at; at = at.parentElement)
    if (at.scrollHeight > at.clientHeight && /auto|scroll/.test(getComputedStyle(at).overflowY)) return at;
  return null;
}

/** Pixels a frame towards the edge the pointer was moved to. A drag to the side scrolls nothing. */
function pull(scroller: Element, from: number, y: number): number {
  const { top, bottom } = scroller.getBoundingClientRect();
  if (y < top + EDGE && y < from - SLOP * 3) return -Math.ceil((top + EDGE - y) / 4);
  return y > bottom - EDGE && y > from + SLOP * 3 ? Math.ceil((y - bottom + EDGE) / 4) : 0;
}

/** The click at the end of a drag is none, even when Escape ended the drag long before the button came up. */
function swallowClick(): void {
  const over = new AbortController();
  const listen = { capture: true, signal: over.signal };
  const swallow = (event: Event): void => {
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("click", swallow, listen);
  for (const type of ["pointerup", "pointercancel", "pointerdown"])
    window.addEventListener(type, () => setTimeout(() => over.abort()), listen);
}

/**
 * Lets everything that matches the selector be dragged. `begin` is asked at the first real movement and answers
 * what the drag does, or nothing; a press without movement stays a click. Escape and the signal cancel.
 */
export function wireDrag(
  root: HTMLElement,
  selector: string,
  begin: (element: HTMLElement, press: PointerEvent) => Drag | null | undefined,
  signal?: AbortSignal,
): void {
  const onPress = (press: PointerEvent): void => {
    const target = press.target as Element;
    const element = target.closest<HTMLElement>(selector);
    if (!element || !root.contains(element) || press.button !== 0 || running || target.closest(FIELDS))
      return;

    const scroller = scrollerOf(element);
    const scrolled = scroller?.scrollTop ?? 0;
    const stop = new AbortController();
    let last = press;
    let drag: Drag | null | undefined;
    let freeEscape = (): void => {};

    const point = (): DragPoint => ({
      x: last.clientX,
      y: last.clientY,
      dx: last.clientX - press.clientX,
      dy: last.clientY - press.clientY + (scroller?.scrollTop ?? 0) - scrolled,
    });
    const end = (): void => {
      stop.abort();
      freeEscape();
      if (!drag) return;
      running = false;
      document.body.classList.remove("dragging");
    };
    const cancel = (): void => {
      end();
      drag?.cancel?.();
    };
    const follow = (): void => {
      if (stop.signal.aborted || !scroller) return;
      const before = scroller.scrollTop;
      scroller.scrollTop += pull(scroller, press.clientY, last.clientY);
      if (scroller.scrollTop !== before) drag?.move(point());
      requestAnimationFrame(follow);
    };
    const start = (): void => {
      drag = begin(element, press);
      if (!drag) {
        end();
        return;
      }
      running = true;
      swallowClick();
      document.body.classList.add("dragging");
      freeEscape = takeEscape(cancel);
      try {
        element.setPointerCapture(press.pointerId);
      } catch {
        // The pointer has gone already; the window's own events end the drag.
      }
      requestAnimationFrame(follow);
    };

    const listen = { signal: stop.signal };
    const ours = (run: () => void) => (event: PointerEvent) => {
      if (event.pointerId !== press.pointerId) return;
      last = event;
      run();
    };
    const onMove = (): void => {
      if (!drag && Math.hypot(last.clientX - press.clientX, last.clientY - press.clientY) < SLOP) return;
      if (!drag) start();
      drag?.move(point());
    };
    const onRelease = (): void => {
      const at = point();
      end();
      drag?.drop(at);
    };
    window.addEventListener("pointermove", ours(onMove), listen);
    window.addEventListener("pointerup", ours(onRelease), listen);
    window.addEventListener("pointercancel", ours(cancel), listen);
    // The browser's own dragging of links and pictures would take the pointer away.
    window.addEventListener("dragstart", (event) => event.preventDefault(), listen);
    signal?.addEventListener("abort", cancel, listen);
  };
  root.addEventListener("pointerdown", onPress, { signal });
}

const STEP = 20;
const ARROWS: Readonly<Record<string, readonly [across: number, down: number]>> = {
  ArrowLeft: [-STEP, 0],
  ArrowRight: [STEP, 0],
  ArrowUp: [0, -STEP],
  ArrowDown: [0, STEP],
};

/** The same by keyboard: each press of an arrow is a short drag of what has the focus. */
export function wireArrows(
  root: HTMLElement,
  selector: string,
  begin: (element: HTMLElement, press: KeyboardEvent) => Drag | null | undefined,
  signal?: AbortSignal,
): void {
  const onKey = (event: KeyboardEvent): void => {
    const target = event.target as Element;
    const element = target.closest<HTMLElement>(selector);
    const [dx, dy] = ARROWS[event.key] ?? [0, 0];
    const isOther = event.metaKey || event.ctrlKey || event.altKey || target.closest(FIELDS);
    const drag = (dx || dy) && element && !isOther ? begin(element, event) : undefined;
    if (!drag) return;
    event.preventDefault();
    const { x, y } = target.getBoundingClientRect();
    const point = { x: x + dx, y: y + dy, dx, dy };
    drag.move(point);
    drag.drop(point);
  };
  root.addEventListener("keydown", onKey, { signal });
}
