import { device } from "../../base/device";
import { $ } from "../../base/dom";
import { clamp } from "../../base/numbers";

const HEIGHT = "kvos.px.h";
const LEAST = 220;
const MOST_OF_WINDOW = 0.82;

const setHeight = (pixels: number): void => $("#px")?.style.setProperty("--px-h", `${pixels}px`);

/** What was said last stays in sight when the line to write in grows, or the panel shrinks. */
export function keepNewestInSight(): void {
  const place = $("#px-bd");
  if (!place) return;
  let height = 0;
  new ResizeObserver(() => {
    const now = place.clientHeight;
    if (height && now) place.scrollTop += height - now;
    height = now;
  }).observe(place);
}

/** The panel's upper edge can be drawn up and down, and stays where it was left. */
export function wireHeight(): void {
  const stored = Number(device.text(HEIGHT));
  if (stored >= LEAST) setHeight(stored);
  const grip = $("#px-grip");
  const panel = $("#px-full");
  if (!grip || !panel) return;

  grip.addEventListener("pointerdown", (press) => {
    press.preventDefault();
    grip.setPointerCapture(press.pointerId);
    const before = panel.offsetHeight;
    document.body.classList.add("px-resizing");
    const moving = new AbortController();
    const { signal } = moving;
    const move = ({ clientY }: PointerEvent) =>
      setHeight(Math.round(clamp(before + press.clientY - clientY, LEAST, innerHeight * MOST_OF_WINDOW)));
    const end = () => {
      moving.abort();
      document.body.classList.remove("px-resizing");
      device.setText(HEIGHT, String(panel.offsetHeight));
    };
    grip.addEventListener("pointermove", move, { signal });
    for (const type of ["pointerup", "pointercancel"] as const) grip.addEventListener(type, end, { signal });
  });
}
