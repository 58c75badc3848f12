import type { Slide } from "../slide";

const TOP = ".inf-top";

export const inf: readonly Slide[] = [
  {
    t: "팔로워 수로 나눠 보고 찾아요",
    d: "팔로워를 적으면 메가부터 나노까지 티어가 저절로 매겨집니다. 담당자별로 모아 보거나 이름과 팔로워로 찾아보세요. 한 명은 「＋ 추가」로, 여러 명은 「대량 올리기」로 넣어요.",
    shot: TOP,
    play: [
      { do: "type", at: "#inf-q", text: "12만" },
      { do: "say", at: "#inf-q", text: "목록 전체에서 찾아 줘요" },
      { do: "say", at: "#inf-mgr", text: "담당자 한 사람 것만 봐요" },
    ],
  },
  {
    t: "체크한 사람을 메일에 소개해요",
    d: "PM이 표의 「메일」에 체크한 사람이 브랜드 소개 메일에 들어갑니다. 「메일 문구 복사」를 누르면 같은 명단을 다른 곳에도 붙여넣을 수 있어요. 제안을 받지 않겠다고 한 사람은 저절로 빠집니다.",
    shot: TOP,
    play: [
      { do: "click", at: "#inf-mailonly" },
      { do: "say", at: "#inf-mailonly", text: "체크한 사람만 남아요" },
      { do: "click", at: "#inf-copylineup" },
      { do: "say", at: "#inf-copylineup", text: "메일 본문에 붙여넣으세요" },
    ],
  },
];
