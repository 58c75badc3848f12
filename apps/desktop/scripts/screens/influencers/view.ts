import type { Influencer } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { nf } from "../../base/numbers";
import { isPM } from "../../core/access";
import { DB, find, S } from "../../core/store";
import { INF_TIER_HUE, infTier, TIER_LABEL, type TierKey } from "../../domain/influencers/followers";
import { managerOf, 제안거절 } from "../../domain/influencers/influencer";
import { payoutHas } from "../../domain/influencers/payouts";
import { screenHead } from "../../ui/drawing/screen-head";
import { emptyNote } from "../../ui/lists/empty";
import { type Choice, filterMenu, searchField } from "../../ui/lists/filter-bar";
import { foundInfluencers, shownInfluencers } from "./found";
import { payoutSummary } from "./payouts";
import { NOBODY } from "./state";
import { peopleTable } from "./table";

const addButton = (look: string): Markup =>
  html`<button type="button" class="btn ${look}" data-a="add">＋ 추가</button>`;

function head(people: readonly Influencer[]): Markup {
  const mailed = people.filter((person) => person.mailing && !제안거절(person)).length;
  const over = html`<div class="row"><span class="tag">프로세스 A</span><span class="tag">총 ${nf(people.length)}명</span><span class="tag">✉ 메일 대상 ${nf(mailed)}명</span></div>`;
  const about = html`메일 대상(<b>✉</b>)으로 체크한 인플루언서가 메일에 자동으로 들어갑니다 · 콜드메일은 이미 소개한 사람을 자동으로 빼줍니다`;
  const tools = html`<div class="row"><button type="button" class="btn quiet" id="inf-copylineup" data-a="copy">✉ 메일 문구 복사</button>
      <button type="button" class="btn quiet" id="inf-export" data-xp="influencers">↓ 엑셀로 받기</button>
      <button type="button" class="btn quiet" id="inf-import" data-a="import">↑ 대량 올리기</button>
      ${addButton(people.length ? "pri" : "")}</div>`;
  return screenHead("인플루언서", about, tools, { over });
}

const TIERS: Record<TierKey, string> = { ...TIER_LABEL, mega: `🔥 ${TIER_LABEL.mega}` };

/** Something to press that stays on. */
const chip = (id: string, act: string, on: boolean, label: Markup | string, more: Markup = nothing): Markup =>
  html`<button type="button" class="chip ${on && "on"}" id="${id}" data-a="${act}" aria-pressed="${String(on)}"${more}>${label}</button>`;

function tiers(people: readonly Influencer[]): Markup {
  const now = S.infTierF ?? "all";
  const counts: Record<TierKey, number> = { mega: 0, macro: 0, micro: 0, nano: 0, none: 0 };
  for (const { followers } of people) counts[infTier(followers).key]++;
  const tier = (key: "all" | TierKey, label: Markup | string): Markup =>
    chip(`inf-tier-${key}`, "tier", key === now, label, html` data-k="${key}"`);
  return html`<div class="chips" role="group" aria-label="티어">${tier("all", `전체 ${nf(people.length)}`)}${(
    Object.keys(TIERS) as TierKey[]
  ).map((key) =>
    tier(
      key,
      html`<span class="dot" style="--k:${INF_TIER_HUE[key]}"></span>${TIERS[key]} ${nf(counts[key])}`,
    ),
  )}</div>`;
}

/** Whoever looks after most of them stands first. */
function managers(people: readonly Influencer[]): Choice[] {
  const counts = new Map<string, number>();
  // The one chosen stays in the menu, also when their last influencer went to somebody else.
  if (S.infMgr && !["all", NOBODY].includes(S.infMgr)) counts.set(S.infMgr, 0);
  for (const person of people) {
    const id = managerOf(person);
    counts.set(id, (counts.get(id) ?? 0) + 1);
  }
  const nobody = counts.get("") ?? 0;
  counts.delete("");
  return [
    { value: "all", label: `담당자 전체 (${people.length})` },
    ...[...counts]
      .sort(([, a], [, b]) => b - a)
      .map(([value, count]) => ({ value, label: `${find("staff", value)?.name ?? value} (${count})` })),
    { value: NOBODY, label: `◽ 미지정 (${nobody})` },
  ];
}

const tools = (people: readonly Influencer[]): Markup => html`<div class="sortbar">${tiers(people)}
    ${filterMenu("inf-mgr", "담당자", managers(people), S.infMgr ?? "all")}
    ${chip("inf-mailonly", "mail-only", !!S.infMailOnly, "✉ 메일 대상만")}
    ${chip("inf-payouts", "payouts", !!S.infPayoutOnly, `📋 정산 제출 ${nf(people.filter(payoutHas).length)}`, html` title="정산 폼을 낸 사람 · 최근 제출 순 · 개인/사업자"`)}</div>
  <div class="sortbar">${searchField("inf-q", S.infQ, "이름·담당자·팔로워 검색")}
    ${(isPM() || S.infEdit) && chip("inf-edit", "edit", !!S.infEdit, S.infEdit ? "✓ 편집 중" : "표에서 고치기")}</div>`;

const paging = (shown: number, all: number): Markup => html`<div class="row below">
  <span class="note">${nf(shown)} / ${nf(all)}명 보는 중</span>
  <button type="button" class="btn sm" id="inf-more" data-a="more">200명 더 보기</button>
  <button type="button" class="btn sm quiet" id="inf-all" data-a="all">전부 보기</button></div>`;

const HOW_TO = html`✉ <b>메일</b> 체크 = 이 사람을 메일에 소개 · 성별 점 클릭 = 여/남/기타 전환 · 팔로워를 바꾸면 티어가 자동으로 매겨집니다`;

export function peopleView(): Markup {
  const people = DB.influencers;
  const list = foundInfluencers();
  const shown = shownInfluencers(list);
  return html`<div class="inf-top">${head(people)}${tools(people)}</div>
    <div class="card list">${peopleTable(shown)}${
      !list.length &&
      (people.length
        ? emptyNote("조건에 맞는 인플루언서가 없어요.")
        : emptyNote("아직 인플루언서가 없어요", { button: addButton("pri") }))
    }</div>
    ${shown.length < list.length && paging(shown.length, list.length)}
    <p class="note below">${S.infPayoutOnly ? payoutSummary(list) : HOW_TO}</p>`;
}
