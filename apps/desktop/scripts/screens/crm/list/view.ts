import { html, type Markup, nothing } from "../../../base/html";
import { money } from "../../../base/numbers";
import { canMoney, MASK } from "../../../core/access";
import { isOpen } from "../../../core/render";
import { DB, S } from "../../../core/store";
import { contactLog } from "../../../domain/brands/contacts";
import { QUIET_DAYS } from "../../../domain/brands/quiet";
import { icon } from "../../../ui/drawing/icons";
import { screenHead } from "../../../ui/drawing/screen-head";
import { filterMenu, searchField, vtog } from "../../../ui/lists/filter-bar";
import { type BrandSegment, type BrandSort, segment, tabs } from "../state";
import { addBrand, brandCards } from "./cards";
import { ownerChoices, ownerShown } from "./owners";
import { brandCounts, foundBrands, recentContacts, sortedBrands } from "./results";
import { brandRows } from "./rows";
import { selectionBar } from "./selection";
import { brandTable } from "./table";

type Counts = ReturnType<typeof brandCounts>;

const heading = (): Markup =>
  screenHead(
    "고객관리",
    html`메일·통화·미팅이 자동 기록됩니다 · 조치가 필요한 곳엔 <span class="dot" style="--k:var(--orange)"></span> 표시가 붙어요`,
    html`<button type="button" class="btn quiet" data-xp="crm">${icon("download")}엑셀 다운로드</button>
  <button type="button" class="btn quiet out" id="crm-up">${icon("upload")}엑셀 업로드</button>`,
  );

const number = (count: number, unit = "사"): Markup => html`${count}<span class="unit">${unit}</span>`;

function stats({ clients, budget, leads, nego, hold, noEmail, found, quiet }: Counts): Markup {
  const stat = (name: string, value: Markup, about: string, look = ""): Markup => html`<div class="card stat">
    <div class="stat-k">${name}</div><div class="stat-v ${look}">${value}</div><div class="note">${about}</div></div>`;
  const spent = canMoney() ? `${money(budget)}원` : MASK;
  return html`<div class="stats">
    ${stat("실고객 (계약)", number(clients), `집행 ${spent}`)}
    ${stat("미계약 (파이프라인)", number(leads), `협상 ${nego} · 보류 ${hold}`)}
    ${
      noEmail
        ? html`<button type="button" class="card stat tap" id="crm-emails"><span class="stat-k">이메일 미입력</span>
      <span class="stat-v t-warn">${number(noEmail)}</span><span class="note">눌러서 채우기 · 발굴 ${found}</span></button>`
        : stat("최근 30일 접촉", number(recentContacts(), "회"), "자동 기록")
    }
    ${stat(
      "팔로업 필요",
      html`${number(quiet)}${quiet > 0 && html` <span class="dot urges" style="--k:var(--orange)"></span>`}`,
      `${QUIET_DAYS}일+ 무접촉`,
      quiet ? "t-warn" : "",
    )}</div>`;
}

function segments({ all, live, lead, hold, inquiries }: Counts): Markup {
  const now = segment();
  const chip = (key: BrandSegment, label: string, count: number, mark: Markup = nothing): Markup =>
    html`<button type="button" class="chip ${key === now && "on"}" id="crm-seg-${key}" data-a="segment" data-k="${key}" aria-pressed="${String(key === now)}">${label} ${count}${mark}</button>`;
  return html`<div class="chips" role="group" aria-label="구분">${chip("all", "전체", all)}${chip("live", "계약 완료", live)}${chip("lead", "리드", lead)}${chip("hold", "보류", hold)}${
    tabs.inquiries &&
    chip("inq", "문의함", inquiries, inquiries ? html` <span class="cap t-bad">●</span>` : nothing)
  }</div>`;
}

const SORTS: Record<BrandSort, string> = {
  recent: "최근 연락순",
  budget: "계약 금액순",
  stage: "단계순",
  tier: "중요도순",
  acts: "접촉 횟수순",
  brand: "브랜드명순",
  owner: "내부 담당자순",
};
const sortChoices = Object.entries(SORTS).map(([value, label]) => ({ value, label }));

/**
 * `isElsewhere`: the main button stands in the table, or below the note that the list is empty. The one up
 * here is plain then.
 */
const tools = (
  numbers: Counts,
  found: number | undefined,
  isElsewhere: boolean,
): Markup => html`<div class="sortbar">
  <div class="row tools-l">${segments(numbers)}<span class="row right">${vtog("crm-view", S.crmView ?? "grid", true)}
    <button type="button" class="btn" id="crm-import">메일에서 가져오기</button>
    ${isOpen("mail") && html`<button type="button" class="btn" id="crm-mail">선택 메일</button>`}
    ${addBrand(isElsewhere ? "" : "pri")}</span></div>
  <div class="row tools-l">${searchField("crm-q", S.crmQ, "문장으로 찾기 · 예) 20대 여성 패션 브랜드 중 아직 연락 안 한 곳")}
    ${filterMenu("crm-sort", "정렬", sortChoices, S.crmSort ?? "recent")}
    <button type="button" class="ib" id="crm-dir" data-a="direction" title="정렬 방향" aria-label="정렬 방향">${S.crmDir === "asc" ? "↑" : "↓"}</button>
    ${filterMenu("crm-owner", "담당자", ownerChoices(), ownerShown())}
    ${found !== undefined && html`<span class="note">${found}건</span>`}</div></div>`;

const understood = (
  hits: readonly string[],
  found: number,
): Markup => html`<div class="row hits" role="status">
  <span class="note">이렇게 찾았어요</span>${hits.map((hit) => html`<span class="tag a">${hit}</span>`)}<span class="note">${found}건</span></div>`;

/** From the numbers of the whole to the advertisers that fit the search. */
export function brandsView(): Markup {
  const log = contactLog();
  const numbers = brandCounts();
  const { list, hits } = foundBrands();
  const inquiries = segment() === "inq" ? tabs.inquiries : undefined;
  const shown = S.crmView ?? "grid";
  const body = { grid: brandCards, list: brandRows, table: brandTable }[shown];
  return html`${heading()}${stats(numbers)}${tools(numbers, inquiries ? undefined : list.length, !inquiries && (shown === "table" || !DB.crm.length))}
    ${hits.length > 0 && understood(hits, list.length)}${selectionBar()}${inquiries ? inquiries.view() : body(sortedBrands(list, log), log)}`;
}
