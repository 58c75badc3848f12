/*
 * Pairs lists of class names with ready-built pieces of markup, so that modals, dialogs, popovers,
 * notices and side panels can be looked at without running the code that opens them. Everything is
 * worked out once, on import: the row data and the window helper come first, then the exported
 * array is filled by calling html and icon. Nothing is fetched, and no handlers are attached here,
 * so the buttons and fields are plain markup. Most entries pass through the window helper, which
 * sets a height in pixels as --tall on a surrounding box. The type for one entry is exported as
 * well, and layout.ts builds its own list to the same shape.
 */
import { html, type Markup } from "../base/html";
import { icon } from "../ui/drawing/icons";

/**
 * One entry pairs a label with its drawing, and nothing in either list checks that the two agree.
 * A class renamed in the styles therefore has to be changed by hand in both names and look. The
 * names text is meant for reading, not for a class attribute: it holds middle dots, arrows,
 * brackets, wider gaps between groups, and sometimes the function that opens the layer, as in
 * "askDate → ask-days · ask-day". It may also list states that the drawing does not show.
 * layout.ts takes this with "import type", which is erased when compiled, so using the shape there
 * does not by itself load the layer samples.
 */
export interface Sample {
  /** The class names to write, as a screen's markup needs them. */
  names: string;
  /**
   * Finished markup, not a function: html runs while the array is being built, so every reader
   * gets the same value and nothing in it changes later. A layer that is fixed to the screen
   * should be wrapped by inWindow with a height that suits it; the second argument 260 becomes
   * "--tall:260px" on the box, and the heights passed in this list run from 260 to 640. Markup
   * that sits in the normal flow is given directly, as the page-state note below and all of
   * layout.ts do. Some classes are chosen with "test && name", which hands html the value false
   * when the test fails.
   */
  look: Markup;
  /**
   * Left out by nearly all entries, so a reader must treat undefined the same as false. Two
   * samples set it: the guide sheet with its stage and text side by side, and the row of six steps
   * in layout.ts. It is a note about the entry as a whole and writes nothing into look. The class
   * "wide" inside those two drawings is separate, and setting one does not set the other.
   */
  broad?: boolean;
}

/** Fixed layers stand in a box of their own here, each in the state people see. */
const inWindow = (content: Markup, tall = 420): Markup =>
  html`<div class="window" style="--tall:${tall}px">${content}</div>`;

/**
 * Rows for the bell popover, drawn top to bottom in this order. Each color is the name of a custom
 * property with its leading dashes, because the row puts it inside var(): "--green" comes out as
 * "--k:var(--green)". A plain value such as a hex code would give an invalid var() there. "as
 * const" keeps each name as its exact text, where it would otherwise widen to string before
 * reaching icon. The 3 in the popover's heading is typed by hand, not taken from the length, so
 * adding or removing a row means changing it too. The times are fixed text as well.
 */
const notices = [
  {
    name: "square-check",
    color: "--accent-text",
    what: "도윤님이 업무를 요청했어요",
    more: "보람상점 2차 촬영 콘티 확인 · 3분 전",
  },
  { name: "users", color: "--green", what: "새 광고 문의 — 늘봄식탁", more: "세일즈 플랜 페이지 · 20분 전" },
  {
    name: "calendar-clock",
    color: "--orange",
    what: "서이안님이 연차를 신청했어요",
    more: "8.14 하루 · 어제",
  },
] as const;

/**
 * Rows for the command search, read by position as sign, title and smaller text, so swapping two
 * values in a row puts them in the wrong spans without a type error: all three are strings. Order
 * matters for the highlight too. The sample marks the row where at === 1, so index 0 gets no "on"
 * and index 1, the August campaign, does; putting a new row first would move the mark to 업무. The
 * word in the search field filters nothing here. All four rows are drawn, including the first,
 * which does not contain it.
 */
const found = [
  ["⌘", "업무", "이동"],
  ["🎬", "보람상점 8월 캠페인", "프로젝트 · 보람상점 · 도윤"],
  ["⭐", "보람상점", "고객관리 · 진행 · 윤하린"],
  ["✅", "보람상점 2차 촬영 콘티 확인", "업무 · 도윤 · 2026-08-07"],
];

/**
 * Must stay below inWindow, notices and found: the array reads them while the module loads, and a
 * const used before its line has run throws. Layers are drawn already open, so classes such as
 * "veil on", "ask on" and "toast on" are written straight into the markup. Where several share one
 * window, inline offsets set them apart, as with the three popovers at left 16, 240 and 512.
 * Figures that look calculated are typed in: the busy sample says 5 of 12, and its bar is 42% wide
 * because 5 / 12 is about 0.417. Change such pairs together.
 */
export const layerSamples: Sample[] = [
  {
    names: "side · menu · menu-g · menu-i · count   me · me-n · me-r · av-p",
    look: inWindow(
      html`<div class="side" style="width:228px;height:100%"><nav class="menu"><div class="menu-g">내 일</div><a class="menu-i" href="#" aria-current="page">${icon("square-check")}업무<span class="count">7</span></a><a class="menu-i" href="#">${icon("calendar")}프로젝트</a></nav><button class="me"><span class="av" style="--c:#8e4ec6">윤<span class="av-p"></span></span><span class="me-tx"><span class="me-n">윤하린</span><span class="me-r">100001 · 대표</span></span></button></div>`,
      260,
    ),
  },
  {
    names:
      "on the body: desktop · scrolling · writes · dragging · slk-on · slk-dragging · px-resizing   the screen: vwrap · wide · enter · enters   behind the lock: behind",
    look: html`<p class="note">The state of the whole page. Styles follow it; screens only set it through ui and core.</p>`,
  },
  {
    names: "openModal → veil on · closing · mdl · wide · scrolls · mdl-t · mdl-s · lbl · two · mdl-f · left",
    look: inWindow(
      html`<div class="veil on"><div class="mdl"><h2 class="mdl-t">업무 고치기</h2><p class="mdl-s">보람상점 8월 캠페인 · 도윤님이 배정</p><input class="field" value="릴스 3편 1차 편집본 넘기기" aria-label="업무"><div class="two"><div><span class="lbl">기간</span><input class="field" value="8.06 – 8.07" aria-label="기간"></div><div><span class="lbl">시간</span><input class="field" value="15:00" aria-label="시간"></div></div>
        <span class="lbl">종류</span><div class="chips"><button class="chip on">촬영</button><button class="chip">미팅</button><button class="chip">회의</button></div><div class="mdl-f"><button class="btn quiet danger left">삭제</button><button class="btn">닫기</button><button class="btn pri">저장</button></div></div></div>`,
      500,
    ),
  },
  {
    names: "long sheets: part · part-t · part-s   line · line-t   vscroll long",
    look: inWindow(
      html`<div class="veil on"><div class="mdl scrolls"><h2 class="mdl-t">설정</h2><p class="mdl-s">화면 표시와 데이터 보관 기간을 설정합니다</p>
        <section class="part"><h3 class="part-t">강조 색</h3><p class="part-s">강조 요소에만 이 색을 씁니다</p><div class="chips"><button class="chip on"><span class="dot" style="--k:#0071e3"></span>블루</button><button class="chip"><span class="dot" style="--k:#30a46c"></span>그린</button><button class="chip"><span class="dot" style="--k:#f07f26"></span>오렌지</button></div></section>
        <section class="part"><h3 class="part-t">휴지통 <span class="note">이 컴퓨터에서만 · 30일</span></h3>${["보람상점 계약서", "늘봄식탁 제안서", "8월 촬영 스케치", "매거진 표지 후보"].map((name) => html`<div class="line"><div class="grow"><div class="line-t">${name}</div><div class="note">오늘 · 계약서 1 · 대본 2</div></div><button class="btn sm">되살리기</button><button class="ib sm" title="목록에서 지웁니다">${icon("x")}</button></div>`)}</section><div class="mdl-f"><button class="btn">닫기</button></div></div></div>`,
      500,
    ),
  },
  {
    names: "askOk / askDel → ask on · ask-b",
    look: inWindow(
      html`<div class="ask on"><div class="ask-b"><h2 class="mdl-t">「보람상점 계약서」를 지울까요?</h2><p class="mdl-s">함께 지워집니다 — 진행표 2건 · 대본 1건<br>지운 자료는 되살릴 수 있어요.</p><div class="mdl-f"><button class="btn quiet">취소</button><button class="btn pri danger">삭제</button></div></div></div>`,
      300,
    ),
  },
  {
    names: "askOk with changes → ask-c · ask-was · ask-now",
    look: inWindow(
      html`<div class="ask on"><div class="ask-b"><h2 class="mdl-t">이대로 보낼까요?</h2><h3 class="part-t">그 사이 바뀐 내용</h3><div class="vscroll long"><div class="ask-c">보람상점 메일<del class="ask-was">비용 : 300만원</del><ins class="ask-now">비용 : 350만원</ins></div><div class="ask-c">늘봄식탁은 광고를 거절해 빠졌어요</div></div><div class="mdl-f"><button class="btn quiet">취소</button><button class="btn pri">보내기</button></div></div></div>`,
      300,
    ),
  },
  {
    names: "askPick → ask-ways · way · way-s",
    look: inWindow(
      html`<div class="ask on"><div class="ask-b"><h2 class="mdl-t">어떻게 할까요?</h2><div class="ask-ways"><button class="btn way pri">이어서 쓰기<span class="way-s">지금 문서에 그대로 남아요</span></button><button class="btn way">두고 나가기</button></div><div class="mdl-f"><button class="btn quiet">취소</button></div></div></div>`,
      300,
    ),
  },
  {
    names: "askDate → ask-days · ask-day",
    look: inWindow(
      html`<div class="ask on"><div class="ask-b"><h2 class="mdl-t">언제까지 할까요?</h2><div class="ask-days">${[
        ["오늘", "8.06"],
        ["내일", "8.07"],
        ["1주 뒤", "8.13"],
      ].map(
        ([day, date]) => html`<button class="btn">${day}<span class="ask-day">${date}</span></button>`,
      )}</div><input type="date" class="field" aria-label="날짜"><div class="mdl-f"><button class="btn quiet left">기한 없이</button><button class="btn quiet">취소</button><button class="btn pri">정하기</button></div></div></div>`,
      360,
    ),
  },
  {
    names: "searchPick → find-l · it · on",
    look: inWindow(
      html`<div class="ask on"><div class="ask-b"><h2 class="mdl-t">광고주 고르기</h2><input class="field" placeholder="찾기" aria-label="찾기"><div class="find-l" style="height:130px">${["보람상점", "다솜하우스", "늘봄식탁"].map((name, at) => html`<div class="it ${at === 0 && "on"}"><span class="it-t">${name}</span></div>`)}</div><div class="mdl-f"><button class="btn quiet">취소</button></div></div></div>`,
      360,
    ),
  },
  {
    names: "showFile → viewer · viewer-h · viewer-v · viewer-f (frame) · viewer-x (text)",
    look: inWindow(
      html`<div class="ask on"><div class="ask-b viewer"><header class="viewer-h"><h2 class="mdl-t">촬영 메모.txt</h2><button class="btn sm">파일로 저장</button><button class="btn sm pri">닫기</button></header><pre class="viewer-v viewer-x" style="width:380px">소품 목록 다시 보기</pre></div></div>`,
      360,
    ),
  },
  {
    names: "cmdk · cmd · cmd-h · cmd-in · cmd-list · cmd-i · on · cmd-e · cmd-s",
    look: inWindow(
      html`<div class="veil cmdk on" style="padding-top:36px"><div class="cmd"><div class="cmd-h">${icon("search")}<input class="cmd-in" value="보람" aria-label="검색"><span class="key">ESC</span></div><div class="cmd-list">${found.map(([sign, title, more], at) => html`<button class="cmd-i ${at === 1 && "on"}"><span class="cmd-e">${sign}</span><span class="one">${title}</span><span class="cmd-s">${more}</span></button>`)}</div></div></div>`,
      360,
    ),
  },
  {
    names: "pop on · bell-pop · pop-h   it · tap · it-i (--k) · it-t · it-s",
    look: inWindow(
      html`<div class="pop bell-pop on" style="top:16px;right:16px"><div class="pop-h">알림 <span class="sec-n">3</span></div>${notices.map(({ name, color, what, more }) => html`<button class="it tap"><span class="it-i" style="--k:var(${color})">${icon(name)}</span><span class="grow"><span class="it-t">${what}</span><span class="it-s one">${more}</span></span></button>`)}</div>`,
      260,
    ),
  },
  {
    names: "popBeside → pop · opt · on · danger · sep   pres-pop · pres-day · pres-i   sayAt → pop-say",
    look: inWindow(
      html`<div class="pop on" style="top:16px;left:16px"><button class="opt">${icon("pencil")}이름 바꾸기</button><button class="opt on">${icon("folder")}폴더로 옮기기</button><button class="opt">${icon("download")}내려받기</button><hr class="sep"><button class="opt danger">${icon("trash-2")}삭제</button></div>
      <div class="pop pres-pop on" style="top:16px;left:240px"><div class="pop-h">근무 상태</div><button class="opt on">💻 일하는 중</button><button class="opt">💤 잠깐 자리비움</button><button class="opt">🚗 외근 중</button><button class="opt">🌙 퇴근</button><div class="pres-i"><span class="dot"></span><span class="grow">도윤</span><span class="num">9:02~</span></div></div>
      <p class="pop pop-say on" style="top:16px;left:512px">「5%」 — 금액으로 읽지 못해 그대로 뒀어요</p>`,
      260,
    ),
  },
  {
    names:
      "toast on   fail on · fail-h · fail-t · fail-x · fail-s · fail-do   pill focus-pill · focus-t   pill back   devbadge   confetti   chat-card",
    look: inWindow(
      html`<div class="toast on">기한을 옮겼어요</div><div class="pill focus-pill"><span class="focus-t">24:10</span><span class="note">집중 중</span><button class="ib sm" title="일시정지">${icon("pause")}</button><button class="ib sm" title="종료">${icon("square")}</button></div><button class="pill back">${icon("chevron-left")}대시보드</button><div class="devbadge">로컬 테스트 · 예시 데이터</div>`,
      260,
    ),
  },
  {
    names: "saveFailureNotice → fail   errors → errs · errs-l",
    look: inWindow(
      html`<div class="fail on" style="bottom:76px"><div class="fail-h"><b class="fail-t">인터넷이 잠깐 끊겨서 저장하지 못했어요.</b><button class="ib fail-x" aria-label="닫기">✕</button></div><p class="fail-s">연결되면 알아서 다시 보냅니다.</p><div class="fail-do"><b>이렇게 해보세요</b><br>인터넷 연결을 확인해 주세요. 쓰시던 내용은 그대로 있어요.</div></div><div class="errs"><div class="errs-l">[오류] x is not a function  @ main.ts:12</div></div>`,
      260,
    ),
  },
  {
    names: "busy.on → cover · busy-c · busy-t · busy-s · busy-h · meter flow",
    look: inWindow(
      html`<div class="cover"><div class="busy-c"><div class="busy-t">메일 보내는 중</div><div class="busy-s">12명 중 5명</div><div class="meter"><div class="meter-f" style="width:42%"></div></div><div class="busy-h">ESC 를 누르면 닫혀요</div></div></div>`,
      300,
    ),
  },
  {
    names: "login · login-c · login-t · login-d · login-e · calm · login-h   upd · busy · ready",
    look: inWindow(
      html`<section class="login"><div class="login-c"><span class="brand-m">K</span><h2 class="login-t">회사 Google 계정으로 로그인</h2><p class="login-d">Google 계정으로 본인을 확인한 뒤 업무 화면을 엽니다</p><button class="btn pri lg">Google 계정으로 로그인</button><p class="login-e">등록되지 않은 구글 계정이에요 · PM에게 이메일 등록을 요청하세요</p><div class="login-h"><span class="tag ok">서버 연결됨</span></div></div>
      <div class="upd ready"><span class="upd-i">${icon("check")}</span><div class="grow"><div class="upd-t">설치 준비가 끝났어요</div><div class="note">재시작하면 바로 적용됩니다</div></div><button class="btn sm">재시작</button></div><p class="login-v">버전 1.4.0</p></section>`,
      560,
    ),
  },
  {
    names:
      "gd-wide · gd-body · gd-stage · gd-shot · gd-focus · gd-press · gd-say · down · gd-tap · gd-re · gd-text · gd-t · gd-dots · gd-dot",
    broad: true,
    look: inWindow(
      html`<div class="veil on"><div class="mdl wide gd-wide" style="max-height:96%"><h2 class="mdl-t">업무 · 사용법</h2><p class="mdl-s">8장 · 화살표 키로도 넘길 수 있어요</p><div class="gd-body"><div class="gd-stage"><div class="gd-shot"><div class="card qa"><input class="qa-i gd-focus" value="내일까지 콘티" aria-label="할 일"><button class="btn pri">새 업무</button></div><span class="gd-say" style="left:26px;top:134px">날짜를 말로 적으면 기한이 돼요</span></div><button class="btn sm gd-re on">↻ 다시 보기</button></div>
      <div class="gd-text"><div class="gd-t">날짜는 말로 적어요</div>내일까지, 3일간, 금요일 3시처럼 적으면 기간과 시간이 알아서 들어갑니다.</div></div><div class="mdl-f"><span class="gd-dots"><button class="gd-dot on" aria-label="1번째"></button><button class="gd-dot" aria-label="2번째"></button><button class="gd-dot" aria-label="3번째"></button></span><button class="btn quiet">건너뛰기</button><button class="btn" disabled>← 이전</button><button class="btn pri">다음 →</button></div></div></div>`,
      640,
    ),
  },
  {
    names:
      "slk on · slk-h · slk-m · slk-c · slk-topic · slk-note · slk-bd · slk-ch · slk-i · on · over   drag → slk-drop   slk-tab · hide   talk-d   write · write-i · send",
    look: inWindow(
      html`<aside class="slk on"><header class="slk-h"><button class="btn quiet">${icon("arrow-left")}${icon("messages-square")}<b>슬랙</b></button><span class="grow"></span><button class="ib" title="새로고침">${icon("refresh-cw")}</button></header><div class="slk-m"><div class="slk-c"><div class="slk-topic"><b># 촬영</b> 8월 일정 · 6명</div><div class="slk-note"><span class="grow">메시지를 보내려면 <b>다시 연결</b>해야 해요</span><button class="btn sm pri">다시 연결</button></div><div class="slk-bd"><div class="talk"><span class="talk-d">오늘</span><div class="say">콘티 올렸어요</div><div class="say mine">확인할게요</div></div></div><div class="write row keep top"><textarea class="write-i grow" rows="1" placeholder="메시지 입력…" aria-label="메시지"></textarea><button class="send" title="전송">${icon("send")}</button></div></div><nav class="slk-ch"><div class="menu-g">채널 3</div><button class="slk-i on"># 촬영</button><button class="slk-i"># 전체</button><button class="slk-i">🔒 대표실</button></nav></div></aside>`,
      460,
    ),
  },
  {
    names:
      "px on · px-full · px-h · px-bd · px-msg me / px / think   skp · skp-h · skp-list · skp-i · used · fold",
    look: inWindow(
      html`<section class="px on"><div class="px-full" style="--px-h:330px;width:320px"><div class="px-grip"></div><header class="px-h"><span class="px-mark"></span><b>픽셈</b><span class="px-state">이 컴퓨터에서 동작 중</span><button class="ib sm" title="접기">${icon("chevron-down")}</button></header><div class="px-bd"><div class="px-msg px">안녕하세요. 무엇을 도와드릴까요?</div><div class="px-msg me">오늘 뭐가 급해?</div><div class="px-msg px think"><span class="dots"><i></i><i></i><i></i></span></div></div><div class="px-ft"><textarea class="field area grows" rows="1" placeholder="무엇이든 물어보세요" aria-label="묻기"></textarea><button class="btn pri">전송</button></div></div></section>
      <section class="skp" style="right:auto;left:16px;bottom:14px"><header class="skp-h"><b>스케치</b><span class="skp-n">2장</span><span class="grow"></span><button class="ib sm" title="접기">${icon("minus")}</button><button class="ib sm" title="닫기">${icon("x")}</button></header><div class="skp-b"><div class="skp-list"><div class="skp-i"><span class="dot"></span><span class="grow">표지는 여름 색으로</span></div><div class="skp-i used"><span class="dot" style="--k:hsl(210 62% 55%)"></span><span class="grow">소품 목록</span></div></div><input class="field" placeholder="적고 Tab · Enter 로 업무 만들기" aria-label="적기"><div class="skp-run">2장 모았어요 · Enter 로 업무 만들기</div></div></section>`,
      460,
    ),
  },
];
