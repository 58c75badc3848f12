import type { BusinessModel, ProgramKey, ProgramKind } from "./types";

export const PP_BUNDLE: {
  readonly why: string;
  /** Ascending by the number of products. */
  readonly tiers: readonly { readonly count: number; readonly percent: number }[];
  readonly note: string;
  readonly replaces: string;
} = {
  why: "여러 상품을 함께 사면 합계에서 할인합니다. 편수가 아니라 상품 수로 셉니다. 두 편을 정해진 값에 묶어 팔던 패키지를 대신합니다.",
  tiers: [
    { count: 2, percent: 10 },
    { count: 3, percent: 15 },
  ],
  note: "상품이 세 가지 이상이면 모두 15%입니다. 추가 옵션 금액을 더한 뒤 할인하고, 상담으로 정하는 상품은 금액이 정해진 뒤 합계에 넣습니다.",
  replaces: "pkg2",
};

export const PP_BM: Readonly<Record<BusinessModel, { readonly n: string; readonly d: string }>> = {
  ppl: { n: "채널 광고", d: "벤타 채널에 콘텐츠를 올린다" },
  seeding: { n: "씨딩", d: "제품을 보내 후기를 받는다" },
};

/** Label, a dash and what it means. */
export const PP_KINDS: Readonly<Record<ProgramKind, string>> = {
  program: "본 상품 — 이것만으로 팔린다",
  addon: "붙는 것 — 본 상품에 더한다",
  option: "진행 방식 — 본 상품의 조건을 바꾼다",
};

/** Standard format of each channel. The last three are names that older inquiries still hold. */
export const PP_CHAN_FORMAT: Readonly<Record<string, ProgramKey>> = {
  "벤타 뷰티": "pklook",
  "벤타 오피셜": "street",
  V·MAGAZINE: "magazine",
  "제휴 채널 카드뉴스": "cardnews",
  "모렌토 코리아": "morent",
  "벤타 스포츠": "pr",
  "벤타 코리아": "street",
  "오피셜 + 벤타 뷰티": "pklook",
  "오피셜 + 벤타 스포츠": "pr",
  "오피셜 + 모렌토코리아": "morent",
};
