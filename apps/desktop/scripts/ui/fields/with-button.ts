import { holdStill, letDraw } from "../drawing/redraw";
import { backAfterSending } from "../layers/sheet";

/**
 * The fields of a dialog that is being sent by a button in its foot: letters typed now would be lost with it.
 * A sheet that shows a record stays open, and people go on writing in it.
 */
function paperOf(button: Element): HTMLElement[] {
  const foot = button.closest(".mdl-f");
  const around = foot?.closest("[data-live]") ? undefined : foot?.parentElement;
  return [...(around?.children ?? [])].filter(
    (part): part is HTMLElement => part instanceof HTMLElement && part !== foot && !part.inert,
  );
}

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
  const { activeElement } = document;
  const own = [...button.childNodes];
  // A draw in between would make it work again.
  holdStill(button);
  button.disabled = true;
  button.setAttribute("aria-busy", "true");
  if (label) button.replaceChildren(label);
  const paper = paperOf(button);
  const hold = (held: boolean): void => {
    for (const part of paper) part.inert = held;
  };
  try {
    const working = work();
    // After the work has begun, as it may put the caret into one of these fields.
    hold(true);
    return await working;
  } finally {
    hold(false);
    button.disabled = false;
    button.removeAttribute("aria-busy");
    if (label) button.replaceChildren(...own);
    letDraw(button);
    const wasThere = activeElement === button || paper.some((part) => part.contains(activeElement));
    if (wasThere && document.activeElement === document.body)
      (activeElement as HTMLElement).focus({ preventScroll: true });
    if (paper.length) void backAfterSending(button);
  }
}
