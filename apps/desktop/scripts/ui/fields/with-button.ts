import { holdStill, letGo } from "../drawing/redraw";

/**
 * Runs the work once, with its button out of reach meanwhile. `label` stands on the button while it runs; the
 * button's own content comes back at the end, whatever happened.
 */
export async function withButton<T>(
  button: HTMLButtonElement | null,
  work: () => Promise<T>,
  label?: string,
): Promise<T | undefined> {
  if (!button) return work();
  if (button.disabled) return undefined;
  const hadFocus = document.activeElement === button;
  const own = [...button.childNodes];
  // Drawn meanwhile, it could be pressed a second time.
  holdStill(button);
  button.disabled = true;
  button.setAttribute("aria-busy", "true");
  if (label) button.replaceChildren(label);
  try {
    return await work();
  } finally {
    button.disabled = false;
    button.removeAttribute("aria-busy");
    if (label) button.replaceChildren(...own);
    letGo(button);
    if (hadFocus && document.activeElement === document.body) button.focus({ preventScroll: true });
  }
}
