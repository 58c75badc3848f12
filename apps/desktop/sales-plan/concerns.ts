import type { GoalKey, IndustryKey, PlanKey } from "./choices";

/** Concerns that many have, and the sentence that stands for each. */
export const CONCERNS = [
  ["판매가 안 됩니다", "판매로 이어지지 않습니다"],
  ["효과가 불안합니다", "예산을 썼는데 효과가 있을지 걱정입니다"],
  ["리뷰가 없습니다", "리뷰가 부족합니다"],
  ["데이터가 안 남습니다", "고객 데이터가 남지 않습니다"],
  ["문의가 안 옵니다", "상담과 예약 문의가 오지 않습니다"],
  ["브랜드를 모릅니다", "브랜드를 아는 사람이 없습니다"],
] as const;

interface Rule {
  words: readonly string[];
}

/** Read from top to bottom: of rules that fit equally well, the first counts. */
export const INTAKE_RULES: readonly (Rule & { goal: GoalKey; plan: PlanKey })[] = [
  {
    goal: "sales",
    plan: "commerce",
    words: [
      "판매",
      "매출",
      "구매",
      "전환",
      "안 팔",
      "안팔",
      "팔리",
      "객단가",
      "장바구니",
      "결제",
      "재구매",
      "커머스",
      "공동구매",
      "공구",
      "쇼핑몰",
      "스마트스토어",
    ],
  },
  {
    goal: "sales",
    plan: "stock",
    words: [
      "걱정",
      "불안",
      "효과",
      "리스크",
      "위험",
      "확신",
      "증명",
      "검증",
      "성과가 있을",
      "될지",
      "실패",
      "예산을 썼",
      "돈만",
      "손해",
    ],
  },
  {
    goal: "capture",
    plan: "seeding",
    words: [
      "리뷰",
      "후기",
      "체험단",
      "평점",
      "별점",
      "씨딩",
      "시딩",
      "바이럴",
      "입소문",
      "언급",
      "노출량이 적",
      "검색해도",
    ],
  },
  {
    goal: "capture",
    plan: "single",
    words: [
      "데이터",
      "디비",
      "db",
      "crm",
      "고객정보",
      "회원가입",
      "디엠",
      "dm",
      "문의는 오는",
      "연락처",
      "리타겟",
      "모수",
      "명단",
    ],
  },
  {
    goal: "lead",
    plan: "single",
    words: ["상담", "예약", "방문", "시승", "견적 문의", "문의 수", "계약", "내원", "접수", "신청", "리드"],
  },
  {
    goal: "spread",
    plan: "bundle",
    words: [
      "인지도",
      "알리",
      "브랜드를 알",
      "아는 사람이 없",
      "모릅니다",
      "모른다",
      "생소",
      "노출",
      "도달",
      "확산",
      "바이럴",
      "신제품",
      "런칭",
      "론칭",
      "아무도 몰",
      "인지",
    ],
  },
];

export const INTAKE_INDUSTRY: readonly (Rule & { industry: IndustryKey })[] = [
  {
    industry: "beauty",
    words: ["화장품", "뷰티", "스킨케어", "코스메틱", "메이크업", "헤어", "향수", "피부"],
  },
  {
    industry: "fashion",
    words: ["패션", "의류", "옷", "신발", "가방", "주얼리", "액세서리", "쥬얼리", "브랜드 의류"],
  },
  {
    industry: "food",
    words: [
      "식품",
      "음식",
      "건기식",
      "건강기능",
      "영양제",
      "음료",
      "간식",
      "다이어트 식",
      "밀키트",
      "원두",
      "커피",
    ],
  },
  {
    industry: "sports",
    words: ["스포츠", "운동", "피트니스", "헬스", "필라테스", "골프", "요가", "pt", "짐"],
  },
  {
    industry: "high",
    words: ["자동차", "차량", "부동산", "고가", "명품", "가전", "전자", "프리미엄", "수입차"],
  },
  {
    industry: "local",
    words: [
      "병원",
      "의원",
      "클리닉",
      "치과",
      "한의원",
      "피부과",
      "학원",
      "지역",
      "매장",
      "로컬",
      "서비스업",
      "시술",
    ],
  },
];

/** As goals are called when a concern is answered. */
export const GOAL_REPLY: Readonly<Record<GoalKey, string>> = {
  sales: "판매 전환",
  capture: "고객 데이터 확보",
  lead: "상담·예약 확보",
  spread: "브랜드 확산",
};

/** Stands inside other words as well: "떨어짐" is no gym. */
const BEGINS_A_WORD = ["짐"];

/** People space their words as they like. */
const squash = (text: string): string => text.toLowerCase().replace(/\s/g, "");

const hits = (text: string, { words }: Rule): number =>
  words.filter((word) =>
    BEGINS_A_WORD.includes(word)
      ? new RegExp(`(?:^|[^\\p{L}\\p{N}])${word}`, "u").test(text)
      : squash(text).includes(squash(word)),
  ).length;

/** The rule that most of its words speak for. */
export function scoreRules<Found extends Rule>(text: string, rules: readonly Found[]): Found | null {
  const scored = rules.map((rule) => ({ rule, score: hits(text, rule) })).filter(({ score }) => score > 0);
  return scored.sort((a, b) => b.score - a.score)[0]?.rule ?? null;
}
