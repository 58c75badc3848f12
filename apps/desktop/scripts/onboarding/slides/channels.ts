import type { Slide } from "../guide";

export const channels: readonly Slide[] = [
  {
    t: "우리 채널을 등록해 두세요",
    d: "운영하는 채널과 광고주 채널을 그룹으로 묶어 둡니다. 등록한 채널은 소개서와 제안서의 채널 목록에 쓰이고, 카드를 누르면 바로 열려요. 목록은 「CSV」로 내려받습니다.",
    shot: ".hero",
    play: [
      { do: "click", at: "#ch-add" },
      { do: "say", at: "#ch-add", text: "이름과 링크만 있으면 돼요" },
    ],
  },
];
