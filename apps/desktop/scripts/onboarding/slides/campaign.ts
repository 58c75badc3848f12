import type { Slide } from "../slide";

export const campaign: readonly Slide[] = [
  {
    t: "회차마다 진행 상황이 한눈에 보여요",
    d: "기획안 전달일과 업로드일만 적으면 컨펌 · 촬영 · 수정본 · 검수 날짜는 저절로 계산됩니다. 회차마다 제안서와 대본, 완성 영상을 함께 걸어 두면 여기에서 바로 열 수 있어요.",
    shot: ".cp-wrap",
    play: [
      { do: "say", at: ".cp-list .it", text: "광고주를 고르면 회차가 나와요" },
      { do: "wait", ms: 700 },
      { do: "say", at: ".track [type=date]", text: "두 날짜만 적으면 나머지는 자동" },
    ],
  },
  {
    t: "브랜드에 링크 하나로 공유해요",
    d: "「브랜드에 공유」로 만든 주소는 로그인 없이 열립니다. 일정과 비고, 공개로 켠 제안서와 대본이 보이고, 출연료나 정산 정보는 나가지 않아요. 연락처나 지난 기록은 「광고주 카드」에서 확인하세요.",
    shot: ".cp-wrap",
    play: [
      { do: "click", at: "#cp-share" },
      { do: "say", at: "#cp-share", text: "비고도 함께 보이니 확인하세요" },
    ],
  },
];
