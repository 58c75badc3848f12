import type { Sketch } from "../../../../../contracts";
import { saveText } from "../../core/records/save";
import { changeMany, countOf, type EachOutcome, manyText } from "../../core/records/save-many";
import { find } from "../../core/store";
import { moveNotes } from "../../domain/sketches/bonds";
import { myTask, nudgeReq, taskToChange } from "../../domain/tasks/own";
import { toast } from "../../ui/layers/toast";
import { skGroup } from "./group-dialog";
import { dropEmptyProject } from "./leave-project";
import { skProject } from "./project-dialog";
import { chosen } from "./state";

const NOT_TAKEN = "서버가 받지 않아 빼지 못했어요";

/** The one thing that can be made of the notes that are chosen. */
interface Bundling {
  label: string;
  hint?: string;
  run(): void;
}

const titleOf = (project: string): string => find("projects", project)?.title ?? "";

/** Notes become a task, tasks a project, and what is together already is taken apart. */
export function bundlingOf(notes: readonly Sketch[]): Bundling {
  const taskIds = [...new Set(notes.flatMap(({ used }) => used ?? []))];
  const [taskId] = taskIds;
  if (!taskId) return { label: "업무로 묶기", run: () => skGroup(notes.map(({ id }) => id)) };
  if (taskIds.length === 1) {
    const loose = notes.filter(({ used }) => !used);
    if (loose.length) return { label: "여기에 넣기", run: () => void addTo(taskId, loose) };
    return { label: "묶음 풀기", run: () => void unbind(taskId, notes) };
  }
  const projects = new Set(taskIds.map((id) => find("tasks", id)?.proj || ""));
  const [project, other] = [...projects].filter(Boolean);
  if (!project || other) return { label: "프로젝트로 묶기", run: () => skProject(taskIds) };
  const title = titleOf(project);
  return projects.size === 1
    ? { label: "프로젝트 풀기", hint: `${title} 에서 빼기`, run: () => void takeOut(taskIds, project) }
    : { label: "프로젝트에 넣기", hint: `${title} 에 넣기`, run: () => void putInto(taskIds, project) };
}

/** Moves those still there. When one of them is a colleague's, the person hears so, and all stay where they are. */
async function moveTasks(ids: readonly string[], project: string | null): Promise<EachOutcome | undefined> {
  const tasks = ids.flatMap((id) => find("tasks", id) ?? []);
  const theirs = tasks.find((task) => !myTask(task));
  if (theirs) nudgeReq(theirs);
  if (theirs || !tasks.length) return undefined;
  chosen().clear();
  const moved = tasks.map(({ id }) => id);
  return changeMany((step) =>
    step.change("tasks", moved, (task) => {
      task.proj = project;
    }),
  );
}

async function putInto(taskIds: readonly string[], project: string): Promise<void> {
  if (!find("projects", project)) return;
  const title = titleOf(project);
  const each = await moveTasks(taskIds, project);
  if (!each) return;
  toast(
    manyText(each, { unit: "건" }, (count, isAll) => `${isAll ? "" : `${count}을 `}"${title}" 에 넣었어요`),
  );
}

async function takeOut(taskIds: readonly string[], project: string): Promise<void> {
  const title = titleOf(project);
  const each = await moveTasks(taskIds, null);
  if (!each) return;
  if (countOf(each, "taken") === each.size) await dropEmptyProject(project);
  const from = title ? `"${title}" 에서` : "프로젝트에서";
  const words = { unit: "건", refused: NOT_TAKEN };
  toast(manyText(each, words, (count, isAll) => `${isAll ? "" : `${count}을 `}${from} 뺐어요`));
}

async function unbind(taskId: string, notes: readonly Sketch[]): Promise<void> {
  if (find("tasks", taskId) && !taskToChange(taskId)) return;
  chosen().clear();
  toast(saveText(await moveNotes(notes, null), "묶음에서 뺐어요", NOT_TAKEN));
}

async function addTo(taskId: string, notes: readonly Sketch[]): Promise<void> {
  const task = taskToChange(taskId);
  if (!task) return;
  const { text } = task;
  chosen().clear();
  toast(saveText(await moveNotes(notes, taskId), `"${text}" 에 넣었어요`));
}
