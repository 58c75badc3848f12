import { $ } from "../../base/dom";
import { change } from "../../core/records/save";
import { find } from "../../core/store";
import { type Box, SK_EDGE, SK_HEAD } from "../../domain/sketches/sketches";
import { myTask } from "../../domain/tasks/own";
import { type Drag, wireArrows, wireDrag } from "../../ui/hand/drag";
import { choose, type GroupNotes, groupNotes } from "./choose";
import { chosen, viewNow } from "./state";
import { boxStyle, type Item, type Surface } from "./surface";

/** A lasso shows itself only once it is one. */
const LASSO_FROM = 6;

type Press = PointerEvent | KeyboardEvent;
const adds = ({ shiftKey, metaKey }: Press): boolean => shiftKey || metaKey;

const touches = (a: Box, b: Box): boolean =>
  a.x <= b.x + b.w && b.x <= a.x + a.w && a.y <= b.y + b.h && b.y <= a.y + a.h;

function lasso(surface: Surface, press: PointerEvent): Drag {
  const element = $("#sk-lasso", surface.canvas);
  const groups = groupNotes();
  const from = surface.pointAt(press.clientX, press.clientY);
  const before = adds(press) ? new Set(chosen()) : new Set<string>();
  const cards = [...surface.items].filter(([, { isHead }]) => !isHead);
  const end = (): void => {
    element?.classList.remove("shown");
  };
  return {
    move({ dx, dy }) {
      const { z } = viewNow();
      const [w, h] = [dx / z, dy / z];
      if (!element || (!element.classList.contains("shown") && Math.abs(w) + Math.abs(h) < LASSO_FROM))
        return;
      const box = {
        x: Math.min(from.x, from.x + w),
        y: Math.min(from.y, from.y + h),
        w: Math.abs(w),
        h: Math.abs(h),
      };
      element.classList.add("shown");
      element.style.cssText = boxStyle(box);
      const next = new Set(before);
      for (const [id, item] of cards)
        if (touches(box, item.box)) for (const note of groups.get(id) ?? [id]) next.add(note);
      choose(surface, next, groups);
    },
    drop: end,
    cancel: end,
  };
}

/** Moves cards together; none of them leaves the board at its upper or left edge. */
function carry(
  surface: Surface,
  items: readonly Item[],
  drop: (moved: { dx: number; dy: number }) => void,
): Drag {
  const from = items.map((item) => ({ item, x: item.box.x, y: item.box.y }));
  for (const { element } of items) element.classList.add("lifted");
  const end = (): void => {
    for (const { element } of items) element.classList.remove("lifted");
  };
  const moveTo = (dx: number, dy: number): void => {
    const { z } = viewNow();
    for (const { item, x, y } of from)
      surface.put(item, Math.max(0, x + dx / z), Math.max(item.isHead ? SK_HEAD : 0, y + dy / z));
  };
  return {
    move: ({ dx, dy }) => moveTo(dx, dy),
    drop({ dx, dy }) {
      moveTo(dx, dy);
      end();
      const [first] = from;
      if (first) drop({ dx: first.item.box.x - first.x, dy: first.item.box.y - first.y });
      surface.settle();
    },
    cancel() {
      for (const { item, x, y } of from) surface.put(item, x, y);
      end();
    },
  };
}

/** Keeps where the cards of notes lie now. The screen shows it already. */
function keepPlaces(surface: Surface, ids: readonly string[], moved = { dx: 0, dy: 0 }): void {
  const places = new Map(
    ids.flatMap((id) => {
      const box = surface.items.get(id)?.box;
      return box ? [[id, { x: box.x, y: box.y }] as const] : [];
    }),
  );
  const edit = (note: { id: string; x: number; y: number }): void => {
    const { x = SK_EDGE, y = SK_EDGE } = note;
    // Folded away, it has no card of its own and goes along.
    Object.assign(note, places.get(note.id) ?? { x: x + moved.dx, y: y + moved.dy });
  };
  void change("sketches", ids, edit, { draw: false });
}

function carryNotes(surface: Surface): Drag {
  const ids = [...chosen()].filter((id) => surface.items.has(id));
  const items = ids.flatMap((id) => surface.items.get(id) ?? []);
  return carry(surface, items, () => keepPlaces(surface, ids));
}

function carryGroup(surface: Surface, taskId: string, groups: GroupNotes): Drag | undefined {
  const group = surface.items.get(taskId);
  const notes = groups.get(taskId) ?? [];
  if (!group) return undefined;
  const items = [group, ...notes.flatMap((id) => surface.items.get(id) ?? [])];
  return carry(surface, items, (moved) => {
    const { x, y } = group.box;
    const task = find("tasks", taskId);
    if (task && myTask(task))
      void change(
        "tasks",
        taskId,
        (one) => {
          one.rx = x;
          one.ry = y + (group.isHead ? SK_HEAD : 0);
        },
        { draw: false },
      );
    keepPlaces(surface, notes, moved);
  });
}

/** A press chooses, before anything moves: what is pressed alone, or one more with Shift. False when that was all. */
function press(surface: Surface, element: HTMLElement, event: Press): boolean {
  const groups = groupNotes();
  const id = element.dataset.id ?? "";
  const notes = groups.get(id) ?? [id];
  const next = new Set(chosen());
  const every = notes.every((note) => next.has(note));
  if (adds(event)) {
    for (const note of notes) every ? next.delete(note) : next.add(note);
    choose(surface, next, groups);
    return false;
  }
  if (!notes.some((note) => next.has(note))) choose(surface, new Set(notes), groups);
  return true;
}

/** What is pressed is on its way, with all that is chosen or belongs to it. */
function take(surface: Surface, element: HTMLElement, event: Press): Drag | null | undefined {
  if (adds(event)) return null;
  press(surface, element, event);
  return element.matches("[data-group]")
    ? carryGroup(surface, element.dataset.id ?? "", groupNotes())
    : carryNotes(surface);
}

/** The words of a note are a button, and still a place to take it by. */
const isButton = (target: Element): boolean => !!target.closest("button:not(.sk-t)");

/** Choosing and moving: cards, whole groups, and on the empty board the lasso. */
export function wireDrags(surface: Surface, signal: AbortSignal): void {
  const { board } = surface;
  const ready = (event: PointerEvent): boolean =>
    event.button === 0 && !board.classList.contains("hand") && !isButton(event.target as Element);

  board.addEventListener(
    "pointerdown",
    (event) => {
      const target = event.target as Element;
      if (!ready(event) || target.closest("textarea")) return;
      const card = target.closest<HTMLElement>("[data-item]");
      // The words are pressed to change them: whoever drags by them chooses with the first movement.
      if (card && !target.closest(".sk-t")) press(surface, card, event);
      else if (!card && !adds(event)) choose(surface, new Set(), groupNotes());
    },
    { signal },
  );
  wireDrag(
    board.parentElement ?? board,
    "[data-item], #sk-board",
    (element, event) => {
      if (!ready(event)) return null;
      return element === board ? lasso(surface, event) : take(surface, element, event);
    },
    signal,
  );
  wireArrows(board, "[data-item]", (element, event) => take(surface, element, event), signal);
}
