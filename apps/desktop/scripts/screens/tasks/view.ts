import type { TaskRequest } from "../../../../../contracts";
import { dDiff, today } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { featureHidden } from "../../core/access";
import { personName, politeName } from "../../core/people";
import { isOpen } from "../../core/render";
import { S } from "../../core/store";
import {
  groupByProject,
  type ProjectGroup,
  sortTasks,
  type TaskLists,
  taskLists,
} from "../../domain/tasks/lists";
import { REQ_MINE, REQ_SENT, reqFilesOf, untilText } from "../../domain/tasks/requests";
import { ddTxt, PRIO } from "../../domain/tasks/work";
import { filesUsable } from "../../pieces/file-rows";
import { av } from "../../pieces/people";
import { crmTag, requestTag } from "../../pieces/tags";
import { icon } from "../../ui/drawing/icons";
import { seg } from "../../ui/fields/segment";
import { emptyCard } from "../../ui/lists/empty";
import { longList } from "../../ui/lists/long-list";
import { boardView } from "./board";
import { findRelated, type Related, taskRow } from "./row";

const quickEntry = (): Markup => html`
  <div class="row card qa no-print">
    <input id="qa" class="qa-i" value="${S.taskLine}" maxlength="200" autocomplete="off" spellcheck="false" aria-label="할 일" placeholder="할 일을 적고 Enter · 예) 내일까지 콘티, 3일간 편집">
    <button type="button" class="btn quiet" id="qa-more">상세 설정</button>
    ${
      !featureHidden("taskCsvBulk") &&
      html`<button type="button" class="btn quiet" data-xp="tasks">CSV</button>
    <button type="button" class="btn" id="task-import">↑ 대량 올리기</button>`
    }
    <button type="button" class="btn pri" id="assign-t">새 업무</button>
  </div>`;

const section = (title: string, count: number, more?: Markup): Markup => html`
  <div class="sec"><h2 class="sec-t">${title}${count > 0 && html` <span class="sec-n">${count}</span>`}</h2>${more}</div>`;

/** The buttons of a request name it themselves: a row with an id is a task, for the chat and the screen guide too. */
const onRequest = (id: string, act: string, look: string, label: Markup | string, title?: string): Markup =>
  html`<button type="button" class="${look}" data-a="${act}" data-id="${id}"${title && html` title="${title}" aria-label="${title}"`}>${label}</button>`;

/** The sender finds it on every request of theirs, to attach the first file. */
function filesButton({ id, by }: TaskRequest): Markup {
  const count = filesUsable() ? reqFilesOf(id).length : 0;
  const shown = count || (filesUsable() && by === S.me);
  return shown ? onRequest(id, "req-files", "btn sm", `자료${count ? ` ${count}` : ""}`) : nothing;
}

function received(): Markup {
  const requests = featureHidden("taskRequest") ? [] : REQ_MINE();
  if (!requests.length) return nothing;
  const row = (request: TaskRequest): Markup => {
    const { id, by, text, prio, memo } = request;
    const about = [`${politeName(by)} 요청`, untilText(request), prio !== "normal" && PRIO[prio].label];
    return html`<li class="trow">${av(by)}
      <div class="tx">${onRequest(id, "req-open", "tx-t", text)}
        <div class="meta">${dotted(...about)}</div>${memo && html`<div class="note lines">${memo}</div>`}</div>
      ${filesButton(request)}${onRequest(id, "req-ok", "btn sm pri", "수락")}${onRequest(id, "req-no", "btn sm", "거절")}</li>`;
  };
  return html`${section("받은 업무 요청", requests.length, html`<span class="note">수락하면 내 업무로 등록돼요</span>`)}
    <ul class="card list">${requests.map(row)}</ul>`;
}

function sent(): Markup {
  if (featureHidden("taskRequest")) return nothing;
  const requests = REQ_SENT();
  const row = (request: TaskRequest): Markup => {
    const { id, to, text, due, status } = request;
    return html`<li class="trow">${av(to)}
      <div class="tx">${onRequest(id, "req-open", "tx-t", text)}
        <div class="meta">${politeName(to)}에게${due && ` · ${due.slice(5)} 까지`}</div></div>
      <span class="acts">${onRequest(id, "req-edit", "ib sm", icon("pencil"), "요청 고치기")}${onRequest(id, "req-cancel", "ib sm danger", icon("undo-2"), "요청 거두기")}</span>
      ${filesButton(request)}${requestTag(status)}</li>`;
  };
  return html`${section("업무 요청", requests.length, html`<span class="note">상대가 수락해야 그 사람 업무가 돼요</span>`)}
    <ul class="card list">${requests.map(row)}
      <li class="trow no-print"><button type="button" class="ask-new" id="req-t"><span class="it-i">${icon("plus")}</span><span><span class="it-t">요청할 업무 만들기</span><span class="it-s">팀원에게 부탁할 일을 적어 보내세요</span></span></button></li>
    </ul>`;
}

const SORTS = [
  { k: "manual", n: "기본" },
  { k: "proj", n: "프로젝트" },
  { k: "due", n: "마감순" },
  { k: "prio", n: "긴급도" },
];

function projectHead({ project, tasks, done, all }: ProjectGroup): Markup {
  const part = html`<span class="note">${Math.round((done / all) * 100)}% · ${done}/${all}</span>`;
  const count = html`<span class="note">${tasks.length}건</span>`;
  if (!project)
    return html`<div class="group-h"><span class="strong">프로젝트 없음</span>${part}${count}</div>`;
  const { id, title, due, assignee } = project;
  const days = due ? dDiff(today(), due) : 99;
  const look = days < 0 ? "soon" : days <= 2 ? "dd warn" : "";
  return html`<div class="group-h" data-id="${id}">
    ${
      isOpen("sched")
        ? html`<button type="button" class="link" data-a="goproj" data-goproj="${id}">${title}</button>`
        : html`<span class="strong">${title}</span>`
    }${crmTag(project)}${part}
    ${due && html`<span class="note ${look}">${ddTxt(days)}</span>`}
    ${assignee && assignee !== S.me && html`<span class="note">${personName(assignee)}</span>`}${count}
    <button type="button" class="btn sm quiet right" data-a="addto" data-addto="${id}">${icon("plus", "s")}업무 추가</button></div>`;
}

const HOW_TO_ADD = "위 칸에 적고 Enter를 누르면 바로 생겨요";

function byProject({ active, later }: TaskLists, related: Related): Markup {
  const groups = groupByProject([...active, ...later]);
  if (!groups.length) return emptyCard("진행할 업무가 없어요", { about: HOW_TO_ADD });
  // The heading names the project already.
  const inGroup: Related = { ...related, projects: new Map() };
  return html`<div class="card list">${groups.map(
    (group) =>
      html`${projectHead(group)}<ul>${longList(`in-${group.project?.id}`, group.tasks, (task) => taskRow(task, inGroup))}</ul>`,
  )}</div>`;
}

function todays(lists: TaskLists, related: Related): Markup {
  const sort = S.taskSort ?? "manual";
  const { active, done } = lists;
  const heading = section(
    "진행 중 · 오늘",
    active.length,
    html`<span class="sec-r">${seg("task-sort", SORTS, sort)}</span>`,
  );
  if (sort === "proj") return html`${heading}${byProject(lists, related)}`;
  if (!active.length)
    return html`${heading}${
      done.length
        ? emptyCard("오늘 할 일을 모두 끝냈어요")
        : emptyCard("오늘 진행할 업무가 없어요", { about: HOW_TO_ADD })
    }`;
  const hold = sort === "manual" && active.length > 1 ? "order" : undefined;
  return html`${heading}<ul class="card list" id="open-list">${longList("open", sortTasks(active, sort), (task) => taskRow(task, related, hold))}</ul>`;
}

function laterOnes({ later }: TaskLists, related: Related): Markup {
  const sort = S.taskSort ?? "manual";
  if (sort === "proj" || !later.length) return nothing;
  const hint = html`<span class="note">아래 주간 업무로 끌면 기간이 잡혀요 · 서로 겹치면 묶여서 프로젝트가 돼요</span>`;
  return html`${section("예정", later.length, hint)}
    <ul class="card list" id="later-list">${longList("later", sortTasks(later, sort), (task) => taskRow(task, related, "carry"))}</ul>`;
}

function doneToday({ done }: TaskLists, related: Related): Markup {
  if (!done.length) return nothing;
  return html`${section("오늘 완료", done.length)}
    <ul class="card list">${longList("done", done, (task) => taskRow(task, related))}</ul>`;
}

/** From what comes in to what is planned: today's list, requests, later and finished work, the board. */
export function tasksView(): Markup {
  const lists = taskLists();
  const related = findRelated();
  return html`${quickEntry()}${received()}${todays(lists, related)}${sent()}${laterOnes(lists, related)}${doneToday(lists, related)}${boardView()}`;
}
