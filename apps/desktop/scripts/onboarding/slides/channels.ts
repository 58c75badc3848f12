import type { Slide } from "../slide";

export const channels: readonly Slide[] = [
  {
    t: "우리 채널을 등록해 두세요",
    d: "운영하는 채널과 광고주 채널을 그룹으로 묶어 둡니다. 카드를 누르면 채널이 바로 열리니, 주소를 서로 물어보지 않아도 돼요. 채널 목록을 밖으로 보낼 때는 「CSV」를 쓰세요.",
    shot: ".hero",
    play: [
      { do: "click", at: "#ch-add" },
      { do: "say", at: "#ch-add", text: "이름과 링크만 있으면 돼요" },
    ],
  },
];
