import type { FileRecord } from "../../../../../contracts";
import { addDays, newerFirst, today } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { countBy } from "../../base/numbers";
import { fileSight } from "../../core/access";
import { personName } from "../../core/people";
import { DB, find, S } from "../../core/store";
import { DRIVE } from "../../domain/files/files";
import { FILE_KINDS, type FileKind } from "../../domain/words";
import { dropZone } from "../../pieces/file-drop";
import { kindName } from "../../pieces/file-rows";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { emptyCard } from "../../ui/lists/empty";
import { factLine } from "../../ui/lists/fact-line";
import { vtog } from "../../ui/lists/filter-bar";
import { longList } from "../../ui/lists/long-list";
import { openFolder } from "./state";

const isFolder = ({ type }: FileRecord): boolean => type === "folder";
const kindOf = ({ kind }: FileRecord): FileKind => (kind as FileKind | null) ?? "etc";

/** What stands in the open folder for the present person, as they filter it, and how much is kept from them. */
function contentsOf(folder: string | null) {
  const sees = fileSight();
  const kind = S.fKind ?? "all";
  const project = find("projects", S.fProj);
  const fits = (file: FileRecord): boolean =>
    (kind === "all" || kindOf(file) === kind) && (!project || file.proj === project.id);
  const [folders, files]: [FileRecord[], FileRecord[]] = [[], []];
  let hidden = 0;
  for (const file of DB.files) {
    if ((file.parent || null) !== folder) continue;
    if (!sees(file)) hidden++;
    else if (isFolder(file)) folders.push(file);
    else if (fits(file)) files.push(file);
  }
  // Files know their day alone: of one day, the last one added stands first.
  return { folders, files: files.reverse().sort(newerFirst), hidden };
}

/** From the top down to the open folder. Of one whose holder is gone, only what is left. */
function pathTo(folder: string | null): FileRecord[] {
  const path: FileRecord[] = [];
  for (let at = find("files", folder); at && !path.includes(at); at = find("files", at.parent))
    path.unshift(at);
  return path;
}

const DEFAULT_HUE = 212;
const NEW_DAYS = 2;

export const fileHue = (file: FileRecord): number =>
  (isFolder(file) ? file.hue : FILE_KINDS[file.kind as FileKind]?.hue) ??
  find("files", file.parent)?.hue ??
  DEFAULT_HUE;

/** What the entries show of other records, looked up once a draw. */
interface Related {
  newSince: string;
  inside: (folderId: string) => number;
}

const parts = (file: FileRecord, { newSince, inside }: Related, size: "lg" | "" = "") => {
  const project = find("projects", file.proj);
  const task = find("tasks", file.task);
  return {
    tile: html`<span class="hue ${size}" style="--h:${fileHue(file)}" aria-hidden="true">${file.glyph || (isFolder(file) ? "📁" : "📄")}</span>`,
    marks: html`${(file.at ?? "") >= newSince && html` <span class="dot" style="--k:var(--accent)" title="최근 추가"></span>`}${file.pmOnly && html` <span title="PM만 열람 가능">🔒</span>`}`,
    project: !isFolder(file) && project && html`<span class="tag file-r">${project.title}</span>`,
    task: !isFolder(file) && task,
    amount: isFolder(file) ? `${inside(file.id)}개` : file.size,
    about: factLine(!isFolder(file) && kindName(file.kind), file.by && personName(file.by), file.at),
  };
};

const names = ({ id }: FileRecord): Markup => html`data-id="${id}" data-f="${id}" data-a="open"`;

function fileCard(file: FileRecord, related: Related): Markup {
  const { tile, marks, project, task, amount, about } = parts(file, related, "lg");
  return html`<button type="button" class="card pad tap file-c" ${names(file)}>
    <span class="row keep">${tile}<span class="grow"><span class="it-t one">${file.name}${marks}</span>${about}</span><span class="note">${amount}</span></span>
    ${(project || task) && html`<span class="row keep">${project}${task && html`<span class="it-s one">${icon("link", "s")} ${task.text}</span>`}</span>`}</button>`;
}

function fileLine(file: FileRecord, related: Related): Markup {
  const { tile, marks, project, task, amount, about } = parts(file, related);
  return html`<li><button type="button" class="it tap" ${names(file)}>${tile}
    <span class="grow"><span class="it-t one">${file.name}${marks}</span>${about}</span>
    ${task && html`<span class="tag file-r">${icon("link", "s")}${task.text}</span>`}${project}<span class="note file-n">${amount}</span>${icon("chevron-right", "s")}</button></li>`;
}

function entries({ folders, files, hidden }: ReturnType<typeof contentsOf>): Markup {
  if (!folders.length && !files.length)
    return emptyCard(hidden ? "접근 가능한 자료가 없습니다" : "조건에 맞는 자료가 없습니다", {
      sign: "◦",
      ...(!DB.files.length && {
        about: "계약서, 원고, 영상 소스를 올려 두면 모두가 여기서 찾습니다",
        button: html`<button type="button" class="btn pri" data-a="choose-files">파일 고르기</button>`,
      }),
    });
  const related = {
    newSince: addDays(today(), -NEW_DAYS),
    inside: countBy(DB.files, ({ parent }) => parent),
  };
  if (S.filesView === "list")
    return html`<ul class="card list">${longList("file-lines", [...folders, ...files], (file) => fileLine(file, related))}</ul>`;
  const section = (title: string, list: readonly FileRecord[], min: number): Markup =>
    list.length
      ? html`<div class="sec"><h2 class="sec-t">${title} <span class="sec-n">${list.length}</span></h2></div>
    <div class="cards" style="--min:${min}px">${longList(`cards-${title}`, list, (file) => fileCard(file, related))}</div>`
      : nothing;
  return html`${section("폴더", folders, 230)}${section("파일", files, 290)}`;
}

function heading(hidden: number): Markup {
  return screenHead(
    "파일함",
    html`올릴 때 프로젝트·업무를 연결하면 양쪽에서 서로 찾아갈 수 있어요${hidden > 0 && html` · <b>${hidden}개 폴더 접근 권한 없음</b>`}`,
    html`<button type="button" class="btn quiet" data-xp="files">CSV</button>${vtog("files-view", S.filesView ?? "grid")}`,
  );
}

function whereabouts(folder: string | null): Markup {
  const step = (id: string, name: string, isLast: boolean): Markup =>
    isLast
      ? html`<b aria-current="location" tabindex="-1">${name}</b>`
      : html`<button type="button" class="link" data-a="go" data-id="${id}">${name}</button>`;
  const path = pathTo(folder);
  return html`<nav class="row crumbs" aria-label="폴더 위치">${step("", "전체", !path.length)}${path.map(
    ({ id, name }, at) =>
      html`<span class="note" aria-hidden="true">›</span>${step(id, name, at === path.length - 1)}`,
  )}</nav>`;
}

function drop(): Markup {
  const [title, note] = DRIVE.connected
    ? ["드라이브에 저장됩니다", `드라이브 · ${DRIVE.folderName}`]
    : ["드라이브로 올라갑니다", "서버 연결 전이라 지금은 임시 보관 · 연결되면 자동으로 드라이브 저장"];
  return html`<div class="row drive-drop no-print">${dropZone(`파일을 끌어다 놓으면 ${title}`, note)}
    <span class="tag" title="저장 위치">${DRIVE.connected ? "드라이브 연결됨" : "드라이브 대기 (임시 보관 중)"}</span></div>`;
}

function filters(): Markup {
  const now = S.fKind ?? "all";
  const count = countBy(DB.files, (file) => (isFolder(file) ? null : kindOf(file)));
  const chip = (key: string, label: string, number = 0): Markup =>
    html`<button type="button" class="chip ${key === now && "on"}" id="f-kind-${key}" data-a="kind" data-k="${key}" aria-pressed="${String(key === now)}">${label}${number > 0 && ` ${number}`}</button>`;
  const project = find("projects", S.fProj);
  return html`<div class="sortbar kindbar"><div class="chips" role="group" aria-label="분류">${chip("all", "전체")}${Object.entries(
    FILE_KINDS,
  ).map(([key, { n }]) => chip(key, n, count(key)))}</div>
    <span class="row right"><button type="button" class="field pick finds fit file-p" id="f-proj" data-a="project" role="combobox" aria-haspopup="dialog" aria-expanded="false" aria-label="프로젝트">${project?.title ?? "프로젝트 전체"}</button>
    <button type="button" class="btn" id="new-folder" data-a="new-folder">${icon("folder-plus", "s")}새 폴더</button></span></div>`;
}

/** The open folder, with the place where files are let in above it. */
export function filesView(): Markup {
  const folder = openFolder();
  const contents = contentsOf(folder);
  return html`${heading(contents.hidden)}${drop()}${filters()}${whereabouts(folder)}${entries(contents)}`;
}
