import type { Slide } from "../slide";

/** The line for quick entry, which stands first on the screen. */
const ENTRY = ".vwrap > .row";

export const tasks: readonly Slide[] = [
  {
    t: "날짜는 말로 적으면 돼요",
    d: "「금요일까지」라고 적으면 오늘부터 금요일까지, 「금요일」만 적으면 그날 하루 일이 됩니다. 날짜로 읽은 말은 업무 이름에서 빠지니 따로 지우지 않아도 돼요.",
    shot: ENTRY,
    play: [
      { do: "type", at: "#qa", text: "금요일까지 콘티" },
      { do: "say", at: "#qa", text: "오늘부터 금요일까지로 잡혀요" },
    ],
  },
  {
    t: "이런 말도 알아들어요",
    d: "「모레」, 「3일 뒤」, 「다음 주 화요일」, 「4시 반」처럼 적어 보세요. 3시는 일하는 시간에 맞춰 오후 3시로 읽습니다. 「촬영」이나 「회의」가 들어가면 종류도 저절로 정해져요.",
    shot: ENTRY,
    play: [
      { do: "type", at: "#qa", text: "다음 주 화요일 3시 회의" },
      { do: "say", at: "#qa", text: "화요일 오후 3시 회의로 들어가요" },
    ],
  },
  {
    t: "광고주 이름을 적으면 이어져요",
    d: "할 일에 광고주 이름이 들어 있으면 그 브랜드 카드와 저절로 연결됩니다. 카드의 「연결 업무」에서도 이 업무가 보여서, 누가 무엇을 하는지 따로 묻지 않아도 돼요.",
    shot: ENTRY,
    play: [
      { do: "type", at: "#qa", text: "보람상점 제안서 보내기" },
      { do: "say", at: "#qa", text: "보람상점 카드에도 나타나요" },
    ],
  },
  {
    t: "동료 이름을 적으면 물어봐요",
    d: "동료 이름이 들어 있으면 내 업무인지, 함께 할 일인지, 부탁할 일인지 물어봅니다. 그대로 Enter를 누르면 내 업무가 돼요. 이름 뒤에 「에게」를 붙이면 묻지 않고 바로 요청으로 넘어갑니다.",
    shot: ENTRY,
    play: [
      { do: "type", at: "#qa", text: "하린에게 썸네일 두 장" },
      { do: "say", at: "#qa", text: "「에게」를 붙이면 바로 요청이에요" },
    ],
  },
  {
    t: "자세히 정할 땐 새 업무",
    d: "기간과 시간, 종류, 긴급도, 프로젝트와 광고주, 메모까지 한 번에 정할 수 있어요. 함께할 사람은 리드와 PM이 고릅니다. 미팅이나 회의로 고르면 오간 이야기를 적는 칸도 생깁니다. 적던 글은 「상세 설정」으로 이어서 채우세요.",
    shot: ENTRY,
    play: [
      { do: "click", at: "#assign-t" },
      { do: "say", at: "#assign-t", text: "기간과 담당자를 한 번에 정해요" },
      { do: "wait", ms: 800 },
      { do: "say", at: "#qa-more", text: "적던 글을 그대로 가져가요" },
    ],
  },
  {
    t: "나만 보는 업무도 만들 수 있어요",
    d: "「상세 설정」에서 「나만 보기」를 켜면 PM을 포함해 아무에게도 보이지 않고, 회사 캘린더에도 올라가지 않아요. 함께하는 사람은 업무를 봐야 하니, 혼자 맡은 업무에만 켤 수 있습니다.",
    shot: ENTRY,
    play: [
      { do: "click", at: "#qa-more" },
      { do: "say", at: "#qa-more", text: "「나만 보기」는 이 안에서 켜요" },
    ],
  },
  {
    t: "부탁만 할 일은 업무 요청으로",
    d: "새 업무에는 언제나 내가 담당자로 들어갑니다. 내가 하지 않을 일은 요청으로 보내세요. 누구에게, 무엇을, 언제까지인지와 긴급도 · 프로젝트 · 짧은 메모를 적으면, 상대가 수락할 때 그 사람 업무가 돼요.",
    // It stands at the end of the sent requests, away from the entry line.
    shot: ".card:has(#req-t)",
    play: [
      { do: "click", at: "#req-t" },
      { do: "say", at: "#req-t", text: "상대가 수락하면 업무가 돼요" },
    ],
  },
  {
    t: "순서와 주간 · 월간 보기",
    d: "목록은 기본 · 프로젝트 · 마감순 · 긴급도 순서로 바꿔 볼 수 있어요. 맨 아래 일정표에서는 내 것만 또는 팀 전체의 업무를 주간이나 월간으로 봅니다.",
    // The choices stand over the list that they put in order.
    shot: ".sec:has(#task-sort)",
    play: [{ do: "say", at: "#task-sort", text: "목록의 순서를 골라요" }],
  },
  {
    t: "표로 한꺼번에 올리기",
    d: "엑셀에서 고친 표를 붙여넣으면 여러 업무가 한 번에 들어옵니다. 같은 이름의 업무를 찾아 고치고, 완료 여부와 진행률은 그대로 둬요. 지금 목록은 「CSV」로 내려받을 수 있습니다.",
    shot: ENTRY,
    play: [
      { do: "click", at: "#task-import" },
      { do: "say", at: "#task-import", text: "표를 붙여넣으면 미리 보여 줘요" },
    ],
  },
];
