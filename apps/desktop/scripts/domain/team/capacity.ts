import type { Brand, Project, Task } from "../../../../../contracts";
import { dDiff, today } from "../../base/dates";
import { listBy } from "../../base/numbers";
import { DB } from "../../core/store";
import { isOnHold } from "../brands/brands";
import { meanProgress, type TaskQuality, taskQuality } from "../tasks/task";
import { tEnd } from "../tasks/work";
import type { Word } from "../words";

export type Health = "ok" | "warn" | "bad";

export const HEALTH: Record<Health, Word> = {
  ok: ["안정", "ok"],
  warn: ["주의", "warn"],
  bad: ["과부하", "bad"],
};

/** How much somebody has to do, and how it goes. */
export interface Capacity {
  open: Task[];
  overdue: Task[];
  /** Finished within a week. */
  recent: Task[];
  /** Whole percent of the open tasks; nothing without any. */
  progress: number | null;
  kept: TaskQuality;
  /** Mean days from the planned end to the real one, and the other way round. */
  lateDays: number;
  earlyDays: number;
  /** Mean days since the open tasks were made. */
  carried: number;
  projects: Project[];
  brands: Brand[];
  health: Health;
}

const RECENT_DAYS = 7;

const mean = (numbers: readonly number[]): number =>
  numbers.length ? Math.round(numbers.reduce((sum, one) => sum + one, 0) / numbers.length) : 0;

/** Days by which a task was finished after its planned end. */
export const daysLate = (task: Task): number => dDiff(tEnd(task) ?? "", task.done ?? "");

/** What is over weighs most, then what was put off; good habits take a little off. */
function healthOf({ overdue, kept, carried }: Pick<Capacity, "overdue" | "kept" | "carried">): Health {
  const score =
    overdue.length * 3 + kept.pushTotal * 1.5 + kept.lateRate / 20 + carried / 3 - kept.earlyRate / 25;
  return score < 2 ? "ok" : score < 5 ? "warn" : "bad";
}

/** How it stands with anybody, for screens that show all of them: what there is is gone through once. */
export function capacities(): (staffId: string) => Capacity {
  const tasks = listBy(DB.tasks, ({ owner }) => owner);
  const projects = listBy(DB.projects, ({ assignee }) => assignee);
  const brands = listBy(DB.crm, ({ owner }) => owner);
  return (id) => capacityIn(id, tasks(id), projects(id), brands(id));
}

export const capacityOf = (staffId: string): Capacity => capacities()(staffId);

function capacityIn(
  staffId: string,
  own: readonly Task[],
  projects: readonly Project[],
  brands: readonly Brand[],
): Capacity {
  const now = today();
  const open = own.filter(({ done }) => !done);
  const kept = taskQuality(staffId, own);
  const figures = {
    open,
    kept,
    overdue: open.filter((task) => (tEnd(task) ?? now) < now),
    recent: own.filter(({ done }) => !!done && dDiff(done, now) <= RECENT_DAYS),
    progress: open.length ? meanProgress(open) : null,
    lateDays: mean(kept.late.map(daysLate)),
    earlyDays: mean(kept.early.map((task) => -daysLate(task))),
    carried: mean(open.map(({ created }) => dDiff(created, now))),
    projects: projects.filter(({ status }) => status !== "done"),
    brands: brands.filter((brand) => !isOnHold(brand)),
  };
  return { ...figures, health: healthOf(figures) };
}
