import { wait } from "../../base/wait";

/** After so long without a letter, nobody is in the middle of a word. */
const PAUSE_MS = 1000;

let lastLetter = Number.NEGATIVE_INFINITY;

document.addEventListener(
  "input",
  (event) => {
    // Pasting, choosing and ticking are done with at once, like a press.
    const { inputType = "" } = event as InputEvent;
    if (/^(insert(Text|Composition)|delete)/.test(inputType)) lastLetter = performance.now();
  },
  true,
);
// After a press, people expect that something changes.
for (const press of ["pointerdown", "keydown"])
  window.addEventListener(
    press,
    () => {
      lastLetter = Number.NEGATIVE_INFINITY;
    },
    true,
  );

const left = (): number => lastLetter + PAUSE_MS - performance.now();

/** Somebody is writing, and has pressed nothing since. */
export const inMidWord = (): boolean => left() > 0;

/** For what comes late and would take the keys away: it waits until they rest. */
export async function untilPause(): Promise<void> {
  while (inMidWord()) await wait(left());
}
