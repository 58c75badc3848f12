import { wait } from "../../base/wait";

/** After so long without a letter, nobody is in the middle of a word. */
export const PAUSE_MS = 1000;

/** A key that writes, whether anything takes its letter or not. Space presses buttons too. */
export const isLetterKey = ({ key, keyCode, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  // An input method takes its keys for itself.
  keyCode === 229 || (key.length === 1 && key !== " " && !ctrlKey && !metaKey);

let lastLetter = Number.NEGATIVE_INFINITY;
let writes = false;

document.addEventListener(
  "input",
  (event) => {
    // Pasting, choosing and ticking are done with at once, like a press.
    const { inputType = "" } = event as InputEvent;
    if (!/^(insert(Text|Composition)|delete)/.test(inputType)) return;
    lastLetter = performance.now();
    writes = true;
  },
  true,
);
// After a press, people expect that something changes.
for (const press of ["pointerdown", "keydown", "drop"])
  window.addEventListener(
    press,
    (event) => {
      lastLetter = Number.NEGATIVE_INFINITY;
      writes = event instanceof KeyboardEvent && isLetterKey(event);
    },
    true,
  );

const left = (): number => lastLetter + PAUSE_MS - performance.now();

/** What somebody did last was to write: they have not asked for what opens now. */
export const isWriting = (): boolean => writes;
/** The same, in a field, and the next letter may come at any moment. */
export const inMidWord = (): boolean => left() > 0;

/** For what comes late and would take the keys away: it waits until they rest. */
export async function untilPause(): Promise<void> {
  while (inMidWord()) await wait(left());
}
