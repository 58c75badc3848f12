/**
 * A press, or the way of the focus from one field to the next, takes a moment. Whatever is drawn meanwhile would take
 * away what they were meant for: the press would do nothing, and the next letter go nowhere.
 */
let pressing = false;
let leaving = false;
/** The browser drags something, and tells of the end only as long as that is still in the page. */
let carrying = false;
const waiting = new Set<() => void>();

export const handBusy = (): boolean => pressing || leaving || carrying;

/** To be called after each draw: what it replaces loses the focus, yet nobody is on the way to another field. */
export const handAtRest = (): void => {
  leaving = false;
};

/** Runs once the hand is free. Asked for several times meanwhile, it runs once. */
export function whenHandFree(run: () => void): void {
  if (handBusy()) waiting.add(run);
  else run();
}

function settle(): void {
  if (handBusy()) return;
  const due = [...waiting];
  waiting.clear();
  for (const run of due) run();
}

const pressed = (): void => {
  pressing = false;
  settle();
};

const isSpaceOnButton = ({ key, target }: KeyboardEvent): boolean =>
  key === " " && target instanceof Element && !!target.closest("button, summary");

window.addEventListener(
  "pointerdown",
  () => {
    pressing = true;
  },
  true,
);
// Over before the handlers of the click run: what they draw is on screen at once.
window.addEventListener(
  "click",
  () => {
    pressing = leaving = false;
  },
  true,
);
for (const end of ["pointerup", "pointercancel", "dragend"])
  window.addEventListener(end, () => setTimeout(pressed), true);
// The window's own: that of a field does not come this far.
window.addEventListener("blur", () => setTimeout(pressed));

window.addEventListener("dragstart", () => {
  carrying = true;
});
const putDown = (): void => {
  if (!carrying) return;
  carrying = false;
  settle();
};
window.addEventListener("dragend", () => setTimeout(putDown), true);
// A pointer moves freely only after a drag, or when there was none in the end.
window.addEventListener("pointermove", putDown, true);

// A button is pressed when the key comes up again.
window.addEventListener("keydown", (event) => (pressing ||= isSpaceOnButton(event)), true);
window.addEventListener("keyup", ({ key }) => void (key === " " && setTimeout(pressed)), true);

document.addEventListener(
  "focusout",
  () => {
    leaving = true;
    setTimeout(() => {
      leaving = false;
      settle();
    });
  },
  true,
);
// It has arrived. The browser may put the timer off until its next frame, and a key can be quicker than that.
document.addEventListener(
  "focusin",
  () => {
    leaving = false;
  },
  true,
);
