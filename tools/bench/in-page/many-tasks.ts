import { addDays, today } from "../../../apps/desktop/scripts/base/dates";
import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { newTask } from "../../../apps/desktop/scripts/core/tasks";

/** Shows the task list of somebody with so many tasks, some weeks behind and some ahead, ready to type into. */
export function showTasks(count: number): void {
  DB.tasks = Array.from({ length: count }, (_, at) => {
    const start = addDays(today(), (at % 40) - 20);
    const [proj, crm] = [DB.projects[at % DB.projects.length], DB.crm[at % DB.crm.length]];
    const due = addDays(start, 2);
    return newTask({
      text: `${at}번째 촬영 콘티 확인`,
      start,
      due,
      proj: proj?.id ?? null,
      crm: crm?.id ?? null,
    });
  });
  S.route = "tasks";
  render();
  document.querySelector<HTMLElement>("#qa")?.focus();
}
