import type { Slide } from "../slide";

export const upload: readonly Slide[] = [
  {
    t: "브랜드와 채널을 골라요",
    d: "어느 브랜드로 올릴지 먼저 고르면 그 브랜드의 채널이 나옵니다. 채널은 여러 개를 함께 고를 수 있어요. 프로젝트를 연결해 두면 발행이 끝날 때 그 업무도 저절로 완료되고, 단발 업로드라면 비워 두세요.",
    shot: ".col",
    play: [
      { do: "click", at: ".chips" },
      { do: "say", at: ".chips", text: "여러 채널에 함께 올려요" },
      { do: "wait", ms: 700 },
      { do: "say", at: "#u-proj", text: "채널이 정해진 프로젝트면 따라와요" },
    ],
  },
  {
    t: "초안은 AI가, 검수는 사람이",
    d: "제목을 적고 「AI 초안 생성」을 누르면 제목 후보와 본문, 해시태그를 써 줍니다. 그대로 나가지 않으니 눈으로 고쳐 주세요. 「발행 요청」을 누르면 검수를 기다리고, 검수가 끝나야 발행됩니다.",
    // The form is longer than its picture, and both buttons stand at its end.
    shot: ".row:has(> #ai-btn)",
    play: [
      { do: "click", at: "#ai-btn" },
      { do: "say", at: "#ai-btn", text: "해시태그까지 함께 써 줘요" },
      { do: "wait", ms: 700 },
      { do: "say", at: "#pub-btn", text: "검수를 거쳐야 발행돼요" },
    ],
  },
];
