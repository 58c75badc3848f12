import type { Rate } from "../../../../../../contracts";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { inGroups } from "../../../base/numbers";
import { render } from "../../../core/render";
import { find, S } from "../../../core/store";
import { wonText } from "../../../domain/proposals/pricing";
import { priceOfLine, ratesInOrder } from "../../../domain/proposals/rates";
import { costInList, readersOfProposal, selectedRates } from "../../../domain/sending/offer";
import { hasReplied } from "../../../domain/sending/recipients";
import { icon } from "../../../ui/drawing/icons";
import type { Actions } from "../../../ui/hand/actions";
import { inBrief } from "../recipients";
import { everybody } from "./people";

type Group = [name: string, rates: Rate[]];

const groups = (): Group[] => inGroups(ratesInOrder());

const isIn = ({ id }: Rate): boolean => !!S.mailProds?.includes(id);
const pickedOf = (rates: readonly Rate[]): number => rates.filter(isIn).length;

/** Who reads prices in the text of the mail. The page behind its link goes by what is chosen for all. */
function aboutPrices(): Markup {
  const people = everybody();
  const count = people.filter(hasReplied).length;
  if (count && count === people.length) return html`본문에는 단가·기준월이 함께 표기됩니다.`;
  const look = count ? "답변한 곳만 단가 표기" : "단가 숨김";
  return html`본문은 <b>${look}</b> — 답변 이력이 없는 상대에게는 구성만 노출됩니다.`;
}

/** What stands in the place of the products while a proposal is attached. */
function aboutProposal(): Markup {
  const { readers, others } = readersOfProposal(everybody());
  return others.length
    ? html`📄 본문 {{programs}} 자리에 ${readers.length > 0 && html`${inBrief(readers)} 메일은 <b>제안서</b>가, `}${inBrief(others)} 메일은 <b>아래에서 고른 상품</b>이 들어갑니다.`
    : html`📄 지금은 <b>제안서</b>가 본문 {{programs}} 자리에 들어갑니다 — 아래 상품 선택은 이 메일엔 반영 안 돼요 (제안서 카드에서 "해제" 시 복귀).`;
}

/** The same in the steps. */
function aboutProposalInBrief(): Markup {
  const { others } = readersOfProposal(everybody());
  const reach = others.length ? `${inBrief(others)} 메일에만 반영돼요` : "반영되지 않아요";
  return html` <b>제안서를 쓰는 중</b>이라 이 선택은 ${reach}.`;
}

const clearLink = (): Markup | false =>
  selectedRates().length > 0 &&
  html`<button type="button" class="link right" id="m-prods-none" data-a="products-none">비우기</button>`;

const product = (rate: Rate): Markup => {
  const { id, item, spec, note } = rate;
  return html`<li data-id="${id}"><button type="button" class="it tap slim ${isIn(rate) && "chosen"}" data-a="product" title="${dotted(spec, note)}" aria-pressed="${String(isIn(rate))}"><span class="grow one">${item}</span> <span class="note">${costInList(rate, true).cost}</span></button></li>`;
};

function isOpen([name, rates]: Group, count: number): boolean {
  return S.mailProdOpen?.[name] ?? (pickedOf(rates) > 0 || count <= 2);
}

function fold(group: Group, count: number): Markup {
  const [name, rates] = group;
  const open = isOpen(group, count);
  const picked = pickedOf(rates);
  return html`<button type="button" class="it tap slim" data-id="${name}" data-a="products-fold" aria-expanded="${String(open)}">${icon(open ? "chevron-down" : "chevron-right", "s")} <span class="grow strong">${name} <span class="note">${rates.length}개</span></span>${picked > 0 && html` <span class="tag a">${picked} 선택</span>`}</button>
    ${open && html`<ul>${rates.map(product)}</ul>`}`;
}

/** Products to offer, group by group. */
export function productsPart(): Markup {
  const all = groups();
  return html`<section class="part"><h2 class="part-t">제안 서비스 <span class="sec-n">${selectedRates().length}</span> ${clearLink()}</h2>${
    !!find("proposals", S.mailProposalId) && html`<p class="tip a m-note"><span>${aboutProposal()}</span></p>`
  }
    <p class="part-s">고른 상품이 본문 <b>{{programs}}</b> 자리에 자동으로 들어갑니다.<br>${aboutPrices()}</p>${all.map((group) => fold(group, all.length))}</section>`;
}

function line(rate: Rate): Markup {
  const { id, item, spec } = rate;
  return html`<li data-id="${id}"><button type="button" class="it tap slim ${isIn(rate) && "chosen"}" data-a="product" aria-pressed="${String(isIn(rate))}"><span class="m-tick">${isIn(rate) && "✓"}</span><span class="grow"><b>${item || "이름 없음"}</b>${spec && html` <span class="note">${spec}</span>`}</span> <span class="note">${wonText(priceOfLine(rate), rate.note)}</span></button></li>`;
}

/** The same products where one group is shown at a time. */
export function productsField(): Markup {
  const all = groups();
  const [shown, rates = []] = all.find(([name]) => name === S.mailProdGrp) ?? all[0] ?? [];
  const tab = ([name, own]: Group): Markup => {
    const isOn = name === shown;
    const picked = pickedOf(own);
    return html`<button type="button" class="chip sm ${isOn && "on"}" data-id="${name}" data-a="products-tab" aria-pressed="${String(isOn)}">${name}${picked > 0 && ` ${picked}`}</button>`;
  };
  const list = rates.length
    ? html`<ul class="below">${rates.map(line)}</ul>`
    : html`<p class="nil">이 묶음에 서비스가 없어요</p>`;
  return html`<section class="part"><h3 class="part-t">제안 서비스 <span class="sec-n">${selectedRates().length}</span> ${clearLink()}</h3>
    <p class="part-s">고른 서비스가 본문 <b>{{programs}}</b> 자리에 표로 들어가요.${!!find("proposals", S.mailProposalId) && aboutProposalInBrief()}</p>${
      all.length
        ? html`<div class="chips" role="group" aria-label="제안 서비스">${all.map(tab)}</div>${list}`
        : html`<p class="nil">등록된 서비스가 없어요 — 마스터데이터에서 먼저 등록해 주세요</p>`
    }</section>`;
}

export const productActions: Actions = {
  product(id) {
    const picked = S.mailProds ?? [];
    S.mailProds = picked.includes(id) ? picked.filter((one) => one !== id) : [...picked, id];
    render();
  },
  "products-none"() {
    S.mailProds = [];
    render();
  },
  "products-fold"(name, { ariaExpanded }) {
    S.mailProdOpen = { ...S.mailProdOpen, [name]: ariaExpanded !== "true" };
    render();
  },
  "products-tab"(name) {
    S.mailProdGrp = name;
    render();
  },
};
