import type { Project } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { canAssign } from "../../core/access";
import { DB, S } from "../../core/store";
import { isFinished, projectsByDue, workByProject } from "../../domain/projects/work";
import { STATUS, statusCols, statusOf } from "../../domain/words";
import { av } from "../../pieces/people";
import { longList } from "../../ui/lists/long-list";
import { projectCard } from "./card";
import { isProjectShown } from "./state";

interface Lane {
  /** The status or the person that a card gets here; without one, nothing can be put there. */
  key: string;
  place?: "status" | "person";
  name: string;
  face?: Markup;
  projects: Project[];
  empty?: string;
}

function columns(lanes: readonly Lane[]): Markup {
  const workOf = workByProject();
  const lane = ({ key, place, name, face, projects, empty }: Lane): Markup => html`
    <section class="lane" aria-label="${name}"${place && html` data-${place}="${key}"`}>
      <h2 class="lane-h">${face}${name} <span class="sec-n">${projects.length}</span></h2>
      ${
        projects.length
          ? longList(`lane-${key}`, projects, (project) => projectCard(project, workOf(project.id)))
          : empty && html`<p class="nil pj-free">${empty}</p>`
      }
    </section>`;
  return html`<div class="board">${lanes.map(lane)}</div>`;
}

const shown = (): Project[] => projectsByDue(DB.projects.filter(isProjectShown));

/** Finished projects always stand in their own column. */
export function statusBoard(): Markup {
  const projects = shown();
  return columns(
    statusCols().map((key) => ({
      key,
      place: "status",
      name: STATUS[key]?.[0] ?? key,
      projects: projects.filter((project) => statusOf(project) === key),
    })),
  );
}

export function peopleBoard(): Markup {
  const byPerson = new Map<string | null, Project[]>(DB.staff.map(({ id }) => [id, []]));
  /** What somebody had who has left the company, and what nobody has. */
  const lost: Project[] = [];
  for (const project of shown())
    if (S.schDone || !isFinished(project)) (byPerson.get(project.assignee) ?? lost).push(project);
  const lanes: Lane[] = DB.staff.map(({ id, name }) => ({
    key: id,
    place: "person",
    name,
    face: av(id, "sm"),
    projects: byPerson.get(id) ?? [],
    empty: canAssign() ? "여기로 카드를 끌어 배정" : "맡은 프로젝트가 없어요",
  }));
  return columns(lost.length ? [...lanes, { key: "", name: "알 수 없는 담당", projects: lost }] : lanes);
}
