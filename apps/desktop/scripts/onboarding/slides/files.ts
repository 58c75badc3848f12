import type { Slide } from "../slide";

export const files: readonly Slide[] = [
  {
    t: "끌어다 놓으면 올라가요",
    d: "파일을 파일함 위쪽의 점선 칸에 놓거나, 그 칸을 눌러 고르세요. 올라가는 동안 이름과 연결할 프로젝트를 정할 수 있습니다. 분류는 계약 · 견적, 브랜드 자산, 원고 · 문서, 영상 소스, 썸네일 · 이미지, 기타 가운데서 저절로 골라져요.",
    shot: ".drive-drop",
    play: [
      { do: "click", at: ".drive-drop" },
      { do: "say", at: ".drive-drop", text: "여러 파일을 한 번에 놓아도 돼요" },
    ],
  },
  {
    t: "폴더와 프로젝트로 찾아요",
    d: "폴더로 나누고, 분류나 프로젝트로 골라 보세요. 카드와 리스트 보기는 제목 옆에서 바꿉니다. 열 수 있는 폴더는 사람마다 「팀 / 권한」에서 정하기 때문에, 동료와 보이는 것이 다를 수 있어요.",
    shot: ".kindbar",
    play: [
      { do: "click", at: "#new-folder" },
      { do: "say", at: "#new-folder", text: "아이콘과 색으로 구분해요" },
      { do: "wait", ms: 700 },
      { do: "say", at: "#f-proj", text: "한 프로젝트 것만 모아 봐요" },
    ],
  },
];
