import type { TaskRequest } from "../../../../../../contracts";
import { ago } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { hooks } from "../../../core/hooks";
import { personName } from "../../../core/people";
import { isMyTurn, REQ_ALL } from "../../../domain/tasks/requests";
import type { Word } from "../../../domain/words";
import { av } from "../../../pieces/people";
import { tag } from "../../../pieces/tags";
import { icon } from "../../../ui/drawing/icons";
import { longList } from "../../../ui/lists/long-list";
import { scroller, widgetHead } from "./parts";

const STATES: Readonly<Record<string, Word>> = {
  wait: ["대기", "warn"],
  ok: ["수락", "ok"],
  no: ["거절", "bad"],
};

function row(request: TaskRequest): Markup {
  const { id, by, to, text, at, status, reject } = request;
  const state: Word = isMyTurn(request) ? ["내 차례", "a"] : (STATES[status] ?? ["—", ""]);
  const about = [`${personName(by)} → ${personName(to)}`, at && ago(at), status === "no" && reject];
  return html`<li data-id="${id}"><button type="button" class="it tap slim" data-a="request">
    ${av(by, "sm")}${icon("arrow-right", "s")}${av(to, "sm")}
    <span class="grow"><span class="it-t one">${text}</span><span class="it-s one">${dotted(...about)}</span></span>
    ${tag(state)}</button></li>`;
}

/** What the team asks of each other, the unanswered on top. */
export function requests(): Markup {
  const all = REQ_ALL();
  const waits = ({ status }: TaskRequest): boolean => status === "wait";
  const waiting = all.filter(waits);
  const list = [...waiting, ...all.filter((request) => !waits(request))];
  const more =
    hooks.taskReqAll &&
    html`<button type="button" class="ib sm right out" id="home-requests" data-a="requests" title="요청 전체 보기" aria-label="요청 전체 보기">${icon("arrow-right")}</button>`;
  return html`${widgetHead("요청 히스토리", waiting.length && `대기 ${waiting.length}`, more)}${scroller(
    list.length
      ? html`<ul>${longList("home-requests", list, row)}</ul>`
      : html`<p class="nil">아직 오간 요청이 없어요</p>`,
  )}`;
}
