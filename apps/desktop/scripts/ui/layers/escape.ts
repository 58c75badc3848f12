/**
 * The page's one road for Escape. Whoever stands alone (a question, a drag) takes the key for itself; otherwise
 * one press closes everything that lies over the screen: palette, sheet, pop-ups and the busy overlay.
 */
type Close = () => void;

const alone = new Set<Close>();
const overlays = new Set<Close>();

/** An Escape that only ends the composition of a syllable, or shuts a field's own list of choices, is not one. */
export const isEscape = (event: KeyboardEvent): boolean =>
  event.key === "Escape" &&
  !event.isComposing &&
  event.keyCode !== 229 &&
  !(event.target instanceof HTMLOptionElement);

/** Registers an overlay of the page. `close` runs at every Escape and has to bear being closed already. */
export const onEscape = (close: Close): void => void overlays.add(close);

/** Keeps Escape from everything else until the answer is called. */
export function takeEscape(close: Close): () => void {
  alone.add(close);
  return () => void alone.delete(close);
}

export const escapeTaken = (): boolean => alone.size > 0;

document.addEventListener(
  "keydown",
  (event) => {
    if (!alone.size || !isEscape(event)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    for (const close of [...alone]) close();
  },
  true,
);

// Listens after the elements: a control that used the key itself, and said so, closes nothing else.
document.addEventListener("keydown", (event) => {
  if (!isEscape(event) || event.defaultPrevented) return;
  for (const close of [...overlays]) close();
});
