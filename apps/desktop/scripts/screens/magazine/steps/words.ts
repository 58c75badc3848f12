import { html, type Markup } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { type Magazine, MG_ORIENT, MG_RATIO, MG_SERIES, mgCat } from "../../../domain/magazine/magazine";
import { chips } from "../../../ui/fields/chips";
import { textField } from "./fields";
import { mgPic } from "./pictogram";

const choices = (names: readonly (readonly [string, string])[]) =>
  names.map(([value, label]) => ({ value, label }));

/** What kind of issue it is, and the words on its cover. */
export function wordsStep(mag: Magazine): Markup {
  const { series, sub, orient, sub1, sub2, ratio } = mag;
  const shape = MG_RATIO[ratio];
  return html`<section class="card pad"><h2 class="part-t">분류</h2>
      <div class="kv even"><span class="kv-k">시리즈</span>${chips("mg-series", choices(Object.entries(MG_SERIES).map(([key, { n }]) => [key, n])), series)}</div>
      <div class="kv even"><span class="kv-k">주제</span>${chips("mg-sub", choices(MG_SERIES[series].subs.map((name) => [name, name])), sub)}</div>
      <div class="kv even"><span class="kv-k">원본</span><div>${chips("mg-orient", choices(Object.entries(MG_ORIENT)), orient)}<p class="hint">슬라이드는 언제나 4:5이고, 가로로 긴 장면은 흰 테두리 안에 통째로 들어갑니다</p></div></div></section>
    <div class="pair"><section class="card pad lead"><h2 class="part-t">커버 문구</h2>
      <div class="two">${textField("sub1", "제목 첫 줄", sub1)}${textField("sub2", "제목 둘째 줄", sub2)}</div><p class="hint">카테고리는 ${조사(mgCat(mag), "로")} 자동 표기됩니다</p></section>
    <section class="card pad"><h2 class="part-t">화면 비율</h2><div class="row keep">${mgPic("cover", 54, mag)}<span class="grow"><b>${shape.n}</b><span class="note mg-under">${shape.d} · 전 시리즈 공통 규격</span></span></div></section></div>`;
}
