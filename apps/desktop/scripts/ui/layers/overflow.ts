let watcher: ResizeObserver | undefined;

/** Marks the sheet while more of it lies below than it shows. */
export function watchOverflow(sheet: HTMLElement): void {
  // On the next frame: a class changed while sizes are being reported makes the browser complain of a loop.
  const measure = () =>
    requestAnimationFrame(() =>
      sheet.classList.toggle("scrolls", sheet.scrollHeight > sheet.clientHeight + 4),
    );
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
