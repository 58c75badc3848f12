/**
 * A strip goes on past its edge, and a mouse has no way to push it there: its wheel does. At either end, and while a
 * page that is being scrolled passes beneath the pointer, the wheel is the page's.
 */
const PASSING_MS = 250;

const wired = new WeakSet<Element>();
let scrolledAt = 0;

function push(event: WheelEvent): void {
  const strip = event.currentTarget as HTMLElement;
  const { deltaX, deltaY, ctrlKey, shiftKey, timeStamp } = event;
  if (ctrlKey || shiftKey || Math.abs(deltaX) > Math.abs(deltaY) || timeStamp - scrolledAt < PASSING_MS)
    return;
  const before = strip.scrollLeft;
  strip.scrollLeft += deltaY;
  if (strip.scrollLeft !== before) event.preventDefault();
}

document.addEventListener(
  "scroll",
  ({ target, timeStamp }) => {
    if (!wired.has(target as Element)) scrolledAt = timeStamp;
  },
  { capture: true, passive: true },
);
// Only the strips themselves listen: a wheel that a whole page listens to would make all its scrolling wait.
document.addEventListener("pointerover", ({ target }) => {
  const strip = (target as Element).closest?.<HTMLElement>(".strip");
  if (!strip || wired.has(strip)) return;
  wired.add(strip);
  strip.addEventListener("wheel", push, { passive: false });
});
