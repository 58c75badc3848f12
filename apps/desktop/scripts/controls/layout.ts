import { html } from "../base/html";
import type { Sample } from "./layers";

/** How parts stand to each other: in lines, in cards, in long sheets. */
export const layoutSamples: Sample[] = [
  {
    names: "keep · facts · ends · top · below · evenly   ib out · btn out",
    look: html`<div class="row keep"><span class="strong">보람상점</span><span class="grow one">이 줄은 나뉘지 않고, 긴 말은 여기서 줄어듭니다 — 아무리 길어도 그렇습니다</span><button class="btn sm quiet out">더 보기</button></div>
      <div class="note facts below"><span class="one">러닝 벨트 · 포켓룩 메인 콘텐츠 · 윤하린 — 이름은 줄어들고, 날짜는 그대로 남습니다</span><span>· 2026-08-07</span></div>
      <div class="ends below"><span class="strong">집행 규모</span><span class="note">최근 12주</span></div>
      <div class="evenly below"><button class="btn">전화</button><button class="btn">메일</button><button class="btn">미팅</button></div>`,
  },
  {
    names: "it slim · chosen · done · state · deeper · lifted (in the hand)   strip",
    look: html`<div class="card pad"><ul><li class="it slim"><span class="state tag ok">진행중</span><span class="grow">러닝 벨트 포켓룩</span></li><li class="it slim chosen"><span class="state tag">예정</span><span class="grow">가을 캠페인</span><span class="note">담음</span></li></ul>
      <ul class="deeper"><li class="it slim done"><span class="it-t">콘티 확인</span></li></ul></div>`,
  },
  {
    names: "pair · lead · right   stat unit · tap",
    look: html`<div class="pair"><div class="card stat lead"><div class="stat-k">실고객</div><div class="stat-v">23<span class="unit">사</span></div></div><button class="card stat tap"><span class="stat-k">팔로업 필요</span><span class="stat-v t-warn">38<span class="unit">사</span></span></button></div>`,
  },
  {
    names: "track · wide · track-i · past · now   spark · none · now",
    broad: true,
    look: html`<div class="track wide">${["기획안", "대본", "촬영", "편집본", "확인", "업로드"].map(
      (step, at) =>
        html`<div class="track-i ${at < 2 && "past"} ${at === 2 && "now"}"><span class="strong">${step}</span><span class="note">09-0${at + 1}</span></div>`,
    )}</div>`,
  },
  {
    names:
      "pane · pane-h · pane-b · pane-f   split fills   where · where-b (the list stands at the left, or above)",
    look: html`<div class="card pane" style="height:180px"><div class="pane-h"><b class="grow">대화</b><span class="note">12</span></div><div class="pane-b">${["루안", "이든안", "보람상점", "다솜하우스", "루담"].map((name) => html`<div class="it">${name}</div>`)}</div><div class="pane-f"><button class="btn sm">새 메일</button></div></div>`,
  },
  {
    names: "part beside · part-h · kv even · nil   panel (--under) · stay-b   roomy",
    look: html`<div class="card pad"><section class="part beside"><div class="part-h"><h3 class="part-t">프로젝트</h3><button class="link">새로 만들기</button></div><p class="nil"><span class="strong">아직 프로젝트가 없어요</span>만들면 여기에 섭니다</p></section></div>`,
  },
];
