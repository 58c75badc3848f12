import { html, type Markup } from "../../../base/html";
import type { Magazine, MagItem } from "../../../domain/magazine/magazine";
import { icon } from "../../../ui/drawing/icons";
import { smallPicture, textField } from "./fields";

const logoPart = ({ logo }: MagItem): Markup =>
  logo
    ? html`<span class="mg-logo">${smallPicture(logo)}</span><button type="button" class="btn sm quiet" data-a="logo">로고 교체</button><button type="button" class="btn sm quiet" data-a="drop-logo">지움</button>`
    : html`<button type="button" class="btn sm quiet" data-a="logo">＋ 브랜드 로고</button><span class="note grow">브랜드 카드 페이지에 표기 · 흰 로고 PNG 권장</span>`;

const itemPart = (item: MagItem, at: number): Markup =>
  html`<li class="card pad mg-item" data-id="${item.id}" aria-label="아이템 ${at + 1}">
    <button type="button" class="thumb mg-photo" data-a="photo" title="${item.img ? "사진 바꾸기" : "사진 고르기"}" aria-label="아이템 ${at + 1} ${item.img ? "사진 바꾸기" : "사진 고르기"}">${smallPicture(item.img) || icon("image-plus")}</button>
    <div class="mg-facts"><div class="row keep"><b class="grow">${at + 1}</b><button type="button" class="ib sm danger out" data-a="drop-item" title="아이템 ${at + 1} 삭제" aria-label="아이템 ${at + 1} 삭제">${icon("x")}</button></div>
      <div class="mg-half">${textField("brand", "브랜드", item.brand)}${textField("price", "가격", item.price)}</div>
      ${textField("name", "아이템 이름", item.name)}${textField("desc", "설명", item.desc)}<div class="row keep">${logoPart(item)}</div></div></li>`;

/** What is worn or shown in the video. */
export const itemsStep = ({ items }: Magazine): Markup =>
  html`<div class="sec"><h2 class="sec-t">아이템</h2><span class="sec-n">${items.length}개 등록</span><span class="sec-r"><button type="button" class="btn" id="mg-additem" data-a="add-item">＋ 아이템 추가</button></span></div>
    <ul class="cards mg-items">${items.map(itemPart)}</ul>`;
