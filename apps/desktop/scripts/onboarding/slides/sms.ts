import type { Slide } from "../guide";

/** What stands above the two columns: length, kind, recipients and price. */
const GAUGE = ".smsg";

export const sms: readonly Slide[] = [
  {
    t: "보내기 전에 얼마인지 보여요",
    d: "문자는 한 건마다 돈이 듭니다. 받는 곳을 담거나 글을 고칠 때마다 위쪽 계기판에 몇 곳에 얼마인지 바로 나와요. 누르기 전에 여기부터 확인하세요.",
    shot: GAUGE,
    play: [{ do: "say", at: GAUGE, text: "몇 곳에 얼마인지 늘 보여요" }],
  },
  {
    t: "90byte를 넘으면 장문이에요",
    d: "한글은 한 글자에 2byte라서 마흔다섯 글자까지가 단문입니다. 단문은 20원, 장문은 45원이에요. 글을 쓰는 동안 막대가 함께 움직이니, 조금만 줄이면 되는지 바로 알 수 있어요.",
    shot: ".smsg-bar",
  },
  {
    t: "광고라면 스위치를 켜세요",
    d: "광고 문자에는 법에 따라 「(광고)」 표기와 무료 수신거부 번호가 들어가야 합니다. 스위치를 켜면 둘 다 저절로 붙고, 그만큼 글자 수도 늘어나요.",
    shot: ".adrow",
  },
  {
    t: "수신거부한 곳은 빠져요",
    d: "문자를 받지 않겠다고 한 번호는 서버가 보내기 전에 알아서 뺍니다. 나가지 않은 문자라 비용에도 들어가지 않아요. 몇 곳이 빠졌는지는 접수한 뒤에 알려 드립니다.",
  },
];
