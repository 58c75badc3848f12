type WholeKey = "Enter" | "Tab" | "Escape";
const KEYS: ReadonlySet<string> = new Set<WholeKey>(["Enter", "Tab", "Escape"]);

/** An input method may hide the name of a key that it takes a part in. */
export const keyName = ({ key, code }: KeyboardEvent): string =>
  KEYS.has(key) ? key : code === "NumpadEnter" ? "Enter" : code;

/** The press that has been acted on already. Until the key is let go a draw may bind the field anew. */
let told = "";
document.addEventListener(
  "keyup",
  () => {
    told = "";
  },
  true,
);

/**
 * Enter, Tab and Escape in a field where people write one thing after the other. In Korean the last syllable is still in
 * the making then: the key waits until it is whole. Some systems tell of such a press once more afterwards, and it counts
 * once. Escape ends only the syllable, and Shift+Tab leaves as everywhere. `run` says false to leave a key alone.
 */
export function wireWholeKeys(
  field: HTMLElement | null,
  run: (key: WholeKey) => boolean | undefined,
  signal?: AbortSignal,
): void {
  let waiting: WholeKey | undefined;
  const onKey = (event: KeyboardEvent): void => {
    waiting = undefined;
    const key = keyName(event);
    if (!KEYS.has(key) || event.shiftKey || event.metaKey || event.ctrlKey || event.altKey) return;
    if (event.isComposing || event.keyCode === 229) {
      if (key === "Escape") return;
      event.preventDefault();
      waiting = key as WholeKey;
    } else if (told === key) event.preventDefault();
    else if (run(key as WholeKey) !== false) event.preventDefault();
  };
  const onWhole = (): void => {
    // On the next turn: the field gets the syllable only after this event.
    setTimeout(() => {
      const key = waiting;
      waiting = undefined;
      if (!key) return;
      told = key;
      run(key);
    });
  };
  field?.addEventListener("keydown", onKey, { signal });
  field?.addEventListener("compositionend", onWhole, { signal });
}
