/**
 * While a button of the mouse is down, somebody presses, marks words or drags. What is drawn only then would move the
 * place that they are aiming at.
 */
let down = false;
const waiting = new Set<() => void>();

export const handBusy = (): boolean => down;

/** Runs once the hand is free. Asked for several times meanwhile, it runs once. */
export function whenHandFree(run: () => void): void {
  if (down) waiting.add(run);
  else run();
}

const free = (): void => {
  down = false;
  // After the click: what was pressed has to be there still.
  setTimeout(() => {
    if (down) return;
    const due = [...waiting];
    waiting.clear();
    for (const run of due) run();
  });
};

for (const start of ["pointerdown", "dragstart"])
  window.addEventListener(
    start,
    () => {
      down = true;
    },
    true,
  );
for (const end of ["pointerup", "dragend"]) window.addEventListener(end, free, true);
// The window's own: that of a field does not come this far.
window.addEventListener("blur", free);
window.addEventListener(
  "pointercancel",
  // Where the browser itself drags, it takes the mouse away from the page.
  ({ pointerType }) => pointerType !== "mouse" && free(),
  true,
);
// The browser tells of the end of a drag only while the dragged element is in the page.
window.addEventListener("pointermove", ({ buttons }) => down && !buttons && free(), true);
