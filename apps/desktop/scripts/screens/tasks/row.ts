import type { Brand, Project, Task } from "../../../../../contracts";
import { dDiff, today } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { canSee } from "../../core/access";
import { filesOf } from "../../core/files";
import { staffOf, taskMembers } from "../../core/people";
import { DB, S } from "../../core/store";
import { givenBy } from "../../domain/own-work";
import { ddTxt, minutesName, rangeTxt, tEnd, timeTxt, tSpan } from "../../domain/work";
import { filesUsable } from "../../pieces/file-rows";
import { kindTag, prioTag } from "../../pieces/tags";
import { icon } from "../../ui/icons";

/** What the rows look up in other collections, gathered once a draw: a list may have thousands of them. */
export interface Around {
  now: string;
  projects: Map<string, Project>;
  /** Empty for who may not see advertisers. */
  brands: Map<string, Brand>;
  files: Map<string, number>;
  filesUsable: boolean;
}

export function lookAround(): Around {
  const files = new Map<string, number>();
  const usable = filesUsable();
  if (usable) for (const { task } of filesOf()) if (task) files.set(task, (files.get(task) ?? 0) + 1);
  return {
    now: today(),
    projects: new Map(DB.projects.map((project) => [project.id, project])),
    brands: new Map(canSee("crm") ? DB.crm.map((brand) => [brand.id, brand]) : []),
    files,
    filesUsable: usable,
  };
}

/** Days until the last day; a task without dates is far away. */
const daysLeft = (task: Task, now: string): number => {
  const end = tEnd(task);
  return end ? dDiff(now, end) : 99;
};

function dueWords(task: Task, now: string): Markup[] {
  if (!tEnd(task)) return [html`<span>기한 미지정</span>`];
  const days = daysLeft(task, now);
  const look = task.done ? "" : days < 0 ? "soon" : days <= 1 ? "dd warn" : "";
  const span = tSpan(task);
  return [
    html`<span class="${look} ${!task.done && days <= 1 && "urges"}">${ddTxt(days)}</span>`,
    html`<span>${rangeTxt(task)}${span > 1 && ` · ${span}일`}</span>`,
  ];
}

function minutesWords(task: Task, now: string): Markup | undefined {
  if (task.kind !== "meet" && task.kind !== "conf") return undefined;
  const name = minutesName(task.kind);
  if (task.minutes?.body) return html`<span class="t-ok" title="${task.minutes.body}">📝 ${name}</span>`;
  const end = tEnd(task);
  return !end || end < now ? html`<span class="t-warn">${name} 미작성</span>` : undefined;
}

const brandTag = (task: Task, { brands }: Around): Markup | undefined => {
  const brand = brands.get(task.crm ?? "")?.brand;
  return brand && !task.text.includes(brand) ? html`<span class="tag">${brand}</span>` : undefined;
};

/** Words stand apart by a dot, tags by their own ground. */
function metaLine(parts: readonly (Markup | undefined | false)[]): Markup {
  const shown = parts.filter((part) => !!part && part !== nothing) as Markup[];
  const isTag = (part: Markup | undefined) => !part || part.text.startsWith('<span class="tag');
  return html`<div class="meta">${shown.map(
    (part, at) => html`${!isTag(part) && !isTag(shown[at - 1]) && "·"}${part}`,
  )}</div>`;
}

function meta(task: Task, around: Around): Markup {
  const { now, projects, files } = around;
  const members = taskMembers(task);
  const giver = givenBy(task);
  const carried = !task.done && !tEnd(task) && task.created < now ? dDiff(task.created, now) : 0;
  const project = projects.get(task.proj ?? "");
  const linked = files.get(task.id);
  const checked = task.subs?.filter(({ done }) => done).length ?? 0;
  const time = timeTxt(task);
  return metaLine([
    ...dueWords(task, now),
    !!time && html`<span>${time}</span>`,
    kindTag(task.kind),
    carried > 0 && html`<span>+${carried}일 이월</span>`,
    brandTag(task, around),
    project && html`<span class="tag">${project.title}</span>`,
    !!giver && giver !== S.me && html`<span>${staffOf(giver).name} 배정</span>`,
    members.length > 1 &&
      html`<span title="${members.map((id) => staffOf(id).name).join(" · ")}">👥 공동 ${members.length}명</span>`,
    !!linked && html`<span>자료 ${linked}</span>`,
    task.pushes > 0 && html`<span>${task.pushes}회 연기</span>`,
    prioTag(task.prio),
    task.private
      ? html`<span title="나만 볼 수 있어요 · PM 도 못 봅니다">🔒 비공개</span>`
      : task.shared && html`<span>팀 공유</span>`,
    !!task.subs?.length &&
      html`<span class="${checked === task.subs.length && "t-ok"}">☑ ${checked}/${task.subs.length}</span>`,
    minutesWords(task, now),
    !!task.memo && html`<span title="${task.memo}">📝</span>`,
  ]);
}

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
export type Hold = "order" | "carry";

export function taskRow(task: Task, around: Around, hold?: Hold): Markup {
  const days = daysLeft(task, around.now);
  const part = task.done ? 100 : task.prog || 0;
  const tick = task.done ? "완료 취소" : "완료로 표시";
  return html`<li class="trow ${task.done && "done"}" data-id="${task.id}"${hold === "carry" && html` draggable="true"`}>
    ${!task.done && days <= 1 && html`<span class="alert ${days <= 0 && "urges"}"></span>`}${hold === "order" && GRIP}
    <button type="button" class="chk ${task.done && "on"}" data-a="tg" title="${tick}" aria-label="${tick}">${CHECK}</button>
    <div class="tx" data-a="edit"><button type="button" class="tx-t" data-a="edit">${task.text}</button>${meta(task, around)}</div>
    <span class="acts">${around.filesUsable && FILES}${DUE}${task.shared ? SHARED : SHARE}${DELETE}</span>
    <span class="prog" data-a="prog" data-p="${part}" style="--p:${part}%" role="slider" tabindex="0" aria-label="진행" aria-valuemin="0" aria-valuemax="100" aria-valuenow="${part}"><span class="prog-b"></span><span class="prog-n">${part}%</span></span>
  </li>`;
}
