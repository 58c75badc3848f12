import { html, type Markup } from "../scripts/base/html";
import { type Choice, type GoalKey, hasCommerce, type IndustryKey, type PlanKey } from "./choices";

/** Who does what: the company, and the advertiser. */
interface Tasks {
  ours: readonly Markup[];
  theirs: readonly Markup[];
}

const planPrep: Readonly<Record<PlanKey, Tasks>> = {
  single: {
    ours: [html`콘텐츠 1편을 기획·촬영·편집해 <b>3개 채널에 올립니다.</b>`],
    theirs: [html`촬영할 <b>제품 1종과 소개 자료</b>를 보내 주세요.`],
  },
  bundle: {
    ours: [html`형식이 다른 <b>콘텐츠 2편</b>을 만들어 차례로 공개합니다.`],
    theirs: [html`<b>제품 2종(또는 라인업)과 촬영일 이틀</b>을 정해 주세요.`],
  },
  commerce: {
    ours: [html`콘텐츠 1편을 만들고 <b>벤타샵 공동구매</b>를 열어 운영하고 정산합니다.`],
    theirs: [html`공동구매 <b>물량·공급가·마진·배송 조건</b>을 정해 주세요.`],
  },
  full: {
    ours: [html`콘텐츠 2편을 만들고 <b>벤타샵과 크리에이터 계정</b>에서 공동구매를 함께 진행합니다.`],
    theirs: [html`늘어난 <b>판매 물량·정산 계좌·반품 기준</b>을 준비해 주세요.`],
  },
  stock: {
    ours: [
      html`코바리가 <b>첫 물량을 직접 사들여</b> 판매 부담을 집니다.`,
      html`실제 판매로 확인한 <b>판매력 리포트</b>를 드립니다.`,
      html`결과에 따라 <b>계속 사입하거나 위탁 판매로 넓히는 안</b>을 제안합니다.`,
    ],
    theirs: [
      html`<b>공급가와 최소 물량</b>을 알려 주세요.`,
      html`<b>재판매와 추가 유통이 가능한지</b> 확인해 주세요.`,
    ],
  },
  seeding: {
    ours: [
      html`<b>월 10~20건</b>을 한꺼번에 올리지 않고 나눠 올립니다.`,
      html`플랫폼이 게시물을 퍼뜨리는 방식에 맞춰 <b>올리는 간격</b>을 조절합니다.`,
      html`리뷰 플랫폼 NORIVE에서 <b>도달·저장·리뷰를 실시간으로</b> 보여드립니다.`,
      html`등급과 업종에 맞는 <b>리뷰어를 고릅니다.</b>`,
    ],
    theirs: [
      html`<b>월 수량과 진행할 개월 수</b>를 정해 주세요.`,
      html`리뷰어에게 보낼 <b>제품 재고와 배송</b>을 준비해 주세요.`,
      html`모든 리뷰에 들어갈 <b>문구와 해시태그</b>를 알려 주세요.`,
    ],
  },
  custom: {
    ours: [html`고르신 콘텐츠와 판매 방식에 맞춰 <b>제작 범위를 정합니다.</b>`],
    theirs: [html`고르신 구성에 필요한 <b>제품과 물량</b>을 준비해 주세요.`],
  },
};

const industryPrep: Readonly<Record<IndustryKey, { ours: Markup; theirs: Markup }>> = {
  beauty: {
    ours: html`바르기 전과 후로 <b>효능이 보이는 장면</b>을 만듭니다.`,
    theirs: html`<b>전성분과 표시·광고 근거 자료</b>를 보내 주세요.`,
  },
  fashion: {
    ours: html`한 벌을 여러 방법으로 입는 <b>코디 장면</b>을 담습니다.`,
    theirs: html`<b>사이즈표와 색상별 재고</b>를 보내 주세요.`,
  },
  food: {
    ours: html`첫입의 표정이 살아 있는 <b>시식 장면</b>을 담습니다.`,
    theirs: html`<b>원재료와 보관 방법</b>을 알려 주세요.`,
  },
  sports: {
    ours: html`평소 <b>운동 루틴 안에서 쓰는 모습</b>을 담습니다.`,
    theirs: html`<b>사용 방법과 안전 수칙</b>을 알려 주세요.`,
  },
  high: {
    ours: html`다른 제품과의 <b>비교와 실제 오너 인터뷰</b>를 담습니다.`,
    theirs: html`<b>제원과 가격 조건</b>을 보내 주세요.`,
  },
  local: {
    ours: html`궁금증에서 예약까지 이어지는 <b>예약 흐름</b>을 영상에 담습니다.`,
    theirs: html`<b>광고 심의 자료와 예약 가능한 시간</b>을 알려 주세요.`,
  },
};

const goalPrep: Readonly<Record<GoalKey, Tasks>> = {
  spread: {
    ours: [
      html`함께 알릴 <b>인플루언서와 매체</b>를 고르고 운영합니다.`,
      html`<b>몇 명이 보고 공유했는지</b> 셉니다.`,
    ],
    theirs: [
      html`공식 계정의 <b>리포스트와 해시태그</b>를 승인해 주세요.`,
      html`<b>2차 활용 범위</b>를 정해 주세요.`,
    ],
  },
  capture: {
    ours: [
      html`<b>신청 폼, 자동 답장, 전용 구매 페이지</b>를 만듭니다.`,
      html`받은 연락처를 <b>고객 관리 도구에 정리하는 방법</b>을 정합니다.`,
    ],
    theirs: [
      html`<b>샘플과 쿠폰 수량</b>을 정해 주세요.`,
      html`<b>개인정보 동의 문구와 고객 관리 계정</b>을 준비해 주세요.`,
    ],
  },
  sales: {
    ours: [
      html`<b>전용 쿠폰 코드와 구매 추적</b>을 준비합니다.`,
      html`<b>영상마다 얼마나 팔렸는지</b> 정리해 드립니다.`,
    ],
    theirs: [
      html`<b>할인·사은품·세트 구성</b>을 정해 주세요.`,
      html`<b>결제·배송·고객 응대 담당자</b>를 알려 주세요.`,
    ],
  },
  lead: {
    ours: [
      html`<b>자가 진단, 비교표, 예약 폼</b>을 만듭니다.`,
      html`<b>실제 구매할 분을 가려내는 기준</b>을 세웁니다.`,
    ],
    theirs: [
      html`<b>상담 담당자와 응대 시간</b>을 알려 주세요.`,
      html`<b>예약 가능한 시간과 방문 경로</b>를 알려 주세요.`,
    ],
  },
};

const report = html`캠페인이 끝나면 <b>성과 리포트</b>를 드립니다.`;
const brandGuide = html`<b>브랜드 가이드, 로고, 제품 정보</b>를 보내 주세요.`;
const groupBuy = html`<b>공동구매 재고와 정산 계좌</b>를 준비해 주세요.`;

/** What has to be done for a choice, in the order in which it is shown. */
export function prepFor(choice: Choice): Tasks {
  const [plan, industry, goal] = [
    planPrep[choice.plan],
    industryPrep[choice.industry],
    goalPrep[choice.goal],
  ];
  return {
    ours: [...plan.ours, industry.ours, ...goal.ours, report],
    theirs: [
      ...plan.theirs,
      industry.theirs,
      ...goal.theirs,
      brandGuide,
      ...(hasCommerce(choice) ? [groupBuy] : []),
    ],
  };
}
