import {
  dressAdSms,
  LMS_BYTES_MAX,
  SMS_AD_PREFIX,
  SMS_AD_READY,
  SMS_BYTES_MAX,
  smsBytes,
  smsCost,
  smsFill,
} from "../../../../../contracts/sms-policy";
import { html, type Markup } from "../../base/html";
import { nf } from "../../base/numbers";
import { S } from "../../core/store";
import { nameInText, type Reach } from "../../domain/sending/text-recipients";
import { icon } from "../../ui/drawing/icons";
import { WHERE_LIST_IS } from "../../ui/drawing/where";
import { isTextSending } from "./send";
import { SMS_KIND, textTemplate } from "./state";

/** What follows from each letter of the text: its length and price, how it will look, and the button that sends. */

const cost = (count: number) => smsCost(textTemplate(), !!S.smsAd, count);

/** The text as it is written, with the marks of advertising. Names are filled in for each recipient. */
export function gauge({ targets, noPhone }: Reach): Markup {
  const bytes = smsBytes(dressAdSms(textTemplate(), !!S.smsAd));
  const { kind, unit, total } = cost(targets.length);
  const isLong = kind === "lms";
  const full = isLong ? LMS_BYTES_MAX : SMS_BYTES_MAX;
  const width = Math.min(100, (bytes / full) * 100);
  const room = isLong
    ? `${SMS_BYTES_MAX}byte를 넘어 장문이 됐어요 (${bytes} / ${LMS_BYTES_MAX})`
    : `${SMS_BYTES_MAX - bytes}byte 더 쓸 수 있어요`;
  const optOuts = noPhone
    ? `번호 없는 ${nf(noPhone)}곳은 담을 수 없어요 · 수신거부는 서버가 자동 제외`
    : "수신거부는 서버가 자동으로 제외해요";
  return html`
    <div class="smsg-i smsg-bar"><div class="stat-k">글자 길이</div>
      <div class="stat-v">${nf(bytes)}<span class="unit note">/ ${SMS_BYTES_MAX} byte</span></div>
      <span class="meter"><span class="meter-f" style="width:${width}%${isLong && ";--k:var(--orange)"}"></span></span></div>
    <div class="smsg-i"><div class="stat-k">문자 종류</div>
      <div class="smsg-k"><span class="tag ${isLong && "warn"}">${SMS_KIND[kind]}</span></div><p class="note">${room}</p></div>
    <div class="smsg-i"><div class="stat-k">받는 곳</div>
      <div class="stat-v">${nf(targets.length)}<span class="unit">곳</span></div><p class="note">${optOuts}</p></div>
    <div class="smsg-i"><div class="stat-k">예상 비용</div>
      <div class="stat-v">${nf(total)}<span class="unit">원</span></div><p class="note">건당 ${unit}원</p></div>`;
}

/** The very text that the first recipient gets. What the law adds to advertising stands apart from what was written. */
export function bubble({ targets: [first] }: Reach): Markup {
  const written = smsFill(textTemplate(), { name: first ? nameInText(first) : "브랜드명" });
  const sent = dressAdSms(written, !!S.smsAd);
  const mark = sent.startsWith(written) ? "" : SMS_AD_PREFIX;
  const optOut = sent.slice(mark.length + written.length).trim();
  return html`${mark && html`<b class="t-warn">${mark.trim()}</b> `}${written}${optOut && html`<span class="sms-out">${optOut}</span>`}`;
}

export function summary({ targets }: Reach): Markup {
  if (!targets.length) return html`담은 곳이 없어요. ${WHERE_LIST_IS}에서 먼저 골라주세요.`;
  const { kind, total } = cost(targets.length);
  return html`<b>${nf(targets.length)}곳</b>에 ${SMS_KIND[kind]}${S.smsAd && " · 광고성"} · 예상 <b>${nf(total)}원</b>`;
}

/** Also to a number that is typed and not added yet. */
export const canSend = ({ targets }: Reach): boolean =>
  !isTextSending() && (targets.length > 0 || !!S.smsPhone?.trim());

function sendButton(people: Reach): Markup {
  const { targets } = people;
  const sending = isTextSending();
  const label = sending ? "접수 중…" : targets.length ? `${nf(targets.length)}건 발송` : "발송";
  return html`<button type="button" class="btn pri" id="sms-send" data-a="send"${!canSend(people) && html` disabled`}${sending && html` aria-busy="true"`}>${icon("message-circle", "s")}${label}</button>`;
}

const channels = html`<div class="chips">
  <button type="button" class="chip sm on" id="sms-channel" aria-pressed="true">${icon("message-circle", "s")}문자 <span class="cap">SMS · LMS</span></button>
  <button type="button" class="chip sm" disabled>알림톡 <span class="tag">준비 중</span></button></div>`;

function adRow(): Markup {
  const about = !SMS_AD_READY
    ? "무료 수신거부 번호가 아직 없어서 켤 수 없어요"
    : S.smsAd
      ? "(광고) 표기와 무료거부 번호가 자동으로 붙습니다"
      : "업무 안내라면 꺼둡니다";
  return html`<label class="adrow tip ${S.smsAd && "warn"}"><span class="grow"><b>광고성 문자로 보내기</b><span class="note sms-line">${about}</span></span>
    <input type="checkbox" class="sw" id="sms-ad" aria-label="광고성 문자로 보내기"${S.smsAd && html` checked`}${!SMS_AD_READY && html` disabled`}></label>`;
}

export const messageCard = (people: Reach): Markup => html`<div class="pair"><section class="card pad lead">
  <div class="part"><h2 class="part-t"><span class="step-n">2</span>무엇을 보낼까요</h2>${channels}${adRow()}</div>
  <div class="part"><h2 class="part-t"><span class="step-n">3</span><label for="sms-text">내용</label> <span class="tag right">템플릿 준비 중</span></h2>
    <textarea class="field area" id="sms-text" rows="5" placeholder="보낼 내용을 적어주세요">${textTemplate()}</textarea>
    <p class="hint">{{brand}} 는 보낼 때 받는 곳 이름으로 바뀝니다.</p></div>
  <div class="part"><h2 class="part-t"><span class="step-n">4</span>실제로 나갈 모습</h2>
    <div class="talk"><div class="say" id="sms-look">${bubble(people)}</div></div>
    <p class="hint">받는 사람 화면에 이렇게 보여요</p></div>
  <footer class="stay-b row keep"><span class="grow" id="sms-sum">${summary(people)}</span>${sendButton(people)}</footer>
</section></div>`;
