import type { Slide } from "../slide";

export const guide: readonly Slide[] = [
  {
    t: "회사 문서와 양식을 찾아요",
    d: "공식 채널, 회사 자료, 업무 가이드, 바로 쓰는 양식으로 나뉘어 있어요. 제목이 생각나지 않으면 설명에 있을 만한 말로 찾아보세요. 사람마다 볼 수 있는 문서가 다를 수 있습니다.",
    shot: ".card:has(#guide-q)",
    play: [
      { do: "type", at: "#guide-q", text: "촬영" },
      { do: "say", at: "#guide-q", text: "제목을 몰라도 찾을 수 있어요" },
    ],
  },
  {
    t: "링크가 살아 있는지 확인해요",
    d: "「열리는지 확인」을 누르면 광고주에게 보내는 주소를 한 번에 모두 열어 봅니다. 자료를 내렸거나 아직 발행하지 않았으면 「없음」으로 나와요. 보내기 전에 눌러 보면 안심할 수 있습니다.",
    shot: ".card:has(#pl-check)",
    play: [
      { do: "click", at: "#pl-check" },
      { do: "say", at: "#pl-check", text: "안 열리는 주소를 알려 줘요" },
    ],
  },
];
