import type { Influencer } from "../../../../../../../contracts";
import { html, type Markup } from "../../../../base/html";
import { byName, dotted } from "../../../../base/korean";
import { go } from "../../../../core/navigation";
import { isOpen, render } from "../../../../core/render";
import { find, S } from "../../../../core/store";
import { infTier } from "../../../../domain/influencers/followers";
import { infIsNew, managerName, managerOf, 제안거절 } from "../../../../domain/influencers/influencer";
import { icon } from "../../../../ui/drawing/icons";
import type { Actions } from "../../../../ui/hand/actions";
import { toast } from "../../../../ui/layers/toast";
import { type Choice, type Filters, filterMenu } from "../../../../ui/lists/filter-bar";
import { longList } from "../../../../ui/lists/long-list";
import type { FollowerRange, LineupSort } from "../state";
import { askForLineup, showPerson, toggle } from "./dialogs";
import { lineupCandidates, listed } from "./people";

const RANGES: readonly { k: FollowerRange; n: string }[] = [
  { k: "all", n: "전체" },
  { k: "u1", n: "1만 이하" },
  { k: "mid", n: "1~10만" },
  { k: "high", n: "10만+" },
];
const SORTS: readonly (Choice & { value: LineupSort })[] = [
  { value: "new", label: "최근 등록순" },
  { value: "fol", label: "팔로워 많은순" },
  { value: "name", label: "이름순" },
];

function row(person: Influencer): Markup {
  const { id, name, followers, instagram } = person;
  const isIn = !!S.mailInf?.includes(id);
  const about = [infTier(followers).label, followers || "—", managerName(person), instagram];
  return html`<li data-id="${id}" class="it slim m-inf ${isIn && "chosen"}"><button type="button" class="grow" data-a="influencer" aria-pressed="${String(isIn)}"><span class="it-t one">${name}${infIsNew(person) && html` <span class="tag a">신규</span>`}</span><span class="it-s one">${dotted(...about)}</span></button>${
    !!instagram &&
    html`<button type="button" class="ib sm" data-a="influencer-look" title="계정 미리보기" aria-label="${name} 계정 미리보기">${icon("eye")}</button>`
  }</li>`;
}

/** The one chosen stays in the menu, also when their last influencer went to somebody else. */
function managers(people: readonly Influencer[], chosen: string): Choice[] {
  // A few look after thousands.
  const ids = new Set(people.map(managerOf));
  const all = new Set([...ids].map((manager) => managerName({ manager }))).add(chosen);
  const names = [...all].filter((name) => name && name !== "all").sort(byName);
  return [
    { value: "all", label: "담당자 전체" },
    ...names.map((name): Choice => ({ value: name, label: name })),
  ];
}

function builder(): Markup {
  const { open, refused } = lineupCandidates();
  if (!open.length)
    return html`<p class="nil">${refused ? "고를 수 있는 인플루언서가 없어요 — 모두 광고·협찬 제안을 거절했어요." : "인플루언서 메뉴에서 먼저 등록하세요."}</p>`;
  const people = listed(open);
  const { mailInfRange = "all", mailInfMgr = "all", mailInfSort = "new" } = S;
  return html`<div class="chips" role="group" aria-label="팔로워">${RANGES.map(
    ({ k, n }) =>
      html`<button type="button" class="chip sm ${k === mailInfRange && "on"}" data-id="${k}" data-a="lineup-range" aria-pressed="${String(k === mailInfRange)}">${n}</button>`,
  )}</div>
    <div class="two below m-menus">${filterMenu("m-inf-mgr", "담당자", managers(open, mailInfMgr), mailInfMgr)}${filterMenu("m-inf-sort", "정렬", SORTS, mailInfSort)}</div>
    <div class="chips below"><button type="button" class="chip sm" id="m-inf-ask" data-a="lineup-ask" title="픽셈에게 맡기기">✦ 골라줘</button><button type="button" class="chip sm" id="m-inf-all" data-a="lineup-all">보이는 것 담기 (${people.length})</button></div>${
      refused > 0 && html`<p class="hint">광고·협찬 제안을 거절한 ${refused}명은 목록에서 뺐어요.</p>`
    }
    <div class="scrollwrap below"><ul class="vscroll" id="m-inf" style="--max:300px">${longList("mail lineup", people, row)}</ul></div>`;
}

/** Whom the mail introduces. */
export function lineupPart(): Markup {
  const count = S.mailInf?.length ?? 0;
  return html`<section class="part"><h2 class="part-t">인플루언서 라인업 <span class="sec-n" id="m-inf-cnt">${count}</span> ${
    count
      ? html`<button type="button" class="link right" id="m-inf-none" data-a="lineup-none">비우기</button>`
      : isOpen("inf") &&
        html`<button type="button" class="link right" id="m-inf-go" data-a="lineup-go">인플루언서 관리 ↗</button>`
  }</h2>
    <p class="part-s">고른 인플루언서가 본문 <b>{{lineup}}</b> 자리에 들어갑니다. 안 고르면 인플루언서 메뉴에서 <b>✉</b> 체크한 대상이 쓰여요.</p>
    ${builder()}</section>`;
}

/** The lineup as it stands, where nobody is added to it. */
export function lineupChips(): Markup {
  const people = (S.mailInf ?? []).flatMap((id) => find("influencers", id) ?? []);
  if (!people.length)
    return html`<p class="nil">담긴 인플루언서가 없어요 — 본문에 {{lineup}} 을 쓰면 이 목록이 표로 들어갑니다.</p>`;
  return html`<div class="chips">${people.map((person) => {
    const refuses = 제안거절(person);
    const title = refuses ? "광고·협찬 제안을 거절해 라인업에서 빠져요 — 눌러서 지우기" : "눌러서 빼기";
    return html`<button type="button" class="chip sm ${refuses ? "m-gone" : "on"}" data-id="${person.id}" data-a="influencer" title="${title}">${person.name} ✕</button>`;
  })}</div>`;
}

export const lineupActions: Actions = {
  influencer: (id) => void toggle(id),
  "influencer-look": showPerson,
  "lineup-range"(range) {
    S.mailInfRange = range as FollowerRange;
    render();
  },
  "lineup-ask": askForLineup,
  "lineup-all"() {
    const shown = listed(lineupCandidates().open).map(({ id }) => id);
    S.mailInf = [...new Set([...(S.mailInf ?? []), ...shown])];
    render();
    toast(`인플루언서 ${S.mailInf.length}명 담았어요`);
  },
  "lineup-none"() {
    S.mailInf = [];
    render();
    toast("라인업을 비웠어요 (메뉴 ✉ 대상 사용)");
  },
  "lineup-go": () => void go("inf"),
};

export const lineupFilters: Filters = {
  "m-inf-mgr"(name) {
    S.mailInfMgr = name;
  },
  "m-inf-sort"(sort) {
    S.mailInfSort = sort as LineupSort;
  },
};
