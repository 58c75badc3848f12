import type { Project, Task } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { isMember, taskMembers } from "../../core/people";
import { DB, find, S } from "../../core/store";
import {
  isFinished,
  type ProjectWork,
  projectDue,
  projectsByDue,
  projPeople,
  tasksByEnd,
  workByProject,
} from "../../domain/projects/work";
import { dueMark, tEnd } from "../../domain/tasks/work";
import { avs } from "../../pieces/people";
import { stTag } from "../../pieces/tags";
import { icon } from "../../ui/drawing/icons";
import { longList } from "../../ui/lists/long-list";
import { partDone } from "./card";
import { isProjectShown, LOOSE_TASKS } from "./state";

const CHECK = icon("check");

function checklist({ subs }: Task): Markup {
  const part = partDone(subs);
  if (!part) return nothing;
  const percent = Math.round((subs.filter(({ done }) => done).length / subs.length) * 100);
  return html`<span class="prog" style="--p:${percent}%"><span class="prog-b"></span>${part}</span>`;
}

function taskLine(task: Task): Markup {
  const { text, cls } = dueMark(task);
  return html`<li class="trow ${task.done && "done"}" data-id="${task.id}"><button type="button" class="pj-task" data-a="task">
    <span class="chk ${task.done && "on"}">${CHECK}</span><span class="tx-t one grow">${task.text}</span>
    ${checklist(task)}${avs(taskMembers(task))}<span class="dd note pj-day ${!task.done && cls}">${!!tEnd(task) && text}</span></button></li>`;
}

const parted = (tasks: readonly Task[]): [dated: Task[], undated: Task[]] => [
  tasksByEnd(tasks.filter(tEnd)),
  tasks.filter((task) => !tEnd(task)),
];

function taskLines(tasks: readonly Task[]): Markup {
  if (!tasks.length) return html`<p class="nil pj-nil">아직 업무가 없어요</p>`;
  const [dated, undated] = parted(tasks);
  return html`<ul>${dated.map(taskLine)}${
    undated.length > 0 &&
    html`<li class="cap pj-part">기한 미지정 ${undated.length}</li>${undated.map(taskLine)}`
  }</ul>`;
}

/** The whole head folds a block; its name does by keyboard. */
const foldButton = (isOpen: boolean, name: string): Markup =>
  html`<button type="button" class="pj-fold" data-a="fold" aria-expanded="${String(isOpen)}">${icon(isOpen ? "chevron-down" : "chevron-right", "s")}<span class="strong">${name}</span></button>`;

const ADD = html`<button type="button" class="ib sm" data-a="add-task" title="이 프로젝트에 업무 추가" aria-label="이 프로젝트에 업무 추가">${icon("plus")}</button>`;
const MORE = html`<button type="button" class="ib sm" data-a="open" title="자세히" aria-label="자세히">${icon("arrow-right")}</button>`;

function block(project: Project, { tasks, done }: ProjectWork): Markup {
  const { id, title, brand, status } = project;
  const isOpen = !S.schShut?.includes(id);
  const { text, cls } = projectDue(project);
  return html`<li data-id="${id}">
    <div class="group-h tap" data-p="${id}" data-a="fold">${foldButton(isOpen, title)}
      ${!!brand && html`<span class="note">${brand}</span>`}<span class="note">${done}/${tasks.length}</span>${stTag(status)}
      <span class="note dd ${cls}">${text}</span><span class="row keep right">${avs(projPeople(project, tasks))}<span class="row keep pj-acts">${ADD}${MORE}</span></span></div>
    ${isOpen && taskLines(tasks)}</li>`;
}

/** One's own open tasks that belong to no project. */
function loose(): Markup {
  const tasks = DB.tasks.filter((task) => !task.done && isMember(task, S.me) && !find("projects", task.proj));
  if (!tasks.length) return nothing;
  const isOpen = !S.schShut?.includes(LOOSE_TASKS);
  return html`<div class="card list below">
    <div class="group-h tap" data-id="${LOOSE_TASKS}" data-a="fold">${foldButton(isOpen, "프로젝트에 안 묶인 내 업무")}<span class="note">${tasks.length}</span></div>
    ${isOpen && html`<ul id="sch-loose">${longList("loose", parted(tasks).flat(), taskLine)}</ul>`}</div>`;
}

export const listedProjects = (): Project[] =>
  projectsByDue(
    DB.projects.filter((project) => isProjectShown(project) && (S.schDone || !isFinished(project))),
  );

export function projectList(projects: readonly Project[], empty: Markup): Markup {
  const workOf = workByProject();
  return html`${
    projects.length
      ? html`<ul class="card list" id="sch-list">${longList("projects", projects, (project) => block(project, workOf(project.id)))}</ul>`
      : empty
  }${loose()}`;
}
