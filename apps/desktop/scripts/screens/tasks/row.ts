import type { Brand, Project, Task } from "../../../../../contracts";
import { dDiff, today } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { countBy } from "../../base/numbers";
import { canSee } from "../../core/access";
import { personName, taskMembers } from "../../core/people";
import { DB, S } from "../../core/store";
import { filesOf } from "../../domain/files/links";
import { givenBy } from "../../domain/tasks/own";
import { progressOf } from "../../domain/tasks/task";
import { ddTxt, hasMinutes, minutesName, rangeTxt, tEnd, timeTxt, tSpan } from "../../domain/tasks/work";
import { filesUsable } from "../../pieces/file-rows";
import { kindTag, prioTag } from "../../pieces/tags";
import { icon } from "../../ui/drawing/icons";

/** What the rows show of other collections, looked up once a draw: a list may have thousands of them. */
export interface Related {
  now: string;
  projects: Map<string, Project>;
  /** Empty for who may not see advertisers. */
  brands: Map<string, Brand>;
  /** How many files each task has. Missing where files are not shown. */
  files: ((taskId: string) => number) | undefined;
}

export const findRelated = (): Related => ({
  now: today(),
  projects: new Map(DB.projects.map((project) => [project.id, project])),
  brands: new Map(canSee("crm") ? DB.crm.map((brand) => [brand.id, brand]) : []),
  files: filesUsable() ? countBy(filesOf(), ({ task }) => task) : undefined,
});

/** Days until the last day; a task without dates is far away, and a finished one presses nobody. */
function daysLeft(task: Task, now: string): number {
  const end = tEnd(task);
  return end && !task.done ? dDiff(now, end) : 99;
}

function dueWords(task: Task, now: string): Markup {
  const end = tEnd(task);
  if (!end) return html`<span>기한 미지정</span>`;
  const left = daysLeft(task, now);
  const look = left < 0 ? "soon urges" : left <= 1 ? "dd warn urges" : "";
  const span = tSpan(task);
  return html`<span class="${look}">${ddTxt(dDiff(now, end))}</span><span>${rangeTxt(task)}${span > 1 && ` · ${span}일`}</span>`;
}

function carriedWords(task: Task, now: string): Markup | false {
  const carried = !task.done && !tEnd(task) && task.created < now;
  return carried && html`<span>+${dDiff(task.created, now)}일 이월</span>`;
}

function minutesWords(task: Task, now: string): Markup | false {
  if (!hasMinutes(task.kind)) return false;
  const name = minutesName(task.kind);
  if (task.minutes?.body) return html`<span class="t-ok" title="${task.minutes.body}">📝 ${name}</span>`;
  return (tEnd(task) ?? "") < now && html`<span class="t-warn">${name} 미작성</span>`;
}

function peopleWords(task: Task): Markup {
  const giver = givenBy(task);
  const members = taskMembers(task);
  const names = members.map(personName).join(" · ");
  return html`${!!giver && giver !== S.me && html`<span>${personName(giver)} 배정</span>`}${
    members.length > 1 && html`<span title="${names}">👥 공동 ${members.length}명</span>`
  }`;
}

function sightWords(task: Task): Markup | false {
  if (task.private) return html`<span title="나만 볼 수 있어요 · PM 도 못 봅니다">🔒 비공개</span>`;
  return task.shared && html`<span>팀 공유</span>`;
}

function checklistWords(subs: Task["subs"] = []): Markup | false {
  const done = subs.filter((item) => item.done).length;
  return (
    subs.length > 0 && html`<span class="${done === subs.length && "t-ok"}">☑ ${done}/${subs.length}</span>`
  );
}

/** Everything about a task that is worth a word, in the order in which people look for it. */
function meta(task: Task, { now, projects, brands, files }: Related): Markup {
  const time = timeTxt(task);
  const brand = brands.get(task.crm ?? "")?.brand;
  const project = projects.get(task.proj ?? "");
  const linked = files?.(task.id);
  return html`<div class="meta">${[
    dueWords(task, now),
    !!time && html`<span>${time}</span>`,
    kindTag(task.kind),
    carriedWords(task, now),
    !!brand && !task.text.includes(brand) && html`<span class="tag">${brand}</span>`,
    project && html`<span class="tag">${project.title}</span>`,
    peopleWords(task),
    !!linked && html`<span>자료 ${linked}</span>`,
    task.pushes > 0 && html`<span>${task.pushes}회 연기</span>`,
    prioTag(task.prio),
    sightWords(task),
    checklistWords(task.subs),
    minutesWords(task, now),
    !!task.memo && html`<span title="${task.memo}">📝</span>`,
  ]}</div>`;
}

// The same in every row, so they are put together once.
const GRIP = html`<button type="button" class="grip" data-a="grip" title="끌어서 순서 바꾸기" aria-label="순서 바꾸기">${icon("grip-vertical", "s")}</button>`;
const act = (name: string, title: string, picture: Parameters<typeof icon>[0], look = ""): Markup =>
  html`<button type="button" class="ib sm ${look}" data-a="${name}" title="${title}" aria-label="${title}">${icon(picture)}</button>`;
const FILES = act("files", "연결 자료", "paperclip");
const DUE = act("due", "기간 설정", "calendar-range");
const SHARE = act("sh", "팀 캘린더 공유", "share-2");
const SHARED = act("sh", "팀 캘린더 공유", "share-2", "dim");
const DELETE = act("del", "삭제", "trash-2", "danger");
const CHECK = icon("check");

/** How a row can be taken hold of: put into another order, or carried to a day of the board. */
type Hold = "order" | "carry";

export function taskRow(task: Task, related: Related, hold?: Hold): Markup {
  const left = daysLeft(task, related.now);
  const percent = progressOf(task);
  const tick = task.done ? "완료 취소" : "완료로 표시";
  // Nobody else sees a private task, so there is nothing to share.
  const share = task.private ? undefined : task.shared ? SHARED : SHARE;
  return html`<li class="trow ${task.done && "done"}" data-id="${task.id}"${hold === "carry" && html` draggable="true"`}>
    ${left <= 1 && html`<span class="alert ${left <= 0 && "urges"}"></span>`}${hold === "order" && GRIP}
    <button type="button" class="chk ${task.done && "on"}" data-a="tg" title="${tick}" aria-label="${tick}" aria-description="${task.text}">${CHECK}</button>
    <div class="tx" data-a="edit"><button type="button" class="tx-t" data-a="edit">${task.text}</button>${meta(task, related)}</div>
    <span class="acts" role="group" aria-label="${task.text}">${related.files && FILES}${DUE}${share}${DELETE}</span>
    <span class="prog" data-a="prog" data-p="${percent}" style="--p:${percent}%" role="slider" tabindex="0" aria-label="진행" aria-valuemin="0" aria-valuemax="100" aria-valuenow="${percent}"><span class="prog-b"></span><span class="prog-n">${percent}%</span></span>
  </li>`;
}
