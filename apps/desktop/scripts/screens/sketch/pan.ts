import { viewNow } from "./state";
import type { Surface } from "./surface";

/** Moves the board under the pointer: by its middle button, or by the left one while Space is held. */
function wireHand(surface: Surface, signal: AbortSignal): void {
  const { board } = surface;
  const onPress = (press: PointerEvent): void => {
    const takes = press.button === 1 || (press.button === 0 && board.classList.contains("hand"));
    if (!takes) return;
    press.preventDefault();
    press.stopPropagation();
    const { px, py } = viewNow();
    const over = new AbortController();
    const listen = { signal: AbortSignal.any([signal, over.signal]) };
    const ours = (run: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === press.pointerId) run(event);
    };
    board.classList.add("pans");
    over.signal.addEventListener("abort", () => board.classList.remove("pans"));
    window.addEventListener(
      "pointermove",
      ours(({ clientX, clientY }) => {
        const view = viewNow();
        surface.moveBy(px + clientX - press.clientX - view.px, py + clientY - press.clientY - view.py);
      }),
      listen,
    );
    for (const end of ["pointerup", "pointercancel"] as const)
      window.addEventListener(
        end,
        ours(() => over.abort()),
        listen,
      );
  };
  board.addEventListener("pointerdown", onPress, { signal, capture: true });
  // The middle button would start the browser's own scrolling.
  board.addEventListener("mousedown", (event) => event.button === 1 && event.preventDefault(), { signal });
}

/** The wheel moves the board, and zooms it with Ctrl or ⌘ about the pointer: that is how pinches arrive. */
export function wirePan(surface: Surface, signal: AbortSignal): void {
  const { board } = surface;
  const onWheel = (event: WheelEvent): void => {
    event.preventDefault();
    if (!event.ctrlKey && !event.metaKey) {
      surface.moveBy(-event.deltaX, -event.deltaY);
      return;
    }
    const { left, top } = board.getBoundingClientRect();
    surface.zoomAt(viewNow().z * (1 - event.deltaY * 0.01), {
      x: event.clientX - left,
      y: event.clientY - top,
    });
  };
  board.addEventListener("wheel", onWheel, { signal, passive: false });
  wireHand(surface, signal);
}
