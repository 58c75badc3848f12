import { onceLaidOut } from "../../base/dom";

let watcher: ResizeObserver | undefined;

/** Marks the sheet while more of it lies below than it shows. */
export function watchOverflow(sheet: HTMLElement): void {
  // On the next frame: a class changed while sizes are being reported makes the browser complain of a loop.
  const measure = () =>
    onceLaidOut(() => {
      const scrolls = sheet.scrollHeight > sheet.clientHeight + 4;
      return () => void sheet.classList.toggle("scrolls", scrolls);
    });
  watcher?.disconnect();
  measure();
  if (typeof ResizeObserver !== "function") {
    setTimeout(measure, 200);
    return;
  }
  watcher = new ResizeObserver(measure);
  // The sheet stops growing at its greatest height; its parts go on telling when the content changes.
  for (const element of [sheet, ...sheet.children]) watcher.observe(element);
}

/**
 * A press may take something away near the end of a sheet. All above it would come down, from under the pointer: the
 * sheet stays as long as it was, until people have scrolled up and press again.
 */
document.addEventListener(
  "click",
  ({ target }) => {
    const sheet = target instanceof Element && target.closest<HTMLElement>(".mdl");
    const content = sheet && (sheet.firstElementChild as HTMLElement | null);
    if (!content || !sheet.scrollTop) return;
    const { scrollTop, clientHeight } = sheet;
    requestAnimationFrame(() => {
      if (sheet.firstElementChild !== content) return;
      const kept = Number.parseFloat(content.style.getPropertyValue("--kept")) || 0;
      const isShort = sheet.scrollTop + sheet.clientHeight > sheet.scrollHeight - 1;
      const top = isShort ? Math.max(scrollTop, sheet.scrollTop) : sheet.scrollTop;
      const room = Math.max(0, top + clientHeight - (sheet.scrollHeight - kept));
      if (room === kept) return;
      content.style.setProperty("--kept", `${room}px`);
      sheet.scrollTop = top;
    });
  },
  true,
);
