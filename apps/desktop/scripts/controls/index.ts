/** Every control and layer with its class names, in the theme in hand. For development only. */
import { $, fill } from "../base/dom";
import { html, type Markup } from "../base/html";
import { ACCENTS } from "../core/store";
import { icon } from "../ui/drawing/icons";
import { chips } from "../ui/fields/chips";
import { seg, wireSeg } from "../ui/fields/segment";
import { emptyCard } from "../ui/lists/empty";
import { layerSamples, type Sample } from "./layers";
import { layoutSamples } from "./layout";
import { listSamples, wireLists } from "./lists";
import { outgoingSamples, wireOutgoing } from "./outgoing";
import { writingSamples } from "./writing";

const accents = ACCENTS.map(({ color }) => color);

const people = [
  { name: "윤", color: "#8e4ec6" },
  { name: "도", color: "#0ca678" },
  { name: "서", color: "#e8590c" },
  { name: "한", color: "#0071e3" },
];
const avatar = (at: number, size = ""): Markup =>
  html`<span class="av ${size}" style="--c:${people[at]?.color}">${people[at]?.name}</span>`;

const words: Sample[] = [
  {
    names: "hero (head) · h1 · sub   gd-q · new (gd-q-solo)   row · col · grow · left · right",
    broad: true,
    look: html`<div class="hero"><div><h2 class="h1">고객관리<button class="gd-q new" type="button">?</button></h2><div class="sub">광고주 214곳 · 이번 달 새 문의 18건</div></div>
      <span class="grow"></span><button class="btn">올리기</button><button class="btn pri">광고주 추가</button></div>`,
  },
  {
    names: "sec · sec-t · sec-n · note · sec-r",
    look: html`<div class="sec"><h3 class="sec-t">진행 중 · 오늘</h3><span class="sec-n">3</span><span class="note">수락하면 내 업무로 등록돼요</span><span class="sec-r"><button class="btn sm">더 보기</button></span></div>`,
  },
  {
    names:
      "strong · quiet-t · note · cap · mono · link · t-a t-ok t-warn t-bad t-pu · dd warn · soon · one · lines",
    look: html`<div class="row"><span class="strong">굵게</span><span class="quiet-t">차분하게</span><span class="note">보조</span><span class="cap">작은 보조</span><span class="mono">backend/forbidden</span><a class="link" href="#">링크</a>
      <span class="t-a">강조</span><span class="t-ok">좋음</span><span class="t-warn">주의</span><span class="t-bad">나쁨</span><span class="t-pu">보라</span><span class="dd">D-6</span><span class="dd warn">D-4</span><span class="soon">D-1</span></div>`,
  },
  {
    names: "sortbar · picked",
    broad: true,
    look: html`<div class="sortbar"><span class="search">${icon("search")}<input class="field" placeholder="브랜드 찾기" aria-label="브랜드 찾기"></span><div class="chips"><button class="chip on">전체 214</button><button class="chip">신규 18</button></div><span class="note right">최근 접촉순</span></div>`,
  },
];

const controls: Sample[] = [
  {
    names: "btn · pri · quiet · danger · pri danger · sm · lg · full · :disabled",
    look: html`<div class="row"><button class="btn pri">저장</button><button class="btn">닫기</button><button class="btn quiet">상세 설정</button><button class="btn quiet danger">삭제</button><button class="btn pri danger">삭제</button><button class="btn" disabled>보내는 중…</button></div>
      <div class="row" style="margin-top:8px"><button class="btn sm pri">수락</button><button class="btn sm">${icon("paperclip", "s")}자료 2</button><button class="btn sm quiet">거절</button><button class="btn lg pri">시작하기</button></div>`,
  },
  {
    names: "ib · sm · on · danger   ic · s · l   sync · sync-d · busy · error",
    look: html`<div class="row"><button class="ib" title="알림">${icon("bell")}</button><button class="ib on" title="고정">${icon("pin")}</button><button class="ib sm" title="고치기">${icon("pencil")}</button><button class="ib sm danger" title="지우기">${icon("trash-2")}</button><button class="ib" disabled title="다음">${icon("chevron-right")}</button>${icon("folder", "s")}${icon("folder")}${icon("folder", "l")}${["", "busy", "error"].map((state) => html`<span class="ib sync ${state}"><span class="sync-d"></span></span>`)}</div>`,
  },
  {
    names: "seg · seg-th · seg-b · on   (ui/fields/segment)",
    look: seg(
      "sample-seg",
      [
        { k: "a", n: "기본" },
        { k: "b", n: "프로젝트" },
        { k: "c", n: "마감순" },
        { k: "d", n: "긴급도" },
      ],
      "b",
    ),
  },
  {
    names: "tabs · tab · on",
    look: html`<div class="tabs"><button class="tab on">대화</button><button class="tab">단체 발송</button><button class="tab">보낸 메일</button></div>`,
  },
  {
    names: "chips · even · chip · on · sm   (ui/fields/chips)",
    look: html`${chips(
      "kind",
      [
        { value: "a", label: "전체 214" },
        { value: "b", label: "신규 18" },
        { value: "c", label: "협의 41" },
      ],
      "a",
    )}`,
  },
  {
    names: "tag · a · ok · warn · bad · pu · hued (--h) · tinted (--k) · rim   plat (--k)",
    look: html`<div class="row"><span class="tag">다솜하우스</span><span class="tag a">팀 공유</span><span class="tag ok">진행</span><span class="tag warn">협의</span><span class="tag bad">긴급</span><span class="tag pu">촬영</span><span class="tag hued" style="--h:140">영상</span><span class="tag rim">사업자</span>
      ${["#b9821f", "#805ad5", "#2f7cf6", "#17a363", "#8a8a8a"].map((k, at) => html`<span class="tag tinted" style="--k:${k}">${["메가", "매크로", "미드", "마이크로", "나노"][at]}</span>`)}
      ${["#ff0033", "#d6409f", "#111114", "#3d3d44", "#0071e3"].map((k) => html`<span class="plat" style="--k:${k}">채널</span>`)}</div>`,
  },
  {
    names: "lbl · field · bad · num · sm · fit · hint   timeField → time   two / three",
    look: html`<div class="two"><div><label class="lbl" for="f1">이름</label><input id="f1" class="field" value="보람상점"></div><div><label class="lbl" for="f2">금액</label><input id="f2" class="field num" value="5,200"></div>
      <div><label class="lbl" for="f3">마감</label><input id="f3" type="date" class="field" value="2026-08-07"></div><div><span class="lbl">몇 시</span><span class="time"><input class="field" value="14:30" aria-label="몇 시">${icon("clock", "s")}</span></div><div><label class="lbl" for="f4">메일</label><input id="f4" class="field bad" value="boram@"><p class="hint bad">주소를 끝까지 적어 주세요</p></div></div>`,
  },
  {
    names: "select: field pick   button: field pick finds   search   field area · grows   edit",
    look: html`<div class="two"><select class="field pick" aria-label="담당"><option>윤하린</option><option>도윤</option></select><button class="field pick finds">보람상점</button><span class="search">${icon("search")}<input class="field" placeholder="브랜드 찾기" aria-label="찾기"></span></div>
      <textarea class="field area" style="margin-top:12px" aria-label="메모">8월 캠페인 1차 편집본을 넘기고, 썸네일 두 장을 더 받아요.</textarea>
      <p style="margin-top:12px"><span class="edit" contenteditable="true">누르면 그 자리에서 고쳐요</span></p>`,
  },
  {
    names: "ck + ck-i (checkbox, radio), many in picks · sw · range · swatch (--c) · on",
    look: html`<div class="row" style="gap:16px"><label class="ck"><input type="checkbox" class="ck-i" checked>오늘 다시 보지 않기</label><label class="ck"><input type="checkbox" class="ck-i">비공개</label><label class="ck"><input type="radio" class="ck-i" checked>하루</label><label class="ck"><input type="radio" class="ck-i">반차</label><input type="checkbox" class="sw" checked aria-label="켜짐"><input type="checkbox" class="sw" aria-label="꺼짐"></div>
      <div class="row" style="margin-top:12px;gap:10px">${accents.map((c, at) => html`<button class="swatch ${at === 0 && "on"}" style="--c:${c}" title="${c}"></button>`)}<input type="range" class="range" style="width:140px" aria-label="진행" value="35"></div>`,
  },
  {
    names: "prog · prog-b (--p)   meter · meter-f · flow   dots   wait",
    look: html`<div class="row" style="gap:20px"><span class="prog" style="--p:60%"><span class="prog-b"></span>60%</span><span class="meter" style="max-width:160px"><span class="meter-f" style="width:45%"></span></span><span class="meter flow" style="max-width:160px"><span class="meter-f"></span></span><span class="dots"><i></i><i></i><i></i></span></div>`,
  },
  {
    names: "av (--c) · sm · lg · xl   avs   who   hue (--h) · lg   dot (--k)",
    look: html`<div class="row" style="gap:14px">${avatar(0, "sm")}${avatar(1)}${avatar(2, "lg")}${avatar(3, "xl")}<span class="avs">${people.map((_, at) => avatar(at))}</span><span class="who"><span class="hue" style="--h:210">보</span>보람상점</span><span class="hue lg" style="--h:20">다</span><span class="dot" style="--k:var(--green)"></span></div>`,
  },
  {
    names: "kv · kv-k   vscroll in scrollwrap, both data-more while more lies below",
    look: html`<div class="two"><div class="kv"><span class="kv-k">담당</span><span>윤하린</span><span class="kv-k">마감</span><span>2026-08-07</span></div>
      <div class="scrollwrap" data-more><div class="vscroll" data-more style="height:88px">${people.map(({ name }) => html`<div class="it"><span class="it-t">${name}님</span></div>`)}</div></div></div>`,
  },
  {
    names: "tip · a · ok · warn · bad",
    look: html`<div class="col"><div class="tip">접은 메뉴도 권한은 그대로예요</div><div class="tip warn">${icon("triangle-alert")}기한이 지난 업무가 2건 있어요<button class="btn sm right">보기</button></div></div>`,
  },
  {
    names: "drop · over   empty · empty-i · empty-t",
    look: html`<div class="two"><div class="drop">${icon("upload", "l")}<b>파일을 여기에 놓으세요</b><span class="note">또는 눌러서 고르기</span></div>${emptyCard("아직 업무가 없어요", { sign: "◦", about: "위 칸에 적고 Enter를 누르면 바로 생겨요" })}</div>`,
  },
];

const acts = html`<span class="acts">${(["paperclip", "calendar-range", "share-2", "trash-2"] as const).map((name) => html`<button class="ib sm" title="${name}">${icon(name)}</button>`)}</span>`;
const task = (done: boolean, text: string, meta: Markup, part: number): Markup =>
  html`<li class="trow ${done && "done"}">${!done && html`<span class="alert ${part > 50 && "urges"}"></span>`}<button class="chk ${done && "on"}" title="완료">${icon("check")}</button><div class="tx"><div class="tx-t">${text}</div><div class="meta">${meta}</div></div>${acts}<span class="prog" style="--p:${part}%"><span class="prog-b"></span><span class="prog-n">${part}%</span></span></li>`;
const bars = [
  { text: "주간 회의", more: "10시", place: "--from:0;--days:1;--k:var(--ink-2)" },
  { text: "다솜하우스 제안서 금액", more: "2일", place: "--from:1;--days:2;--k:var(--red)" },
  { text: "릴스 1차 편집본", more: "15시", place: "--from:3;--days:1;--k:var(--orange)" },
  { text: "보람상점 촬영", more: "9시", place: "--from:4;--days:1;--k:var(--purple)" },
  {
    text: "매거진 9호 표지 후보 세 장 고르기",
    more: "5일",
    place: "--from:3;--days:4;--lane:1;--k:var(--teal)",
  },
];
const brands = [
  { name: "보람상점", hue: 210, tone: "ok", stage: "진행", sum: "5,200만" },
  { name: "다솜하우스", hue: 20, tone: "warn", stage: "협의", sum: "3,100만" },
  { name: "늘봄식탁", hue: 140, tone: "a", stage: "신규", sum: "—" },
];

const pieces: Sample[] = [
  {
    names: "card qa · qa-i",
    broad: true,
    look: html`<div class="card qa"><input class="qa-i" placeholder="할 일을 적고 Enter · 예) 내일까지 콘티, 3일간 편집" aria-label="할 일"><button class="btn quiet">상세 설정</button><button class="btn pri">새 업무</button></div>`,
  },
  {
    names:
      "card list · trow · done · over · alert · urges · grip · chk · on · tx · tx-t · meta · acts · dim · prog · prog-n   rest (ui/lists/long-list)",
    broad: true,
    look: html`<ul class="card list">${task(false, "다솜하우스 제안서 금액 다시 맞추기", html`<span class="soon">D+1</span><span>8.04 – 8.05 · 2일</span><span class="tag">다솜하우스</span><span class="tag bad">긴급</span>`, 60)}${task(false, "릴스 3편 1차 편집본 넘기기", html`<span class="dd warn">D-4</span><span>8.06</span><span class="tag pu">촬영</span>`, 35)}${task(true, "늘봄식탁 계약서 초안 보내기", html`8.06`, 100)}</ul>`,
  },
  {
    names: "card week (--cols --lanes) · day · off · now   tbar (--from --days --lane --k) · tbar-m · done",
    broad: true,
    look: html`<div class="card list"><div class="week" style="--lanes:2">${["월", "화", "수", "목", "금", "토", "일"].map((day, at) => html`<div class="day ${at === 3 && "now"} ${at > 4 && "off"}"><span>${day}</span><span>${at + 3}</span></div>`)}${bars.map(({ text, more, place }) => html`<div class="tbar" style="${place}">${text}<span class="tbar-m">${more}</span></div>`)}</div></div>`,
  },
  {
    names: "card list · ask-new   requests · request-m",
    broad: true,
    look: html`<div class="card list"><ul class="requests" style="margin:0"><li><button class="it tap">${avatar(1)}<span class="grow"><span class="it-t">보람상점 2차 촬영 콘티 확인</span><span class="it-s">도윤 → 윤하린 · 어제</span></span><span class="tag a">내 차례</span></button><div class="request-m"><div class="meta">8.07 까지<span class="tag bad">긴급</span></div><div class="row"><button class="btn sm pri">수락</button><button class="btn sm">거절</button></div></div></li></ul>
      <div class="trow"><button class="ask-new"><span class="it-i">${icon("plus")}</span><span><span class="it-t">요청할 업무 만들기</span><span class="it-s">팀원에게 부탁할 일을 적어 보내세요</span></span></button></div></div>`,
  },
  {
    names: "undated · chip   checks · check · chk · tx-t   group-h",
    look: html`<div class="undated"><button class="chip sm">후보 찾기</button><span class="note">여기로 끌어오면 기한이 해제됩니다</span></div>
      <div class="card list"><div class="group-h"><span class="strong">보람상점 8월 캠페인</span><span class="tag">보람상점</span><span class="note">40% · 2/5</span><span class="dd warn">D-1</span></div></div>
      <ul class="checks">${["사진 고르기", "인쇄소 확인"].map((text, at) => html`<li class="check ${at === 0 && "done"}"><button class="chk ${at === 0 && "on"}" title="완료">${icon("check")}</button><span class="tx-t">${text}</span></li>`)}</ul>`,
  },
  {
    names: "month · month-h · month-d · off · now · month-n · month-t (--k) · goes-on · still · theirs",
    broad: true,
    look: html`<div class="card list"><div class="month">${[..."월화수목금토일"].map((day) => html`<div class="month-h">${day}</div>`)}${bars.map(({ text, place }, at) => html`<div class="month-d ${at === 3 && "now"}"><span class="month-n">${at + 3}</span><button class="month-t" style="${place}">${text}</button><button class="month-t goes-on" style="${place}">${text}</button></div>`)}<div class="month-d off"></div><div class="month-d off"></div></div></div>`,
  },
  {
    names: "steps-by · steps-t   team-l · team-p · counts   week slim · names",
    broad: true,
    look: html`<div class="sec"><span class="steps-by"><button class="btn quiet sm" title="지난주">${icon("chevron-left", "s")}</button><span class="steps-t">이번 주 · 2026. 8.03 – 8.09</span><button class="btn quiet sm" title="다음 주">${icon("chevron-right", "s")}</button></span></div><div class="card list"><div class="team-l"><div class="team-p">${avatar(0)}<span class="grow"><b class="one">윤하린 (나)</b><span class="cap one">대표</span></span><span class="cap">2건 · 40%</span></div><div class="week slim" style="--lanes:2">${Array.from({ length: 7 }, (_, at) => html`<div class="day ${at > 4 && "off"}"></div>`)}${bars.slice(1, 3).map(({ text, place }, at) => html`<div class="tbar ${at === 1 && "theirs"}" style="${place}">${text}</div>`)}</div></div></div>`,
  },
  {
    names: "stats · card stat · stat-k · stat-v",
    broad: true,
    look: html`<div class="stats">${[
      ["진행 중", "23곳", "지난달보다 4곳 많아요"],
      ["협의 중", "41곳", "2주 넘게 조용한 곳 9"],
      ["예상 집행", "4억 1,200만", "이번 분기"],
      ["새 문의", "6건", "오늘 2건"],
    ].map(
      ([key, value, more]) =>
        html`<div class="card stat"><div class="stat-k">${key}</div><div class="stat-v">${value}</div><div class="note">${more}</div></div>`,
    )}</div>`,
  },
  {
    names: "card list across · tbl-g · th · stick · tr · tap · on · td · num",
    broad: true,
    look: html`<div class="card list across"><table class="tbl-g"><thead><tr><th class="th">브랜드</th><th class="th">단계</th><th class="th">담당</th><th class="th">유입</th><th class="th num">집행 규모</th></tr></thead><tbody>${brands.map(({ name, hue, tone, stage, sum }, at) => html`<tr class="tr tap"><td class="td"><span class="who"><span class="hue" style="--h:${hue}">${name.slice(0, 1)}</span>${name}</span></td><td class="td"><span class="tag ${tone}">${stage}</span></td><td class="td">${avatar(at)}</td><td class="td note">홈페이지</td><td class="td num">${sum}</td></tr>`)}</tbody></table></div>`,
  },
  {
    names: "cards (--min)   card pad · tap   wgt · wgt-h",
    look: html`<div class="cards" style="--min:200px"><button class="card pad tap"><b>제안서</b><div class="note">콘텐츠를 고르면 표가 채워져요</div></button><div class="wgt"><div class="wgt-h"><span class="sec-t">이번 주</span><button class="ib sm right" title="다음 주">${icon("chevron-right")}</button></div><div class="note">휴가 1명 · 외근 2명</div></div></div>`,
  },
  {
    names: "thumb (--ratio)",
    look: html`<div class="cards" style="--min:120px">${["16 / 9", "1", "9 / 16"].map((ratio) => html`<div class="thumb" style="--ratio:${ratio}">${icon("image")}</div>`)}</div>`,
  },
  {
    names: "memo · hued (--h) · on",
    look: html`<div class="row"><div class="memo">표지는 여름 색으로</div><div class="memo hued" style="--h:210">촬영 소품 목록 다시 보기</div><div class="memo hued on" style="--h:30">인터뷰 질문 다섯 개</div></div>`,
  },
  {
    names: "steps · step · past · on · step-n",
    look: html`<div class="steps">${["판형", "사진", "구성", "꾸미기"].map((step, at) => html`<button class="step ${at < 1 && "past"} ${at === 1 && "on"}"><span class="step-n">${at + 1}</span>${step}</button>`)}</div>`,
  },
  {
    names: "split (--list) · end   feed · feed-i · it-i · it-t · it-s",
    look: html`<div class="feed">${[
      ["phone", "전화 통화", "촬영 일정 협의"],
      ["mail", "제안 메일 보냄", "첨부 회사소개서"],
    ].map(
      ([name, what, more]) =>
        html`<div class="feed-i"><span class="it-i">${icon(name as "phone")}</span><div><span class="it-t">${what}</span><span class="it-s">${more}</span></div><span class="cap">어제</span></div>`,
    )}</div>`,
  },
  {
    names: "talk · say · mine",
    look: html`<div class="talk"><div class="say">안녕하세요, 8월 일정 문의드려요.</div><div class="say mine">네, 8월 셋째 주가 비어 있어요.</div></div>`,
  },
  {
    names:
      "doc · doc-h · doc-m · doc-t · doc-s · doc-p · doc-n · doc-l · doc-tbl · doc-th · doc-td · doc-part · doc-sum · doc-sum-v · doc-e   no-print",
    broad: true,
    look: html`<article class="doc"><header class="doc-h"><span class="doc-m">V</span><span>제안일 2026-08-06<br>담당 윤하린</span></header><h2 class="doc-t">벤타 × <span class="doc-e" contenteditable="true">보람상점</span> 브랜드<br>콘텐츠 캠페인 제안서</h2><p class="doc-n">보람상점 김보람 님 귀중</p><h3 class="doc-s">1. 캠페인 방향</h3><p class="doc-p">여름 신제품을 일상 속에서 보여 줍니다.</p>
      <table class="doc-tbl"><tbody><tr><th class="doc-th">구성</th><td class="doc-td">릴스 3편, 30초 내외</td></tr><tr><th class="doc-th">비용</th><td class="doc-td">400만 원 (VAT 별도)</td></tr></tbody></table><div class="doc-sum">총 제안 금액<div class="doc-sum-v">4,400,000원 · VAT 포함</div></div></article>`,
  },
];

const shelf = (title: string, samples: readonly Sample[]): Markup => html`
  <h2 class="h1">${title}</h2>
  <div class="shelf">${samples.map(({ names, look, broad }) => html`<section class="sample ${broad && "broad"}"><div class="sample-n">${names}</div>${look}</section>`)}</div>`;

const page = $("#page");
fill(
  page,
  html`<header class="page-h"><b class="grow">Controls</b>
      ${accents.map((color) => html`<button class="swatch" style="--c:${color}" data-accent="${color}" title="${color}"></button>`)}
      <button class="btn" id="theme">${icon("moon")}</button></header>
    ${shelf("Words", words)}${shelf("Controls", controls)}${shelf("Pieces", pieces)}${shelf("Lists and boards", listSamples)}${shelf("Layout", layoutSamples)}${shelf("Writing", writingSamples)}${shelf("Files and documents", outgoingSamples)}${shelf("Layers", layerSamples)}`,
);
wireOutgoing();
wireLists();
wireSeg("sample-seg", new AbortController().signal, () => {});
$("#theme")?.addEventListener("click", () => {
  const root = document.documentElement;
  root.dataset.theme = root.dataset.theme === "dark" ? "light" : "dark";
});
page?.addEventListener("click", (event) => {
  const color = (event.target as HTMLElement).dataset.accent;
  if (color) document.documentElement.style.setProperty("--accent", color);
});
