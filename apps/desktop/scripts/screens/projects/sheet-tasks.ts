import type { Project, Task } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { dotted } from "../../base/korean";
import { featureHidden } from "../../core/access";
import { hooks } from "../../core/hooks";
import { personName, taskMembers, workerFor } from "../../core/people";
import { changeMany, manyText } from "../../core/records/save-many";
import { DB, find } from "../../core/store";
import { myTask } from "../../domain/tasks/own";
import { progressOf } from "../../domain/tasks/task";
import { rangeTxt, urgColor } from "../../domain/tasks/work";
import { av, avs } from "../../pieces/people";
import { icon } from "../../ui/drawing/icons";
import { searchPickMany } from "../../ui/fields/search-pick";
import { toast } from "../../ui/layers/toast";

function taskRow(task: Task): Markup {
  const members = taskMembers(task);
  const names = members.map(personName).join(" · ");
  return html`<li><button type="button" class="it tap slim ${task.done && "done"}" data-a="task" data-id="${task.id}">
    <span class="state">${avs(members, "sm", 3)}</span>
    <span class="grow"><span class="it-t one">${task.text}</span><span class="it-s one">${dotted(rangeTxt(task) || "기한 미지정", names)}</span></span>
    <span class="dot" style="--k:${urgColor(task)}"></span><span class="note prog-n">${progressOf(task)}%</span></button></li>`;
}

export const tasksPart = (tasks: readonly Task[]): Markup => html`<section class="part beside">
  <header class="part-h"><h3 class="part-t">포함된 업무 <span class="sec-n">${tasks.length}</span></h3></header>
  <div class="grow"><div class="row"><button type="button" class="btn sm" data-a="link-tasks">기존 업무 연결</button>${
    !featureHidden("taskRequest") &&
    html`<button type="button" class="btn sm" data-a="ask-task">남에게 요청</button>`
  }<button type="button" class="btn sm" data-a="add-task">${icon("plus", "s")}새 업무</button></div>
    <ul class="below">${tasks.map(taskRow)}</ul></div></section>`;

/** A task of a project, ready to be written. */
export function addTask(projectId: string): void {
  const project = find("projects", projectId);
  if (!project) return;
  const { id: proj, assignee, due } = project;
  hooks.taskModal?.(null, { proj, owner: workerFor(assignee), ...(due && { due }) });
}

/** It joins the project when the colleague accepts it. */
export function askForTask(projectId: string): void {
  const project = find("projects", projectId);
  if (project) hooks.taskReqModal?.({ proj: project.id, due: project.due });
}

/** One's own open tasks from elsewhere: those without a project first, then the newest. */
const linkable = ({ id }: Project): Task[] =>
  DB.tasks
    .filter((task) => task.proj !== id && !task.done && myTask(task))
    .sort((a, b) => Number(!!a.proj) - Number(!!b.proj) || (b.created ?? "").localeCompare(a.created ?? ""));

export async function linkTasks(id: string): Promise<void> {
  const project = find("projects", id);
  if (!project) return;
  const tasks = linkable(project);
  if (!tasks.length) {
    toast("연결할 업무가 없어요");
    return;
  }
  const entry = (task: Task) => {
    const other = find("projects", task.proj);
    const note = `${rangeTxt(task) || "기한 미지정"}${other ? ` · 현재 ${other.title}` : ""}`;
    return { value: task.id, label: task.text, note, lead: av(task.owner, "sm") };
  };
  const picked = await searchPickMany(`${project.title}에 업무 연결`, tasks.map(entry), {
    desc: "다른 프로젝트에 있던 업무는 이 프로젝트로 옮겨져요",
    empty: "결과가 없어요",
    ok: "연결",
    none: "연결할 업무를 골라주세요",
  });
  if (!picked) return;
  const each = await changeMany((step) =>
    step.change("tasks", picked, (task) => {
      task.proj = id;
    }),
  );
  toast(manyText(each, { unit: "건" }, (count) => `${count}을 연결했어요`));
}
