import { html, type Markup, nothing } from "../../../base/html";
import {
  type Magazine,
  type MagItem,
  type MagPage,
  MG_COLS,
  MG_KINDS,
  MG_POS,
  mgAssign,
  mgLeft,
} from "../../../domain/magazine/magazine";
import { mgMostCols } from "../../../domain/magazine/pages";
import { option } from "../../../ui/fields/options";
import { smallPicture, textArea, textField } from "./fields";
import { mgPic } from "./pictogram";

/** One of a few, for a page. */
const choices = (
  page: MagPage,
  what: "cols" | "pos",
  label: string,
  names: Readonly<Record<string, string>>,
  most = "",
): Markup =>
  html`<span class="chips" role="group" aria-label="${label}">${Object.entries(names).map(
    ([value, name]) =>
      html`<button type="button" class="chip sm ${String(page[what]) === value && "on"}" id="mg-${page.id}-${value}" data-a="${what}" data-v="${value}" aria-pressed="${String(String(page[what]) === value)}"${most && value > most && html` disabled title="남은 아이템이 ${Math.max(0, mgLeft())}개예요"`}>${name}</button>`,
  )}</span>`;

const nameOf = ({ name }: MagItem): string => name || "이름 없음";

function itemsOf({ k }: MagPage, items: readonly MagItem[]): Markup {
  if (k !== "item" && k !== "brand") return nothing;
  if (!items.length) return html`<span class="note">배치된 아이템 없음</span>`;
  return html`${items.map((item) => html`<span class="tag">${k === "item" ? nameOf(item) : `${item.brand || "브랜드"} · ${nameOf(item)}${item.logo ? "" : " · 로고 없음"}`}</span>`)}`;
}

/** Which scene a page shows. */
function sceneChoice(page: MagPage, { shots, poster }: Magazine): Markup {
  if (page.k === "item" || page.k === "intro") return nothing;
  if (!shots.length) return html`<span class="note">1단계에서 장면을 담으면 여기서 고를 수 있어요</span>`;
  const choice = (at: number, name: string, picture: Markup | false): Markup =>
    html`<button type="button" class="thumb mg-pick ${page.shot === at && "on"}" id="mg-${page.id}-shot${at}" data-a="scene" data-v="${at}" title="${name}" aria-label="${name}" aria-pressed="${String(page.shot === at)}">${picture}<span class="mg-n">${at < 0 ? "커버" : at + 1}</span></button>`;
  return html`<span class="mg-picks" role="group" aria-label="장면">${choice(-1, "커버", smallPicture(poster))}${shots.map((shot, at) => choice(at, `장면 ${at + 1}`, smallPicture(shot)))}</span>`;
}

const kindField = ({ k, id }: MagPage, at: number): Markup =>
  html`<select class="field pick fit" id="mg-kind-${id}" data-kind aria-label="${at + 2}장 종류">${Object.entries(MG_KINDS).map(([key, { n }]) => option(key, n, k))}</select>`;

function pageRow(mag: Magazine, page: MagPage, items: readonly MagItem[], at: number): Markup {
  const isItem = page.k === "item";
  return html`<li class="mg-row ${mag.cur === at + 1 && "chosen"}" data-id="${page.id}">
    <button type="button" class="mg-show" id="mg-show-${page.id}" data-a="show" title="미리보기에서 이 장 보기" aria-pressed="${String(mag.cur === at + 1)}">${mgPic(page.k, 34, { ...page, ratio: mag.ratio })}<b>${at + 2}장</b></button>
    <div class="grow mg-about"><div class="row">${kindField(page, at)}<span class="note">${MG_KINDS[page.k].d}</span></div>
      ${isItem && html`<div class="row mg-ways">${choices(page, "cols", "단 수", MG_COLS, String(mgMostCols(page)))}${choices(page, "pos", "배치", MG_POS)}</div>`}
      ${page.k === "qa" && html`<div class="two">${textField("q1", "질문", page.q1)}${textField("q2", "답", page.q2)}</div>`}
      <div class="row mg-has">${itemsOf(page, items)}${sceneChoice(page, mag)}</div></div>
    <button type="button" class="btn sm quiet" data-a="drop-page" aria-label="${at + 2}장 삭제">삭제</button></li>`;
}

const fixedRow = (mag: Magazine, kind: "cover" | "outro", name: string): Markup =>
  html`<li class="mg-row"><span class="mg-show grow">${mgPic(kind, 34, mag)}<b>${name}</b></span><span class="note">고정</span></li>`;

const captionField = (page: MagPage, at: number): Markup => {
  const name = `${at + 2}장 · ${MG_KINDS[page.k].n}`;
  return html`<li data-id="${page.id}"><span class="lbl">${name}</span>${textArea("cap", `${name} 캡션`, page.cap, "비워 두면 캡션 없이 나가요")}</li>`;
};

/** Which pages the issue has, what each of them shows, and the words below. */
export function pagesStep(mag: Magazine, isDrafting: boolean): Markup {
  const { items, pages, outro1, outro2 } = mag;
  const left = mgLeft(mag);
  return html`<div class="sortbar"><span class="tag ${left ? "warn" : "ok"}" role="status">아이템 ${items.length}개 · 배치 ${items.length - left}개 · 남음 ${Math.max(0, left)}개</span><button type="button" class="btn right" id="mg-auto" data-a="template">양식대로 자동 구성</button></div>
    <ul class="card list" id="mg-pages">${fixedRow(mag, "cover", "1장 · 커버")}${mgAssign(mag).map((one, at) => pageRow(mag, one.page, one.items, at))}
      <li class="mg-row"><button type="button" class="btn quiet" id="mg-addpage" data-a="add-page">＋ 페이지 추가${left > 0 && ` (남은 아이템 ${left}개)`}</button></li>
      ${fixedRow(mag, "outro", `${pages.length + 2}장 · 아웃트로`)}</ul>
    <section class="card pad"><div class="row"><h2 class="part-t">페이지 캡션</h2><button type="button" class="btn sm right" id="mg-ai" data-a="draft"${isDrafting && html` disabled aria-busy="true"`}>${isDrafting ? "픽셈이 쓰는 중…" : "픽셈 초안 생성"}</button></div>
      ${pages.length ? html`<ul class="mg-caps">${pages.map(captionField)}</ul>` : html`<p class="nil">페이지를 추가하면 캡션을 쓸 수 있어요</p>`}</section>
    <section class="card pad"><h2 class="part-t">아웃트로 문구</h2><div class="two">${textField("outro1", "아웃트로 첫 줄", outro1)}${textField("outro2", "아웃트로 둘째 줄", outro2)}</div></section>`;
}
