import { 조사 } from "../scripts/base/korean";
import { type Choice, goals, hasCommerce, industries, plannedContent, plans, resultsOf } from "./choices";
import { AGREED, isNegotiated, type Pricing, planPrice, planPriceNote, priceWon } from "./prices";
import { MAILBOX } from "./settings";

export interface Stage {
  code: string;
  title: string;
  text: string;
}

const stage = (code: string, title: string, text: string): Stage => ({ code, title, text });

const stockStages = (product: string, end: string, kpis: string): Stage[] => [
  stage("D–7", "사입 협의", "품목, 물량, 공급가, 정산 조건을 정합니다."),
  stage("W1", "사입 · 콘텐츠", `첫 물량을 사들이고 ${조사(product, "을")} 만듭니다.`),
  stage("W2", "실판매 검증", "실제로 팔아 보며 판매량과 속도를 확인합니다."),
  stage("W3", "검증 리포트", `판매 데이터와 함께 공유합니다: ${kpis}`),
  stage("W4", "확장 제안", `계속 사입하거나 캠페인으로 넓힙니다: ${end}`),
];

const seedingStages = (kpis: string): Stage[] => [
  stage("D–7", "씨딩 설계", "월 수량, 올리는 간격, 리뷰어 등급을 정합니다."),
  stage("M1", "1차 배포", "10~20건을 한꺼번에 올리지 않고 기간 안에 나눠 올립니다."),
  stage("M1+", "대시보드 오픈", "리뷰 플랫폼 NORIVE에서 진행 상황을 직접 보실 수 있습니다."),
  stage("M2", "배포 최적화", "반응이 좋았던 리뷰어 유형을 다음 배포에 늘립니다."),
  stage("M3", "누적 리포트", `쌓인 리뷰와 함께 알려드립니다: ${kpis}`),
];

export function stagesOf(choice: Choice): Stage[] {
  const { plan, goal, industry } = choice;
  const { end } = resultsOf(choice);
  const { kpis } = goals[goal];
  const { product, capture } = industries[industry];
  if (plan === "stock") return stockStages(product, end, kpis);
  if (plan === "seeding") return seedingStages(kpis);
  const last = hasCommerce(choice) ? "구매 기능 전환" : goal === "lead" ? "상담·예약 전환" : "성과 리포트";
  return [
    stage("D–7", "전체 설계", "구매 목표, 구매 페이지, 추적 링크, 할인을 정합니다."),
    stage("W1", "콘텐츠 시작", `콘텐츠 구성: ${plannedContent(choice)} · 3개 플랫폼 배포`),
    stage("W2", "여러 번 노출", "출연자, 인플루언서, 매체로 보는 사람을 넓힙니다."),
    stage(
      "W3",
      "연락처 받기",
      goal === "spread" ? "검색·프로필 방문을 확인합니다." : `연락처 받는 방법: ${capture}`,
    ),
    stage("W4", last, `최종 결과: ${end} · 확인할 숫자: ${kpis}`),
  ];
}

/** The price as the result shows it, with its note. Nothing for a price that is agreed in talks. */
export function priceShown(pricing: Pricing, choice: Choice): { price: string; note: string } {
  const price = pricing && !isNegotiated(pricing, choice) ? priceWon(planPrice(pricing, choice)) : "";
  const note = pricing ? planPriceNote(choice) : "회신 후 콘텐츠·출연자·활용 범위를 확인해 안내합니다.";
  return { price, note };
}

/** The plan in eight lines, for copying and for mails. */
export function summaryOf(pricing: Pricing, choice: Choice): string {
  const { capture, end } = resultsOf(choice);
  const { price } = priceShown(pricing, choice);
  const { name, kpis } = goals[choice.goal];
  return [
    `업종: ${industries[choice.industry].label}`,
    `목표: ${name}`,
    `선택 구성: ${plans[choice.plan].label}`,
    `콘텐츠: ${plannedContent(choice)}`,
    `고객 연락처: ${capture}`,
    `최종 결과: ${end}`,
    `확인할 숫자: ${kpis}`,
    `견적: ${price ? `${price} · VAT 별도` : pricing ? AGREED : "캠페인 범위 확인 후 안내"}`,
  ].join("\n");
}

/** A link to the marketing mailbox. */
export function mailTo(subject = "", lines: readonly string[] = []): string {
  const parts = Object.entries({ subject, body: lines.map((line) => `${line}\n`).join("") });
  const query = parts.flatMap(([name, text]) => (text ? `${name}=${encodeURIComponent(text)}` : []));
  return `mailto:${MAILBOX}${query.length ? `?${query.join("&")}` : ""}`;
}

const WHO = ["브랜드명:", "담당자명:", "연락처:"];
const WISHES = ["예산 범위:", "희망 시점:", "추가 요청(출연자·2차 활용·매체 등):"];

/** Where the links of the result lead for whoever copies them. */
export function mailsOf(pricing: Pricing, { industry, plan, ...rest }: Choice) {
  const summary = summaryOf(pricing, { industry, plan, ...rest }).split("\n");
  const trade = industries[industry].label;
  const chosen = `${trade} · ${plans[plan].label}`;
  return {
    plan: mailTo(`[VANTU 맞춤 플랜 문의] ${trade}`, [...summary, "", ...WHO]),
    price: mailTo(`[VANTU 견적 문의] ${chosen}`, [
      ...summary,
      "",
      "위 구성으로 상담과 견적을 요청합니다.",
      "",
      ...WHO,
    ]),
    quote: mailTo(`[VANTU 별도 견적 요청] ${chosen}`, [
      ...summary,
      "",
      "아래 조건으로 별도 견적을 요청합니다.",
      ...WISHES,
      "",
      ...WHO,
    ]),
  };
}
