import { html, type Markup } from "../../base/html";

/**
 * A table that needs so many pixels. Where there are fewer it moves sideways, by a bar that stays at the window's lower
 * edge: its own would lie below the last of hundreds of rows.
 */
export const wideTable = (width: number, table: Markup): Markup =>
  html`<div class="across" style="--wide:${width}px">${table}</div><div class="across-bar" style="--wide:${width}px" aria-hidden="true"><div></div></div>`;

/** Where the other of the two was last sent: its own news of that would hold back a hand that has gone on. */
let sent: { to: Element; left: number } | undefined;

document.addEventListener(
  "scroll",
  ({ target }) => {
    if (!(target instanceof Element) || !target.matches(".across, .across-bar")) return;
    if (sent?.to === target && sent.left === target.scrollLeft) return;
    const isBar = target.matches(".across-bar");
    const other = isBar ? target.previousElementSibling : target.nextElementSibling;
    if (!other?.matches(isBar ? ".across" : ".across-bar")) return;
    other.scrollLeft = target.scrollLeft;
    sent = { to: other, left: other.scrollLeft };
  },
  { capture: true, passive: true },
);

// Who comes by Tab sees where they write: the browser does not know that the columns that stay lie over the others.
document.addEventListener("focusin", ({ target }) => {
  const place = (target as Element).closest<HTMLTableCellElement>(".across .td:not(.hold)");
  const table = place?.closest(".across");
  if (!place || !table) return;
  for (const held of place.parentElement?.querySelectorAll<HTMLTableCellElement>(".hold") ?? []) {
    const [own, over] = [place.getBoundingClientRect(), held.getBoundingClientRect()];
    table.scrollLeft +=
      held.cellIndex > place.cellIndex
        ? Math.max(0, own.right - over.left)
        : Math.min(0, own.left - over.right);
  }
});
