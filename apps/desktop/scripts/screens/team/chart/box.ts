import type { OrgJob, OrgUnit } from "../../../../../../contracts";
import { html, type Markup } from "../../../base/html";
import { staffOf } from "../../../core/people";
import { ORG_RANK, orgLeadOf, orgOf, orgPeople, orgRankOf } from "../../../domain/team/org";
import { av } from "../../../pieces/people";
import { isFolded } from "../state";
import type { Place } from "./layout";

const FACES = 2;

/** Whoever drives the job comes first. */
function jobPill({ id, n, who, pm }: OrgJob): Markup {
  const driver = who.find((one) => one === pm);
  const people = driver ? [driver, ...who.filter((one) => one !== driver)] : who;
  const title = driver ? `${n} · PM ${staffOf(driver).name}` : n;
  const more = people.length - FACES;
  return html`<button type="button" class="org-j ${!people.length && "free"}" data-a="job" data-job="${id}" title="${title}">
    <span class="one">${n}</span>
    <span class="avs ${driver && "led"}">${people.slice(0, FACES).map((one) => av(one))}${more > 0 && html`<span class="cap">+${more}</span>`}</span></button>`;
}

function ledBy(unit: OrgUnit, lead: string | null): string {
  if (!lead) return "담당자 없음";
  const others = orgPeople(unit).length - 1;
  const elsewhere = orgOf(lead).some((post) => post.unit.id !== unit.id);
  return `${staffOf(lead).name} · ${ORG_RANK[orgRankOf(unit, lead)]}${elsewhere ? " · 겸직" : ""}${others ? ` 외 ${others}명` : ""}`;
}

const headSlot = (lead: string | null): Markup =>
  lead
    ? html`<span class="org-h" data-head title="${staffOf(lead).name} · 끌어다 놓으면 바꿔요">${av(lead)}</span>`
    : html`<span class="org-h free" data-head title="여기에 사람을 놓으면 부서장이 됩니다"></span>`;

const iconButton = (act: string, title: string, sign: string, look = "ib sm"): Markup =>
  html`<button type="button" class="${look}" data-a="${act}" title="${title}" aria-label="${title}">${sign}</button>`;

function box({ unit, size, below }: Place): Markup {
  const { id, n, jobs } = unit;
  const lead = orgLeadOf(unit);
  const folded = below > 0 && isFolded(id);
  return html`<article class="org-b d${size} ${folded && "folded"}" data-id="${id}" draggable="true" aria-label="${n}">
    ${headSlot(lead)}
    ${below > 0 && iconButton("fold", folded ? "펼치기" : "접기", folded ? "＋" : "−", "ib org-f")}
    <button type="button" class="org-t" data-a="unit" title="눌러서 이름 바꾸기">${n}</button>
    <div class="cap">${ledBy(unit, lead)}${folded && ` · 아래 ${below}개 숨김`}</div>
    ${jobs?.length ? jobs.map(jobPill) : html`<div class="cap">하는 일 없음</div>`}
    <div class="row">${iconButton("add-job", "하는 일 추가", "＋")}${iconButton("add-unit", "이 아래에 부서 만들기", "⊞")}</div>
  </article>`;
}

/** A department with all that is shown below it. */
export const orgNodeHTML = (place: Place): Markup => html`
  <div class="org-n" style="--shift:${place.shift}px">${box(place)}${
    place.kids.length > 0 && html`<div class="org-k">${place.kids.map(orgNodeHTML)}</div>`
  }</div>`;
