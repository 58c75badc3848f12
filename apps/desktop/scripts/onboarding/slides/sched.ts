import type { Slide } from "../slide";

/** The switch to the columns, between which cards go. */
const BOARD = ".seg [data-k=board]";

export const sched: readonly Slide[] = [
  {
    t: "같은 프로젝트를 세 가지로 봐요",
    d: "「프로젝트별」은 업무까지 펼쳐 보여 주고, 「상태 보드」는 예정부터 완료까지 칸을 나눕니다. 「담당자별」로 바꾸면 누가 무엇을 맡고 있는지 한눈에 보여요.",
    shot: ".hero",
    play: [
      { do: "click", at: ".seg" },
      { do: "say", at: ".seg", text: "목록, 보드, 사람으로 바꿔 봐요" },
    ],
  },
  {
    t: "카드를 끌면 상태가 바뀌어요",
    d: "상태 보드에서 내가 맡은 카드를 옆 칸으로 끌면 상태가 바뀝니다. 리드와 PM은 누구의 카드든 옮기고, 담당자별에서 맡은 사람도 바꿔요. 키보드로는 카드에서 좌우 화살표를 누르고 Enter로 놓으세요. 마감과 업무 기한은 카드를 눌러 열면 함께 보여요.",
    shot: ".hero",
    play: [
      { do: "click", at: BOARD },
      { do: "say", at: BOARD, text: "여기서 카드를 옆 칸으로 끌어요" },
    ],
  },
  {
    t: "골라 보고, 바로 만들어요",
    d: "전체나 내 배정, 또는 얼굴을 눌러 한 사람 것만 볼 수 있어요. 끝난 프로젝트는 「완료 포함」을 켜야 나옵니다. 새 프로젝트는 리드와 PM이 「직접 입력」으로 만들고, 목록은 「CSV」로 내려받아요.",
    shot: ".hero",
    play: [
      { do: "click", at: "#sch-done" },
      { do: "say", at: "#sch-done", text: "끝난 프로젝트도 함께 보여요" },
      { do: "wait", ms: 700 },
      { do: "click", at: "#add-proj" },
      { do: "say", at: "#add-proj", text: "담당자와 마감일을 정해 주세요" },
    ],
  },
];
