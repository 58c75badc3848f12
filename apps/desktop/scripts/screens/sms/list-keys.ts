import { $ } from "../../base/dom";
import { type Kept, rowsOf } from "../../domain/sending/text-recipients";
import { idOf } from "../../ui/actions";
import { idsIn, showRow } from "../../ui/long-list";

/** The name under which the rows of a source are drawn. */
export const listName = (kind: Kept): string => `sms ${kind}`;

/** The next row in a direction that can be chosen. */
function nextOf(kind: Kept, id: string, by: number): string | undefined {
  const open = new Set(rowsOf(kind).flatMap((one) => (one.ok ? one.id : [])));
  const ids = idsIn(listName(kind));
  let at = ids.indexOf(id) + by;
  while (at in ids && !open.has(ids[at] ?? "")) at += by;
  return ids[at];
}

/** Thousands of rows are one stop for Tab: the text behind them has to be within reach. Arrows go from row to row. */
export function wireListKeys(view: HTMLElement, kind: Kept, signal: AbortSignal): void {
  const walk = (event: KeyboardEvent): void => {
    const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (by) {
      const next = nextOf(kind, idOf(event.target as Element), by);
      if (next) showRow(listName(kind), next, "button");
    } else if (event.key === "Tab") {
      const before = $("[data-a=clear]", view) ?? $("#sms-all", view);
      (event.shiftKey ? before : $("#sms-channel", view))?.focus();
    } else return;
    event.preventDefault();
  };
  $("#sms-list", view)?.addEventListener("keydown", walk, { signal });
}
