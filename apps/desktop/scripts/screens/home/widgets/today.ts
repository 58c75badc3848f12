import type { Staff, Task, TaskRequest } from "../../../../../../contracts";
import { addDays, bySigns, dDiff, today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { featureHidden } from "../../../core/access";
import { hooks } from "../../../core/hooks";
import { isMember, politeName } from "../../../core/people";
import { isOutdated } from "../../../core/records/sync";
import { isOpen } from "../../../core/render";
import { DB, S } from "../../../core/store";
import { REQ_MINE } from "../../../domain/tasks/requests";
import { av } from "../../../pieces/people";
import { icon } from "../../../ui/drawing/icons";
import { waitNote } from "../../../ui/lists/empty";
import { colleagues, recipient } from "../quick-entry";
import type { QuickField } from "../state";
import { scroller, widgetHead } from "./parts";

const TASKS = 6;
const REQUESTS = 3;

/** One's own open tasks that are due by tomorrow or on no day, the first due on top. */
function dueSoon(): Task[] {
  const tomorrow = addDays(today(), 1);
  const dayOf = ({ due }: Task): string => due ?? "9999";
  return DB.tasks
    .filter((task) => !task.done && (!task.due || task.due <= tomorrow) && isMember(task, S.me))
    .sort((a, b) => bySigns(dayOf(a), dayOf(b)));
}

function dueText({ due }: Task): Markup | false {
  if (!due) return false;
  const days = dDiff(today(), due);
  if (days < 0) return html`<span class="soon">${-days}일 지남</span>`;
  return days ? html`<span class="note">내일</span>` : html`<span class="strong">오늘</span>`;
}

const taskRow = (task: Task): Markup => html`<li class="it slim" data-id="${task.id}">
  <button type="button" class="chk" data-a="tick" title="다 했어요" aria-label="${task.text} 다 했어요">${icon("check")}</button>
  <button type="button" class="grow one strong" data-a="open">${task.text}</button>${dueText(task)}</li>`;

function requestRow({ id, by, text, due }: TaskRequest): Markup {
  const about = dotted(`${politeName(by)} 요청`, due && `${due.slice(5)} 까지`);
  return html`<li class="it slim" data-id="${id}">${av(by)}
    <span class="grow"><span class="it-t one">${text}</span><span class="it-s one">${about}</span></span>
    ${hooks.taskReqAccept && html`<button type="button" class="btn sm" data-a="accept">받기</button>`}</li>`;
}

function list(tasks: readonly Task[]): Markup {
  const more = tasks.length - TASKS;
  const asked = featureHidden("taskRequest") ? [] : REQ_MINE();
  return html`${
    tasks.length
      ? html`<ul class="unfolds">${tasks.slice(0, TASKS).map(taskRow)}</ul>`
      : isOutdated("tasks")
        ? waitNote()
        : html`<p class="nil">오늘 볼 업무가 없어요. 아래에 적으면 바로 추가됩니다.</p>`
  }${
    more > 0 &&
    html`<div class="it slim"><button type="button" class="link" id="home-more" data-a="go" data-to="tasks">그리고 ${more}건 더</button></div>`
  }${asked.length > 0 && html`<h3 class="cap">받은 요청 ${asked.length}</h3><ul>${asked.slice(0, REQUESTS).map(requestRow)}</ul>`}`;
}

const field = (id: QuickField, label: string, hint: string, off = false): Markup =>
  html`<input class="field grow" id="${id}" value="${S.qwTyped?.[id]}" maxlength="200" autocomplete="off" spellcheck="false" placeholder="${hint}" aria-label="${label}"${off && html` disabled`}>`;

function quickRequest(): Markup {
  const to = recipient();
  const face = ({ id, name }: Staff): Markup =>
    html`<button type="button" class="chip sm qw-who-i ${id === to?.id && "on"}" id="qw-who-${id}" data-a="whom" data-id="${id}" aria-pressed="${String(id === to?.id)}">${av(id, "sm")}${name}</button>`;
  const team = colleagues();
  // Beside them, the name of whoever is chosen would push the others from under the pointer.
  return html`<div><h3 class="cap">업무 요청${to && ` · ${to.name}님에게`}</h3>${
    team.length
      ? html`<div class="strip">${team.map(face)}</div>`
      : html`<span class="note">요청할 팀원이 없어요</span>`
  }</div>
    <div class="row keep">${field("qw-r", "요청할 일", "요청할 일을 적고 엔터", !to)}<button type="button" class="btn" id="qw-ask" data-a="ask"${!to && html` disabled`}>요청</button></div>`;
}

/** What the day asks for, and the two shortest ways to more: a line for oneself, and one for a colleague. */
export function todaysTasks(): Markup {
  const tasks = dueSoon();
  const all =
    isOpen("tasks") &&
    html`<button type="button" class="btn quiet sm right out" id="home-all" data-a="go" data-to="tasks">모두 보기</button>`;
  // While the layout is being edited, the way out of that is the next step.
  return html`${widgetHead("오늘 할 일", tasks.length, all)}${scroller(list(tasks))}
    <div class="wgt-f"><div class="row keep">${field("qw-t", "할 일", "할 일을 적고 엔터 — 예) 내일까지 콘티")}<button type="button" class="btn ${!S.dashEdit && "pri"}" id="qw-add" data-a="add">추가</button></div>
      ${!featureHidden("taskRequest") && quickRequest()}</div>`;
}
