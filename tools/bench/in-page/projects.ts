/*
 * Replaces projects and tasks in the store, spreads them over the staff already there, draws the
 * schedule in the asked mode and returns the times of its redraws.
 */
import { addDays, today } from "../../../apps/desktop/scripts/base/dates";
import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { newTask } from "../../../apps/desktop/scripts/core/tasks";
import { newProject } from "../../../apps/desktop/scripts/domain/projects/projects";
import { timeRedraws } from "./redraws";

/** A company with so many open projects and tasks, at one of the ways to look at them. */
export function redrawProjects(mode: "list" | "board" | "people", projects: number, tasks: number) {
  const people = DB.staff.map(({ id }) => id);
  // From 5 days ago to 54 days ahead, then over again.
  const day = (at: number): string => addDays(today(), (at % 60) - 5);
  DB.projects = Array.from({ length: projects }, (_, at) =>
    newProject({
      title: `${at}번째 캠페인`,
      brand: "보람상점",
      due: day(at),
      status: at % 2 ? "edit" : "plan",
      assignee: people[at % people.length] ?? null,
    }),
  );
  // Built after the projects, whose ids it reads. Tasks 0, 7 and 14 have no due date, and tasks 0,
  // 3 and 6 were done today.
  DB.tasks = Array.from({ length: tasks }, (_, at) =>
    newTask({
      text: `${at}번째 일`,
      due: at % 7 ? day(at) : null,
      done: at % 3 ? null : today(),
      owner: people[at % people.length] ?? "",
      proj: DB.projects[at % projects]?.id ?? null,
    }),
  );
  S.schMode = mode;
  S.route = "sched";
  render();
  return timeRedraws(() => document.querySelector("#view")?.innerHTML ?? "");
}
