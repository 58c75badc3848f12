import { html, type Markup } from "../../scripts/base/html";
import { mailTo } from "../proposal";
import { STUDIES, VIDEO } from "../settings";
import { chapterHeading, outside, quoteBar } from "./pieces";

const PRODUCTS = [
  ["벤타 콘텐츠", "단일형", "포켓룩 · 화장 전후 · 길거리 인터뷰", "priceVantu"],
  ["모렌토코리아", "단일형", "착용 비교 · 시청자 투표형", "priceMorent"],
  ["2편 패키지", "결합형", "다른 영상 2편으로 여러 번 노출", "priceBundle"],
  ["크리에이터 개인 채널 확장", "추가형", "비하인드 · 실사용 후기 추가", "priceCreator"],
  ["통합 마케팅 플랜", "커머스형", "벤타샵 릴스 · 공동구매 운영", "priceCommerce"],
  ["풀패키지 확장", "커머스 확장형", "크리에이터 계정 공동구매", "priceFull"],
] as const;

const products = html`<section id="packages" class="wrap part">
${chapterHeading("PACKAGE STRUCTURE", "필요한 만큼만 고르세요.")}
<table class="products"><thead><tr><th scope="col" colspan="2">상품</th><th scope="col">구분</th><th scope="col">주요 구성</th><th scope="col" class="price-cell">기준가</th></tr></thead>
<tbody>${PRODUCTS.map(
  ([name, kind, contents, price], at) =>
    html`<tr><td class="no">0${at + 1}</td><th scope="row">${name}</th><td class="kind">${kind}</td><td>${contents}</td><td id="${price}" class="price price-cell"></td></tr>`,
)}</tbody></table>
<p id="packageNote" class="note">정확한 가격은 영상·출연자·사용 범위를 확인한 뒤 알려드립니다.</p>
${quoteBar("바로 견적을 받아보세요.", "브랜드명과 관심 상품만 보내주세요.", "상품 견적 문의", "[VANTU 상품 견적 문의]")}
</section>`;

const reference = ({ title, by, url }: { title: string; by: string; url: string }): Markup =>
  html`<li>${outside(url, html`<b>${title}</b><span>${by}</span>`, "reference")}</li>`;

const references = html`<section class="wrap part references">
${chapterHeading("REFERENCES", "참고 자료", "본문 수치의 원문입니다.")}
<ul>${[{ title: "길거리 인터뷰 영상", by: "VANTU", url: VIDEO.url }, ...Object.values(STUDIES)].map(reference)}</ul>
</section>`;

const closing = html`<section id="contact" class="dark-part closing"><div class="wrap part">
<p class="eyebrow">NEXT CAMPAIGN</p><h2>다음 영상은<br>매출로 기억되게.</h2><p class="lead">업종과 목표만 알려주시면 나머지는 저희가 그려 드립니다.</p>
<div class="actions"><a class="btn main" href="#planner">내 업종 플랜 보기</a><a class="btn light" href="${mailTo("[VANTU 판매 전환 문의]")}">메일로 문의하기</a></div>
</div></section>`;

/** What can be bought, where the figures come from, and the way to us. */
export const ending = html`${products}${references}${closing}`;
