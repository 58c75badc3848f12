/** What an advertiser chooses from. Fields of several items join them by " · ". */
export interface Industry {
  label: string;
  sub: string;
  product: string;
  /** What the product costs goes by it; by "vantu" where the price of that format is not told apart. */
  priceKey: "vantu" | "pklook" | "morent";
  /** Formats of the brand from which a plan of two pieces takes two. */
  format: string;
  /** How people leave their contacts. */
  capture: string;
  /** What comes of it in the end, by goal. */
  ends: { sales: string; capture: string; lead: string };
}

export const industries = {
  beauty: {
    label: "뷰티·스킨케어",
    sub: "화장품·헤어·퍼스널케어",
    product: "포켓룩 메인 콘텐츠",
    priceKey: "pklook",
    format: "포켓룩 · 화장 전후 · 길거리 인터뷰",
    capture: "샘플 신청 · 피부 고민 진단 · 재입고 알림",
    ends: {
      sales: "첫 구매 · 세트 구매 · 재구매",
      capture: "샘플 신청 · 회원가입 · 알림 동의",
      lead: "제품 상담 · 매장 방문 · 시연 예약",
    },
  },
  fashion: {
    label: "패션·잡화",
    sub: "의류·신발·가방·주얼리",
    product: "모렌토코리아 협업",
    priceKey: "morent",
    format: "착용 비교 · 시청자 투표 · 길거리 인터뷰",
    capture: "사이즈 문의 · 코디 추천 받기 · 입고 알림",
    ends: {
      sales: "단품 구매 · 코디 세트 구매 · 재구매",
      capture: "회원가입 · 쿠폰 받기 · 신상품 알림",
      lead: "스타일 상담 · 매장 방문 · 피팅 예약",
    },
  },
  food: {
    label: "식품·건강",
    sub: "식품·건기식·생활 소비재",
    product: "길거리 인터뷰 콘텐츠",
    priceKey: "vantu",
    format: "길거리 인터뷰 · 포켓룩 · 첫입 시식",
    capture: "체험팩 신청 · 레시피 받기 · 재입고 알림",
    ends: {
      sales: "첫 구매 · 묶음 구매 · 정기 구독",
      capture: "체험팩 신청 · 회원가입 · 쿠폰 받기",
      lead: "제품 상담 · 대량 구매 문의 · 시식 예약",
    },
  },
  sports: {
    label: "스포츠·피트니스",
    sub: "운동용품·PT·시설·식단",
    product: "길거리 인터뷰 콘텐츠",
    priceKey: "vantu",
    format: "길거리 인터뷰 · 운동 챌린지 · 포켓룩",
    capture: "무료 체험 신청 · 운동 진단 · 식단표 받기",
    ends: {
      sales: "용품 구매 · 이용권 결제 · 재등록",
      capture: "체험 신청 · 회원가입 · 알림 동의",
      lead: "운동 상담 · 시설 방문 · 체험 예약",
    },
  },
  high: {
    label: "자동차·고가 제품",
    sub: "차량·부동산·프리미엄 제품",
    product: "길거리 인터뷰 콘텐츠",
    priceKey: "vantu",
    format: "길거리 인터뷰 · 오너 인터뷰 · 비교 체험",
    capture: "견적 신청 · 카탈로그 받기 · 출시 알림",
    ends: {
      sales: "구매 계약 · 옵션 추가 · 지인 추천",
      capture: "견적 신청 · 카탈로그 신청 · 관심 고객 등록",
      lead: "구매 상담 · 시승 예약 · 전시장 방문",
    },
  },
  local: {
    label: "병원·전문·지역 서비스",
    sub: "상담·예약·방문이 필요한 업종",
    product: "길거리 인터뷰 콘텐츠",
    priceKey: "vantu",
    format: "길거리 인터뷰 · 전문가 인터뷰 · 현장 소개",
    capture: "자가 진단 · 상담 신청 · 빈 시간 알림",
    ends: {
      sales: "예약금 결제 · 이용권 구매 · 재방문",
      capture: "상담 신청 · 채널 추가 · 알림 동의",
      lead: "전화 상담 · 방문 예약 · 재방문 예약",
    },
  },
} as const satisfies Record<string, Industry>;
export type IndustryKey = keyof typeof industries;

interface Goal {
  label: string;
  sub: string;
  /** As results call it. */
  name: string;
  promise: string;
  /** The numbers to watch. */
  kpis: string;
  /** What spreading collects and ends in, whatever the industry. */
  capture?: string;
  end?: string;
}

export const goals = {
  spread: {
    label: "반복 노출",
    sub: "한 번 본 사람에게 다시 보입니다.",
    name: "여러 번 노출",
    promise: "한 번 본 사람에게 다른 장면으로 다시 찾아가 브랜드를 기억하게 합니다.",
    kpis: "도달 · 저장 · 공유 · 브랜드 검색",
    capture: "저장 · 공유 · 프로필 방문",
    end: "브랜드 검색 · 다시 보기 · 팔로우",
  },
  capture: {
    label: "고객 연락처 확보",
    sub: "DM·알림·회원가입으로 받습니다.",
    name: "고객 연락처 확보",
    promise: "영상을 본 사람이 연락처를 남기게 해 다음에 다시 말을 걸 수 있습니다.",
    kpis: "남긴 연락처 · 신청률 · 알림 동의",
  },
  sales: {
    label: "구매로 연결",
    sub: "구매와 매출을 확인합니다.",
    name: "구매로 연결",
    promise: "영상에서 생긴 관심을 구매 페이지까지 잇고, 무엇이 얼마나 팔렸는지 확인합니다.",
    kpis: "구매 수 · 매출 · 구매 전환율 · 쿠폰 사용",
  },
  lead: {
    label: "상담·예약 확보",
    sub: "상담·예약할 사람을 모읍니다.",
    name: "상담·예약 확보",
    promise: "궁금해진 사람이 그 자리에서 상담과 예약을 신청하게 합니다.",
    kpis: "상담 신청 · 예약 확정 · 방문",
  },
} as const satisfies Record<string, Goal>;
export type GoalKey = keyof typeof goals;

export interface Plan {
  label: string;
  sub: string;
  tag?: string;
  /** How it works, in a sentence. */
  desc: string;
}

export const plans = {
  single: {
    label: "단일 콘텐츠",
    sub: "영상 1편으로 시작합니다.",
    desc: "영상 한 편을 세 플랫폼에 올려 반응부터 확인합니다.",
  },
  bundle: {
    label: "2편 패키지",
    sub: "영상 2편을 함께 합니다.",
    desc: "형식이 다른 영상 두 편을 차례로 공개합니다.",
  },
  commerce: {
    label: "콘텐츠 + 공동구매",
    sub: "영상에 공동구매를 붙입니다.",
    desc: "영상을 본 사람이 벤타샵 공동구매에서 바로 살 수 있습니다.",
  },
  full: {
    label: "2편 + 공동구매 확장",
    sub: "2편에 크리에이터 판매를 더합니다.",
    desc: "영상 두 편과 함께 벤타샵과 크리에이터 계정에서 공동구매를 엽니다.",
  },
  stock: {
    label: "사입 증명형",
    sub: "코바리가 먼저 사서 팔아 봅니다.",
    tag: "RISK FREE",
    desc: "첫 물량을 코바리가 사서 팔아 보고, 실제 판매 결과로 보여드립니다.",
  },
  seeding: {
    label: "지속 씨딩형",
    sub: "월 10~20건씩 나눠 뿌립니다.",
    tag: "NORIVE",
    desc: "리뷰를 한꺼번에 올리지 않고 달마다 꾸준히 쌓습니다.",
  },
  custom: {
    label: "직접 구성",
    sub: "필요한 것만 고릅니다.",
    desc: "고르신 콘텐츠와 판매 방식에 맞춰 진행합니다.",
  },
} as const satisfies Record<string, Plan>;
export type PlanKey = keyof typeof plans;

export const recommendations: Readonly<Record<GoalKey, { plan: PlanKey; text: string }>> = {
  spread: { plan: "bundle", text: "2편 패키지를 추천합니다." },
  capture: { plan: "single", text: "단일 콘텐츠로 먼저 시험해 보세요." },
  sales: { plan: "commerce", text: "영상 + 공동구매를 추천합니다." },
  lead: { plan: "single", text: "단일 콘텐츠 + 상담 신청 페이지를 추천합니다." },
};

/** The parts of a plan that is put together by hand, as its buttons call them. */
export const customBases = { single: "단일 콘텐츠 1편", bundle: "2편 패키지" } as const;
export const customCommerces = {
  none: "추가하지 않음",
  shop: "벤타샵 공동구매",
  creator: "크리에이터 커머스",
} as const;

export interface Custom {
  base: keyof typeof customBases;
  commerce: keyof typeof customCommerces;
}

/** Three answers: a whole choice. */
export interface Choice {
  industry: IndustryKey;
  goal: GoalKey;
  plan: PlanKey;
  custom: Custom;
}

export const hasCommerce = ({ plan, custom }: Pick<Choice, "plan" | "custom">): boolean =>
  plan === "custom" ? custom.commerce !== "none" : ["commerce", "full", "stock"].includes(plan);

/** What a plan consists of. */
export function plannedContent({ industry, plan, custom }: Omit<Choice, "goal">): string {
  const { product, format } = industries[industry];
  const [one, two] = [`${product} 1편`, `${format} 중 2개 콘텐츠`];
  const added = { none: "", shop: " + 벤타샵 공동구매", creator: " + 개인 계정 공동구매 확장" };
  const contents: Record<PlanKey, string> = {
    single: one,
    bundle: two,
    commerce: `${one} + 통합 마케팅 플랜`,
    full: `${two} + 풀패키지 확장`,
    stock: `${one} + 코바리 사입 판매 검증`,
    seeding: `${one} + 월 10~20건 지속 리뷰 씨딩`,
    custom: (custom.base === "bundle" ? two : one) + added[custom.commerce],
  };
  return contents[plan];
}

/** What people leave on the way, and what comes of it. */
export function resultsOf({ industry, goal }: Pick<Choice, "industry" | "goal">) {
  if (goal === "spread") return { capture: goals.spread.capture, end: goals.spread.end };
  const { capture, ends } = industries[industry];
  return { capture, end: ends[goal] };
}
