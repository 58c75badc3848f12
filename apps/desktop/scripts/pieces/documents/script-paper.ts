import type { Scene, Script, ScriptHead } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { inCharge, staffOf } from "../../core/people";
import { placesIn, scGet, scriptScenes } from "../../domain/scripts/scenes";
import { notedByPeople, SC_HEAD_KEYS, scHead, scTitle } from "../../domain/scripts/script";
import { type Spot, spot } from "../../ui/fields/paper";
import { lines } from "./proposal-paper";

/** What stands on the paper only while somebody writes it. */
interface ScriptTools {
  /** Beside the performers. */
  cast: Markup;
}

const HEAD: Record<(typeof SC_HEAD_KEYS)[number], { label: string; hint: string }> = {
  format: { label: "제작형식", hint: "예) 숏폼 형식 1개 (인스타그램 / 유튜브 / 틱톡)" },
  product: { label: "제품", hint: "제품명 · 용량 · 가격대" },
  cast: { label: "출연자", hint: "인스타그램 주소" },
  intro: { label: "인트로", hint: "어떻게 시작하나 · 훅" },
  ppl: { label: "PPL", hint: "필수 키워드 · 소구 포인트 · 노출 방식" },
};

const SCENE: Record<keyof Scene, { label: string; hint: string }> = {
  act: { label: "상황", hint: "상황 (예: 오후 강남 거리. 스타일 좋은 여성이 걸어옴)" },
  line: { label: "대사", hint: "MC : 저기요! 잠시만요!\n모델 : 네?" },
  memo: { label: "찍을 컷", hint: "→ 찍을 컷 (예: 가방에서 제품 꺼내는 손 / 패키지 클로즈업)" },
};

/** Where a text of the paper lives in its script. */
export const headPlace = (key: keyof ScriptHead): string => `scenes.__head.${key}`;

/** Where the note stands while the screen is printed. */
export const PRINTED_NOTE = "sc-note";

const notice = html`<aside class="doc-note">상황에 따라 현장 애드리브로 대본의 세부 내용은 일부 변경될 수 있습니다. 따라서 대본의 문구 자체보다는 <b>필수 키워드 및 주요 소구 포인트</b> 위주로 검토 부탁드립니다.<br>※ 콘텐츠 특성상 대본 자체의 직접적인 수정은 어려운 점 양해 부탁드립니다.</aside>`;

/** What the advertiser gets of the note, also where the screen itself is printed. */
export function notePart(script: Script): Markup {
  const noted = notedByPeople(script);
  return noted ? html`${noteHead(script)}<p class="doc-p">${lines(noted)}</p>` : nothing;
}
const noteHead = (script: Script): Markup =>
  html`<h2 class="doc-s">${scriptScenes(script).length + 1}. 전체 메모</h2>`;

function writtenNote(script: Script): Markup {
  const note = script.note ?? "";
  const isOurs = notedByPeople(script) !== note.trim();
  return html`<div class="no-print">${noteHead(script)}
<p class="doc-n">광고주도 읽는 메모예요${isOurs && " — 「──」 줄부터는 우리만 봅니다"}</p>
<p class="doc-p">${spot({ field: "note", text: note, hint: "촬영 시 유의할 점 · 협의 사항", lines: true, name: "전체 메모" })}</p></div>
<div id="${PRINTED_NOTE}"></div>`;
}

/** The paper of a script. Without tools it is there to be read, and shows no empty place of a scene. */
export function scriptPaper(script: Script, tools?: ScriptTools): Markup {
  const { at, product } = script;
  const groups = scriptScenes(script);
  const words = (place: Spot): Markup => (tools ? spot(place) : lines(place.text));

  const headRow = (key: (typeof SC_HEAD_KEYS)[number]): Markup => {
    const { label, hint } = HEAD[key];
    const isProduct = key === "product";
    const field = isProduct ? key : headPlace(key);
    const value = words({ field, text: scHead(script, key), hint, lines: !isProduct, name: label });
    return html`<tr><th class="doc-td doc-k">${label}</th><td class="doc-td">${value}${key === "cast" && tools && html` ${tools.cast}`}</td></tr>`;
  };

  const sceneRow = (block: string, name: string, index: number): Markup => {
    const scene = scGet(script, block, index);
    const part = (key: keyof Scene, draw: (text: Markup) => Markup): Markup => {
      // An emptied place may hold a line break.
      const text = scene[key]?.trim() ? scene[key] : "";
      if (!tools && !text) return nothing;
      const { label, hint } = SCENE[key];
      const field = `scenes.${block}:${index}.${key}`;
      return draw(words({ field, text, hint, lines: true, name: `씬 ${index + 1} ${label}` }));
    };
    const quiet = (text: Markup) => html`<div class="doc-n">${text}</div>`;
    // The cell keeps every blank and break of its text: none may stand between its parts.
    return html`<tr><th class="doc-td doc-k">씬 ${index + 1}${!!name && html`<b class="strong">${name}</b>`}</th><td class="doc-td">${part("act", quiet)}${part("line", (text) => html`<div><b>${text}</b></div>`)}${part("memo", quiet)}</td></tr>`;
  };

  return html`<article class="doc" id="sc-doc">
<header class="doc-h"><span class="doc-b"><span class="doc-m">V</span> <b>VANTU</b></span> <span class="num">작성 ${at}<br>담당 ${staffOf(inCharge(script)).name}</span></header>
<h1 class="doc-t">${words({ field: headPlace("title"), text: scTitle(script, tools ? undefined : ""), hint: "촬영 대본" })}</h1>
<p class="doc-n">${dotted(...groups.map(({ title }) => title), product)}</p>
${notice}
<table class="doc-tbl"><tbody>${SC_HEAD_KEYS.map(headRow)}</tbody></table>
${groups.map(
  (group, order) => html`<h2 class="doc-s">${order + 1}. ${group.title}</h2>
<table class="doc-tbl"><tbody>${placesIn(script, group).map(({ name, index }) => sceneRow(group.block, name, index))}</tbody></table>`,
)}
${tools ? writtenNote(script) : notePart(script)}
</article>`;
}
