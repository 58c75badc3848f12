import type { Task } from "../../../../../contracts";
import { written } from "../../base/contact";
import { isDay, nowISO } from "../../base/dates";
import { dotted, 조사 } from "../../base/korean";
import { dateCell } from "../../base/table";
import { DB, find, S } from "../../core/store";
import { syncTaskToGCal } from "../../domain/calendar";
import { currentFirst } from "../../domain/current";
import { myTask } from "../../domain/tasks/own";
import { newTask } from "../../domain/tasks/task";
import { inOrder } from "../../domain/tasks/work";
import { importModal } from "../../tools/import";
import type { Cells, ImportSpec } from "../../tools/import/spec";
import { unknownNames, unreadWords } from "../../tools/import/unread";

const dayIn = (cell: string | undefined): string => {
  const day = dateCell(cell);
  return isDay(day) ? day : "";
};

/** An import hands out no urgent work. */
const PRIOS: Readonly<Record<string, Task["prio"]>> = { low: "low", normal: "normal", high: "high" };
/** A customer's projects may have one name, year after year: a task stays with its own, a new one belongs to the latest. */
function projectNamed(title: string | undefined, linked: string | null = null): string | null {
  if (!title || find("projects", linked)?.title === title) return linked;
  return currentFirst(DB.projects.filter((project) => project.title === title))[0]?.id ?? linked;
}

/** Tasks from a table. What is done and how far stays as it is: a table is older than the screen. */
export const taskImport: ImportSpec<"tasks"> = {
  key: "tasks",
  n: "업무",
  sheet: "tasks",
  keyLabel: "업무 이름",
  required: ["text"],
  fields: {
    text: ["업무", "업무명", "할 일", "제목"],
    owner: ["담당자", "담당"],
    start: ["시작일", "시작"],
    due: ["마감일", "마감", "기한"],
    prio: ["우선순위", "중요도"],
    proj: ["프로젝트"],
  },
  shows: { proj: ({ proj }) => find("projects", proj)?.title },
  keyOf: ({ text }) => written(text).toLowerCase(),
  mayChange: myTask,
  warn(lines) {
    const cells = (field: string) => lines.map((line) => line[field]);
    const days = unreadWords([...cells("start"), ...cells("due")], (day) => !!dayIn(day));
    return dotted(
      days && `날짜 ${조사(days, "는")} 읽지 못해 넣지 않아요`,
      unknownNames(
        "담당자",
        cells("owner"),
        DB.staff.map(({ name }) => name),
      ),
      unknownNames(
        "프로젝트",
        cells("proj"),
        DB.projects.map(({ title }) => title),
      ),
    );
  },
  async news(changed) {
    for (const [before, after] of changed) if (before.due !== after.due) void syncTaskToGCal(after);
    return "";
  },
  apply(task, { start, due, prio, proj }: Cells) {
    const [first, last] = [dayIn(start), dayIn(due)];
    if (first) task.start = first;
    if (last && last !== task.due) {
      task.due = last;
      task.dueSetAt = nowISO();
    }
    task.prio = PRIOS[prio ?? ""] ?? task.prio;
    task.proj = projectNamed(proj, task.proj);
  },
  make({ text = "", owner, start, due, prio, proj }: Cells) {
    const person = DB.staff.find(({ id, name }) => name === owner && id !== S.me);
    const [first, last] = inOrder(dayIn(start), dayIn(due));
    const task = newTask({
      text,
      owners: person ? [S.me, person.id] : [S.me],
      start: first,
      due: last,
      prio: PRIOS[prio ?? ""] ?? "normal",
      proj: projectNamed(proj),
    });
    // The import puts the task into the list after this; the calendar asks for it there.
    if (task.due) setTimeout(() => syncTaskToGCal(task));
    return task;
  },
};

export const importTasks = (): void => importModal(taskImport);
