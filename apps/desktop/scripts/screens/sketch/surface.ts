import { $, $$ } from "../../base/dom";
import { clamp } from "../../base/numbers";
import { type Box, ringPos, SK_HEAD, SK_W, skFence } from "../../domain/sketches/sketches";
import { boardNow, fencesOf } from "./notes";
import { viewNow } from "./state";

/** A card on the canvas, with the place that it was drawn at. Sizes are measured once a draw, never while it moves. */
export interface Item {
  element: HTMLElement;
  box: Box;
  /** The head of an open group is no card: it is neither in the way of anything nor on the small map. */
  isHead: boolean;
  /** Its mark on the small map. */
  dot?: HTMLElement | undefined;
  isOn: boolean;
}

/** On what is chosen. Many rules of the whole page ask for "on", and a thousand cards would wait for them. */
export const PICKED = "picked";

/** Other words in the same text. New nodes would make the browser look at every rule anew, with each frame. */
export function say(element: HTMLElement | null, text: string): void {
  const node = element?.firstChild;
  if (node instanceof Text && node.data !== text) node.data = text;
}

const LEAST = 0.25;
const MOST = 2.5;
const MARGIN = 40;
const GRID = 22;
const MAP = { w: 128, h: 84, edge: 6 };

/**
 * The marks of the small map, by their notes. They outlast a draw: hardly a note has moved since, and new marks would
 * have the browser lay the page out a second time.
 */
const dots = new Map<string, HTMLElement>();
const allDots = document.createElement("div");
allDots.className = "sk-dots";
/** What the window shows of it all. */
const frame = document.createElement("i");
frame.className = "sk-map-v";

export const isMapped = (): boolean => allDots.childElementCount > 1;

/**
 * The canvas and the grid behind it as the view says, in the browser's own way of writing: a draw finds them so already,
 * and nothing has to be laid out.
 */
export function drawnStyles(): { canvas: string; grid: string } {
  const { z, px, py } = viewNow();
  return {
    canvas: `transform: translate(${px}px, ${py}px) scale(${z});`,
    grid: `background-position: ${px}px ${py}px; background-size: ${GRID * z}px ${GRID * z}px;`,
  };
}

function setIfNew(element: HTMLElement, name: string, value: string): void {
  if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

const placeOf = (element: HTMLElement): Box => ({
  x: element.offsetLeft,
  y: element.offsetTop,
  w: element.offsetWidth,
  h: element.offsetHeight,
});

/** Where all of them together begin and end. */
function boundsOf(boxes: readonly Box[]): Box | undefined {
  if (!boxes.length) return undefined;
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y, w, h } of boxes) {
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x + w);
    bottom = Math.max(bottom, y + h);
  }
  return { x: left, y: top, w: right - left, h: bottom - top };
}

/** The canvas of one draw: what lies on it and where, and how much of it the window shows. */
export class Surface {
  readonly items = new Map<string, Item>();
  readonly canvas: HTMLElement;
  private readonly map: HTMLElement;
  private readonly percent: HTMLElement | null;
  private size = { w: 0, h: 0 };
  private shownZoom = 0;
  private mapped: { bounds: Box; k: number } | undefined;

  constructor(readonly board: HTMLElement) {
    const area = board.parentElement ?? board;
    this.canvas = $("#sk-canvas", board) ?? board;
    this.map = $("#sk-map", area) ?? board;
    this.percent = $("#sk-zn", area);
    // Before anything is measured: afterwards it would all be laid out a second time.
    if (allDots.parentElement !== this.map) this.map.append(allDots, frame);
    this.apply();
    this.measure();
    for (const element of $$("[data-item]", this.canvas)) this.take(element);
  }

  take(element: HTMLElement): void {
    const isHead = element.matches(".sk-head");
    const isOn = element.classList.contains(PICKED);
    this.items.set(element.dataset.id ?? "", { element, box: placeOf(element), isHead, isOn });
  }

  measure(): void {
    this.size = { w: this.board.clientWidth, h: this.board.clientHeight };
  }

  get width(): number {
    return this.size.w;
  }

  /** What is in the way of a new note. */
  cards(): Item[] {
    return [...this.items.values()].filter(({ isHead }) => !isHead);
  }

  boxes(): Box[] {
    return this.cards().map(({ box }) => box);
  }

  /** A point of the window as one of the canvas. */
  pointAt(x: number, y: number): { x: number; y: number } {
    const { left, top } = this.board.getBoundingClientRect();
    const { z, px, py } = viewNow();
    return { x: (x - left - px) / z, y: (y - top - py) / z };
  }

  /** Shows the canvas as the view says. */
  apply(): void {
    const { z, px, py } = viewNow();
    this.canvas.style.transform = `translate(${px}px, ${py}px) scale(${z})`;
    this.board.style.backgroundPosition = `${px}px ${py}px`;
    if (z !== this.shownZoom) {
      this.shownZoom = z;
      this.board.style.backgroundSize = `${GRID * z}px ${GRID * z}px`;
      say(this.percent, `${Math.round(z * 100)}%`);
    }
    this.frameView();
  }

  zoomAt(target: number, anchor = { x: this.size.w / 2, y: this.size.h / 2 }): void {
    const view = viewNow();
    const z = clamp(target, LEAST, MOST);
    view.px = anchor.x - ((anchor.x - view.px) * z) / view.z;
    view.py = anchor.y - ((anchor.y - view.py) * z) / view.z;
    view.z = z;
    this.apply();
  }

  moveBy(dx: number, dy: number): void {
    const view = viewNow();
    view.px += dx;
    view.py += dy;
    this.apply();
  }

  /** Where everything begins and ends, names included. */
  private bounds(): Box | undefined {
    const frames = fencesOf(boardNow()).map(({ groups }) => skFence(groups));
    return boundsOf([...frames, ...[...this.items.values()].map(({ box }) => box)]);
  }

  /** Everything at once, never larger than it is. */
  fit(): void {
    const { w, h } = this.size;
    const bounds = this.bounds();
    const view = viewNow();
    if (!bounds) Object.assign(view, { z: 1, px: 0, py: 0 });
    else {
      const across = (w - 2 * MARGIN) / Math.max(1, bounds.w);
      const down = (h - 2 * MARGIN) / Math.max(1, bounds.h);
      view.z = Math.max(LEAST, Math.min(1, across, down));
      view.px = (w - bounds.w * view.z) / 2 - bounds.x * view.z;
      view.py = (h - bounds.h * view.z) / 2 - bounds.y * view.z;
    }
    this.apply();
  }

  /** On paper it is all there, however much the window shows. The styles know how large the sheet is. */
  spread(): void {
    const { x, y, w, h } = this.bounds() ?? { x: 0, y: 0, w: 1, h: 1 };
    this.canvas.style.transform = `translate(${MARGIN - x}px, ${MARGIN - y}px)`;
    this.board.style.setProperty("--wide", `${w + 2 * MARGIN}px`);
    this.board.style.setProperty("--high", `${h + 2 * MARGIN}px`);
  }

  /** Moves the view no further than it takes to see all of a card. */
  reveal({ x, y, w, h }: Box): void {
    const { z, px, py } = viewNow();
    const into = (from: number, length: number, room: number): number =>
      from + length > room ? Math.max(room - from - length, -from) : from < 0 ? -from : 0;
    const [dx, dy] = [into(x * z + px, w * z, this.size.w), into(y * z + py, h * z, this.size.h)];
    if (dx || dy) this.moveBy(dx, dy);
  }

  /** The name of a task or project stands above its notes, which may lie at the upper edge. */
  revealName(id: string): void {
    const board = boardNow();
    const group = board.groups.find((one) => one.id === id);
    const groups = group ? [group] : fencesOf(board).find(({ project }) => project === id)?.groups;
    if (groups) this.reveal(skFence(groups));
  }

  /** The small map: every card as a mark, and a frame around what the window shows. */
  drawMap(): void {
    const items = this.cards();
    const bounds = items.length > 1 ? boundsOf(this.boxes()) : undefined;
    this.map.classList.toggle("shown", !!bounds);
    if (!bounds) {
      this.mapped = undefined;
      return;
    }
    const k = Math.min(
      (MAP.w - 2 * MAP.edge) / Math.max(1, bounds.w),
      (MAP.h - 2 * MAP.edge) / Math.max(1, bounds.h),
    );
    this.mapped = { bounds, k };
    const marks = items.map((item) => {
      const { element, box, isOn } = item;
      const id = element.dataset.id ?? "";
      const dot = dots.get(id) ?? document.createElement("i");
      dots.set(id, dot);
      item.dot = dot;
      setIfNew(dot, "class", `sk-dot${element.matches(".hued") ? " hued" : ""}${isOn ? ` ${PICKED}` : ""}`);
      const style = `left:${MAP.edge + (box.x - bounds.x) * k}px;top:${MAP.edge + (box.y - bounds.y) * k}px;width:${Math.max(3, box.w * k)}px;height:${Math.max(2, box.h * k)}px;--h:${element.style.getPropertyValue("--h")}`;
      setIfNew(dot, "style", style);
      return dot;
    });
    const { children } = allDots;
    if (marks.length !== children.length || marks.some((dot, at) => dot !== children[at])) {
      allDots.replaceChildren(...marks);
      for (const id of dots.keys()) if (!this.items.has(id)) dots.delete(id);
    }
    this.frameView();
  }

  private frameView(): void {
    if (!this.mapped) return;
    const { bounds, k } = this.mapped;
    const { z, px, py } = viewNow();
    const [x, y] = [(-px / z - bounds.x) * k + MAP.edge, (-py / z - bounds.y) * k + MAP.edge];
    const [w, h] = [(this.size.w / z) * k, (this.size.h / z) * k];
    // It is one pixel large and stretched: a new size would be laid out with every frame.
    frame.style.transform = `translate(${x}px, ${y}px) scale(${w}, ${h})`;
  }

  /** Brings what was pressed on the small map into the middle of the window. */
  centreOn(press: MouseEvent): void {
    if (!this.mapped) return;
    const { bounds, k } = this.mapped;
    const { left, top } = this.map.getBoundingClientRect();
    const view = viewNow();
    const at = (from: number, start: number): number => (from - MAP.edge) / k + start;
    view.px = this.size.w / 2 - at(press.clientX - left, bounds.x) * view.z;
    view.py = this.size.h / 2 - at(press.clientY - top, bounds.y) * view.z;
    this.apply();
  }

  /** Puts a card somewhere else, for now only on the screen. */
  put(item: Item, x: number, y: number): void {
    item.box.x = x;
    item.box.y = y;
    item.element.style.left = `${x}px`;
    item.element.style.top = `${y}px`;
  }

  /** Groups and the frames of projects go where their notes have gone. */
  settle(): void {
    const board = boardNow();
    for (const { id, notes, folded } of board.shown.groups) {
      const item = this.items.get(id);
      const place = ringPos(id, notes);
      if (item) this.put(item, place.x, place.y - (folded ? 0 : SK_HEAD));
    }
    const frames = new Map($$(".sk-fence", this.canvas).map((element) => [element.dataset.id, element]));
    for (const { project, groups } of fencesOf(board)) {
      const frame = frames.get(project);
      if (frame) frame.style.cssText = boxStyle(skFence(groups));
    }
    this.drawMap();
  }
}

export const boxStyle = ({ x, y, w, h }: Box): string => `left:${x}px;top:${y}px;width:${w}px;height:${h}px`;

/** Where a note begins that is opened in the middle of a place that somebody pressed twice. */
export const spotAround = ({ x, y }: { x: number; y: number }) => ({
  x: Math.max(0, x - SK_W / 2),
  y: Math.max(0, y - 40),
});
