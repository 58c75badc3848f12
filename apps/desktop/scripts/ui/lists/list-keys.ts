import { idOf } from "../hand/actions";
import { reachable } from "../layers/focus";
import { idsIn, showRow } from "./long-list";

/**
 * Thousands of rows are one stop for Tab: what stands behind them has to be within reach. Arrows go from row to row,
 * past those that cannot be pressed: `open` gives the others. `name` is the long list's.
 */
export function wireListKeys(
  list: HTMLElement | null,
  name: string,
  signal: AbortSignal,
  open?: () => ReadonlySet<string>,
): void {
  const nextRow = (from: string, by: number): string | undefined => {
    const ids = idsIn(name);
    const reached = open?.();
    let at = ids.indexOf(from) + by;
    while (reached && at in ids && !reached.has(ids[at] ?? "")) at += by;
    return ids[at];
  };
  const besides = (now: HTMLElement, by: number): HTMLElement | undefined => {
    const all = reachable(document);
    const row = now.closest("[data-id]");
    let at = all.indexOf(now) + by;
    // Further buttons of the same row, then whatever stands beyond the list.
    while (list?.contains(all[at] ?? null) && !row?.contains(all[at] ?? null)) at += by;
    return all[at];
  };
  list?.addEventListener(
    "keydown",
    (event) => {
      const now = event.target as HTMLElement;
      const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      if (by) {
        const next = nextRow(idOf(now), by);
        if (next) showRow(name, next, "button");
      } else if (event.key === "Tab") {
        const next = besides(now, event.shiftKey ? -1 : 1);
        if (!next) return;
        next.focus();
      } else return;
      event.preventDefault();
    },
    { signal },
  );
}
