import { html, type Markup, nothing } from "../../../base/html";
import {
  type Magazine,
  type MagRegion,
  MG_RATIO,
  mgCat,
  mgDeck,
  mgLeft,
  type Slide,
  slideName,
} from "../../../domain/magazine/magazine";
import { mgLayKind, regionsOf } from "../slides/regions";
import { issueFact } from "./fields";

const share = (part: number): string => `${(part * 100).toFixed(2)}%`;
export const regionStyle = ({ x, y, w, h }: MagRegion): string =>
  `left:${share(x)};top:${share(y)};width:${share(w)};height:${share(h)}`;

const regionBox = ([key, region]: [string, MagRegion]): Markup =>
  html`<div class="mg-box" data-region="${key}" style="${regionStyle(region)}" tabindex="0" role="group" aria-label="${region.n}"><span class="mg-box-n">${region.n}</span><button type="button" class="mg-grip" aria-label="${region.n} 크기 조절"></button></div>`;

function hintFor(slide: Slide): string {
  const hint = "장을 눌러 넘겨보세요";
  if (slide.k === "cover" || slide.k === "outro") return `${hint} · 커버/아웃트로는 조절 대상이 아니에요`;
  return slide.k === "item" && !mgLayKind(slide) ? `${hint} · 이 장(다단 그리드)은 자동 배치돼요` : hint;
}

const layoutTools = (slide: Slide): Markup => {
  const size = ("fs" in slide && slide.fs) || 1;
  return html`<p class="hint">점선 상자를 끌어서 이동, 오른쪽 아래 모서리로 크기 조절 — 발행되는 이미지에 그대로 반영됩니다</p>
    <label class="row keep below"><span>글자 크기</span><input type="range" class="range grow" id="mg-fs" min="0.6" max="1.6" step="0.05" value="${size}"><span class="mono" id="mg-fs-n">${Math.round(size * 100)}%</span></label>
    <button type="button" class="btn sm quiet below" id="mg-reset" data-a="reset-layout">이 장 기본 배치로 되돌리기</button>`;
};

/** Every slide as readers get it, and the places of its parts. */
export function previewStep(mag: Magazine): Markup {
  const deck = mgDeck(mag);
  const now = deck[mag.cur] ?? deck[0] ?? { k: "cover" };
  const { w, h, n, d } = MG_RATIO[mag.ratio];
  const adjusts = !!mag.layEdit && !!mgLayKind(now);
  const shape = `--ratio:${w} / ${h}`;
  return html`<div class="mg-look"><section class="card pad mg-stage"><div class="ends"><span class="cap">LOW-FI PREVIEW</span><span class="cap">형태 확인용 · ${w}×${h} 저화질</span></div>
      <div class="mg-big below" style="${shape}"><canvas id="mg-canvas" aria-label="${mag.cur + 1}장 · ${slideName(now)}" role="img"></canvas>${adjusts ? regionsOf(now).map(regionBox) : nothing}</div>
      <div class="row below"><button type="button" class="btn ${adjusts && "on"}" id="mg-lay" data-a="layout" aria-pressed="${String(adjusts)}"${!mgLayKind(now) && html` disabled`}>${adjusts ? "조절 끝내기" : "레이아웃 조절"}</button></div>
      ${adjusts ? layoutTools(now) : nothing}</section>
    <div class="col"><section class="card pad"><h2 class="part-t">전체 <span class="sec-n">${deck.length}장</span></h2><p class="part-s">${hintFor(now)}</p>
      <div class="mg-deck">${deck.map(
        (slide, at) =>
          html`<button type="button" class="mg-slide ${at === mag.cur && "on"}" id="mg-slide-${at}" data-a="slide" data-v="${at}" style="${shape}" aria-label="${at + 1}장 · ${slideName(slide)}" aria-pressed="${String(at === mag.cur)}"><canvas></canvas><span class="cap">${at + 1}</span></button>`,
      )}</div></section>
      <section class="card pad"><div class="kv">${issueFact("분류", mgCat(mag))}${issueFact("규격", `${n} · ${d}`)}${issueFact("구성", deck.map(slideName).join(" → "))}${issueFact("아이템", `${mag.items.length}개 · 미배치 ${Math.max(0, mgLeft(mag))}개`)}${issueFact("커버 컷", mag.poster ? `${mag.posterT.toFixed(1)}초 캡쳐` : "미지정")}</div></section></div></div>`;
}
