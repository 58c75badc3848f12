import type { TaskRequest } from "../../../../../contracts";
import { ago } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { personName, personShown } from "../../core/people";
import { drawnAlong } from "../../core/render";
import { DB, find, S } from "../../core/store";
import { isMyTurn, isUnanswerable, REQ_ALL, reqFilesOf, untilText } from "../../domain/tasks/requests";
import { fileRow, filesUsable, openFile } from "../../pieces/file-rows";
import { avs } from "../../pieces/people";
import { prioTag, requestTag } from "../../pieces/tags";
import { redraw } from "../../ui/drawing/redraw";
import { chips, wireOneChip } from "../../ui/fields/chips";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, onSheetEnd, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { emptyNote } from "../../ui/lists/empty";
import { taskModal } from "./editor";
import { taskReqAccept, taskReqCancel, taskReqReject } from "./request-changes";

const STATUSES = [
  { value: "all", label: "전부" },
  { value: "wait", label: "대기" },
  { value: "ok", label: "수락" },
  { value: "no", label: "거절" },
];

function fits({ by, to, status }: TaskRequest): boolean {
  const [who, reqStatus] = [personShown(S.reqWho, "me"), S.reqStatus ?? "all"];
  const person = who === "me" ? S.me : who;
  return (who === "all" || by === person || to === person) && (reqStatus === "all" || status === reqStatus);
}

function details(request: TaskRequest): Markup {
  const { id, memo, reject, prio, proj, taskId } = request;
  const project = find("projects", proj);
  const files = filesUsable() ? reqFilesOf(id) : [];
  return html`<div class="request-m">
    ${!!memo && html`<p class="lines">${memo}</p>`}${!!reject && html`<p class="lines">거절 이유 · ${reject}</p>`}
    <div class="meta">${untilText(request)}${prioTag(prio)}${project && html`<span class="tag">${project.title}</span>`}</div>
    ${files.length > 0 && html`<ul>${files.map((file) => fileRow(file))}</ul>`}
    <div class="row">${taskId && html`<button type="button" class="btn sm" data-a="task" data-id="${taskId}">그 업무 열기</button>`}${
      isMyTurn(request) &&
      html`<button type="button" class="btn sm pri" data-a="ok">수락</button><button type="button" class="btn sm" data-a="no">거절</button>`
    }${isUnanswerable(request) && html`<button type="button" class="btn sm" data-a="back">요청 거두기</button>`}</div></div>`;
}

function row(request: TaskRequest, open: boolean): Markup {
  const { id, by, to, at, text, due, status } = request;
  const about = `${personName(by)} → ${personName(to)} · ${ago(at)} · ${due ? `${due} 까지` : "기한 없음"}`;
  return html`<li class="request" data-id="${id}">
    <button type="button" class="it tap" data-a="open" aria-expanded="${String(open)}">${avs([by, to], "")}
      <span class="grow"><span class="it-t">${text}</span><span class="it-s">${about}</span></span>
      ${isMyTurn(request) ? html`<span class="tag a">내 차례</span>` : requestTag(status)}</button>
    ${open && details(request)}</li>`;
}

function view(opened: string): Markup {
  const all = REQ_ALL();
  const waiting = all.filter(({ status }) => status === "wait").length;
  const rows = all.filter(fits).map((request) => row(request, request.id === opened));
  const people = [
    { value: "all", label: "전체" },
    { value: "me", label: "내가 낀 것" },
    ...DB.staff.map(({ id, name }) => ({ value: id, label: name })),
  ];
  return html`<h2 class="mdl-t">업무 요청 ${all.length}</h2>
    <p class="mdl-s">팀 전체가 주고받은 요청입니다${waiting > 0 && ` · 대기 ${waiting}건`}</p>
    <div class="col">${chips("who", people, personShown(S.reqWho, "me"))}${chips("status", STATUSES, S.reqStatus ?? "all")}</div>
    <ul class="requests">${rows.length ? rows : html`<li>${emptyNote("해당하는 요청이 없어요")}</li>`}</ul>
    <div class="mdl-f">${closeButton()}</div>`;
}

export function taskReqAll(): void {
  let opened = "";
  const sheet = openModal(view(opened), true);
  const paint = (): void => redraw(sheet, view(opened));
  wireOneChip(sheet, "who", (who) => {
    S.reqWho = who;
    paint();
  });
  wireOneChip(sheet, "status", (status) => {
    S.reqStatus = status as NonNullable<typeof S.reqStatus>;
    paint();
  });
  wireActions(sheet, {
    ...openFile,
    open(id) {
      opened = opened === id ? "" : id;
      paint();
      // What the last rows have to say stands below the edge.
      $("[aria-expanded=true]", sheet)?.parentElement?.scrollIntoView({ block: "nearest" });
    },
    ok: taskReqAccept,
    no: taskReqReject,
    back: taskReqCancel,
    task(id) {
      if (find("tasks", id)) taskModal(id);
      else toast("그 업무는 지워졌어요");
    },
  });
  // Answers change it, one's own and those of colleagues.
  drawnAlong.add(paint);
  onSheetEnd(() => drawnAlong.delete(paint));
}
