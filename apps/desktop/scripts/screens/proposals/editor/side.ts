import type { Program, ProgramKey, Proposal } from "../../../../../../contracts";
import { hasName } from "../../../base/contact";
import { html, type Markup } from "../../../base/html";
import { manwon } from "../../../base/numbers";
import { rightNeeded } from "../../../core/records/missing";
import { find } from "../../../core/store";
import { autoDiscount, isPiece, type ProgramGroup, ppPresetGroups } from "../../../domain/proposals/pieces";
import { shownAt } from "../../../domain/proposals/places";
import { type CommerceOption, costText, PP_COMMERCE } from "../../../domain/proposals/pricing";
import { nameOn, ppOf } from "../../../domain/proposals/proposal";
import { priceOf } from "../../../domain/proposals/rates";
import { STAGES } from "../../../domain/words";
import { recordField } from "../../../pieces/pickers";

export const NOT_LINKED = "연결 안 함";

function advertiser(proposal: Proposal): Markup {
  const { crm } = proposal;
  const needed = rightNeeded("crm", "광고주를 연결하려면");
  if (needed)
    return html`<section class="part"><h2 class="part-t">광고주</h2>
    <p class="it-t">${crm ? nameOn(proposal) || "이름 없음" : NOT_LINKED}</p><p class="hint">${needed}</p></section>`;
  const brand = find("crm", crm);
  const contact = hasName(brand?.contact) ? brand?.contact : "담당자 미지정";
  const about = brand
    ? `${contact} · 단계 ${STAGES[brand.stage][0]} · 제안서 ${ppOf(brand.id).length}건`
    : "연결하면 업체명과 수신처가 자동으로 채워집니다";
  return html`<section class="part">
    <h2 class="part-t">광고주${crm && html` <button type="button" class="link right" data-a="unlink">해제</button>`}</h2>
    ${recordField("crm", brand?.id, NOT_LINKED)}
    <p class="hint">${about}</p></section>`;
}

function programs({ blocks }: Proposal): Markup {
  const taken = new Set(blocks.map(({ preset }) => preset));
  const program = ([key, { ic, n, ch, d }]: [ProgramKey, Program]): Markup => {
    const isOn = taken.has(key);
    return html`<li><button type="button" class="it tap slim ${isOn && "chosen"}" data-a="program" data-id="${key}" aria-pressed="${String(isOn)}"><span>${ic}</span>
      <span class="grow"><span class="it-t one">${n}</span><span class="it-s">${ch} · ${d}</span></span>
      <span class="note">${costText(priceOf(key), "만")}</span></button></li>`;
  };
  const group = ({ label, hint, sub, items }: ProgramGroup): Markup => html`
    <h3 class="lbl">${label} <span class="note">${hint}</span></h3><ul class="${sub && "deeper"}">${items.map(program)}</ul>`;
  return html`<section class="part">
    <h2 class="part-t">제안 콘텐츠 <span class="sec-n">${blocks.length}</span></h2>
    <p class="part-s">고르면 표 내용 · 예시 링크 · 비용이 함께 들어옵니다</p>${ppPresetGroups().map(group)}</section>`;
}

interface Toggle {
  about?: string;
  key?: string;
  /** Why it cannot be switched on. */
  why?: string | false;
}

const toggle = (act: string, isOn: boolean, name: string, { about, key, why }: Toggle = {}): Markup =>
  html`<label class="line"><span class="grow">${name}${why && html`<span class="it-s">${why}</span>`}</span>${about && html` <span class="note">${about}</span>`} <input type="checkbox" class="sw" data-a="${act}" id="${act}${key}" data-id="${key}"${isOn && html` checked`}${!isOn && why && html` disabled`}></label>`;

function option(proposal: Proposal, [key, { n, price }]: [string, CommerceOption]): Markup {
  const isOn = proposal.commerce.includes(key);
  const why =
    isPiece(proposal, key) && `콘텐츠에 담겨 있어 ${isOn ? "두 번 계산돼요" : "따로 더하지 않아요"}`;
  return toggle("commerce", isOn, n, { about: costText(price, "만", "+"), key, why });
}

function discount(proposal: Proposal): Markup {
  const { blocks } = proposal;
  return html`<div class="line"><span class="grow"><label for="pp-dis">할인 금액 (원)</label>
    <span class="it-s">상품 ${blocks.length}개 기준 자동값 ${manwon(autoDiscount(proposal))}만 원 <button type="button" class="link" data-a="auto-discount">적용</button></span></span>
    <input class="field sm num fit" id="pp-dis" data-field="pkgDis" inputmode="numeric" autocomplete="off" value="${shownAt(proposal, "pkgDis")}"></div>`;
}

const terms = (proposal: Proposal): Markup => html`<section class="part">
  <h2 class="part-t">패키지 · 커머스</h2>
  ${toggle("package", proposal.pkgOn, "패키지 할인 구조 표시")}${proposal.pkgOn && discount(proposal)}
  ${Object.entries(PP_COMMERCE).map((one) => option(proposal, one))}</section>`;

const links = (): Markup => html`<section class="part">
  <h2 class="part-t">예시 링크 <button type="button" class="link right" data-a="add-link">＋ 추가</button></h2>
  <p class="part-s">콘텐츠 블록마다 붙습니다 — 링크에 마우스를 올리면 뺄 수 있어요</p></section>`;

/** What belongs to the paper and is not written on it. */
export const proposalSide = (proposal: Proposal): Markup =>
  html`${advertiser(proposal)}${programs(proposal)}${terms(proposal)}${links()}`;
