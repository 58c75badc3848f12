import type { Slide } from "../slide";

export const capacity: readonly Slide[] = [
  {
    t: "누가 얼마나 바쁜지 봐요",
    d: "진행 중인 업무와 기한을 넘긴 업무를 팀 전체로 세어 줍니다. 사람마다 안정 · 주의 · 과부하로 나뉘는데, 밀린 일이 가장 크게 작용하고 기한을 자주 미뤄도 올라가요.",
    shot: ".stats",
    play: [{ do: "say", at: ".stats", text: "과부하인 사람부터 살펴보세요" }],
  },
  {
    t: "맡은 일을 한 사람씩 봐요",
    d: "카드에는 지금 하는 업무와 프로젝트, 광고주가 함께 나옵니다. 기한을 넘긴 것은 빨간색이에요. 카드를 누르면 맡은 일이 모두 열리고, 같은 숫자를 「현황 CSV」로 내려받을 수 있습니다.",
    shot: ".cap-grid",
    play: [{ do: "say", at: ".cap-grid .it-t", text: "눌러서 일을 나눠 줄 수 있어요" }],
  },
];
