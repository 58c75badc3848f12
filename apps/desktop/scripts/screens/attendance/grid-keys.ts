import { $, $$ } from "../../base/dom";
import { screenFocus } from "../../ui/layers/focus";

/**
 * The grid has hundreds of buttons. Tab stops at one of them, and the arrow keys lead on from there: left and right
 * through the days, up and down through the people.
 */
export function wireGridKeys(view: HTMLElement, signal: AbortSignal): void {
  const grid = $(".tbl-g", view);
  if (!grid) return;
  const buttons = $$("button", grid);
  let stop: Element | undefined;
  const stopAt = (next: HTMLElement | undefined): void => {
    if (stop instanceof HTMLElement) stop.tabIndex = -1;
    if (next) next.tabIndex = 0;
    stop = next;
  };
  for (const button of buttons) button.tabIndex = -1;
  stopAt(buttons.find((button) => button === screenFocus()) ?? buttons[0]);

  /** The first button of the same day in the next line that has any. */
  const across = (from: HTMLElement, by: number): HTMLElement | undefined => {
    const day = from.closest<HTMLElement>("[data-day]")?.dataset.day;
    const sameDay = $$(`[data-day="${day}"]`, grid);
    const next = sameDay[sameDay.findIndex((cell) => cell.contains(from)) + by];
    return next && ($("button", next) ?? undefined);
  };
  grid.addEventListener("focusin", ({ target }) => stopAt(target as HTMLElement), { signal });
  grid.addEventListener(
    "keydown",
    (event) => {
      const from = event.target as HTMLElement;
      const beside = (by: number) => buttons[buttons.indexOf(from) + by];
      const ways: Partial<Record<string, () => HTMLElement | undefined>> = {
        ArrowRight: () => beside(1),
        ArrowLeft: () => beside(-1),
        ArrowDown: () => across(from, 1),
        ArrowUp: () => across(from, -1),
      };
      const to = ways[event.key]?.();
      if (!to) return;
      event.preventDefault();
      to.focus();
    },
    { signal },
  );
}
