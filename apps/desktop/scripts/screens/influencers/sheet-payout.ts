import type { Influencer } from "../../../../../contracts";
import { html, joined, type Markup, nothing } from "../../base/html";
import {
  contractLink,
  fmtBizNum,
  payeeIsBiz,
  payoutDone,
  payoutHas,
  payoutWhen,
} from "../../domain/influencers/payouts";
import { payeeTag } from "../../pieces/influencers";
import { cell } from "../../ui/fields/cells";
import { contractButton } from "./payouts";

/** What can be taken to the clipboard, as it goes there. */
export const COPIES = {
  phone: ({ phone }: Influencer) => phone,
  address: ({ address }: Influencer) => address,
  rrn: ({ rrnMask }: Influencer) => rrnMask ?? "",
  bank: ({ bankName, bankMask }: Influencer) => [bankName, bankMask].filter(Boolean).join(" "),
  bizNum: ({ bizNum }: Influencer) => fmtBizNum(bizNum),
  bizName: ({ bizName }: Influencer) => bizName ?? "",
};
export type PayoutCopy = keyof typeof COPIES;

export const payoutFact = (name: string, value: Markup | string): Markup =>
  html`<span class="kv-k">${name}</span><span class="row">${value}</span>`;

/** A value beside the button that copies it; nothing where there is none. */
export const copyFact = (name: string, value: string, what: PayoutCopy, canCopy: unknown = value): Markup =>
  value
    ? payoutFact(
        name,
        html`${value}${!!canCopy && html`<button type="button" class="btn sm quiet" data-a="copy" data-k="${what}" id="inf-copy-${what}" aria-label="${name} 복사">복사</button>`}`,
      )
    : nothing;

function submitted(person: Influencer): Markup {
  const when = payoutWhen(person.payoutAt);
  const told = when
    ? html`${when.full} 제출${when.rel && html` · <b>${when.rel}</b>`}`
    : "제출일 모름 (날짜를 남기기 전에 받은 건)";
  return html`${payeeTag(person)}<span>${told}</span>`;
}

const processed = (person: Influencer): Markup =>
  payoutDone(person)
    ? html`<span class="tag ok">✓ 처리 완료</span><span>${payoutWhen(person.payoutDoneAt)?.full}</span><button type="button" class="btn sm quiet" data-a="undone" id="inf-undone">처리 취소</button>`
    : html`<span>처리 전</span><button type="button" class="btn sm" data-a="done" id="inf-done">처리 완료로 표시</button>`;

function contract(person: Influencer): Markup {
  const link = contractLink(person);
  const hint = "드라이브에서 「링크 복사」 → 붙여 넣기";
  return html`<span class="row keep"><span class="grow">${cell({ field: "contractUrl", name: "계약서", value: person.contractUrl, hint })}</span>${link && contractButton(link, "열기 ↗")}</span>`;
}

/** What performers are paid by, as the server shows it, and whether that is done. */
export function payoutFacts(person: Influencer): Markup {
  if (!payoutHas(person)) return payoutFact("정산", "아직 안 받음 — 진행표에서 요청 링크를 만들 수 있어요");
  const { rrnMask = "", bankMask, bizName = "" } = person;
  const isBusiness = payeeIsBiz(person);
  const who = isBusiness
    ? [copyFact("사업자번호", COPIES.bizNum(person), "bizNum"), copyFact("상호", bizName, "bizName")]
    : [copyFact("주민번호", rrnMask, "rrn")];
  return html`${payoutFact("정산", submitted(person))}${payoutFact("처리", processed(person))}
    <span class="kv-k">계약서</span>${contract(person)}
    ${who}${copyFact("계좌", COPIES.bank(person), "bank", bankMask)}`;
}

const BUSINESS_NOTE = joined(
  [
    html`<b>사업자 정산</b> — 세금계산서(출연료 + 부가세 10%)를 받은 뒤 지급해요.`,
    "출연자는 폼에서 우리 사업자 정보(공급받는자)와 발행 방법을 안내받았어요.",
  ],
  " ",
);
export const payoutNote = (person: Influencer): Markup =>
  payoutHas(person) && payeeIsBiz(person)
    ? html`<div class="tip below"><div>${BUSINESS_NOTE}</div></div>`
    : nothing;
