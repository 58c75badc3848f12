import type { Leave } from "../../../../../contracts";
import { bySigns, dDiff, today } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { personName, staffOf } from "../../core/people";
import { DB, S } from "../../core/store";
import {
  kindTxt,
  lastDay,
  leaveDays,
  lvChangeMyTurn,
  lvMayAskOff,
  lvMayDrop,
  lvMyTurn,
  lvStatus,
  lvWaiting,
} from "../../domain/team/leave";
import { approverOf, ceoId } from "../../domain/team/org";
import { av } from "../../pieces/people";
import { icon } from "../../ui/drawing/icons";
import { emptyCard } from "../../ui/lists/empty";
import { mayKnow, periodText } from "./leave-words";

const heading = (title: string, count: number, note: string): Markup =>
  html`<div class="sec"><h2 class="sec-t">${title} <span class="sec-n">${count}</span></h2><span class="note">${note}</span></div>`;

// The buttons name the leave themselves: a row with an id is a task, for the company chat too.
const button = (id: string, act: string, label: string): Markup =>
  html`<button type="button" class="btn sm" data-a="${act}" data-id="${id}">${label}</button>`;
const dropButton = (id: string, title: string): Markup =>
  html`<button type="button" class="ib sm" data-a="drop-leave" data-id="${id}" title="${title}" aria-label="${title}">${icon("x")}</button>`;

const row = (leave: Leave, about: string, more: Markup): Markup => html`
  <li class="trow">${av(leave.staff)}<div class="tx"><div class="tx-t">${personName(leave.staff)}</div><div class="note">${about}</div></div>
    <span class="strong">${periodText(leave)}</span>${more}</li>`;

const stepName = (status: string): string => (status === "wait1" ? "1차" : "2차");
const tag = (text: string, look = ""): Markup => html`<span class="tag ${look}">${text}</span>`;

const reason = ({ staff, note }: Leave): string => (mayKnow(staff) ? note : "");

/** Requests that the present person decides or waits for. */
function waiting(leaves: readonly Leave[]): Markup {
  const shown = leaves.filter((leave) => lvWaiting(leave) && (leave.staff === S.me || lvMyTurn(leave)));
  if (!shown.length) return nothing;
  const line = (leave: Leave): Markup => {
    const { id, staff, from } = leave;
    const status = lvStatus(leave);
    const days = dDiff(today(), from);
    const decider = status === "wait1" ? approverOf(staff) : ceoId();
    const step = lvMyTurn(leave)
      ? html`${tag(`${stepName(status)} 내 차례`, "a")}${button(id, "accept-leave", "수락")}${button(id, "refuse-leave", "반려")}`
      : html`${tag(dotted(`${stepName(status)} 대기`, !!decider && staffOf(decider).name))}${dropButton(id, "신청 취소")}`;
    const about = dotted(kindTxt(leave), `${leaveDays(leave)}일`, reason(leave));
    return row(leave, about, html`${days >= 0 && days < 7 && tag("1주일 미만", "warn")}${step}`);
  };
  return html`${heading("승인 대기", shown.length, "결재선은 직속 상사 → 대표 두 단계예요")}
    <ul class="card list">${shown.map(line)}</ul>`;
}

/** The same for approved leave that somebody wants to call off. */
function callingOff(leaves: readonly Leave[]): Markup {
  const shown = leaves.filter((leave) => leave.change && (leave.staff === S.me || lvChangeMyTurn(leave)));
  if (!shown.length) return nothing;
  const line = (leave: Leave): Markup => {
    const step = stepName(leave.change?.status ?? "");
    const turn = lvChangeMyTurn(leave)
      ? html`${tag(`${step} 내 차례`, "a")}${button(leave.id, "accept-off", "수락")}${button(leave.id, "refuse-off", "반려")}`
      : tag(`${step} 대기`);
    return row(leave, dotted(`${kindTxt(leave)} 취소 요청`, leave.change?.why), turn);
  };
  return html`${heading("취소 요청", shown.length, "승인 전까지는 근무표에 연차로 남아 있어요")}
    <ul class="card list">${shown.map(line)}</ul>`;
}

function dayTag({ from }: Leave): Markup {
  const days = dDiff(today(), from);
  if (days > 0) return tag(`D-${days}`, days <= 7 ? "warn" : "");
  return tag(days ? "진행 중" : "오늘부터", "ok");
}

const SHOWN = 12;

/** Leave to come. One's own is always there: nowhere else can it be called off. */
function coming(leaves: readonly Leave[]): Markup {
  const all = leaves.filter((leave) => lastDay(leave) >= today() && lvStatus(leave) !== "no");
  const shown = all.filter(({ staff }, at) => at < SHOWN || staff === S.me);
  const line = (leave: Leave): Markup => {
    const { id, staff, change } = leave;
    const action = lvMayDrop(leave)
      ? dropButton(id, staff === S.me ? "신청 취소" : "취소")
      : lvMayAskOff(leave) && button(id, "ask-off", "삭제 요청");
    const states = html`${lvWaiting(leave) && tag(`${stepName(lvStatus(leave))} 대기`)}${change && tag("취소 요청 중")}`;
    return row(leave, dotted(kindTxt(leave), reason(leave)), html`${states}${dayTag(leave)}${action}`);
  };
  return html`${heading("다가오는 연차", all.length, "최소 1주일 전에 신청해 주세요")}
    ${
      shown.length ? html`<ul class="card list">${shown.map(line)}</ul>` : emptyCard("신청된 연차가 없어요")
    }`;
}

export function leaveLists(): Markup {
  const leaves = DB.leaves.toSorted((a, b) => bySigns(a.from, b.from));
  return html`${waiting(leaves)}${callingOff(leaves)}${coming(leaves)}`;
}
