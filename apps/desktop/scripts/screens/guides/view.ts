import type { Guide } from "../../../../../contracts";
import { html, type Markup, safeHref } from "../../base/html";
import { countBy } from "../../base/numbers";
import { may } from "../../core/access";
import { GUIDE_SOURCE } from "../../core/settings";
import { S } from "../../core/store";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { emptyCard } from "../../ui/lists/empty";
import { searchField } from "../../ui/lists/filter-bar";
import { searchTexts } from "../../ui/lists/search-key";
import { linksPart } from "./links";
import { ALL_GROUPS, groupShown, guideGroups, guideMenu, seenGuides } from "./state";

const heading = (count: number): Markup =>
  screenHead(
    "가이드 센터",
    "아직 기능에 흡수되지 않은 원본 문서와 바로 쓰는 양식을 확인하세요",
    !!GUIDE_SOURCE &&
      html`<a class="btn quiet" href="${safeHref(GUIDE_SOURCE)}" target="_blank" rel="noopener noreferrer">원본 Notion ↗</a>`,
    {
      over: html`<div class="row"><span class="tag">${count}개 연결</span><span class="tag">앱 기능 우선</span></div>`,
    },
  );

function search(guides: readonly Guide[]): Markup {
  const now = groupShown(guides);
  const count = countBy(guides, ({ group }) => group);
  return html`<div class="card pad gd-s">${searchField("guide-q", S.guideQ, "가이드·양식·기능 검색")}
    <div class="chips" role="group" aria-label="묶음">${guideGroups(guides).map(
      (group) =>
        html`<button type="button" class="chip ${group === now && "on"}" data-a="group" data-id="${group}" aria-pressed="${String(group === now)}">${group} ${group === ALL_GROUPS ? guides.length : count(group)}</button>`,
    )}</div></div>`;
}

const LOCKS = { "": "", lead: "🔒 팀장", pm: "🔒 PM" } as const;

function guideCard(one: Guide): Markup {
  const { id, title, desc, group, lock, guide, url } = one;
  return html`
  <li class="card pad gd-c" data-id="${id}"><div class="row keep"><span class="tag">${group}</span>${!!lock && html`<span class="tag">${LOCKS[lock]}</span>`}${guide && html`<span class="tag">기본 가이드</span>`}
      ${may("update", "guides", one) && html`<button type="button" class="ib sm right" data-a="edit-guide" title="고치기" aria-label="${title} 고치기">${icon("pencil")}</button>`}</div>
    <b class="it-t">${title}</b><span class="note">${desc}</span>
    <a class="link" href="${safeHref(url)}" target="_blank" rel="noopener noreferrer">문서 열기 ↗</a></li>`;
}

const nothingYet = (group: string): string => {
  if (S.guideQ?.trim()) return "검색 결과가 없습니다";
  return group === ALL_GROUPS ? "아직 바깥 문서가 없습니다" : "이 묶음에는 아직 문서가 없습니다";
};

/** What colleagues send out, and what they read themselves. */
export function guidesView(): Markup {
  const guides = seenGuides();
  const fits = searchTexts(S.guideQ ?? "");
  const now = groupShown(guides);
  const shown = guides.filter(
    (guide) =>
      (now === ALL_GROUPS || guide.group === now) &&
      fits(`${guide.title} ${guide.desc} ${guide.group} ${guideMenu(guide)}`),
  );
  return html`${heading(guides.length)}${search(guides)}${linksPart(fits)}
    <div class="sec"><h2 class="sec-t">바깥 문서 <span class="sec-n">${shown.length}</span></h2><span class="note">구글 문서·노션처럼 우리 사이트 밖에 있는 자료</span>
      <span class="sec-r"><button type="button" class="btn" id="gd-add" data-a="add-guide">바깥 문서 추가</button></span></div>
    ${shown.length ? html`<ul class="cards" style="--min:260px">${shown.map(guideCard)}</ul>` : emptyCard(nothingYet(now))}`;
}
