import { SMS_BYTES_MAX, SMS_UNIT_PRICE } from "../../../../../contracts/sms-policy";
import type { Slide } from "../slide";

/** What stands above the two columns: length, kind, recipients and price. */
const GAUGE = ".smsg";

export const sms: readonly Slide[] = [
  {
    t: "보내기 전에 얼마인지 보여요",
    d: "문자는 한 건마다 돈이 듭니다. 받는 곳을 담거나 글을 고칠 때마다 몇 곳에 얼마인지 바로 다시 계산돼요. 보낸 뒤에는 되돌릴 수 없으니 「발송」을 누르기 전에 한 번 더 보세요.",
    shot: GAUGE,
    play: [{ do: "say", at: GAUGE, text: "몇 곳에 얼마인지 늘 보여요" }],
  },
  {
    t: `${SMS_BYTES_MAX}byte를 넘으면 장문이에요`,
    d: `한글은 한 글자에 2byte라서 ${SMS_BYTES_MAX / 2}글자까지가 단문입니다. 단문은 한 건에 ${SMS_UNIT_PRICE.sms}원, 장문은 ${SMS_UNIT_PRICE.lms}원이에요. 글을 쓰는 동안 막대가 함께 움직이니, 조금만 줄이면 되는지 바로 알 수 있어요.`,
    shot: ".smsg-bar",
  },
  {
    t: "광고라면 켜고 보내세요",
    d: "광고 문자에는 법에 따라 「(광고)」 표기와 무료 수신거부 번호가 들어가야 합니다. 「광고성 문자로 보내기」를 켜면 둘 다 저절로 붙고, 그만큼 글자 수도 늘어나요.",
    shot: ".adrow",
  },
  {
    t: "수신거부한 곳은 빠져요",
    d: "문자를 받지 않겠다고 한 번호는 서버가 보내기 전에 알아서 뺍니다. 나가지 않은 문자라 돈도 들지 않아요. 몇 곳이 빠졌는지는 접수되면 바로 알려 줍니다.",
  },
];
