import type { Project } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { dotted } from "../../base/korean";
import { canAssign, canSee, may } from "../../core/access";
import { hooks } from "../../core/hooks";
import { personName, staffOf } from "../../core/people";
import { isOpen } from "../../core/render";
import { find } from "../../core/store";
import { slkCardOf } from "../../domain/cards";
import { projectDue, projPeople, tasksByEnd, tasksOf } from "../../domain/projects/work";
import { chanOf, STAGES } from "../../domain/words";
import { openFile } from "../../pieces/file-rows";
import { av } from "../../pieces/people";
import { recordSheet } from "../../pieces/record-sheet";
import { stTag, tag } from "../../pieces/tags";
import { renameProject } from "../../tools/rename-project";
import { icon } from "../../ui/drawing/icons";
import { wireDates } from "../../ui/fields/date-fields";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal } from "../../ui/layers/sheet";
import { projModal } from "./dialog";
import { removeProject } from "./remove";
import { commentsPart, wireComments } from "./sheet-comments";
import { linkPapers, openPaper, papersPart } from "./sheet-papers";
import { fitToTasks, periodPart, takeDay } from "./sheet-period";
import { linkRound, openRoundOfProject, openRounds, roundsPart } from "./sheet-rounds";
import { addTask, askForTask, linkTasks, tasksPart } from "./sheet-tasks";

function head(project: Project): Markup {
  const { title, brand, channel, due, status } = project;
  const place = chanOf(channel);
  const about = [brand, place ? `${place.glyph} ${place.name}` : "채널 미정", due && `${due} 마감`];
  const { text, cls } = projectDue(project);
  const look = { soon: "bad", warn: "warn", "": "" }[cls] ?? "";
  return html`<header class="row keep"><span class="tag ${look}">${text}</span>
    <div class="grow"><div class="row keep"><h2 class="mdl-t one">${title}</h2><button type="button" class="ib sm" data-a="rename" title="이름 바꾸기" aria-label="이름 바꾸기">${icon("pencil")}</button></div>
      <p class="note">${dotted(...about)}</p></div>${stTag(status)}</header>`;
}

function facts(project: Project, people: readonly string[]): Markup {
  const { assignee, pm, crm, note } = project;
  const { role } = staffOf(assignee);
  const others = people.filter((id) => id !== assignee).map(personName);
  const brand = find("crm", crm);
  const fact = (label: string, value: Markup | string): Markup =>
    html`<span class="kv-k">${label}</span><span>${value}</span>`;
  return html`<div class="kv even below pj-facts">
    ${fact("담당자", html`<span class="row">${av(assignee, "sm")}${personName(assignee)}<span class="note">${role}</span></span>`)}
    ${others.length > 0 && fact("함께", others.join(" · "))}${fact("배정자", personName(pm))}
    ${brand && fact("광고주", html`<span class="row">${brand.brand}${tag(STAGES[brand.stage])}</span>`)}
    ${!!note && fact("메모", html`<span class="lines">${note}</span>`)}</div>`;
}

const canUpload = ({ status }: Project): boolean =>
  ["edit", "ready"].includes(status) && isOpen("upload") && canSee("upload");

function foot(project: Project): Markup {
  const button = (act: string, label: string, look = ""): Markup =>
    html`<button type="button" class="btn ${look}" data-a="${act}">${label}</button>`;
  return html`<footer class="mdl-f">
    ${canAssign() && may("delete", "projects", project) && button("delete", "삭제", "quiet danger left")}
    ${canAssign() && button("edit", "배정 수정", "quiet")}
    ${hooks.slkShare && button("share", "💬 슬랙으로 보내기")}${canUpload(project) && button("to-upload", "업로드로")}
    ${closeButton("닫기", { asks: true })}</footer>`;
}

function view(project: Project): Markup {
  const tasks = tasksOf(project.id);
  return html`${head(project)}${facts(project, projPeople(project, tasks))}${roundsPart(project)}
    ${periodPart(project, tasks)}${tasksPart(tasksByEnd(tasks))}${papersPart(project)}${commentsPart(project)}${foot(project)}`;
}

function share(id: string): void {
  const card = slkCardOf("proj", id);
  if (card) hooks.slkShare?.(card);
}

/** Everything that belongs to a project, over any screen. */
export function projSheet(id: string): void {
  const actions: Actions = {
    ...openFile,
    rename: () => renameProject(id, { ok: "바꾸기", max: 80 }),
    task: (taskId) => hooks.taskModal?.(taskId),
    "fit-tasks": () => fitToTasks(id),
    rounds: () => openRounds(id),
    round: openRoundOfProject,
    "link-tasks": () => linkTasks(id),
    "ask-task": () => askForTask(id),
    "add-task": () => addTask(id),
    "link-papers": () => linkPapers(id),
    paper: openPaper,
    attach: () => hooks.attachExisting?.({ proj: id }, () => projSheet(id)),
    upload() {
      closeModal();
      hooks.classifyFor?.({ proj: id });
    },
    edit: () => projModal(id),
    share: () => share(id),
    "to-upload"() {
      closeModal();
      hooks.openUploadFor?.(id);
    },
    delete: () => removeProject(id),
  };
  recordSheet("projects", id, {
    view,
    wire(root, _, signal) {
      const own: Actions = {
        ...actions,
        "link-round": () => linkRound(id, root.querySelector<HTMLSelectElement>("#pj-round")?.value ?? ""),
      };
      wireActions(root, own, signal);
      wireDates(root, (field) => takeDay(id, field), signal);
      wireComments(root, id, signal);
    },
  });
}
