import type { Campaign, Project, Task } from "../../../../../contracts";
import { numbersIn } from "../../../../../contracts/written-numbers";
import { bySigns, dDiff, today } from "../../base/dates";
import { clamp } from "../../base/numbers";
import { taskMembers } from "../../core/people";
import { DB } from "../../core/store";
import { dueMark, tEnd, tStart } from "../tasks/work";
import { packLanes } from "../week";
import { statusOf } from "../words";

/** What is done for a project, and when. */
export interface ProjectWork {
  tasks: readonly Task[];
  done: number;
}
const NO_WORK: ProjectWork = { tasks: [], done: 0 };

/** The tasks of every project, from one pass: screens show hundreds of projects and thousands of tasks. */
export function workByProject(tasks: readonly Task[] = DB.tasks): (projectId: string) => ProjectWork {
  const works = new Map<string, { tasks: Task[]; done: number }>();
  for (const task of tasks) {
    if (!task.proj) continue;
    const work = works.get(task.proj) ?? { tasks: [], done: 0 };
    works.set(task.proj, work);
    work.tasks.push(task);
    if (task.done) work.done++;
  }
  return (projectId) => works.get(projectId) ?? NO_WORK;
}

export const tasksOf = (projectId: string): Task[] => DB.tasks.filter(({ proj }) => proj === projectId);

/** Everybody in a project: who is responsible first, then the members of its tasks. */
export const projPeople = (project: Pick<Project, "assignee">, tasks: readonly Task[]): string[] => [
  ...new Set([...(project.assignee ? [project.assignee] : []), ...tasks.flatMap(taskMembers)]),
];

const LAST = "9999-99-99";
const byDay =
  <Of>(dayOf: (one: Of) => string | null) =>
  (a: Of, b: Of): number =>
    bySigns(dayOf(a) || LAST, dayOf(b) || LAST);

/** What is due first comes first, and what has no day last. */
export const projectsByDue = (projects: readonly Project[]): Project[] =>
  projects.toSorted(byDay(({ due }) => due));
export const tasksByEnd = (tasks: readonly Task[]): Task[] => tasks.toSorted(byDay(tEnd));

export const isFinished = (project: Pick<Project, "status">): boolean => statusOf(project) === "done";

/** The days left until a project is due. A finished one presses nobody. */
export function projectDue(project: Pick<Project, "status" | "due">): ReturnType<typeof dueMark> {
  const mark = dueMark({ start: null, due: project.due });
  return isFinished(project) ? { ...mark, cls: "" } : mark;
}

/** Part of a timeline in percent: where it begins, and how wide it is. */
interface TimeBar {
  task: Task;
  left: number;
  width: number;
  lane: number;
}

export interface Timeline {
  first: string;
  last: string;
  /** Where today stands, in percent; nothing on other days. */
  now: number | undefined;
  bars: TimeBar[];
}

/** A single day of a long project can still be seen and pressed. */
const LEAST = 3;

/** The tasks of a project over its days. Without a beginning or an end there is nothing to put them on. */
export function timelineOf(
  { start, due }: Pick<Project, "start" | "due">,
  tasks: readonly Task[],
  now = today(),
): Timeline | undefined {
  const starts = tasks.flatMap((task) => tStart(task) ?? []).sort();
  const first = start || starts[0] || due;
  if (!first || !due) return undefined;
  const span = Math.max(1, dDiff(first, due) + 1);
  const percent = (days: number): number => (days / span) * 100;
  const bars = tasks.flatMap((task) => {
    const [from, to] = [tStart(task), tEnd(task)];
    if (!from || !to) return [];
    // What began earlier shows from the edge on, and ends on its own day all the same.
    const left = clamp(percent(dDiff(first, from)), 0, 100 - LEAST);
    const width = clamp(percent(dDiff(first, to) + 1) - left, LEAST, 100 - left);
    return { task, left, width, from: left, to: left + width - 0.01 };
  });
  const at = percent(dDiff(first, now));
  return {
    first,
    last: due,
    now: at >= 0 && at <= 100 ? at : undefined,
    bars: packLanes(bars).map(({ bar: { task, left, width }, lane }) => ({ task, left, width, lane })),
  };
}

/** The days from the earliest to the latest of some tasks; nothing while none of them has an end. */
export function daysOfTasks(tasks: readonly Task[]): [start: string, due: string] | undefined {
  const [ends, starts] = [tEnd, tStart].map((dayOf) => tasks.flatMap((task) => dayOf(task) ?? []).sort());
  const last = ends?.at(-1);
  return last ? [starts?.[0] ?? last, last] : undefined;
}

export const roundNumber = ({ round }: Campaign): number => numbersIn(round)[0]?.value ?? 999;

/** The campaign rounds of a project, the first one first. */
export const roundsOf = (projectId: string): Campaign[] =>
  DB.campaigns.filter(({ proj }) => proj === projectId).sort((a, b) => roundNumber(a) - roundNumber(b));
