import type { Task } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { clock, DAY_MS, dDiff, nowISO, today } from "../../base/dates";
import { DB, S } from "../../core/store";
import { tEnd } from "./work";

/** An open task of the present person. `fields` say what is different. */
export function newTask(fields: Partial<Task> & Pick<Task, "text">): Task {
  const owner = fields.owner ?? S.me;
  return newRecord("tasks", {
    owner,
    owners: owner ? [owner] : [],
    by: S.me,
    created: today(),
    dueSetAt: fields.due ? nowISO() : null,
    ...fields,
  });
}

/** Percent done. A finished task counts in full, whatever its progress said. */
export const progressOf = ({ done, prog }: Pick<Task, "done" | "prog">): number => (done ? 100 : prog || 0);

/** The same for several tasks together, as a whole number. */
export const meanProgress = (tasks: readonly Task[]): number =>
  tasks.length ? Math.round(sum(tasks.map(progressOf)) / tasks.length) : 0;

const PUSHES_KEPT = 10;

/** Within its first day a date is still being planned; moving it later after that is a postponement. */
const isSettled = ({ dueSetAt }: Task): boolean => !!dueSetAt && clock() - Date.parse(dueSetAt) > DAY_MS;

function countPush(task: Task, from: string, to: string): void {
  task.pushes = (task.pushes ?? 0) + 1;
  task.pushDays = (task.pushDays ?? 0) + dDiff(from, to);
  task.pushLog = [...(task.pushLog ?? []), { at: nowISO(), from, to }].slice(-PUSHES_KEPT);
}

/**
 * Moves a task to other days and counts it when that postpones the work. Like `completeTask` it edits the record
 * it is given and neither draws nor saves: call it inside `change("tasks", id, (task) => …)`, which does both and
 * says what became of it.
 */
export function setTaskRange(task: Task, start?: string | null, due?: string | null): Task {
  const before = tEnd(task);
  if (before && due && due > before && isSettled(task)) countPush(task, before, due);
  task.start = start || null;
  task.due = due || start || null;
  if (task.due !== before) task.dueSetAt = nowISO();
  return task;
}

/** Finishes a task today. Gives how many days early that is; negative when late. */
export function completeTask(task: Task): number {
  const planned = tEnd(task);
  task.done = today();
  task.prog = 100;
  task.earlyDays = planned ? dDiff(task.done, planned) : 0;
  return task.earlyDays;
}

/** The same, unless it is finished already: the first day counts. For `conclude`. */
export const completeOpen = (task: Task): number => (task.done ? (task.earlyDays ?? 0) : completeTask(task));

export interface TaskQuality {
  doneAll: Task[];
  early: Task[];
  onTime: Task[];
  late: Task[];
  pushed: Task[];
  pushTotal: number;
  pushDays: number;
  /** Finished tasks that had a date to be measured by. */
  rated: number;
  /** Whole percent of the rated ones. */
  earlyRate: number;
  lateRate: number;
}

const sum = (numbers: readonly number[]): number => numbers.reduce((total, one) => total + (one || 0), 0);

/** How a person keeps dates, over the tasks of which they are the main owner. */
export function taskQuality(
  staffId: string,
  own: readonly Task[] = DB.tasks.filter(({ owner }) => owner === staffId),
): TaskQuality {
  const doneAll = own.filter(({ done }) => done);
  const doneBy = (fits: (done: string, planned: string) => boolean) =>
    doneAll.filter((task) => {
      const planned = tEnd(task);
      return !!task.done && !!planned && fits(task.done, planned);
    });
  const early = doneBy((done, planned) => done < planned);
  const onTime = doneBy((done, planned) => done === planned);
  const late = doneBy((done, planned) => done > planned);
  const pushed = own.filter(({ pushes }) => pushes > 0);
  const rated = early.length + onTime.length + late.length;
  const rate = (tasks: readonly Task[]) => (rated ? Math.round((tasks.length / rated) * 100) : 0);
  return {
    doneAll,
    early,
    onTime,
    late,
    pushed,
    pushTotal: sum(pushed.map(({ pushes }) => pushes)),
    pushDays: sum(pushed.map(({ pushDays }) => pushDays)),
    rated,
    earlyRate: rate(early),
    lateRate: rate(late),
  };
}
