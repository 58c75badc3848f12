import type { Script } from "../../../../../contracts";
import { newerFirst } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { dotted } from "../../base/korean";
import { may } from "../../core/access";
import { inCharge, personName } from "../../core/people";
import { DB, find, S } from "../../core/store";
import { changedOn } from "../../domain/papers";
import { filledWord, scenesFilled } from "../../domain/scripts/scenes";
import { scBrand, scTitles } from "../../domain/scripts/script";
import { brandTile } from "../../pieces/brands";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { emptyCard } from "../../ui/lists/empty";
import { factLine } from "../../ui/lists/fact-line";
import { searchField } from "../../ui/lists/filter-bar";
import { longList } from "../../ui/lists/long-list";
import { searchTexts } from "../../ui/lists/search-key";

/** Fewer are seen at a glance. */
const FEW = 6;

const LOOKS = { 완성: "ok", "작성 중": "a", "비어 있음": "" } as const;

interface Named {
  id: string;
  script: Script;
  title: string;
}

/** All scripts, the newest first, and those among them that are searched for. */
function results(): { all: Named[]; found: Named[]; words: string } {
  const titleOf = scTitles();
  const all = DB.scripts
    .map((script) => ({ id: script.id, script, title: titleOf(script), at: changedOn(script) }))
    .sort(newerFirst);
  const words = all.length > FEW ? (S.scQ ?? "").trim() : "";
  const fits = searchTexts(words);
  const isMeant = ({ script, title }: Named): boolean => {
    const { product, brand, crm } = script;
    const owner = inCharge(script);
    return fits(dotted(title, product, brand, find("crm", crm)?.brand, owner && personName(owner)));
  };
  return { all, found: words ? all.filter(isMeant) : all, words };
}

function row({ id, script, title }: Named): Markup {
  const { crm, product, blocks } = script;
  const filled = scenesFilled(script);
  const word = filledWord(filled);
  const about = [
    product || "제품 미기재",
    blocks?.[0]?.title || "콘텐츠",
    personName(inCharge(script)),
    changedOn(script),
  ];
  return html`<li data-id="${id}"><button type="button" class="it tap" data-a="open">${brandTile({ brand: scBrand(script), hue: find("crm", crm)?.hue })}
    <span class="grow"><span class="it-t one">${title}</span>${factLine(...about)}</span>
    <span class="sc-n num"><span class="strong">${filled.fil} / ${filled.tot}</span><span class="cap">씬</span></span>
    <span class="sc-state"><span class="tag ${LOOKS[word as keyof typeof LOOKS]}">${word}</span></span></button></li>`;
}

const noneFound = (words: string): Markup =>
  emptyCard(`「${words}」에 맞는 대본이 없어요`, { about: "이름·제품·광고주 이름으로 찾을 수 있어요" });

const noneYet = emptyCard("아직 대본이 없습니다", {
  about: html`폼 문의를 고객관리에 등록하면 대본 문서가 함께 만들어집니다 · 직접 만들려면 위 <b>대본 추가</b>`,
});

export function scListView(): Markup {
  const { all, found, words } = results();
  return html`${screenHead(
    "대본",
    "폼이 들어오면 대본 문서가 먼저 만들어집니다 — 열어서 씬을 채우면 됩니다",
    may("create", "scripts") &&
      html`<button type="button" class="btn pri" data-a="add">${icon("plus", "s")}대본 추가</button>`,
  )}
    ${
      all.length > FEW &&
      html`<div class="sortbar">${searchField("sc-q", S.scQ, "이름·제품·광고주로 찾기")}<span class="note num">${found.length} / ${all.length}</span></div>`
    }
    ${found.length ? html`<ul class="card list">${longList("scripts", found, row)}</ul>` : words ? noneFound(words) : noneYet}`;
}
