import { html, type Markup } from "../../base/html";
import { DB } from "../../core/store";
import { weekLabel } from "../../domain/team/roster";
import { thisWeek } from "../../domain/week";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { balances } from "./balances";
import { leaveLists } from "./leave-lists";
import { weekShown } from "./state";
import { weekGrid } from "./week-grid";

function toolbar(monday: string): Markup {
  const isNow = monday === thisWeek();
  const step = (id: string, by: number, picture: "chevron-left" | "chevron-right", title: string): Markup =>
    html`<button type="button" class="btn quiet" id="${id}" data-a="week-step" data-by="${by}" title="${title}" aria-label="${title}">${icon(picture, "s")}</button>`;
  return screenHead(
    "근무 · 연차",
    "정규직은 평소 근무시간과 연차를, 프리랜서는 주 단위 근무표를 관리해요.",
    html`<div class="row">${!isNow && html`<button type="button" class="btn quiet" id="rt-now" data-a="week-now">이번 주로</button>`}
    <span class="steps-by">${step("rt-prev", -1, "chevron-left", "이전 주")}<span class="steps-t">${isNow ? "이번 주" : weekLabel(monday)}</span>${step("rt-next", 1, "chevron-right", "다음 주")}</span>
    <button type="button" class="btn" id="rt-leave" data-a="ask-leave">+ 연차 신청</button>
    <button type="button" class="btn pri" id="rt-add" data-a="new-hours">+ 근무 추가</button></div>`,
  );
}

/** Who works when, who is away, and what waits for an answer. */
export function rosterView(): Markup {
  const monday = weekShown();
  const fullTime = DB.staff.filter(({ emp }) => emp !== "part");
  const freelance = DB.staff.filter(({ emp }) => emp === "part");
  return html`${toolbar(monday)}
    <div class="sec"><h2 class="sec-t">주간 근무표 <span class="sec-n">${weekLabel(monday)}</span></h2><span class="note">정규직 매주 자동 · 프리랜서 주별 · 🌴 연차</span></div>
    ${weekGrid(monday, fullTime, freelance)}${balances(fullTime)}${leaveLists()}`;
}
