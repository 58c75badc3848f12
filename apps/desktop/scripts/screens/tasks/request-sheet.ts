import type { TaskRequest } from "../../../../../contracts";
import { ago, dDiff, today } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { hooks } from "../../core/hooks";
import { staffOf } from "../../core/people";
import { find, S } from "../../core/store";
import { REQ_STATUS, reqFilesOf } from "../../domain/requests";
import { ddTxt } from "../../domain/work";
import { fileRow, filesUsable } from "../../pieces/file-rows";
import { prioTag } from "../../pieces/tags";
import { type Actions, wireActions } from "../../ui/actions";
import { closeModal, mdl, openModal } from "../../ui/sheet";
import { toast } from "../../ui/toast";
import { taskReqAccept, taskReqReject } from "./request-actions";

export const untilText = ({ due }: Pick<TaskRequest, "due">): string =>
  due ? `${due} 까지 (${ddTxt(dDiff(today(), due))})` : "기한 없음";

export const statusTag = (status: TaskRequest["status"]): Markup =>
  html`<span class="tag ${REQ_STATUS[status][1]}">${REQ_STATUS[status][0]}</span>`;

export const isMyTurn = ({ to, status }: TaskRequest): boolean => to === S.me && status === "wait";

export const openFile: Actions = {
  file(id) {
    closeModal();
    hooks.fileSheet?.(id);
  },
};

/** One request as it stands, with the two answers for whoever it waits for. */
export function taskReqSheet(id: string): void {
  const request = find("taskreqs", id);
  if (!request) {
    toast("그 요청을 찾을 수 없어요");
    return;
  }
  const { by, to, at, text, status, memo, reject, proj, prio } = request;
  const project = find("projects", proj);
  const files = filesUsable() ? reqFilesOf(id) : [];
  openModal(html`<div id="rs">
    <h2 class="mdl-t">업무 요청</h2>
    <p class="mdl-s">${staffOf(by).name} → ${staffOf(to).name} · ${ago(at)}</p>
    <p class="strong">${text}</p>
    <div class="meta">${untilText(request)}${prioTag(prio)}${project && html`<span class="tag">${project.title}</span>`}${statusTag(status)}</div>
    ${!!memo && html`<h3 class="lbl">메모</h3><p class="lines">${memo}</p>`}
    ${files.length > 0 && html`<h3 class="lbl">연결 자료</h3><ul>${files.map((file) => fileRow(file))}</ul>`}
    ${!!reject && html`<h3 class="lbl">거절 이유</h3><p class="lines">${reject}</p>`}
    <div class="mdl-f stay">${
      isMyTurn(request)
        ? html`<button type="button" class="btn" data-a="no">거절</button><button type="button" class="btn pri" data-a="ok" data-focus>수락하고 내 업무로</button>`
        : html`<button type="button" class="btn" data-a="close" data-focus>닫기</button>`
    }</div>
  </div>`);
  wireActions($("#rs", mdl()), {
    ...openFile,
    close: closeModal,
    ok() {
      closeModal();
      void taskReqAccept(id);
    },
    async no() {
      await taskReqReject(id);
      if (find("taskreqs", id)?.status !== "wait") closeModal();
    },
  });
}
