import { FIELDS } from "./focus";

/**
 * People decide on what they see. A look begins as they press something on the page, or as a question, a picker or a
 * dialog opens over it, and lasts until the answer: such a layer goes on showing what it opened with. A sheet that is
 * drawn anew with the screen says so by `data-live`, and counts as the page.
 */
const LAYERS = ".ask.on, #modal.on:not(.closing) #modal-in > :not([data-live], [hidden])";
const isCovered = (): boolean => !!document.querySelector(LAYERS);

const begins = new Set<() => void>();
const keepers = new Set<() => () => void>();
/**
 * `begin` runs whenever people look anew. `keep` remembers what they see now, and gives what brings that
 * back.
 */
export function onLook(begin: () => void, keep: () => () => void): void {
  begins.add(begin);
  keepers.add(keep);
}

/** For a dialog that waits beneath another, and is decided on as it was when it comes back. */
export function keepLook(): () => void {
  const kept = [...keepers].map((keep) => keep());
  return () => {
    for (const again of kept) again();
  };
}

let answering = false;

/** For the answer to a question: one that leads straight to the next question is a single decision with it. */
export function endLook(): void {
  answering = true;
  setTimeout(() => {
    answering = false;
  });
}

/** Call it before a layer is shown. */
export function beginLook(): void {
  if (!answering && !isCovered()) for (const run of begins) run();
}

const press = ({ target }: Event): void => {
  // A pop-up closes by itself when something beside it is pressed.
  if (!(target instanceof Element && target.closest(".pop"))) beginLook();
};
window.addEventListener("pointerdown", press, true);
// Typing is no new look: that was when the field was entered.
window.addEventListener("keydown", (key) => (key.target as Element).matches?.(FIELDS) || press(key), true);
