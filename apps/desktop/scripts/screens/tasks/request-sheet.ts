import { ago } from "../../base/dates";
import { html } from "../../base/html";
import { personName } from "../../core/people";
import { findOrTell } from "../../core/records/missing";
import { find } from "../../core/store";
import { isMyTurn, reqFilesOf, untilText } from "../../domain/tasks/requests";
import { fileRow, filesUsable, openFile } from "../../pieces/file-rows";
import { prioTag, requestTag } from "../../pieces/tags";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { taskReqAccept, taskReqReject } from "./request-changes";

/** One request as it stands, with the two answers for whoever it waits for. */
export function taskReqSheet(id: string): void {
  const request = findOrTell("taskreqs", id);
  if (!request) return;
  const { by, to, at, text, status, memo, reject, proj, prio } = request;
  const project = find("projects", proj);
  const files = filesUsable() ? reqFilesOf(id) : [];
  const sheet = openModal(html`
    <h2 class="mdl-t">업무 요청</h2>
    <p class="mdl-s">${personName(by)} → ${personName(to)} · ${ago(at)}</p>
    <p class="strong">${text}</p>
    <div class="meta">${untilText(request)}${prioTag(prio)}${project && html`<span class="tag">${project.title}</span>`}${requestTag(status)}</div>
    ${!!memo && html`<h3 class="lbl">메모</h3><p class="lines">${memo}</p>`}
    ${files.length > 0 && html`<h3 class="lbl">연결 자료</h3><ul>${files.map((file) => fileRow(file))}</ul>`}
    ${!!reject && html`<h3 class="lbl">거절 이유</h3><p class="lines">${reject}</p>`}
    <div class="mdl-f">${
      isMyTurn(request)
        ? html`<button type="button" class="btn" data-a="no">거절</button><button type="button" class="btn pri" data-a="ok" data-focus>수락하고 내 업무로</button>`
        : closeButton("닫기", { focus: true })
    }</div>`);
  wireActions(sheet, {
    ...openFile,
    ok() {
      closeModal();
      void taskReqAccept(id);
    },
    async no() {
      await taskReqReject(id);
      if (find("taskreqs", id)?.status !== "wait") closeModal(sheet);
    },
  });
}
