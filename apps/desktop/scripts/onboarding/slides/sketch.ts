import type { Slide } from "../slide";

/** The board with its tools: what they do shows best on it. */
const BOARD = ".sk-area";

export const sketch: readonly Slide[] = [
  {
    t: "떠오르는 대로 적어 두세요",
    d: "아무 글자나 치거나 빈 곳을 두 번 누르면 쪽지가 생겨요. 쪽지는 하나씩, 또는 여러 장을 골라 함께 끌어 옮깁니다. 모아 둔 쪽지는 업무가 되고, 쪽지마다 체크리스트 한 줄이 돼요.",
    shot: ".hero",
    play: [{ do: "say", at: ".hero", text: "이 화면에서는 그냥 치면 적혀요" }],
  },
  {
    t: "넓게 보고 작게 띄우기",
    d: "배율을 누르면 모든 쪽지가 한눈에 들어와요. 「작은 창으로 띄우기」를 누르면 다른 화면에서 일하다가도 이어서 적을 수 있습니다.",
    shot: BOARD,
    play: [
      { do: "click", at: "#sk-zn" },
      { do: "say", at: "#sk-zn", text: "누르면 전체가 보이게 맞춰요" },
      { do: "wait", ms: 700 },
      { do: "click", at: "#sk-full" },
      { do: "say", at: "#sk-full", text: "넓게 쓰다가 Esc로 나와요" },
    ],
  },
  {
    t: "고른 쪽지만 지워져요",
    d: "쪽지를 고르면 보드 위쪽에 막대가 나타나요. 「삭제」나 Delete로 고른 것만 지우고, Esc로 선택을 풉니다. 지운 쪽지는 휴지통으로 가니 설정에서 되살릴 수 있어요.",
    shot: BOARD,
    play: [
      { do: "click", at: "#sk-bar-del" },
      { do: "say", at: "#sk-bar-del", text: "고른 쪽지만 휴지통으로 가요" },
    ],
  },
];
