import type { Slide } from "../slide";

const NEW = ".stats";
const TOP = ".vwrap > .row";

export const prop: readonly Slide[] = [
  {
    t: "제안서를 만들고 어디까지 왔나 봐요",
    d: "프로그램을 고르면 표 내용과 예시 링크, 비용이 함께 들어오고, 글은 문서 위에서 바로 고칩니다. 다 쓰면 「메일에 담기」로 보내세요. 제안서는 작성 중, 발송, 검토 중, 수주, 무산으로 나뉘어 서류 목록에 모여요.",
    shot: NEW,
    play: [
      { do: "click", at: "#dm-prop" },
      { do: "say", at: "#dm-prop", text: "광고주를 고르면 바로 열려요" },
    ],
  },
  {
    t: "단가표를 고치면 다음 제안부터 바뀌어요",
    d: "제안서에 담는 프로그램에는 「단가표」 금액이 들어갑니다. PM이 단가를 고치면 그 뒤에 담는 것부터 새 금액이고, 이미 쓴 제안서의 금액은 그대로예요.",
    shot: TOP,
    play: [{ do: "say", at: "#pp-rates2", text: "모든 상품의 단가가 여기 있어요" }],
  },
];
