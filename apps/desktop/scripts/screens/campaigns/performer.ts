import type { Campaign, Influencer } from "../../../../../contracts";
import { fmtPhone } from "../../base/contact";
import { dayInTalk } from "../../base/dates";
import { html, joined, type Markup, nothing } from "../../base/html";
import { may } from "../../core/access";
import { hooks } from "../../core/hooks";
import { isRunning } from "../../core/once";
import { find } from "../../core/store";
import { ctFilmingMoved } from "../../domain/contracts/filming";
import { castContractOf } from "../../domain/contracts/performer";
import { fmtBizNum, payeeIsBiz, payoutHas, payoutHasFor, payoutWhen } from "../../domain/influencers/payouts";
import { payeeTag } from "../../pieces/influencers";

/** Without this right the store has no performers, and every round would seem to have lost its own. */
const seesPerformers = (): boolean => may("read", "influencers");

/** The name under which a round's contract is made, so that a redrawn button does not make a second one. */
export const contractWork = (roundId: string): string => `cast contract ${roundId}`;
export const linkWork = (roundId: string): string => `payout link ${roundId}`;

function workButton(act: string, label: string, title: string, work: string): Markup {
  const runs = isRunning(work);
  return html`<button type="button" class="link" data-a="${act}" title="${title}"${runs && html` disabled aria-busy="true"`}>${runs ? "만드는 중…" : label}</button>`;
}

/** The performer enters what they are paid by for each round anew: only then does somebody learn that a fee is due. */
const linkButton = (round: Campaign): Markup =>
  workButton(
    "payout-link",
    "요청 링크 만들기",
    "출연자에게 보낼 링크를 만듭니다 · 14일 유효",
    linkWork(round.id),
  );

function payout(round: Campaign, person: Influencer): Markup {
  if (!payoutHas(person)) return html`아직 안 받음 ${linkButton(round)}`;
  const { rrnMask, bizName, bizNum, bankName, bankMask, payoutAt } = person;
  const who = payeeIsBiz(person)
    ? [bizName, fmtBizNum(bizNum)].filter(Boolean).join(" ")
    : rrnMask || "주민번호 등록됨";
  const when = payoutWhen(payoutAt);
  const facts = [
    who,
    [bankName, bankMask].filter(Boolean).join(" "),
    when && html`<span title="${when.full} 제출">${when.day} 제출</span>`,
  ].filter((fact) => !!fact);
  const known = castContractOf(round, person);
  const contract = known
    ? html`출연 계약서 있음${ctFilmingMoved(known) && html` <span class="t-warn">· 촬영일은 ${dayInTalk(known.shootDate)}</span>`}`
    : hooks.ctCastNew &&
      workButton(
        "cast-contract",
        "출연 계약서 만들기",
        "이 회차의 출연 계약서를 만듭니다",
        contractWork(round.id),
      );
  return html`${payeeTag(person)} ${joined(facts, " · ")} ${contract || nothing}${!payoutHasFor(round, person) && html` · ${linkButton(round)}`}`;
}

const fact = (name: string, shown: string, what: "phone" | "address"): Markup =>
  shown
    ? html`<span class="kv-k">${name}</span><span>${shown} <button type="button" class="link" data-a="copy-${what}" title="원본이 복사됩니다" aria-label="${name} 복사">복사</button></span>`
    : nothing;

/** Who performs, how to reach them, and whether they can be paid. */
export function castFacts(round: Campaign): Markup {
  if (!seesPerformers()) return nothing;
  if (!round.cast) return html`<span class="note">출연자 미정</span>`;
  const person = find("influencers", round.cast);
  if (!person) return html`<span class="note">출연자 정보를 찾지 못했어요 — 다시 골라 주세요</span>`;
  const { name, instagram, phone, address } = person;
  return html`<div class="kv even lead"><span class="kv-k">출연자</span><span><b>${name}</b> ${instagram}</span>
    ${fact("연락처", fmtPhone(phone), "phone")}${fact("주소", address, "address")}
    <span class="kv-k">정산</span><span>${payout(round, person)}</span></div>`;
}

export const castButton = ({ cast }: Campaign): Markup =>
  seesPerformers()
    ? html`<button type="button" class="btn sm" data-a="cast">${cast ? "출연자 바꾸기" : "출연자 정하기"}</button>`
    : nothing;
