import type { Leave, Project, Task } from "../../../../../contracts";
import { dDiff, KO_DAY, parseD, today } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { canLeaveWhy } from "../../core/access";
import { hooks } from "../../core/hooks";
import { personName, taskMembers } from "../../core/people";
import { DB, find, S } from "../../core/store";
import { projPeople, workByProject } from "../../domain/projects/work";
import { progressOf } from "../../domain/tasks/task";
import { ddCls, ddTxt, rangeTxt, tEnd, timeTxt, tSpan, tStart, urgColor } from "../../domain/tasks/work";
import { covers, leaveDays } from "../../domain/team/leave";
import { chanOf } from "../../domain/words";
import { av, avs } from "../../pieces/people";
import { stTag } from "../../pieces/tags";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { isInCalendar, isTeam } from "./month";

/** The reason for leave is for the person and for who plans with it. */
function leaveRow(leave: Leave): Markup {
  const { staff, kind, note } = leave;
  const reason = (staff === S.me || canLeaveWhy()) && note;
  const days = Math.ceil(leaveDays(leave));
  return html`<li class="it slim"><span class="state">${av(staff)}</span><span class="grow"><span class="it-t one">${personName(staff)}</span><span class="it-s">${dotted(kind || "휴가", reason)}</span></span>
    <span class="note">${days > 1 ? `${days}일` : "하루"}</span></li>`;
}

function projectRow(project: Project, tasks: readonly Task[]): Markup {
  const { id, title, due, crm, brand, channel, status } = project;
  const days = dDiff(today(), due ?? "");
  const about = dotted(find("crm", crm)?.brand || brand, chanOf(channel)?.name);
  return html`<li><button type="button" class="it tap slim" data-a="project" data-id="${id}">
    <span class="state dd ${ddCls(days)}">${ddTxt(days)}</span>
    <span class="grow"><span class="it-t one">${title}</span><span class="it-s one">${about}</span></span>
    ${avs(projPeople(project, tasks))}${stTag(status)}</button></li>`;
}

function taskRow(task: Task): Markup {
  const span = tSpan(task);
  const when = dotted(timeTxt(task), rangeTxt(task), span > 1 && `${span}일`);
  return html`<li class="it slim ${task.done && "done"}"><span class="state">${avs(taskMembers(task), "sm", 3)}</span>
    <span class="grow"><span class="it-t one">${task.text}</span><span class="it-s">${when}</span></span>
    <span class="dot" style="--k:${urgColor(task)}"></span><span class="note prog-n">${progressOf(task)}%</span></li>`;
}

const part = (name: string, rows: readonly Markup[]): Markup =>
  html`<h3 class="lbl">${name} <span class="note">${rows.length}</span></h3>${rows.length ? html`<ul>${rows}</ul>` : html`<p class="nil">없음</p>`}`;

/** Everything of one day, for the people whom the calendar shows. */
export function dayModal(day: string): void {
  const date = parseD(day);
  const leaves = DB.leaves.filter((leave) => covers(leave, day) && isInCalendar.leave(leave));
  const projects = DB.projects.filter((project) => project.due === day && isInCalendar.project(project));
  const tasks = DB.tasks.filter((task) => {
    const [start, end] = [tStart(task), tEnd(task)];
    return !!start && !!end && start <= day && day <= end && isInCalendar.task(task);
  });
  const workOf = workByProject();
  const sheet = openModal(html`
    <h2 class="mdl-t">${date.getMonth() + 1}월 ${date.getDate()}일 (${KO_DAY[date.getDay()]})</h2>
    <p class="mdl-s">${isTeam() ? "팀 일정" : "내 일정"}</p>
    ${leaves.length ? part("휴가", leaves.map(leaveRow)) : nothing}
    ${part(
      "업로드 · 마감",
      projects.map((project) => projectRow(project, workOf(project.id).tasks)),
    )}
    ${part("업무", tasks.map(taskRow))}
    <div class="mdl-f">${closeButton()}${
      hooks.taskModal && html`<button type="button" class="btn pri" data-a="add">이 날짜에 업무 추가</button>`
    }</div>`);
  wireActions(sheet, {
    project(id) {
      closeModal();
      hooks.projSheet?.(id);
    },
    add() {
      closeModal();
      hooks.taskModal?.(null, { start: day, due: day });
    },
  });
}
