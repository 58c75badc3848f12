import { html, type Markup } from "../../scripts/base/html";
import { CONCERNS } from "../concerns";
import { STUDIES, VIDEO } from "../settings";
import { chapterHeading, invitation, outside, pictogram, quoteBar } from "./pieces";
import { street } from "./street";

type Pictogram = Parameters<typeof pictogram>[0];
type Study = keyof typeof STUDIES;

const source = (study: Study): Markup =>
  outside(STUDIES[study].url, html`${STUDIES[study].title} <span aria-hidden="true">↗</span>`);

const intake = html`<div class="intake">
<label for="intakeInput">가장 큰 고민이 무엇입니까?</label>
<div class="ask-line"><input id="intakeInput" autocomplete="off" maxlength="300" enterkeyhint="go" placeholder="예: 조회수는 나오는데 안 팔립니다"><button id="intakeGo" type="button" class="btn main">맞춤 플랜 보기</button></div>
<div class="chips" role="group" aria-label="자주 있는 고민">${CONCERNS.map(([label, seed]) => html`<button type="button" class="chip" data-seed="${seed}">${label}</button>`)}</div>
<p id="intakeReply" class="reply" role="status"></p>
</div>`;

const hero = html`<section id="hero" class="hero wrap">
<div class="hero-words"><p class="eyebrow">VANTU CONTENT COMMERCE</p>
<h1>조회수는 당연,<br><em>판매까지 설계</em>합니다.</h1>
<p class="lead">벤타는 끝까지 보게 되는 영상을 만들고, 그 관심을 구매와 상담으로 이어 드립니다.</p>
${intake}
${invitation("단가가 궁금하신가요?")}</div>
<figure class="proof">${street}<span class="subtitle">“이거, 가방에 늘 있어요”</span><figcaption><b>${VIDEO.views}</b>${VIDEO.caption}</figcaption></figure>
</section>`;

const video = html`<div class="strip"><div class="wrap"><p>조회수는 높은데 제품은 왜 안 팔릴까요? 먼저 한 편 보세요.</p>${outside(VIDEO.url, "실제 영상 보기 →", "btn light")}</div></div>`;

const pain = (icon: Pictogram, title: string, line: string, study: Study): Markup =>
  html`<li>${pictogram(icon)}<div><h3>${title}</h3><p>${line}</p>${source(study)}</div></li>`;

const problem = html`<section id="problem" class="wrap part">
${chapterHeading("CHECK YOUR CURRENT STATE", "영상은 잘됐는데, 매출은 그대로인가요?", "하나라도 해당되면 조회수 다음이 비어 있는 것입니다.")}
<ul class="pains">
${pain("bag", "담기만 하고 사지 않습니다", "관심은 생겼지만 살 이유와 살 자리가 영상 옆에 없습니다.", "cart")}
${pain("user", "처음 보는 브랜드라 망설입니다", "브랜드가 하는 말보다 써 본 사람의 말을 먼저 찾습니다.", "trust")}
${pain("search", "검색하면 후기가 없습니다", "영상을 보고 찾아온 사람이 확인할 것이 없어 돌아갑니다.", "reviews")}
${pain("message", "문의에 답하는 사이 식습니다", "궁금할 때 바로 답을 받지 못하면 다른 곳을 봅니다.", "answers")}
</ul>
<div class="diagnosis"><b>진단 결과</b><p>더 많은 조회수보다, 본 사람이 <strong>다음에 할 일</strong>이 필요합니다.</p></div>
${invitation("얼마면 해결될까요?")}
</section>`;

interface Fact {
  icon: Pictogram;
  figure: string;
  title: string;
  line: string;
  study: Study;
  /** Filled so far, in percent; of two, the first is the lower one. */
  bars: readonly [label: string, filled: number][];
}

const fact = ({ icon, figure, title, line, study, bars }: Fact): Markup =>
  html`<li>${pictogram(icon)}<b class="figure">${figure}</b><h3>${title}</h3>
<div class="bars" aria-hidden="true">${bars.map(([label, filled]) => html`<span class="bar"><i style="width:${filled}%"></i></span>${label && html`<small>${label}</small>`}`)}</div>
<p>${line}</p>${source(study)}</li>`;

const FACTS: readonly Fact[] = [
  {
    icon: "bag",
    figure: "70%",
    title: "담아 두고 떠납니다",
    line: "온라인 장바구니 열 개 중 일곱 개는 결제되지 않습니다.",
    study: "cart",
    bars: [["", 70]],
  },
  {
    icon: "user",
    figure: "88%",
    title: "아는 사람의 추천을 믿습니다",
    line: "어떤 광고보다 아는 사람의 추천을 더 믿는다고 답했습니다.",
    study: "trust",
    bars: [["", 88]],
  },
  {
    icon: "message",
    figure: "3.7배",
    title: "후기가 있으면 더 삽니다",
    line: "후기가 다섯 개 있는 제품은 하나도 없는 제품보다 팔릴 가능성이 높았습니다.",
    study: "reviews",
    bars: [
      ["후기 0개", 27],
      ["후기 5개", 100],
    ],
  },
  {
    icon: "repeat",
    figure: "7배",
    title: "한 시간 안에 답해야 합니다",
    line: "한 시간 안에 연락한 회사가 더 늦은 회사보다 상담으로 많이 이어졌습니다.",
    study: "answers",
    bars: [
      ["한 시간 뒤", 14],
      ["한 시간 안", 100],
    ],
  },
];

const chain = (steps: readonly string[]): Markup =>
  html`<ol class="chain">${steps.map((step) => html`<li>${step}</li>`)}</ol>`;

const evidence = html`<section id="evidence" class="dark-part"><div class="wrap part">
${chapterHeading("WHY THIS MATTERS", "보는 것과 사는 것 사이에는 간격이 있습니다.", "그 간격이 어디에서 생기는지는 이미 조사되어 있습니다.")}
<ul class="facts">${FACTS.map(fact)}</ul>
<div class="conclusion"><p>그래서 영상 한 편이 아니라<br><strong>이어지는 흐름</strong>을 만듭니다.</p>${chain(["봅니다", "믿습니다", "남깁니다", "삽니다"])}</div>
${invitation("우리는 얼마일까요?")}
</div></section>`;

const STEPS: readonly (readonly [Pictogram, string, string])[] = [
  ["search", "목표부터 정합니다", "무엇을 팔고 무엇을 셀지 먼저 맞춥니다."],
  ["eye", "보게 만듭니다", "제품이 이야기 속에서 자연스럽게 나옵니다."],
  ["share", "여러 번 만나게 합니다", "출연자와 매체가 다른 장면으로 다시 알립니다."],
  ["link", "연락처를 받습니다", "DM, 알림, 신청으로 관심을 붙잡습니다."],
  ["chart", "구매로 잇고 셉니다", "공동구매와 상담까지 이어 숫자로 보여드립니다."],
];

const method = html`<section id="method" class="wrap part">
${chapterHeading("HOW WE SOLVE IT", "영상에서 구매까지, 한 팀이 잇습니다.", "기획한 사람이 마지막 숫자까지 봅니다.")}
<ol class="steps">${STEPS.map(([icon, title, line], at) => html`<li><span class="no">0${at + 1}</span>${pictogram(icon)}<h3>${title}</h3><p>${line}</p></li>`)}</ol>
<p class="from-to"><span>조회수에서 끝나는 광고</span><i aria-hidden="true">→</i><b>구매와 상담이 남는 캠페인</b></p>
${quoteBar("단가가 궁금하신가요?", "업종과 목표만 알려주세요.", "빠른 견적 문의")}
</section>`;

/** From what hurts to how it is solved. */
export const story = html`${hero}${video}${problem}${evidence}${method}`;
