import { $, $$, fragmentOf } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { clamp, nf } from "../../base/numbers";
import { PICTURE_MS } from "../../base/wait";
import { dragging } from "../hand/drag";
import { reachable, screenFocus } from "../layers/focus";

/**
 * A list may have thousands of rows. Only those near the window are drawn, whichever way somebody scrolls, so that
 * a change anywhere is on screen at once. Those that are not drawn are held open by one empty row.
 */
const FIRST = 20;
/** Drawn of a list that lies far from the window, to tell how high its rows are. */
const LEAST = 4;
/** Pixels drawn beyond the window. With half of that left, the next rows come. */
const NEAR = 500;
const USUAL_HEIGHT = 56;
/** More would hold the window up for minutes. The paper says how many it leaves out. */
const MOST_PRINTED = 1000;

/** Rows from one place in the list up to another. */
type Stretch = readonly [from: number, to: number];

/** Where a list stands on the page: the rows that are drawn by their number, and what follows the list. */
interface Place {
  parent: HTMLElement;
  drawn: Map<number, HTMLElement>;
  after: Element | null;
}

interface List {
  name: string;
  count: number;
  /** Every id in its order: hardly any draw asks for them. */
  ids(): readonly string[];
  rows(from: number, to: number): Markup;
  /** What the rows on the page were drawn from, by their id. */
  texts: Map<string, string>;
  near: Stretch;
  /** Those in the window, when somebody looked last. */
  seen?: Stretch;
  /** Cards stand several in a line. */
  columns: number;
  /** Pixels from one line to the next, and how many of them lie in between. Not known before the first draw. */
  pitch?: number;
  gap: number;
  place?: Place;
}
const lists = new Map<string, List>();

/** How many there are in the lists of a screen, drawn or not; nothing where it has no long list. */
export function countIn(root: HTMLElement): number | undefined {
  const shown = [...lists.values()].filter(({ place }) => place && root.contains(place.parent));
  return shown.length ? shown.reduce((sum, { count }) => sum + count, 0) : undefined;
}

/** Every id of a list in its order, whether its row is drawn or not. */
export const idsIn = (name: string): readonly string[] => lists.get(name)?.ids() ?? [];

const wholeLines = ({ columns, count }: List, from: number, to: number): Stretch => [
  clamp(Math.floor(from / columns) * columns, 0, count),
  clamp(Math.ceil(to / columns) * columns, 0, count),
];

/** What the browser itself is dragging: it ends when its row goes. */
let carried: Element | undefined;
document.addEventListener("dragstart", ({ target }) => {
  carried = target as Element;
});
for (const over of ["dragend", "pointerdown"])
  document.addEventListener(over, () => {
    carried = undefined;
  });

/** The row that has the focus stays, with those beside it: who types there or goes on by Tab needs them. */
function inUse(list: List): Stretch | undefined {
  const element = carried ?? screenFocus();
  if (!element || !list.place?.parent.contains(element)) return undefined;
  const at = list.ids().indexOf(element.closest<HTMLElement>("[data-id]")?.dataset.id ?? "");
  return at < 0 ? undefined : wholeLines(list, at - 1, at + 2);
}

/** The row that `showRow` is to show after the next draw: its list is drawn around it at once, and not where it was. */
let coming: { name: string; id: string } | undefined;
export function withRowComing(name: string, id: string, draw: () => void): void {
  coming = { name, id };
  try {
    draw();
  } finally {
    coming = undefined;
  }
}

/** Somebody has scrolled to some rows, and what is drawn must not move them. */
let isBeingRead = false;

/** The first rows that somebody sees tell how far all have moved: a single one may have gone anywhere. */
const FIRST_SEEN = 3;
const middle = (steps: readonly number[]): number => steps.toSorted((a, b) => a - b)[steps.length >> 1] ?? 0;

/** By how many places the rows that were in the window have moved. */
function movedBy({ near, seen = near, ids }: List, now: readonly { id: string }[]): number {
  const first = ids().slice(seen[0], seen[0] + FIRST_SEEN);
  const places = first.map((id) => now.findIndex((one) => one.id === id));
  return middle(places.flatMap((place, step) => (place < 0 ? [] : place - seen[0] - step)));
}

const boxOf = (row: Element | undefined) => row?.closest<HTMLElement>(".vscroll, .pane-b, #view");

/**
 * Draws what has changed by itself: whatever came or went above them, the rows that somebody reads stay in their place.
 * The browser alone does that in some lists only, and loses them when many come at once.
 */
export function drawInPlace(draw: () => void): void {
  const top = (row: Element): number => row.getBoundingClientRect().top;
  // A thread of letters has no long list, and goes to its newest by itself.
  const boxes = new Set([...lists.values()].map(({ place }) => boxOf(place?.parent)));
  const seen = [...boxes].flatMap((box) => {
    if (!box?.scrollTop) return [];
    const rows = $$("[data-id]", box).filter((row) => boxOf(row) === box && top(row) > top(box));
    return { box, rows: rows.slice(0, FIRST_SEEN).map((row) => ({ row, before: top(row) })) };
  });
  isBeingRead = seen.length > 0;
  try {
    draw();
  } finally {
    isBeingRead = false;
  }
  for (const { box, rows } of seen) {
    const by = middle(rows.flatMap(({ row, before }) => (row.isConnected ? top(row) - before : [])));
    if (by) box.scrollTop += by;
  }
}

/** What the window shows once a row has come into it by the shortest way. */
function around(list: List, at: number): Stretch {
  const shown = Math.ceil(window.innerHeight / (list.pitch ?? USUAL_HEIGHT)) * list.columns;
  return at < list.near[0]
    ? wholeLines(list, at - LEAST, at + shown)
    : wholeLines(list, at - shown, at + LEAST);
}

/** Leaves out what would have to change only to lie outside the window. */
function atFirst(before: List, [from, to]: Stretch, isNew: (at: number) => boolean): Stretch {
  // A shorter list has moved up.
  const moved = from - before.near[0];
  const [first, last] = (before.seen ?? before.near).map((at) => at + moved) as [number, number];
  let [start, end] = [from, to];
  while (start < first && start < end - LEAST && isNew(start)) start++;
  while (end > last && end > start + LEAST && isNew(end - 1)) end--;
  return [start, end];
}

/** What is to be drawn, in order. */
function stretches(list: List): Stretch[] {
  const [from, to] = list.near;
  const [start, end] = inUse(list) ?? list.near;
  if (end < from) return [[start, end], list.near];
  if (start > to) return [list.near, [start, end]];
  return [[Math.min(start, from), Math.max(end, to)]];
}

/** What lies before, between and after the rows that are drawn. */
const between = (drawn: readonly Stretch[], count: number): Stretch[] =>
  [...drawn, [count, count]].map(([from = 0], at) => [drawn[at - 1]?.[1] ?? 0, from]);

const tagOf = (rows: Markup): string => /^\s*<(\w+)/.exec(rows.text)?.[1] ?? "";

/** An empty row as high as those it stands for. The last one is always there, as the mark by which a list is found. */
function rest({ name, columns, pitch = USUAL_HEIGHT, gap, count }: List, [from, to]: Stretch, tag: string) {
  if (from >= to && to < count) return nothing;
  const high = Math.ceil((to - from) / columns) * pitch - gap;
  const about = html`class="rest" style="--high:${high}px" data-rest="${name}" data-from="${from}" data-to="${to}" data-left="외 ${nf(to - from)}건" aria-hidden="true"${from >= to && html` hidden`}`;
  // Tables and lists take no other elements.
  if (tag === "tr") return html`<tr ${about}><td></td></tr>`;
  return tag === "li" ? html`<li ${about}></li>` : html`<div ${about}></div>`;
}

/**
 * Whether a row reads otherwise than on the page. It stands by itself: all functions made in `longList` keep what any of
 * them uses, and with the list before this one they would keep every list there ever was, rows included.
 */
const isNewTo =
  <T extends { id: string }>(texts: List["texts"], items: readonly T[], row: (item: T) => Markup) =>
  (at: number): boolean => {
    const item = items[at];
    return !item || texts.get(item.id) !== row(item).text;
  };

/**
 * The rows of a list: an element each (`<li>`, `<tr>` or a card) with the record's `data-id`. The name tells the list
 * from the others of its screen and outlasts a redraw.
 */
export function longList<T extends { id: string }>(
  name: string,
  items: readonly T[],
  row: (item: T) => Markup,
): Markup {
  const before = lists.get(name);
  const moved = isBeingRead && before ? movedBy(before, items) : 0;
  const [from, to] = before ? (before.near.map((at) => at + moved) as [number, number]) : [0, FIRST];
  // Records come and go in the lists of the store before the next draw.
  const all = [...items];
  let ids: readonly string[] | undefined;
  const texts = new Map<string, string>();
  const draw = (item: T): Markup => {
    const drawn = row(item);
    texts.set(item.id, drawn.text);
    return drawn;
  };
  const list: List = {
    columns: 1,
    gap: 0,
    ...before,
    name,
    count: all.length,
    ids: () => (ids ??= all.map(({ id }) => id)),
    texts,
    rows: (start, end) => html`${all.slice(start, end).map(draw)}`,
    near: [0, 0],
  };
  const start = Math.max(0, Math.min(from, items.length - (to - from)));
  const near: Stretch = [start, Math.min(items.length, start + Math.max(to - from, LEAST))];
  const next = coming?.name === name ? all.findIndex(({ id }) => id === coming?.id) : -1;
  if (next >= 0 && (next < near[0] || next >= near[1])) list.near = around({ ...list, near }, next);
  else if (!before) list.near = wholeLines(list, ...near);
  else {
    // A list that comes back to the screen has no rows there.
    const isNew = before.place?.parent.isConnected ? isNewTo(before.texts, all, row) : () => true;
    list.near = wholeLines(list, ...atFirst(before, near, isNew));
  }
  const drawn = stretches(list);
  lists.set(name, { ...list, place: undefined });

  // Without a row, nothing tells which element could hold the place of others.
  if (!items.length) return nothing;
  const parts = drawn.map(([first, end]) => list.rows(first, end));
  const tag = tagOf(parts[0] ?? nothing);
  return html`${between(drawn, items.length).map((gap, at) => [rest(list, gap, tag), parts[at]])}`;
}

/** Tells assistive software which row of how many this is: it sees only those that are drawn. */
function number({ count }: List, row: HTMLElement, at: number): void {
  // The first line of a table is its heading.
  if (row.matches("tr")) row.ariaRowIndex = String(at + 2);
  else if (row.matches("li"))
    Object.assign(row, { ariaPosInSet: String(at + 1), ariaSetSize: String(count) });
}

/** Finds the rows around the empty ones. */
function settle(list: List, rests: readonly Element[]): void {
  const [first, last] = [rests[0] as HTMLElement, rests.at(-1) as HTMLElement];
  const drawn: Place["drawn"] = new Map();
  let row: Element | null = first;
  for (let back = Number(first.dataset.from); back > 0; back--) row = row?.previousElementSibling ?? null;
  for (let at = 0; row && row !== last; row = row.nextElementSibling) {
    if (rests.includes(row)) at = Number((row as HTMLElement).dataset.to);
    else drawn.set(at++, row as HTMLElement);
  }
  for (const [at, one] of drawn) number(list, one, at);
  const parent = first.parentElement as HTMLElement;
  const table = parent.closest("table");
  if (table) table.ariaRowCount = String(list.count + 1);
  list.place = { parent, drawn, after: last.nextElementSibling };
}

/** The first and the last row that are drawn for the window. */
function edges({ near: [from, to], place }: List): [DOMRect, DOMRect] | undefined {
  const [first, last] = [place?.drawn.get(from), place?.drawn.get(to - 1)];
  // Folded away, a list has no size.
  if (!first?.offsetHeight || !last) return undefined;
  return [first.getBoundingClientRect(), last.getBoundingClientRect()];
}

/** How the rows lie. Small differences are let pass, else a list of uneven rows would jump at every redraw. */
function measure(list: List): void {
  const { near, place, columns: before, pitch: known = 0 } = list;
  const ends = edges(list);
  if (!place || !ends) return;
  const { display, gridTemplateColumns, rowGap } = getComputedStyle(place.parent);
  list.columns = display === "grid" ? gridTemplateColumns.split(" ").length : 1;
  list.gap = Number.parseFloat(rowGap) || 0;
  const lines = Math.ceil((near[1] - near[0]) / list.columns);
  const pitch = (ends[1].bottom - ends[0].top + list.gap) / lines;
  if (list.columns === before && Math.abs(pitch - known) < known / 3) return;
  list.pitch = pitch;
  list.near = wholeLines(list, ...near);
  redraw(list);
}

/** The rows of a stretch that are not drawn yet, run by run. */
function missing(drawn: Place["drawn"], [from, to]: Stretch): Stretch[] {
  const runs: [number, number][] = [];
  for (let at = from; at < to; at++) {
    const last = runs.at(-1);
    if (drawn.has(at)) continue;
    if (last?.[1] === at) last[1]++;
    else runs.push([at, at + 1]);
  }
  return runs;
}

/** Draws what is missing and lets go of what is no longer wanted. A row that stays is not touched. */
function redraw(list: List): void {
  const { place } = list;
  if (!place) return;
  const { parent, drawn, after } = place;
  const wanted = stretches(list);
  for (const [at, row] of drawn)
    if (!wanted.some(([from, to]) => at >= from && at < to)) {
      row.remove();
      drawn.delete(at);
      list.texts.delete(row.dataset.id ?? "");
    }
  for (const empty of $$(`:scope > [data-rest="${CSS.escape(list.name)}"]`, parent)) empty.remove();

  const put = (at: number, markup: Markup): HTMLElement[] => {
    const made = [...fragmentOf(markup).children] as HTMLElement[];
    const next = Math.min(...[...drawn.keys()].filter((other) => other >= at));
    const before = drawn.get(next) ?? after;
    if (before) before.before(...made);
    else parent.append(...made);
    return made;
  };
  for (const [from, to] of wanted.flatMap((stretch) => missing(drawn, stretch)))
    for (const [step, row] of put(from, list.rows(from, to)).entries()) {
      number(list, row, from + step);
      drawn.set(from + step, row);
    }
  const tag = drawn.values().next().value?.localName ?? "";
  for (const gap of between(wanted, list.count)) put(gap[1], rest(list, gap, tag));
}

/** The rows that lie in the window or so many pixels above and below it. */
function rowsAround(list: List, margin: number): Stretch {
  const { near, columns, pitch = USUAL_HEIGHT, count } = list;
  const ends = edges(list);
  if (!ends) return near;
  const [from, to] = near;
  const [top, bottom] = [ends[0].top, ends[1].bottom];
  const rowAt = (y: number): number => {
    if (y < top) return from - ((top - y) / pitch) * columns;
    if (y > bottom) return to + ((y - bottom) / pitch) * columns;
    return from + ((y - top) / (bottom - top)) * (to - from);
  };
  const start = clamp(rowAt(-margin), 0, Math.max(0, count - LEAST));
  return wholeLines(list, start, Math.max(start + LEAST, rowAt(window.innerHeight + margin)));
}

/** Keeps the rows in the window drawn, and with `ahead` those around it, towards which somebody may scroll. */
function follow(list: List, ahead: boolean): void {
  // Rows of uneven height are only met after a few steps.
  for (let step = 0; step < 4; step++) {
    const [from, to] = list.near;
    const seen = rowsAround(list, 0);
    list.seen = seen;
    const holds = ([first, end]: Stretch): boolean => from <= first && to >= end;
    // Who has leapt there sees them first.
    const leapt = !holds(seen);
    if (!leapt && !ahead) break;
    const next = leapt ? seen : rowsAround(list, NEAR);
    // What is being dragged, and the rows it is dragged past, stay.
    const held = dragging();
    const tooMany = !held && to - from > next[1] - next[0] + FIRST;
    if (!leapt && !tooMany && holds(rowsAround(list, NEAR / 2))) return;
    if (leapt) ahead = false;
    list.near = held ? [Math.min(from, next[0]), Math.max(to, next[1])] : next;
    redraw(list);
  }
  if (!ahead) lookAhead();
}

let waiting = 0;
function lookAhead(): void {
  waiting ||= window.setTimeout(() => {
    waiting = 0;
    for (const list of lists.values()) if (list.place?.parent.isConnected) follow(list, true);
  }, PICTURE_MS);
}

/** Each draw has a picture of its own. */
function waitAnew(): void {
  if (!waiting) return;
  clearTimeout(waiting);
  waiting = 0;
  lookAhead();
}

/** Only lists within what has moved can have other rows in the window now. */
function followAll(moved: Node): void {
  for (const [name, list] of lists)
    if (!list.place?.parent.isConnected) lists.delete(name);
    else if (moved.contains(list.place.parent)) follow(list, !waiting);
}
document.addEventListener("scroll", ({ target }) => followAll(target as Node), {
  capture: true,
  passive: true,
});
window.addEventListener("resize", () => followAll(document));

/** On paper nobody scrolls: the rows are all there, and go again afterwards. */
let scrolled = 0;
window.addEventListener("beforeprint", () => {
  scrolled = $("#view")?.scrollTop ?? 0;
  for (const list of lists.values()) {
    if (!list.place?.parent.checkVisibility()) continue;
    list.near = wholeLines(list, 0, MOST_PRINTED);
    redraw(list);
  }
});
window.addEventListener("afterprint", () => {
  followAll(document);
  // With its rows drawn, the screen may have been too short for where somebody was.
  $("#view")?.scrollTo({ top: scrolled });
});

/**
 * A list that is unfolded, or gets another width, has other rows in the window than before. They are drawn with the
 * next frame: the browser complains of sizes that change while it reports them.
 */
const sizes = new ResizeObserver((entries) =>
  requestAnimationFrame(() => {
    for (const list of lists.values())
      if (entries.some(({ target }) => target === list.place?.parent)) look(list);
  }),
);

function look(list: List): void {
  // Taken off the page, a list is told of as one that has no height now.
  if (!list.place?.parent.isConnected) return;
  measure(list);
  follow(list, false);
}

/** Drawn again, and probably as high as before: these can be measured later. */
const later = new Set<List>();

/** To be called whenever lists were drawn. */
export function wireLongLists(root: HTMLElement): void {
  waitAnew();
  const rests = $$("[data-rest]", root);
  for (const list of lists.values()) {
    const own = rests.filter(({ dataset }) => dataset.rest === list.name);
    if (!own.length) continue;
    settle(list, own);
    if (list.pitch === undefined) look(list);
    else later.add(list);
    if (list.place) sizes.observe(list.place.parent);
  }
  if (!later.size) return;
  // The next picture has to be laid out in any case. Looking before would cost each draw a layout of its own.
  requestAnimationFrame(() => {
    for (const list of later) look(list);
    later.clear();
  });
}

/** Brings a row into the window, wherever it stands in the list, and the focus to it or to a control in it. */
export function showRow(name: string, id: string, control?: string): void {
  const list = lists.get(name);
  const at = list?.ids().indexOf(id) ?? -1;
  if (!list?.place || at < 0) return;
  if (!list.place.drawn.has(at)) {
    list.near = around(list, at);
    redraw(list);
  }
  const row = list.place.drawn.get(at);
  if (!row) return;
  const target = control ? $(control, row) : row.tabIndex >= 0 ? row : reachable(row)[0];
  target?.focus({ preventScroll: true });
  row.scrollIntoView({ block: "nearest" });
  follow(list, false);
}
