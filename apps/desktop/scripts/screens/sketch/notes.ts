import type { CheckItem, Sketch, Task } from "../../../../../contracts";
import { find } from "../../core/store";
import { ringPos, skGroups, skHue, skItems, skMine } from "../../domain/sketches/sketches";
import { chosen, LOOSE_NOTES, switchedOff, unfolded } from "./state";

/** The notes of one task as they lie on the board. */
export interface Group {
  id: string;
  /** Missing when somebody has deleted it. */
  task: Task | undefined;
  name: string;
  hue: number;
  notes: Sketch[];
  /** The checklist item of each note. */
  items: Map<string, CheckItem>;
  done: number;
  all: number;
  folded: boolean;
  place: { x: number; y: number };
}

export interface BoardNotes {
  /** Every task with notes on the board, switched off or not. */
  groups: Group[];
  loose: Sketch[];
  shown: { groups: Group[]; loose: Sketch[] };
  /** Own notes that have become part of a task, those put away included. */
  bound: number;
}

const GONE_TASK = "삭제된 업무";

function groupOf(id: string, notes: Sketch[], every: readonly Sketch[]): Group {
  const task = find("tasks", id);
  const subs = task?.subs ?? [];
  return {
    id,
    task,
    name: task?.text ?? GONE_TASK,
    hue: skHue(id),
    notes,
    items: task ? skItems(task, every) : new Map(),
    done: subs.filter(({ done }) => done).length,
    all: subs.length || notes.length,
    folded: !unfolded().has(id),
    place: ringPos(id, notes),
  };
}

/** What lies on the board, and what of it is switched on. */
export function boardNow(): BoardNotes {
  const mine = skMine();
  const out = mine.filter(({ hide }) => !hide);
  const every = skGroups(mine);
  const groups = [...skGroups(out)].map(([id, notes]) => groupOf(id, notes, every.get(id) ?? notes));
  const loose = out.filter(({ used }) => !used);
  const off = switchedOff();
  for (const key of off)
    if (key === LOOSE_NOTES ? !loose.length : !groups.some(({ id }) => id === key)) off.delete(key);
  const shown = {
    groups: groups.filter(({ id }) => !off.has(id)),
    loose: off.has(LOOSE_NOTES) ? [] : loose,
  };
  return { groups, loose, shown, bound: mine.filter(({ used }) => used).length };
}

const shownNotes = ({ shown }: BoardNotes): Sketch[] => [
  ...shown.loose,
  ...shown.groups.flatMap(({ notes }) => notes),
];

/** The notes that are chosen, as they are now. What has left the board is chosen no longer. */
export function chosenNotes(board = boardNow()): Sketch[] {
  const all = chosen();
  const notes = shownNotes(board).filter(({ id }) => all.has(id));
  if (notes.length < all.size) {
    all.clear();
    for (const { id } of notes) all.add(id);
  }
  return notes;
}

export interface Fence {
  project: string;
  title: string;
  groups: Group[];
}

/** The frames around the groups of each project. */
export function fencesOf({ shown }: BoardNotes): Fence[] {
  const fences = new Map<string, Fence>();
  for (const group of shown.groups) {
    const project = group.task?.proj;
    if (!project) continue;
    const fence = fences.get(project) ?? {
      project,
      title: find("projects", project)?.title ?? "삭제된 프로젝트",
      groups: [],
    };
    fence.groups.push(group);
    fences.set(project, fence);
  }
  return [...fences.values()];
}
