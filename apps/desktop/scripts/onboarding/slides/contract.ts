import type { Slide } from "../slide";

/** Where a contract begins. */
const START = ".pp-wrap:has(#cp-q)";

export const contract: readonly Slide[] = [
  {
    t: "광고주를 고르면 계약서가 열려요",
    d: "광고주를 누르면 그 회사의 계약서가 바로 열립니다. 아직 없으면 고객관리 카드와 문의, 제안서에 있는 내용으로 칸을 채워 새로 만들어요. 계약서 위의 「← 광고주」를 누르면 카드로 돌아갑니다.",
    shot: START,
    play: [
      { do: "type", at: "#cp-q", text: "보람상점" },
      { do: "say", at: "#cp-q", text: "이름이나 담당자로 찾아요" },
    ],
  },
  {
    t: "틀을 고르면 그 조문으로 시작해요",
    d: "새 계약서는 먼저 고른 틀의 조문으로 만들어집니다. 조문은 계약서 권한이 있는 사람만 고칠 수 있어요. 틀을 고치면 그 틀로 이미 만든 계약서에도 새 조문이 나오니, 다르게 쓸 때는 「틀 관리」에서 복사하세요.",
    shot: START,
    play: [{ do: "say", at: "#cp-tpl", text: "완성된 틀만 여기에 나와요" }],
  },
];
