import { ORG_RANK } from "../../domain/team/org";
import type { Slide } from "../slide";

// The chart is taller than its picture, and a bubble for all of it would stand below: scenes point at its first box.

/** The heading, with the ways to a new person and to the open list. */
const HEADING = ".vwrap > .row:has(.seg)";

/** The way to the view that is not on show. */
const OTHER = ".seg .tab:not(.on)";

export const staff: readonly Slide[] = [
  {
    t: "조직도와 명단을 오가요",
    d: "「조직도」에서는 부서와 맡은 일을 정하고, 「명단」에서는 한 사람씩 정보와 권한을 봅니다. 여기서 정한 자리가 권한과 연차 결재 순서로 그대로 이어져요.",
    shot: HEADING,
    play: [
      { do: "click", at: OTHER },
      { do: "say", at: OTHER, text: "부서로 보거나 사람으로 봐요" },
    ],
  },
  {
    t: "얼굴을 끌어다 부서장으로",
    d: "사람을 부서 상자 위쪽의 동그란 자리에 놓으면 부서장이 됩니다. 하는 일을 아직 안 만들었어도 괜찮아요. 직급은 부서의 단에 맞춰 본부장 · 사업부장 · 팀장으로 정해집니다.",
    shot: ".og-wrap",
    play: [{ do: "say", at: ".org-h", text: "동그란 자리에 놓아 보세요" }],
  },
  {
    t: "부서도 끌어서 옮겨요",
    d: "부서 상자를 다른 상자에 놓으면 그 아래로 들어갑니다. 끄는 동안에는 최상위로 빼는 자리와 삭제하는 자리가 위에 나타나요. 부서 이름을 눌러도 같은 일을 할 수 있습니다.",
    shot: ".og-wrap",
    play: [
      { do: "say", at: ".org-b", text: "상자째 끌어서 옮길 수 있어요" },
      { do: "wait", ms: 700 },
      { do: "say", at: ".org-t", text: "이름을 눌러도 옮길 수 있어요" },
    ],
  },
  {
    t: "겸직도 그대로 끌어다 놓기",
    d: "조직도 위쪽에는 모든 직원이 모여 있어요. 이미 자리가 있는 사람은 흐리게 보이지만, 다른 부서에 또 놓으면 겸직이 됩니다. 아직 아무 일도 맡지 않은 사람이 맨 앞에 나와요.",
    shot: ".og-pool",
    play: [{ do: "say", at: ".og-pool-b", text: "흐린 얼굴도 끌 수 있어요" }],
  },
  {
    t: "직급이 권한과 결재를 정해요",
    d: `부서 안의 하는 일을 누르면 맡을 사람과 직급, 그 일의 PM을 정합니다. 직급은 대표부터 팀원까지 ${Object.keys(ORG_RANK).length}가지이고 대표는 한 분이에요. 팀장부터는 리드 화면도 열립니다.`,
    shot: ".og-wrap",
    play: [{ do: "say", at: ".org-j", text: "하는 일을 눌러 직급을 정해요" }],
  },
  {
    t: "한 사람의 정보와 권한",
    d: "사번과 부서, 고용 형태, 입사일, 연차 조정, 역할과 메뉴, 폴더와 올리기 권한을 한곳에서 정해요. 사진과 컬러는 본인도 바꿉니다. 「팀 공개 설정」을 켜면 모두가 명단을 봐요.",
    shot: HEADING,
    play: [
      { do: "click", at: "#st-add" },
      { do: "say", at: "#st-add", text: "새 직원은 여기서 등록해요" },
      { do: "wait", ms: 800 },
      { do: "say", at: "#st-vis", text: "명단을 모두에게 열 수 있어요" },
    ],
  },
];
