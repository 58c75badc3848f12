import type { FileRecord } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { dotted } from "../../base/korean";
import { hooks } from "../../core/hooks";
import { politeName } from "../../core/people";
import { findOrTell } from "../../core/records/missing";
import { find, S } from "../../core/store";
import { filesOf } from "../../domain/files/links";
import { reqFilesOf } from "../../domain/tasks/requests";
import { fileRow, openFile } from "../../pieces/file-rows";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal, isShown, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { emptyNote } from "../../ui/lists/empty";
import { linkReqFile } from "./request-changes";

const MORE = 6;

const fileList = (files: readonly FileRecord[], empty: string, action?: Markup): Markup =>
  files.length ? html`<ul>${files.map((file) => fileRow(file, action))}</ul>` : emptyNote(empty);

/** The files of a task, and what else its project has. */
export function taskFilesModal(id: string): void {
  const task = findOrTell("tasks", id);
  if (!task) return;
  const project = find("projects", task.proj);
  const others = project
    ? filesOf({ proj: project.id })
        .filter((file) => file.task !== id)
        .slice(0, MORE)
    : [];
  const sheet = openModal(html`
    <h2 class="mdl-t">연결 자료</h2><p class="mdl-s">${dotted(task.text, project?.title)}</p>
    ${fileList(filesOf({ task: id }), "연결된 자료가 없습니다")}
    ${others.length > 0 && html`<h3 class="lbl">같은 프로젝트 자료</h3>${fileList(others, "")}`}
    <div class="mdl-f">
      ${hooks.attachExisting && html`<button type="button" class="btn" data-a="attach">기존 파일 연결</button>`}
      ${hooks.classifyFor && html`<button type="button" class="btn" data-a="upload">자료 올리기</button>`}
      <span class="grow"></span>${closeButton("닫기", { focus: true })}</div>`);
  wireActions(sheet, {
    ...openFile,
    attach: () => hooks.attachExisting?.({ task: id }, () => taskFilesModal(id)),
    upload() {
      closeModal();
      hooks.classifyFor?.({ task: id, proj: task.proj });
    },
  });
}

/** The files that go with a request. Only its sender adds and removes them. */
export function reqFilesModal(id: string): void {
  const request = findOrTell("taskreqs", id);
  if (!request) return;
  const mine = request.by === S.me;
  const who = mine ? `${politeName(request.to)}에게` : `${politeName(request.by)} 요청`;
  const cut = html`<button type="button" class="btn sm quiet" data-a="unlink">연결 끊기</button>`;
  const sheet = openModal(html`
    <h2 class="mdl-t">연결 자료</h2><p class="mdl-s">${request.text} · ${who}</p>
    ${fileList(reqFilesOf(id), "아직 걸어 둔 자료가 없어요.", mine ? cut : undefined)}
    <div class="mdl-f">${mine && hooks.attachExisting && html`<button type="button" class="btn" data-a="attach">자료 걸기</button>`}
      ${closeButton("닫기", { focus: true })}</div>`);
  wireActions(sheet, {
    ...openFile,
    attach: () => hooks.attachExisting?.({ taskreq: id }, () => reqFilesModal(id)),
    async unlink(fileId) {
      const done = await linkReqFile({ id: fileId }, null);
      toast(done ? "연결을 끊었어요" : "서버가 받지 않아 끊지 못했어요");
      if (isShown(sheet)) reqFilesModal(id);
    },
  });
}
