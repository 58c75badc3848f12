import type { Campaign, Project, Task } from "../../../../../../contracts";
import { bySigns, dDiff, today } from "../../../base/dates";
import { $, $$ } from "../../../base/dom";
import { html, type Markup, nothing } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { hooks } from "../../../core/hooks";
import { politeName } from "../../../core/people";
import { DB } from "../../../core/store";
import { campProgress } from "../../../domain/campaigns/days";
import { campOf } from "../../../domain/campaigns/round";
import { roundNumber } from "../../../domain/projects/work";
import { minutesName, tEnd, timeTxt } from "../../../domain/tasks/work";
import { av } from "../../../pieces/people";
import { roundCard } from "../../../pieces/rounds";
import { kindTag, stTag } from "../../../pieces/tags";
import { openCampaigns } from "../../../tools/open-record";
import { icon } from "../../../ui/drawing/icons";
import { closeModal } from "../../../ui/layers/sheet";
import { caption, counted, linkButton, nil, part } from "./parts";

const isRunning = (round: Campaign): boolean =>
  round.status !== "live" && round.status !== "hold" && campProgress(round) < 100;

/** Running rounds, and whether the advertiser sees them. A board stays open after the last one, addresses included. */
export function roundsPart(crm: string): Markup {
  const board = hooks.boardCap?.(crm) ?? nothing;
  const running = campOf(crm)
    .filter(isRunning)
    .sort((a, b) => roundNumber(a) - roundNumber(b));
  if (!running.length) return board;
  return part("진행 중인 캠페인", html`<div class="col">${running.map(roundCard)}${board}</div>`);
}

const MARKED_MS = 2200;

/** Shows a round where it is worked on, and marks it for a moment among the others. */
export function openRoundOfBrand(crm: string, id: string): void {
  closeModal();
  openCampaigns(crm, () => {
    const card = $(`#view [data-id="${CSS.escape(id)}"]`);
    card?.scrollIntoView({ block: "center", behavior: "smooth" });
    card?.classList.add("found");
    setTimeout(() => {
      for (const marked of $$(".found")) marked.classList.remove("found");
    }, MARKED_MS);
  });
}

const projectLine = ({ id, title, assignee, status }: Project): Markup =>
  html`<li><button type="button" class="it tap slim" data-a="open-project" data-id="${id}"><span class="grow strong one">${title}</span>${av(assignee, "sm")}${stTag(status)}${icon("chevron-right", "s")}</button></li>`;

export function projectsPart(crm: string): Markup {
  const projects = DB.projects.filter((project) => project.crm === crm);
  const content = projects.length
    ? html`<ul>${projects.map(projectLine)}</ul>`
    : nil("아직 프로젝트가 없습니다", "차수마다 하나씩 만들면 업무·자료가 그 아래로 모입니다");
  return part(
    counted("연결 프로젝트", projects.length),
    content,
    hooks.projModal && linkButton("project", "＋ 하나 더"),
  );
}

const DONE_SHOWN = 5;
const dayOf = (task: Task): string => tEnd(task) ?? "";

/** What is open, the nearest day first, and the last few that are done. */
export function tasksInOrder(tasks: readonly Task[]): Task[] {
  const byDay = tasks.toSorted((a, b) => bySigns(dayOf(a), dayOf(b)));
  const done = byDay.filter((task) => task.done).reverse();
  return [...byDay.filter((task) => !task.done), ...done.slice(0, DONE_SHOWN)];
}

const SOON_DAYS = 7;

function daysLeft(task: Task): Markup {
  const day = dayOf(task);
  const left = day && !task.done ? dDiff(today(), day) : -1;
  if (left < 0 || left > SOON_DAYS) return nothing;
  return html`<span class="tag ${left <= 1 && "bad"}">D-${left}</span>`;
}

function taskLine(task: Task): Markup {
  const { id, text, owner, done, minutes, kind } = task;
  const about = [dayOf(task).slice(5).replace("-", "."), timeTxt(task), politeName(owner)];
  return html`<li><button type="button" class="it tap slim ${done && "done"}" data-a="task" data-id="${id}">
    <span class="grow"><span class="it-t one">${text}</span><span class="it-s one">${dotted(...about)}</span></span>
    ${!!minutes?.body && html`<span class="tag" title="${minutes.body}">📝 ${minutesName(kind)}</span>`}${kindTag(kind)}${daysLeft(task)}${icon("chevron-right", "s")}</button></li>`;
}

export function tasksPart(crm: string): Markup {
  const tasks = DB.tasks.filter((task) => task.crm === crm);
  if (!tasks.length) return nothing;
  const done = tasks.filter((task) => task.done).length;
  return part(
    counted("연결 업무", tasks.length),
    html`<ul>${tasksInOrder(tasks).map(taskLine)}</ul>`,
    done > 0 && done < tasks.length ? caption("끝난 일은 최근 것만") : nothing,
  );
}
