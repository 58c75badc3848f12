import type { Project, Task } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { type ProjectWork, projectDue, projPeople, tasksByEnd } from "../../domain/projects/work";
import { tEnd } from "../../domain/tasks/work";
import { chanOf } from "../../domain/words";
import { avs } from "../../pieces/people";

export const partDone = (subs: Task["subs"] | undefined): string =>
  subs?.length ? `${subs.filter(({ done }) => done).length}/${subs.length}` : "";

const percentOf = ({ tasks, done }: ProjectWork): number => Math.round((done / tasks.length) * 100);

/** A dot for a day that is near or gone by. */
function alertOf(cls: string, text: string): Markup {
  if (cls !== "soon") return nothing;
  const late = text.startsWith("D+");
  return html`<span class="dot ${late && "urges"}" style="--k:var(--red)" title="${late ? "기한 초과" : "마감 임박"}"></span>`;
}

const OPEN_SHOWN = 3;

/** What is still to do, the nearest first. */
function openTasks(work: ProjectWork): Markup {
  if (!work.tasks.length) return nothing;
  const open = tasksByEnd(work.tasks.filter(({ done }) => !done));
  const more = open.length - OPEN_SHOWN;
  const undated = open.filter((task) => !tEnd(task)).length;
  const row = ({ id, text, subs }: Task): Markup =>
    html`<li><button type="button" class="ends quiet-t" data-a="task" data-id="${id}"><span class="one">${text}</span><span class="note">${partDone(subs)}</span></button></li>`;
  const foot =
    more > 0
      ? `외 ${more}건`
      : open.length
        ? undated > 0 && `기한 미지정 ${undated}건`
        : "업무를 모두 끝냈어요";
  return html`<span class="prog-b" style="--p:${percentOf(work)}%"></span>${
    open.length > 0 && html`<ul>${open.slice(0, OPEN_SHOWN).map(row)}</ul>`
  }${foot && html`<div class="cap">${foot}</div>`}`;
}

export function projectCard(project: Project, work: ProjectWork): Markup {
  const { id, title, brand, channel, comments } = project;
  const { text, cls } = projectDue(project);
  const about = dotted(brand, chanOf(channel)?.name);
  return html`<article class="kcard" data-k="${id}" data-id="${id}" data-a="open" draggable="true">
    <div class="ends"><button type="button" class="strong pj-t" data-a="open">${title}</button>${alertOf(cls, text)}</div>
    ${about && html`<div class="note">${about}</div>`}${openTasks(work)}
    <footer class="row note">${avs(projPeople(project, work.tasks))}${
      work.tasks.length > 0 && html`<span>${work.done}/${work.tasks.length}</span>`
    }<span class="dd right ${cls}">${text}</span>${!!comments?.length && html`<span title="코멘트">💬 ${comments.length}</span>`}</footer>
  </article>`;
}
