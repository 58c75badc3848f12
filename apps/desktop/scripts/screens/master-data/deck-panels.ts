import { pad } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { S } from "../../core/store";
import { getDeck } from "../../domain/materials/deck";
import { type DeckEntry, deckEntries, deckEntryId } from "../../domain/materials/deck-entries";
import { icon } from "../../ui/drawing/icons";
import { cell, rowInUse } from "../../ui/fields/cells";
import { emptyCard } from "../../ui/lists/empty";
import { searchTexts } from "../../ui/lists/search-key";

const noDeck = emptyCard("소개서 템플릿을 불러오지 못했습니다.");

const removeButton = (name: string): Markup =>
  html`<span class="acts right"><button type="button" class="ib sm danger" data-a="delete" title="${name} 삭제" aria-label="${name} 삭제">${icon("x")}</button></span>`;

const figure = (entry: DeckEntry, at: number): Markup => {
  const { lab, num, unit } = entry;
  return html`<li class="card pad md-card" data-id="${deckEntryId(entry)}">
    <div class="row keep"><span class="cap">Key metric ${pad(at + 1)}</span>${removeButton(lab || "수치")}</div>
    <div class="row keep md-figure">${cell({ field: "num", value: num, name: "값", hint: "0" })}${cell({ field: "unit", value: unit, name: "단위", hint: "단위", look: "md-unit" })}</div>
    ${cell({ field: "lab", value: lab, name: "항목 이름", hint: "항목 이름", look: "strong" })}</li>`;
};

export function figuresBody(first: Markup | false): Markup {
  const figures = deckEntries("stats");
  const cards = figures.length
    ? html`<ul class="cards" data-deck="stats">${figures.map(figure)}</ul>`
    : emptyCard("등록된 핵심 수치가 없습니다.", { button: first });
  return html`${getDeck() ? cards : noDeck}
    <p class="note below">ⓘ 큰 숫자는 값과 단위를 나누면 더 잘 읽힙니다. 예: <b>18</b> + <b>억 회</b></p>`;
}

const FACTS = [
  { field: "followers", name: "팔로워 수", hint: "예: 23.4만" },
  { field: "ratio", name: "성비", hint: "예: 여 78%" },
  { field: "price", name: "포스팅 단가", hint: "예: 150만원" },
  { field: "thumb", name: "썸네일", hint: "O / X" },
] as const;

const channel = (entry: DeckEntry): Markup => {
  const name = entry.name ?? "";
  return html`<li class="card pad md-card" data-id="${deckEntryId(entry)}">
    <div class="row keep"><span class="hue" style="--h:220">${name.trim().slice(0, 1).toUpperCase() || "C"}</span>${cell({ field: "name", value: name, name: "채널 이름", hint: "채널 이름", look: "strong grow" })}${removeButton(name || "채널")}</div>
    <div class="md-facts">${FACTS.map((fact) => html`<span class="kv-k">${fact.name}</span>${cell({ ...fact, value: entry[fact.field] })}`)}</div></li>`;
};

/** The channels in which the words searched for stand, and the one that is written in. */
export function foundChannels(): readonly DeckEntry[] {
  const fits = searchTexts(S.masterQ ?? "");
  const textOf = ({ name, followers, ratio, price, thumb }: DeckEntry): string =>
    [name, followers, ratio, price, thumb].join(" ");
  const written = rowInUse("[data-deck=channels]");
  return deckEntries("channels").filter((entry) => deckEntryId(entry) === written || fits(textOf(entry)));
}

export function channelsBody(found: readonly DeckEntry[], first: Markup | false): Markup {
  if (!getDeck()) return noDeck;
  if (found.length)
    return html`<ul class="cards" style="--min:260px" data-deck="channels">${found.map(channel)}</ul>`;
  return first
    ? emptyCard("등록된 채널이 없습니다. ‘채널 추가’로 시작하세요.", { button: first })
    : emptyCard("검색 결과가 없습니다.");
}
