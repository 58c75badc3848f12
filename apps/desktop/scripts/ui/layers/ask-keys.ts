import { isLetterKey, isWriting, PAUSE_MS } from "../hand/letters";
import { hasKeys, writing } from "./focus";

/**
 * Keeps a question or a dialog from being answered by keys that are meant for something else. Whoever writes without
 * looking goes on with spaces and Enter, which press buttons, and with Tab: they count once no letter has come for a
 * moment. Letters that nothing took show that nobody is looking, so the Enter that ends them answers nothing, however long
 * its person has thought about it. In a field, letters are the answer, unless somebody was writing elsewhere as it opened
 * and has not paused since. A press shows that they look.
 */
export function guardKeys(box: HTMLElement, signal: AbortSignal): void {
  let letterAt = isWriting() ? performance.now() : Number.NEGATIVE_INFINITY;
  let inLine = false;
  const guard = (event: KeyboardEvent): void => {
    const inField = writing();
    const isBeneath = inField && !box.contains(document.activeElement);
    const isFresh = performance.now() - letterAt < PAUSE_MS;
    const isLetter = isLetterKey(event);
    if (isLetter && (!inField || isBeneath || isFresh)) letterAt = performance.now();
    // They go on where they were before it opened.
    if (isBeneath) return;
    if (isLetter) inLine = !inField;
    // Looking for the next place, nobody writes on.
    else if (event.key === "Tab" && !isFresh) inLine = false;
    else if (
      event.key === "Tab" ||
      ((inLine || isFresh) && (event.key === "Enter" || (event.key === " " && !inField)))
    ) {
      event.preventDefault();
      event.stopPropagation();
      // An empty line may follow.
      if (inLine) letterAt = performance.now();
      inLine &&= event.key !== "Enter";
    }
  };
  const options = { capture: true, signal };
  box.addEventListener("keydown", guard, options);
  // Keys that reach nothing, or a button beneath it. A menu that was opened from it is in use.
  window.addEventListener(
    "keydown",
    (event) => {
      const place = event.target as Element;
      if (hasKeys(box) && !box.contains(place) && !place.closest(".pop")) guard(event);
    },
    options,
  );
  box.addEventListener(
    "pointerdown",
    () => {
      letterAt = Number.NEGATIVE_INFINITY;
      inLine = false;
    },
    options,
  );
}
