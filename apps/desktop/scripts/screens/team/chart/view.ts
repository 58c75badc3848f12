import type { Staff } from "../../../../../../contracts";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { DB } from "../../../core/store";
import { OG_HUES, orgPeople } from "../../../domain/team/org";
import { av } from "../../../pieces/people";
import { emptyCard } from "../../../ui/lists/empty";
import { isFolded, zoom } from "../state";
import { orgNodeHTML } from "./box";
import { chartPlaces } from "./layout";

function personChip({ id, name, role }: Staff, placed: boolean): Markup {
  const title = placed ? dotted(role, "이미 배정됨 (겸직 가능)") : role;
  return html`<span class="chip sm ${placed && "placed"}" draggable="true" data-person="${id}" title="${title}">${av(id, "sm")}${name}</span>`;
}

function pool(): Markup {
  const busy = new Set(DB.org.flatMap(orgPeople));
  const free = DB.staff.filter(({ id }) => !busy.has(id));
  const placed = DB.staff.filter(({ id }) => busy.has(id));
  return html`<section class="card pad og-pool">
    <header class="row"><h2 class="sec-t">사람 <span class="sec-n">${DB.staff.length}</span></h2>${free.length > 0 && html`<span class="tag warn">배정 안 됨 ${free.length}</span>`}
      <span class="note">부서장 자리나 상자에 끌어다 놓으세요 · 여러 부서를 겸해도 돼요</span></header>
    <div class="chips below og-pool-b">${
      DB.staff.length
        ? html`${free.map((person) => personChip(person, false))}${placed.map((person) => personChip(person, true))}`
        : html`<span class="note">등록된 직원이 없어요</span>`
    }</div>
  </section>`;
}

const zoomBar = (): Markup => html`<span class="sec-r">
  <button type="button" class="ib sm" data-a="zoom" data-by="-0.1" title="작게" aria-label="작게">−</button><span class="note">${Math.round(zoom() * 100)}%</span>
  <button type="button" class="ib sm" data-a="zoom" data-by="0.1" title="크게" aria-label="크게">＋</button>
  <button type="button" class="btn sm quiet out" data-a="zoom-all" title="전체 보기">전체</button></span>`;

const addTop = (look = ""): Markup =>
  html`<button type="button" class="btn ${look}" data-a="add-top">＋ 최상위 부서</button>`;

function chart(): Markup {
  const places = chartPlaces();
  if (!places.length)
    return emptyCard("조직도가 비어 있어요", {
      about: "부서를 만들면 사람을 끌어다 놓을 수 있어요",
      button: html`<div class="row og-foot">${addTop()}</div>`,
    });
  return html`<div class="sec"><span class="note">위에서 아래로 · 얼굴을 끌어다 놓으면 부서장이 됩니다</span>${zoomBar()}</div>
    <div class="og-drops"><div class="drop" data-drop="top">⬆ 여기에 놓으면 최상위 부서가 됩니다</div><div class="drop bad" data-drop="delete">🗑 여기에 놓으면 삭제합니다</div></div>
    <div class="org across" style="--wide:${places.reduce((sum, { width }) => sum + width, 0)}px"><div class="org-all" style="--zoom:${zoom()}">${places.map(
      (place, at) =>
        html`<div class="org-top" style="--hue:${OG_HUES[at % OG_HUES.length]}">${orgNodeHTML(place)}</div>`,
    )}</div></div>`;
}

/** Everybody as chips, and below them the departments to drop them on. */
export function orgChartHTML(): Markup {
  const anyFolded = DB.org.some(({ id }) => isFolded(id));
  return html`${pool()}
    <div class="og-wrap">${chart()}${
      DB.org.length > 0 &&
      html`<div class="row og-foot">${addTop("sm")}<button type="button" class="btn sm quiet" data-a="fold-all">${anyFolded ? "모두 펼치기" : "모두 접기"}</button></div>`
    }</div>`;
}
