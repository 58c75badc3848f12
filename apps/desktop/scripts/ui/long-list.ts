import { $$ } from "../base/dom";
import { html, type Markup, nothing } from "../base/html";

/**
 * A list may have thousands of rows. The first ones are drawn with the screen, the others when the person comes
 * near them, so that a change anywhere is on screen at once.
 */
const STEP = 40;
const NEAR = "1200px";

interface List {
  drawn: number;
  /** How many the next redraw begins with, or the list would jump back under the person's eyes. */
  keep: number;
  count: number;
  rows(from: number, to: number): Markup;
}
const lists = new Map<string, List>();

/** The rows of a list, `<li>` by `<li>`. The name tells it from the other lists of the screen. */
export function longList<T>(name: string, items: readonly T[], row: (item: T) => Markup): Markup {
  const drawn = Math.min(items.length, Math.max(STEP, lists.get(name)?.keep ?? 0));
  const rows = (from: number, to: number) => html`${items.slice(from, to).map(row)}`;
  lists.set(name, { drawn, keep: drawn, count: items.length, rows });
  const rest = items.length - drawn;
  return html`${rows(0, drawn)}${rest ? html`<li class="rest" data-rest="${name}" style="--rows:${rest}"></li>` : nothing}`;
}

/** Draws the next rows in front of the place they were waiting in, as far down as the person has come. */
function grow(rest: HTMLElement, share: number): void {
  const list = lists.get(rest.dataset.rest ?? "");
  if (!list) return;
  const reached = Math.ceil((list.count - list.drawn) * share);
  const to = Math.min(list.count, list.drawn + Math.max(STEP, reached));
  rest.insertAdjacentHTML("beforebegin", list.rows(list.drawn, to).text);
  list.drawn = list.keep = to;
  if (to === list.count) rest.remove();
  else rest.style.setProperty("--rows", String(list.count - to));
}

export function wireLongLists(view: HTMLElement, signal: AbortSignal): void {
  // At the top again, the next redraw need not draw everything that was scrolled past.
  if (!view.scrollTop) for (const list of lists.values()) list.keep = STEP;
  const watcher = new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target, boundingClientRect: whole, intersectionRect: seen } of entries) {
        if (!isIntersecting) continue;
        grow(target as HTMLElement, (seen.bottom - whole.top) / whole.height);
        // Still near after that, it has to be told again.
        watcher.unobserve(target);
        if (target.isConnected) watcher.observe(target);
      }
    },
    { root: view, rootMargin: NEAR },
  );
  for (const rest of $$("[data-rest]", view)) watcher.observe(rest);
  signal.addEventListener("abort", () => watcher.disconnect());
}
