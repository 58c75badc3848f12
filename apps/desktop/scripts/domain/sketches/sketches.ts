import type { CheckItem, Sketch, Task } from "../../../../../contracts";
import { bySigns } from "../../base/dates";
import { DB, find, S } from "../../core/store";

/** Size of a note and the gap between two, in pixels of the board before it is zoomed. */
export const SK_W = 168;
export const SK_H = 88;
export const SK_GAP = 14;
/** Every grid of notes begins this far from the corner. */
export const SK_EDGE = 18;
const ACROSS = SK_W + SK_GAP;
const DOWN = SK_H + SK_GAP;

type Notes = readonly Sketch[];

/** The present person's notes. Nobody sees anybody else's. */
export const skMine = (notes: Notes = DB.sketches): Sketch[] => notes.filter(({ by }) => by === S.me);

/** Notes by the task that they became; loose ones are in none. The task itself may be gone. */
export function skGroups(notes: Notes): Map<string, Sketch[]> {
  const groups = new Map<string, Sketch[]>();
  for (const note of notes) {
    if (!note.used) continue;
    const group = groups.get(note.used);
    if (group) group.push(note);
    else groups.set(note.used, [note]);
  }
  return groups;
}

const byWriting = (a: Sketch, b: Sketch): number => bySigns(a.at, b.at) || bySigns(a.id, b.id);

/**
 * The item of a task's checklist that each of its notes became. Only their words connect them, so of notes with the
 * same words each has an item of its own, in the order in which they were written.
 */
export function skItems(task: Pick<Task, "id" | "subs">, notes: Notes = DB.sketches): Map<string, CheckItem> {
  const free = [...(task.subs ?? [])];
  const items = new Map<string, CheckItem>();
  for (const { id, t } of notes.filter(({ used }) => used === task.id).sort(byWriting)) {
    const place = free.findIndex((item) => item.t === t);
    const [item] = place < 0 ? [] : free.splice(place, 1);
    if (item) items.set(id, item);
  }
  return items;
}

/** What is left of a task's checklist without the items of these notes. */
export function subsWithout(task: Pick<Task, "id" | "subs">, gone: Notes): CheckItem[] {
  const items = skItems(task);
  const lost = new Set(gone.map(({ id }) => items.get(id)));
  return task.subs.filter((item) => !lost.has(item));
}

/** The same number for the same id, on every screen and device. */
const hash = (id: string): number =>
  Array.from(id).reduce((sum, sign) => (sum * 31 + sign.charCodeAt(0)) & 0xffff, 0);

/** The colour of a task's notes, in degrees. */
export const skHue = (taskId: string): number => (hash(taskId) % 12) * 30;

interface Point {
  x: number;
  y: number;
}
export interface Box extends Point {
  w: number;
  h: number;
}

type Placed = Pick<Sketch, "id"> & { x?: number | null; y?: number | null; r?: number | null };

/** Where a note lies, and how it is tilted. One without a place has always the same. */
export function skPos({ id, x, y, r }: Placed): Point & { r: number } {
  if (typeof x === "number" && typeof y === "number") return { x, y, r: r ?? 0 };
  const h = hash(id);
  return {
    x: SK_EDGE + (h % 4) * 186,
    y: SK_EDGE + (Math.floor(h / 4) % 6) * 150,
    r: Math.round(((h % 7) - 3) * 6) / 10,
  };
}

/** Where a task's notes lie as a group: where somebody has put it, else at the corner of them all. */
export function ringPos(taskId: string, notes: readonly Placed[]): Point {
  const { rx, ry } = find("tasks", taskId) ?? {};
  if (typeof rx === "number" && typeof ry === "number") return { x: rx, y: ry };
  const places = notes.map(skPos);
  return { x: Math.min(...places.map(({ x }) => x)), y: Math.min(...places.map(({ y }) => y)) };
}

interface SkGroup {
  /** Its task. */
  id: string;
  notes: readonly Placed[];
  /** Drawn as one card. */
  folded: boolean;
}

const FOLDED = { w: 180, h: 96 };
/** The head of an open group stands so far above it. */
export const SK_HEAD = 34;

function groupBox({ id, notes, folded }: SkGroup): Box {
  const ring = ringPos(id, notes);
  if (folded) return { ...ring, ...FOLDED };
  const places = notes.map(skPos);
  const right = Math.max(...places.map(({ x }) => x)) + SK_W;
  const bottom = Math.max(...places.map(({ y }) => y)) + SK_H;
  const [x, y] = [Math.min(ring.x, ...places.map((place) => place.x)), ring.y - SK_HEAD];
  return { x, y, w: Math.max(FOLDED.w, right - ring.x), h: bottom - y };
}

/** The frame around all groups of a project. */
export function skFence(groups: readonly SkGroup[]): Box {
  const boxes = groups.map(groupBox);
  const x = Math.min(...boxes.map((box) => box.x)) - 18;
  const y = Math.min(...boxes.map((box) => box.y)) - 30;
  const right = Math.max(...boxes.map((box) => box.x + box.w)) + 18;
  const bottom = Math.max(...boxes.map((box) => box.y + box.h)) + 16;
  return { x, y, w: right - x, h: bottom - y };
}

const ROWS = 60;

/**
 * A free place for a new note: beside the one written last, else in the row below it, else the first from the top.
 * `taken` is what lies on the board, `width` what of it is visible.
 */
export function skFreeSpot(taken: readonly Box[], width: number, near?: Point & Partial<Box>): Point {
  const end = Math.max(2 * SK_W, width - SK_EDGE);
  const isFree = ({ x, y }: Point): boolean =>
    x + SK_W <= end &&
    !taken.some((box) => x < box.x + box.w && box.x < x + SK_W && y < box.y + box.h && box.y < y + SK_H);
  const inRow = (y: number): Point | undefined => {
    for (let x = SK_EDGE; x + SK_W <= end; x += ACROSS) if (isFree({ x, y })) return { x, y };
    return undefined;
  };
  if (near) {
    const beside = { x: near.x + (near.w || SK_W) + SK_GAP, y: near.y };
    const spot = isFree(beside) ? beside : inRow(near.y + (near.h || SK_H) + SK_GAP);
    if (spot) return spot;
  }
  for (let row = 0; row < ROWS; row++) {
    const spot = inRow(SK_EDGE + row * DOWN);
    if (spot) return spot;
  }
  return { x: SK_EDGE, y: SK_EDGE };
}
