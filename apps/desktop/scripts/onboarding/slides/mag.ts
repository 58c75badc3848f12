import { MG_STEPS } from "../../domain/magazine/magazine";
import type { Slide } from "../slide";

export const mag: readonly Slide[] = [
  {
    t: `${MG_STEPS.length}단계로 한 호를 만들어요`,
    d: "영상에서 시작해 문구, 아이템, 페이지, 미리보기를 거쳐 발행합니다. 순서대로 넘어가도 되고, 번호를 눌러 아무 단계나 바로 열어도 돼요. 비워 둔 단계가 있어도 막지 않으니, 아는 것부터 채우세요.",
    shot: ".mg-steps",
    play: [
      { do: "say", at: ".mg-steps", text: "번호를 누르면 바로 열려요" },
      { do: "wait", ms: 600 },
      { do: "click", at: "#mg-next" },
      { do: "say", at: "#mg-next", text: "차례대로 넘길 수도 있어요" },
    ],
  },
  {
    t: "장면과 아이템이 페이지가 돼요",
    d: "영상에서 담은 장면과 따로 올린 사진은 첫 단계의 「장면 보관함」에 모입니다. 아이템을 등록하면 시리즈 양식에 맞춰 페이지가 짜이고, 페이지마다 어느 장면을 쓸지 고를 수 있어요.",
    shot: ".mg-drop",
    play: [
      { do: "click", at: "#mg-shup" },
      { do: "say", at: "#mg-shup", text: "여러 장을 한 번에 골라요" },
      { do: "wait", ms: 700 },
      { do: "say", at: ".mg-drop", text: "사진을 끌어다 놓아도 돼요" },
    ],
  },
];
