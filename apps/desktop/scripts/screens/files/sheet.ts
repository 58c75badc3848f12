import type { FileRecord } from "../../../../../contracts";
import { $ } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { isPM, may } from "../../core/access";
import { go } from "../../core/navigation";
import { personName } from "../../core/people";
import { findOrTell } from "../../core/records/missing";
import { change, saveText } from "../../core/records/save";
import { isOpen } from "../../core/render";
import type { Route } from "../../core/routes";
import { find } from "../../core/store";
import { filesOf } from "../../domain/files/links";
import { kindName } from "../../pieces/file-rows";
import { removeShown } from "../../pieces/record-form";
import { recordSheet } from "../../pieces/record-sheet";
import { addressOf, openFileRecord } from "../../pieces/stored-files";
import { openBrand, openProject } from "../../tools/open-record";
import { icon } from "../../ui/drawing/icons";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { relinkModal } from "./relink-dialog";
import { fileHue } from "./view";

const SIBLINGS = 5;

const head = (file: FileRecord): Markup => html`<header class="row keep">
  <span class="hue xl" style="--h:${fileHue(file)}" aria-hidden="true">${file.glyph || "📄"}</span>
  <div class="grow"><h2 class="mdl-t file-t">${file.name}</h2><p class="note">${dotted(file.by && personName(file.by), file.at, file.size)}</p></div>
  ${file.kind && html`<span class="tag">${kindName(file.kind)}</span>`}</header>`;

function linksPart({ proj, task, crm }: FileRecord): Markup {
  const link = (kind: string, route: Route, name: string | undefined): Markup | false =>
    !!name &&
    (isOpen(route)
      ? html`<button type="button" class="btn sm file-j" data-a="to-${kind}"><span class="one">${name}</span>${icon("arrow-up-right", "s")}</button>`
      : html`<span class="tag">${name}</span>`);
  return html`<section class="part beside"><header class="part-h"><h3 class="part-t">연결</h3></header>
    <div class="row">${link("project", "sched", find("projects", proj)?.title)}${link("task", "tasks", find("tasks", task)?.text)}${link("brand", "crm", find("crm", crm)?.brand)}
      <button type="button" class="btn sm quiet" data-a="relink">${proj || task ? "연결 수정" : "+ 프로젝트 · 업무 연결"}</button></div></section>`;
}

function lockPart({ pmOnly }: FileRecord): Markup {
  if (isPM())
    return html`<label class="ck below"><input type="checkbox" class="ck-i" id="file-lock"${pmOnly && html` checked`}>PM만 열람 가능(잠금)</label>`;
  return pmOnly ? html`<p class="below">🔒 PM 전용 파일이에요</p>` : nothing;
}

function siblingsPart({ id, proj }: FileRecord): Markup {
  const others = proj ? filesOf({ proj }).filter((file) => file.id !== id) : [];
  if (!others.length) return nothing;
  const row = (file: FileRecord): Markup =>
    html`<li><button type="button" class="it tap slim" data-a="sibling" data-id="${file.id}"><span aria-hidden="true">${file.glyph || "📄"}</span><span class="grow it-t one">${file.name}</span><span class="note">${file.size}</span></button></li>`;
  return html`<section class="part beside"><header class="part-h"><h3 class="part-t">같은 프로젝트 자료 <span class="sec-n">${others.length}</span></h3></header>
    <ul>${others.slice(0, SIBLINGS).map(row)}</ul></section>`;
}

/** A locked file may still stand on a page that has not heard of it yet. */
function opener(file: FileRecord): Markup {
  if (file.pmOnly && !isPM()) return nothing;
  const address = addressOf(file);
  if (address)
    return html`<a class="btn pri" href="${address}" target="_blank" rel="noopener noreferrer">열기</a>`;
  return file.path ? html`<button type="button" class="btn pri" data-a="show">열기</button>` : nothing;
}

const view = (file: FileRecord): Markup => html`${head(file)}${linksPart(file)}
  ${file.tags?.length > 0 && html`<div class="row below">${file.tags.map((tag) => html`<span class="tag">#${tag}</span>`)}</div>`}
  ${siblingsPart(file)}${lockPart(file)}
  ${!file.path && !file.url && html`<p class="hint">프로토타입이라 파일 본체는 저장되지 않아요. 백엔드(S3 · Drive) 연결 시 다운로드가 활성화됩니다.</p>`}
  <footer class="mdl-f"><button type="button" class="btn quiet danger left" data-a="delete">삭제</button>
    ${closeButton()}${opener(file)}</footer>`;

async function lock(id: string, box: HTMLInputElement): Promise<void> {
  const pmOnly = box.checked;
  const outcome = await change("files", id, (file) => {
    file.pmOnly = pmOnly;
  });
  const done = pmOnly ? "PM 전용으로 잠갔어요" : "전체 공개로 바꿨어요";
  toast(saveText(outcome, done, "서버가 받지 않아 바꾸지 못했어요 — 잠기지 않았습니다"));
}

/** Nobody is asked: the trash has a copy, and what was stored stays on the server. */
async function removeFile(id: string): Promise<void> {
  const file = findOrTell("files", id);
  if (!file) return;
  if (!may("delete", "files", file)) return toast("올린 사람이나 PM 만 지울 수 있어요");
  const words = ["삭제했습니다", "서버가 받지 않아 삭제하지 못했어요"] as const;
  await removeShown("files", file, file.name, () => fileSheet(id), words);
}

/** A file with all that it belongs to, over any screen. */
export function fileSheet(id: string): void {
  const leaveFor = (run: () => void) => () => {
    closeModal();
    run();
  };
  const linked = () => find("files", id);
  const actions: Actions = {
    "to-project": leaveFor(() => openProject(linked()?.proj ?? "")),
    "to-task": leaveFor(() => void go("tasks")),
    "to-brand": leaveFor(() => openBrand(linked()?.crm ?? "")),
    relink: () => relinkModal(id),
    sibling: (other) => fileSheet(other),
    show: (_, button) => openFileRecord(id, button),
    delete: () => removeFile(id),
  };
  recordSheet("files", id, {
    view,
    wire(root, _, signal) {
      wireActions(root, actions, signal);
      const box = $<HTMLInputElement>("#file-lock", root);
      box?.addEventListener("change", () => void lock(id, box), { signal });
    },
  });
}
