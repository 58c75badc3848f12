import type { Slide } from "../slide";

// People put the widgets into an order of their own.
const TODAY = ".wgt:has(#qw-t)";
const MONTH = ".wgt:has(.month)";

export const dash: readonly Slide[] = [
  {
    t: "하루를 여는 화면이에요",
    d: "내 얼굴을 누르면 오늘의 근무 상태를 정할 수 있어요. 오른쪽 「대시보드 편집」으로는 위젯을 더하거나 빼고, 끌어서 자리를 옮깁니다. 배치는 사람마다 따로라 마음껏 바꿔도 괜찮아요.",
    shot: ".hero",
    play: [
      { do: "click", at: "#dash-me" },
      { do: "say", at: "#dash-me", text: "출근하면 여기부터 눌러요" },
      { do: "wait", ms: 600 },
      { do: "say", at: "#dash-edit", text: "위젯은 여기서 바꿔요" },
    ],
  },
  {
    t: "할 일은 적고 엔터면 끝이에요",
    d: "「내일까지 콘티」처럼 적으면 기한까지 함께 잡힙니다. 여기에는 오늘과 내일까지 할 일, 그리고 날짜가 없는 일만 모여요. 더 뒤의 일은 업무 화면에 있습니다.",
    shot: TODAY,
    play: [
      { do: "type", at: "#qw-t", text: "내일까지 콘티" },
      { do: "say", at: "#qw-t", text: "기한이 내일로 잡혀요" },
    ],
  },
  {
    t: "부탁할 땐 사람부터 골라요",
    d: "팀원을 먼저 누르면 아래 칸이 열립니다. 누구에게 가는지 정해지기 전에는 적을 수 없어요. 보낸 일은 상대가 「받기」를 눌러야 그 사람 업무가 되고, 그 전까지는 요청으로 남습니다.",
    shot: TODAY,
    play: [
      { do: "click", at: ".qw-who-i" },
      { do: "say", at: ".qw-who-i", text: "부탁할 사람을 먼저 골라요" },
      { do: "wait", ms: 600 },
      { do: "say", at: "#qw-r", text: "고르고 나면 적을 수 있어요" },
    ],
  },
  {
    t: "팀의 한 달과 한 주가 보여요",
    d: "캘린더는 팀 전체나 내 일정만 골라 보고, 날짜를 누르면 그날 일이 모두 나옵니다. 근무표는 화살표로 지난주와 다음 주를 넘겨 봐요. 「팔로업 필요」와 「발행 큐」의 화살표는 고객관리와 업로드 센터로 이어집니다.",
    shot: MONTH,
    play: [{ do: "say", at: ".month-d:not(.off)", text: "날짜를 누르면 하루가 열려요" }],
  },
];
