import type { Project, Task } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { findOrTell } from "../../core/records/missing";
import { change, saveText, stands } from "../../core/records/save";
import { find } from "../../core/store";
import { logAct } from "../../domain/acts";
import { syncProjectToGCal, syncTaskToGCal } from "../../domain/calendar";
import { daysOfTasks, tasksOf, timelineOf } from "../../domain/projects/work";
import { myTask, taskToChange } from "../../domain/tasks/own";
import { setTaskRange } from "../../domain/tasks/task";
import { inOrder, tEnd, urgColor } from "../../domain/tasks/work";
import { dayFor } from "../../ui/fields/date-fields";
import { idOf } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";

function timeline(project: Project, tasks: readonly Task[]): Markup {
  const line = timelineOf(project, tasks);
  if (!line) return nothing;
  const lanes = Math.max(1, ...line.bars.map(({ lane }) => lane + 1));
  const bar = ({ task, left, width, lane }: (typeof line.bars)[number]): Markup =>
    html`<button type="button" class="tbar ${task.done && "done"}" style="--from:${left};--days:${width};--lane:${lane};--k:${urgColor(task)}" data-a="task" data-id="${task.id}" title="${task.text}"><span class="one">${task.text}</span></button>`;
  const days = ([line.first, line.last] as const).map(
    (day) => html`<span>${day.slice(5).replace("-", ".")}</span>`,
  );
  return html`<div class="week slim days below" style="--cols:100;--lanes:${lanes}">${
    line.now !== undefined && html`<span class="days-now" style="--at:${line.now}%" title="오늘"></span>`
  }${line.bars.length ? line.bars.map(bar) : html`<p class="nil days-nil">기한이 정해진 업무가 없어요</p>`}</div>
    <div class="ends cap">${days}</div>`;
}

function undated(tasks: readonly Task[]): Markup {
  const open = tasks.filter((task) => !tEnd(task));
  if (!open.length) return nothing;
  // Only who works on a task gives it a day.
  const row = (task: Task): Markup => html`<li class="it slim" data-id="${task.id}">
    <button type="button" class="grow it-t one" data-a="task">${task.text}</button>${
      myTask(task) &&
      html`<input type="date" class="field sm fit" name="task-day" id="pj-day-${task.id}" max="9999-12-31" aria-label="${task.text} 기한">`
    }</li>`;
  return html`<h4 class="lbl">기한 미지정 ${open.length} <span class="note">날짜를 정하면 위 타임라인에 올라와요</span></h4><ul>${open.map(row)}</ul>`;
}

export function periodPart(project: Project, tasks: readonly Task[]): Markup {
  const day = (name: "start" | "due", label: string): Markup =>
    html`<input type="date" class="field sm fit" name="${name}" id="pj-${name}" max="9999-12-31" value="${project[name]}" aria-label="${label}">`;
  return html`<section class="part beside">
    <header class="part-h"><h3 class="part-t">기간</h3><p class="cap">업무들을 이 안에 배치해요</p></header>
    <div class="grow"><div class="row">${day("start", "시작")} – ${day("due", "마감")}
      <button type="button" class="btn sm right" data-a="fit-tasks" title="업무 기한에 맞춰 자동으로">업무에 맞추기</button></div>
      ${timeline(project, tasks)}${undated(tasks)}</div></section>`;
}

async function setPeriod(id: string, start: string, due: string): Promise<void> {
  const project = findOrTell("projects", id);
  if (!project) return;
  const [first, last] = inOrder(start, due);
  const before = project.due;
  if (first === (project.start || null) && last === before) return;
  const { title, crm } = project;
  const outcome = await change("projects", id, (one) => void Object.assign(one, { start: first, due: last }));
  if (!stands(outcome)) return;
  void syncProjectToGCal({ id });
  if (last !== before) void logAct("memo", { crm, proj: id, title: "마감 변경", desc: `${title} → ${last}` });
}

export function fitToTasks(id: string): void {
  const days = daysOfTasks(tasksOf(id));
  if (days) void setPeriod(id, ...days);
  else toast("기한이 정해진 업무가 없어요");
}

async function setTaskDay(id: string, day: string): Promise<void> {
  const task = taskToChange(id);
  if (!task) return;
  const { text } = task;
  const outcome = await change("tasks", id, (one) => setTaskRange(one, day, day));
  if (!stands(outcome)) return;
  void syncTaskToGCal({ id });
  toast(saveText(outcome, `"${text}" 기한을 ${day} 로 정했어요`));
}

/**
 * The last day that changed places with the other one. Whoever puts off a project writes its new start first, behind the
 * old end: once they write that too, the start is where they wrote it.
 */
let swapped: { id: string; day: string } | undefined;

/** A day that the person has chosen in the sheet of a project. */
export function takeDay(id: string, field: HTMLInputElement): void {
  const project = find("projects", id);
  if (!project) return;
  if (field.name === "task-day") {
    const day = dayFor(field, "");
    if (day) void setTaskDay(idOf(field), day);
    return;
  }
  const isStart = field.name === "start";
  const [now, other] = isStart ? [project.start, project.due] : [project.due, project.start];
  const day = dayFor(field, now ?? "");
  if (day === undefined) return;
  if (day || isStart) {
    const beside = (swapped?.id === id && swapped.day === now ? now : other) ?? "";
    const [start, due] = isStart ? [day, beside] : [beside, day];
    swapped = due && start > due ? { id, day } : undefined;
    void setPeriod(id, start, due);
  } else toast("마감일은 비울 수 없어요");
  // The days may have changed places, or stayed as they were. What the project has is nothing that closing could lose.
  field.defaultValue = field.value = find("projects", id)?.[field.name as "start" | "due"] ?? "";
}
