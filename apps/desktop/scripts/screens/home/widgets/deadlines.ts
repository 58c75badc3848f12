import type { Project, Task } from "../../../../../../contracts";
import { addDays, dDiff, today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { clamp } from "../../../base/numbers";
import { isMember, personName, taskMembers } from "../../../core/people";
import { DB, find, S } from "../../../core/store";
import {
  isFinished,
  projectsByDue,
  projPeople,
  tasksByEnd,
  workByProject,
} from "../../../domain/projects/work";
import { progressOf } from "../../../domain/tasks/task";
import { ddTxt, tEnd } from "../../../domain/tasks/work";
import { chanOf, STATUS, statusOf } from "../../../domain/words";
import { avs } from "../../../pieces/people";
import { crmTag } from "../../../pieces/tags";
import { factLine } from "../../../ui/lists/fact-line";
import { longList } from "../../../ui/lists/long-list";
import { arrowTo, scroller, widgetHead } from "./parts";

/** What is longer overdue than this has been let go, and would only stand in the way. */
const DAYS_KEPT = 2;
/** The fuse begins to burn two weeks before the day. */
const FUSE_DAYS = 14;

const toneOf = (days: number): readonly [tag: string, color: string] =>
  days <= 2 ? ["bad", "var(--red)"] : days <= 5 ? ["warn", "var(--orange)"] : ["", "var(--ink-3)"];

interface Line {
  id: string;
  act: "task" | "project";
  day: string;
  title: string;
  tag?: Markup;
  about: readonly (string | undefined)[];
  people: readonly string[];
}

function line({ id, act, day, title, tag, about, people }: Line): Markup {
  const days = dDiff(today(), day);
  const [look, color] = toneOf(days);
  const burnt = clamp(((FUSE_DAYS - clamp(days, 0, FUSE_DAYS)) / FUSE_DAYS) * 100, 4, 100);
  return html`<li data-id="${id}"><button type="button" class="it tap slim" data-a="${act}">
    <span class="state"><span class="tag ${look} ${days <= 1 && "urges"}">${ddTxt(days)}</span></span>
    <span class="grow"><span class="titled"><span class="it-t one">${title}</span>${tag}</span>${factLine(...about)}</span>
    <span class="meter fuse"><span class="meter-f" style="width:${Math.round(burnt)}%;--k:${color}"></span></span>
    <span class="crew">${avs(people, "")}</span></button></li>`;
}

function taskLine(task: Task): Markup {
  const members = taskMembers(task);
  const names = members.map(personName).join(" · ");
  return line({
    id: task.id,
    act: "task",
    day: tEnd(task) ?? "",
    title: task.text,
    about: [names, find("projects", task.proj)?.title, `${progressOf(task)}%`],
    people: members,
  });
}

function projectLine(project: Project, tasks: readonly Task[]): Markup {
  return line({
    id: project.id,
    act: "project",
    day: project.due ?? "",
    title: project.title || "이름 없는 프로젝트",
    tag: crmTag(project),
    about: [chanOf(project.channel)?.name, STATUS[statusOf(project)][0]],
    people: projPeople(project, tasks),
  });
}

export function deadlines(): Markup {
  const since = addDays(today(), -DAYS_KEPT);
  const isNear = (day: string | null): boolean => !!day && day >= since;
  const tasks = tasksByEnd(
    DB.tasks.filter((task) => !task.done && isNear(tEnd(task)) && (task.shared || isMember(task, S.me))),
  );
  const projects = projectsByDue(
    DB.projects.filter((project) => !isFinished(project) && isNear(project.due)),
  );
  const workOf = workByProject();
  const part = (name: string, count: number, lines: Markup, empty: string): Markup =>
    html`<h3 class="cap">${name} ${count}</h3>${count ? html`<ul>${lines}</ul>` : html`<p class="nil">${empty}</p>`}`;
  const taskLines = longList("home-tasks", tasks, taskLine);
  const projectLines = longList("home-projects", projects, (project) =>
    projectLine(project, workOf(project.id).tasks),
  );
  return html`${widgetHead("다가오는 마감", `${tasks.length + projects.length}건`, arrowTo("sched", "프로젝트 전체"))}${scroller(
    html`${part("업무", tasks.length, taskLines, "마감이 걸린 업무가 없어요")}${part("프로젝트", projects.length, projectLines, "진행 중인 마감이 없어요")}`,
  )}`;
}
