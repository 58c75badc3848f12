import type { Slide } from "../slide";

const KINDS = ".stats:has(> .md-tab)";
const HEAD = ".md-hero";

export const master: readonly Slide[] = [
  {
    t: "기준이 되는 값은 여기서 한 번만 고쳐요",
    d: "광고 서비스 단가, 소개서 핵심 수치, 바이럴 채널 단가, 메일 템플릿이 모여 있습니다. 고친 값은 그 뒤에 쓰는 메일과 소개서에 그대로 들어가니, 문서마다 따로 고칠 필요가 없어요.",
    shot: KINDS,
    play: [{ do: "say", at: KINDS, text: "고칠 종류를 먼저 고르세요" }],
  },
  {
    t: "상품을 찾아 고치고 PDF로 내보내요",
    d: "찾는 말을 적으면 맞는 상품만 남고, 칸을 고치면 바로 저장됩니다. 새 상품은 「상품 추가」로 넣어요. 「PDF로 내보내기」를 누르면 지금 단가표를 문서로 남길 수 있습니다.",
    shot: HEAD,
    play: [
      { do: "type", at: "#md-search", text: "포켓룩" },
      { do: "say", at: "#md-search", text: "상품 이름이나 구성으로 찾아요" },
      { do: "click", at: "#mr-pdf" },
      { do: "say", at: "#mr-pdf", text: "단가표가 한 장으로 나와요" },
    ],
  },
];
