import type { Rate } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { inGroups, won } from "../../../base/numbers";
import { DB } from "../../../core/store";
import { BRAND } from "../../../domain/company";
import { ratesInOrder } from "../../../domain/proposals/rates";
import { PLATS } from "../../../domain/words";
import { page } from "../page";
import looks from "./intro.css?inline";

const ABILITIES = [
  ["기획", "브랜드의 이야기를 사람들이 찾아보는 콘텐츠로 바꿉니다."],
  ["촬영 · 편집", "기획한 팀이 촬영하고 편집본을 먼저 보여드립니다."],
  ["매거진 제작", "영상에 나온 제품을 화보와 글로 다시 소개합니다."],
  ["성과 정리", "게시한 뒤의 반응을 숫자로 정리해 드립니다."],
] as const;

const STEPS = [
  ["문의 · 브리프 공유", "브랜드 목표와 예산 범위를 알려주세요"],
  ["기획안 제안", "영업일 5일 내 구성안과 견적을 보내드립니다"],
  ["계약 · 일정 확정", "촬영일과 게시일을 함께 확정합니다"],
  ["제작 · 검수", "편집본을 사전 공유하고 수정 2회까지 반영합니다"],
  ["게시 · 성과 정리", "게시 2주 후 지표 리포트를 전달합니다"],
] as const;

const part = (title: string, content: Markup): Markup => html`<section><h2>${title}</h2>${content}</section>`;
const cards = (entries: readonly (readonly [string, Markup | string])[], look = ""): Markup =>
  html`<ol class="cards ${look}">${entries.map(([title, text]) => html`<li><b>${title}</b><p>${text}</p></li>`)}</ol>`;

function channels(): Markup {
  const own = inGroups(DB.channels.filter(({ kind }) => kind === "own"));
  const pills = own.map(
    ([group, list]) =>
      [
        group,
        html`${list.map(({ plat }) => html`<span class="pill">${PLATS[plat]?.n ?? plat}</span>`)}`,
      ] as const,
  );
  return part("운영 채널", cards(pills));
}

const rate = ({ item, spec, note, price }: Rate): Markup =>
  html`<tr><td><b>${item}</b><p>${dotted(spec, note)}</p></td><td class="sum">${price ? `${won(price)}원` : "상담 후 안내"}</td></tr>`;

const prices = (): Markup =>
  part(
    "광고 상품 및 금액",
    html`<table><thead><tr><th>상품</th><th class="sum">금액 (VAT 별도)</th></tr></thead><tbody>${inGroups(
      ratesInOrder(),
    ).map(
      ([group, rates]) => html`<tr><th colspan="2" class="group">${group}</th></tr>${rates.map(rate)}`,
    )}</tbody></table>
<p class="note">· 표기 금액은 기준가이며, 캠페인 규모와 기간에 따라 조정됩니다.<br>· 촬영 출장, 모델 섭외, 유료 매체 집행은 별도 견적입니다.<br>· 2차 활용 및 원본 소재 제공 범위는 계약 시 협의합니다.</p>`,
  );

/** The company introduction as it was before it had a record of its own; not `full`, only its price list. */
export function introHTML(full: boolean): string {
  const name = BRAND.companyEn.toUpperCase();
  const words = full
    ? html`<h1>보고 싶은 광고를<br>만듭니다</h1><p>${BRAND.short}는 기획부터 촬영, 편집, 게시까지 한 팀이 맡는 콘텐츠 마케팅 회사입니다.</p>`
    : html`<h1>광고 상품 단가표</h1><p>아래 금액은 기획·촬영·편집·게시를 포함한 기준가이며, 부가세 별도입니다.</p>`;
  return page(
    full ? "코바리 소개서" : "코바리 광고 상품 단가표",
    looks,
    html`<main><header><p class="mark"><i>${name.slice(0, 1)}</i>${name}</p>${words}<p class="note">기준일 ${today()} · 부가세 별도</p></header>
${full && channels()}${full && part("제작 역량", cards(ABILITIES))}${prices()}${full && part("진행 절차", cards(STEPS, "numbered"))}
<footer>${name} · 광고 문의 ${BRAND.mailSender}</footer></main>`,
  );
}
