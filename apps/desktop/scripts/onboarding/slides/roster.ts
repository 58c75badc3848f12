import type { Slide } from "../slide";

/** The line with the week's arrows and the two buttons, which stands first on the screen. */
const HEAD = ".vwrap > .row";

export const roster: readonly Slide[] = [
  {
    t: "연차는 입사한 달부터 쌓여요",
    d: "첫해에는 입사한 달부터 매달 하루씩 생깁니다. 1년을 채우면 한 해 치가 한꺼번에 생기고, 오래 다니면 조금씩 늘어요. 남은 날은 신청 창에 바로 보이고, 본인과 PM만 볼 수 있습니다.",
    shot: HEAD,
    play: [
      { do: "click", at: "#rt-leave" },
      { do: "say", at: "#rt-leave", text: "남은 연차가 먼저 보여요" },
    ],
  },
  {
    t: "반차는 하루의 절반만 써요",
    d: "반차 두 번이면 연차 하루예요. 하루 안에서 끝나니 종료일은 묻지 않고, 오전인지 오후인지만 고르면 됩니다. 근무표에는 그날 칸이 옅게 칠해집니다.",
    shot: HEAD,
    play: [
      { do: "click", at: "#rt-leave" },
      { do: "say", at: "#rt-leave", text: "반차를 고르면 날짜는 하나예요" },
    ],
  },
  {
    t: "직속 상사, 그다음 대표가 승인해요",
    d: "신청은 조직도에서 바로 위에 있는 사람에게 먼저 가고, 그다음 대표에게 갑니다. 「승인 대기」에 지금 누구 차례인지 나와요. 내 차례가 되면 그 줄에 수락과 반려가 생깁니다.",
    shot: HEAD,
    play: [
      { do: "click", at: "#rt-leave" },
      { do: "say", at: "#rt-leave", text: "먼저 직속 상사에게 알려요" },
      { do: "wait", ms: 700 },
      { do: "say", at: "#rt-leave", text: "다음은 대표가 승인해요" },
    ],
  },
  {
    t: "확정된 연차는 삭제 요청으로",
    d: "승인이 끝난 연차는 바로 지울 수 없어요. 「다가오는 연차」에서 「삭제 요청」을 누르면 신청할 때처럼 다시 승인을 받습니다. 팀이 헷갈리지 않도록, 승인될 때까지는 근무표에 그대로 남아요.",
    shot: ".tbl-g",
    play: [{ do: "say", at: ".tbl-g .week", text: "승인 전까지는 그날 칸에 남아요" }],
  },
  {
    t: "근무시간은 주마다 볼 수 있어요",
    d: "정규직 시간은 한 번 넣으면 매주 반복되고, 프리랜서는 일하는 주에만 넣습니다. 화살표로 지난주와 다음 주를 보고, 「이번 주로」를 누르면 돌아와요. 내 칸을 눌러도 시간을 넣을 수 있습니다.",
    shot: HEAD,
    play: [
      { do: "click", at: "#rt-next" },
      { do: "say", at: "#rt-next", text: "다음 주 근무표로 넘어가요" },
      { do: "click", at: "#rt-prev" },
      { do: "click", at: "#rt-add" },
      { do: "say", at: "#rt-add", text: "요일과 시간을 골라 넣어요" },
    ],
  },
];
