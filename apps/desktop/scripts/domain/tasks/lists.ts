import type { Project, Task } from "../../../../../contracts";
import { listIn } from "../../../../../contracts/values";
import { bySigns, today } from "../../base/dates";
import { device } from "../../base/device";
import { isMember } from "../../core/people";
import { DB, S } from "../../core/store";
import { tasksByEnd } from "../projects/work";
import { meanProgress } from "./task";
import { coversToday } from "./work";

export type TaskSort = "manual" | "proj" | "due" | "prio";

/** One's own tasks as the day has them. What was finished before today is in no list. */
export interface TaskLists {
  active: Task[];
  later: Task[];
  done: Task[];
}

export function taskLists(): TaskLists {
  const now = today();
  const lists: TaskLists = { active: [], later: [], done: [] };
  for (const task of DB.tasks) {
    if (!isMember(task, S.me)) continue;
    if (task.done) {
      if (task.done === now) lists.done.push(task);
    } else if (coversToday(task)) lists.active.push(task);
    else lists.later.push(task);
  }
  return lists;
}

const RANK: Record<Task["prio"], number> = { urgent: 0, high: 1, normal: 2, low: 3 };
const rank = ({ prio }: Task): number => RANK[prio] ?? RANK.normal;

const orderKey = (): string => `kovi8-task-order-${S.me}`;
/**
 * The order into which people drag their day. The server keeps none, so it is this device's. Of a long day only the rows
 * near the window are dragged about: the others keep the places that they were given before.
 */
export function keepOrder(ids: readonly string[]): void {
  const all = reorder(sortTasks(taskLists().active, "manual"), ids);
  device.write(
    orderKey(),
    all.map(({ id }) => id),
  );
}

/** `manual` is the order of the store, but for the rows that people have dragged. */
export function sortTasks(tasks: readonly Task[], sort: TaskSort): readonly Task[] {
  if (sort === "due") return tasksByEnd(tasks);
  if (sort === "prio") return tasksByEnd(tasks).sort((a, b) => rank(a) - rank(b));
  return reorder(tasks, listIn(device.read(orderKey())));
}

export interface ProjectGroup {
  /** None for the tasks that belong to no project. */
  project: Project | undefined;
  tasks: Task[];
  /** Counts everybody's tasks of the project, not only the ones listed. */
  done: number;
  all: number;
}

/** Open tasks by project, the one due first on top, the ones without a project last. */
export function groupByProject(tasks: readonly Task[]): ProjectGroup[] {
  const projects = new Map(DB.projects.map((project) => [project.id, project]));
  const groups = new Map<string, ProjectGroup>();
  for (const task of tasks) {
    const project = projects.get(task.proj ?? "");
    const key = project?.id ?? "";
    const group = groups.get(key) ?? { project, tasks: [], done: 0, all: 0 };
    group.tasks.push(task);
    if (!project) group.all++;
    groups.set(key, group);
  }
  for (const { proj, done } of DB.tasks) {
    const group = proj ? groups.get(proj) : undefined;
    if (!group) continue;
    group.all++;
    if (done) group.done++;
  }
  // Letters stand after every date.
  const place = ({ project }: ProjectGroup): string => (project ? project.due || "9999" : "none");
  return [...groups.values()].sort((a, b) => bySigns(place(a), place(b)));
}

/** How far everybody's day has come, or one main owner's; nothing when no task was open on it. */
export function dayPct(day: string, staffId?: string, tasks: readonly Task[] = DB.tasks): number | null {
  const open = tasks.filter(
    ({ owner, created, done }) =>
      (!staffId || owner === staffId) && created <= day && (!done || done === day),
  );
  return open.length ? meanProgress(open) : null;
}

/** The order of a list after some of its tasks were put into a new order among themselves. */
export function reorder(tasks: readonly Task[], ids: readonly string[]): Task[] {
  const moved = new Set(ids);
  const byId = new Map(tasks.filter(({ id }) => moved.has(id)).map((task) => [task.id, task]));
  const queue = [...moved].flatMap((id) => byId.get(id) ?? []);
  return tasks.map((task) => (moved.has(task.id) ? (queue.shift() ?? task) : task));
}
