import type { Task } from "../../../../../contracts";
import { ago } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { 조사 } from "../../base/korean";
import { featureHidden } from "../../core/access";
import { personName, politeName, taskMembers } from "../../core/people";
import { find } from "../../core/store";
import { progressOf } from "../../domain/tasks/task";
import { KIND, minutesName, PRIO, rangeTxt, tEnd, timeTxt } from "../../domain/tasks/work";
import { av } from "../../pieces/people";
import { icon } from "../../ui/drawing/icons";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { taskReqModal } from "./request-dialog";

const pair = (name: string, value: Markup | string | undefined): Markup =>
  value ? html`<dt class="kv-k">${name}</dt><dd>${value}</dd>` : nothing;

function facts(task: Task): Markup {
  const others = taskMembers(task).slice(1);
  return html`<dl class="kv">
    ${pair("맡은 사람", html`<span class="who">${av(task.owner, "sm")}${personName(task.owner)}</span>`)}
    ${pair("함께", others.map(personName).join(" · "))}
    ${pair("기간", rangeTxt(task) || "미지정")}
    ${pair("몇 시", timeTxt(task))}
    ${pair("성격", task.kind ? KIND[task.kind].label : "")}
    ${pair("긴급도", PRIO[task.prio]?.label)}
    ${pair("프로젝트", find("projects", task.proj)?.title)}
    ${pair("진행", `${progressOf(task)}%`)}
  </dl>`;
}

const checklist = ({ subs }: Task): Markup =>
  html`<h3 class="lbl">체크리스트</h3><ul class="checks">${subs.map(
    ({ t, done }) =>
      html`<li class="check ${done && "done"}"><span class="chk ${done && "on"}">${icon("check")}</span><span class="tx-t">${t}</span></li>`,
  )}</ul>`;

/** A colleague's task: everything can be read, and the way to a change is a request. */
export function taskViewModal(id: string): void {
  const task = find("tasks", id);
  if (!task) return;
  const owner = politeName(task.owner);
  const { minutes, memo } = task;
  const requests = !featureHidden("taskRequest");
  const sheet = openModal(html`
    <h2 class="mdl-t">${task.text}</h2><p class="mdl-s">${owner} 업무예요 — 보기만 됩니다</p>
    ${facts(task)}
    ${!!task.subs?.length && checklist(task)}
    ${
      !!minutes?.body &&
      html`<h3 class="lbl">${minutesName(task.kind)} <span class="note">${조사(politeName(minutes.by), "이")} ${ago(minutes.at)} 적음</span></h3><p class="lines">${minutes.body}</p>`
    }
    ${!!memo && html`<h3 class="lbl">메모</h3><p class="lines">${memo}</p>`}
    ${requests && !!find("staff", task.owner) && html`<p class="hint">바꿔야 할 것이 있으면 아래로 부탁하세요 — ${조사(owner, "이")} 수락하면 그분 업무로 등록됩니다.</p>`}
    <div class="mdl-f">${closeButton()}
      ${requests && html`<button type="button" class="btn pri" id="tv-req" data-a="ask" data-focus>업무 요청으로 부탁하기</button>`}</div>`);
  wireActions(sheet, {
    ask() {
      closeModal();
      taskReqModal({
        to: task.owner,
        text: task.text,
        due: tEnd(task),
        prio: task.prio || "normal",
        proj: task.proj,
      });
    },
  });
}
