import type { Slide } from "../guide";

const NEW = ".stats";
const TOP = ".vwrap > .row";

export const prop: readonly Slide[] = [
  {
    t: "제안서를 만들고 어디까지 왔나 봐요",
    d: "프로그램을 고르면 표 내용과 예시 링크, 비용이 함께 들어오고, 글은 문서 위에서 바로 고칩니다. 제안서는 작성 중, 발송, 검토 중, 수주, 무산으로 나뉘어 아래 목록에 모여요.",
    shot: NEW,
    play: [
      { do: "click", at: "#dm-prop" },
      { do: "say", at: "#dm-prop", text: "광고주를 고르면 바로 열려요" },
    ],
  },
  {
    t: "단가표를 고치면 다음 제안부터 바뀌어요",
    d: "메일에서 상품을 골라 시작한 제안서에는 마스터 데이터의 단가표 금액이 들어갑니다. 단가를 한 번 고치면 그 뒤에 시작하는 제안서가 모두 새 금액을 써요. 이미 만든 제안서는 그대로 남습니다.",
    shot: TOP,
    play: [{ do: "say", at: "#pp-rates2", text: "모든 상품의 단가가 여기 있어요" }],
  },
];
