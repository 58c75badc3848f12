import { isLetterKey, isWriting, PAUSE_MS } from "../hand/letters";
import { isEscape } from "./escape";
import { writing } from "./focus";

/**
 * Keeps a question or a dialog from being answered by keys that are meant for something else. Whoever writes without
 * looking goes on with spaces and Enter, which press buttons, and with Tab: they count once no letter has come for a
 * moment. Letters that nothing took show that nobody is looking, so the Enter that ends them answers nothing, however long
 * its person has thought about it. In a field, letters are the answer, unless somebody was writing elsewhere as it opened
 * and has not paused since. A press shows that they look.
 */
export function guardKeys(box: HTMLElement, isDone: () => boolean, signal?: AbortSignal): void {
  let letterAt = isWriting() ? performance.now() : Number.NEGATIVE_INFINITY;
  let inLine = false;
  box.addEventListener(
    "keydown",
    (event) => {
      const inField = writing();
      const isFresh = performance.now() - letterAt < PAUSE_MS;
      const writesOn = inLine || isFresh;
      if (isLetterKey(event)) {
        if (!inField || isFresh) letterAt = performance.now();
        inLine = !inField;
      } else if (event.key === "Tab" && !isFresh) {
        // Looking for the next place, nobody writes on.
        inLine = false;
      } else if (event.key === "Tab") {
        event.preventDefault();
        event.stopPropagation();
      } else if (writesOn && (event.key === "Enter" || (event.key === " " && !inField))) {
        event.preventDefault();
        event.stopPropagation();
        // An empty line may follow.
        if (inLine) letterAt = performance.now();
        inLine &&= event.key !== "Enter";
      }
    },
    { capture: true, signal },
  );
  box.addEventListener(
    "pointerdown",
    () => {
      letterAt = Number.NEGATIVE_INFINITY;
      inLine = false;
    },
    { capture: true, signal },
  );
  // An Enter still held down from the step before must not answer, and one that answered must not press the button that
  // the focus goes back to. A second Escape is meant for what lies below.
  box.addEventListener(
    "keydown",
    (event) => {
      const held = event.repeat && event.key === "Enter" && event.target instanceof HTMLButtonElement;
      if (held || (isDone() && !isEscape(event))) event.preventDefault();
    },
    { signal },
  );
}
