import type { Staff } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { dotted } from "../../base/korean";
import { isPM, MASK } from "../../core/access";
import { S } from "../../core/store";
import { type Annual, annualOf, slashDay } from "../../domain/team/leave";
import { isAway, routineText } from "../../domain/team/roster";
import { av } from "../../pieces/people";
import { emptyCard } from "../../ui/lists/empty";
import { mayKnow } from "./leave-words";

/** The days left as a large number. Days taken beyond the total are owed, never a plain nought. */
export const daysLeft = ({ advance, left }: Annual, plenty = ""): Markup =>
  html`<span class="stat-v ${advance ? "t-bad" : left <= 1 ? "t-warn" : plenty}">${advance ? `−${advance}` : left}<span class="unit">일</span></span>`;

function ofTotal({ total, adj, nextAt }: Annual): string {
  if (!total) return nextAt ? `${slashDay(nextAt)} 부터` : "발생 전";
  return `연차 ${total}일 중${adj ? ` (조정 ${adj > 0 ? "+" : ""}${adj})` : ""}`;
}

function balance(staffId: string): Markup {
  const annual = annualOf(staffId);
  if (!annual) return html`<span class="note">입사일 미등록</span>`;
  if (!mayKnow(staffId)) return html`<span class="note">${MASK}</span>`;
  return html`<span class="num">${daysLeft(annual)}<span class="it-s">${ofTotal(annual)}</span></span>`;
}

function row({ id, name, role }: Staff): Markup {
  const about = html`${av(id)}<span class="grow"><span class="it-t">${name}${isAway(id) && html` <span class="tag warn">휴가 중</span>`}</span><span class="it-s">${dotted(role, routineText(id))}</span></span>${balance(id)}`;
  // Only who may set something there gets a button.
  return isPM() || id === S.me
    ? html`<li><button type="button" class="it tap" data-a="person" data-id="${id}">${about}</button></li>`
    : html`<li class="it">${about}</li>`;
}

/** What everybody with a yearly leave has left of it. */
export const balances = (fullTime: readonly Staff[]): Markup => html`
  <div class="sec"><h2 class="sec-t">정규직 · 남은 연차 <span class="sec-n">${fullTime.length}</span></h2><span class="note">눌러서 근무시간·입사일 설정</span></div>
  ${
    fullTime.length
      ? html`<ul class="card pad cards" style="--min:330px">${fullTime.map(row)}</ul>`
      : emptyCard("정규직이 없어요")
  }`;
