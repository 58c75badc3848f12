import { FIELDS, reachable } from "../layers/focus";

/**
 * A row of colleagues is one stop for Tab, however many there are: arrows lead along it. Otherwise whoever works without a
 * mouse would press Tab seventy times to send a mail.
 */
const ROW = ".strip, [data-strip]";

document.addEventListener("keydown", (event) => {
  const now = event.target as HTMLElement;
  const row = event.defaultPrevented || now.matches?.(FIELDS) ? null : now.closest?.(ROW);
  if (!row || event.altKey || event.ctrlKey || event.metaKey) return;
  const all = reachable(row);
  const at = all.indexOf(now);
  // From the last one, or backwards the first, the browser itself goes on to what follows.
  if (event.key === "Tab") return (event.shiftKey ? all[0] : all.at(-1))?.focus({ preventScroll: true });
  const next = {
    ArrowRight: all[at + 1],
    ArrowDown: all[at + 1],
    ArrowLeft: all[at - 1],
    ArrowUp: all[at - 1],
    Home: all[0],
    End: all.at(-1),
  }[event.key];
  if (!next) return;
  event.preventDefault();
  next.focus();
});
