import type { Proposal, ProposalBlock } from "../../../../../contracts";
import { namesAmount } from "../../../../../contracts/amounts";
import { calledName } from "../../../../../contracts/called";
import { hasName } from "../../base/contact";
import { html, joined, type Markup, nothing, safeHref, safePicture } from "../../base/html";
import { dotted } from "../../base/korean";
import { isInWon, nf } from "../../base/numbers";
import { may } from "../../core/access";
import { inCharge, staffOf } from "../../core/people";
import { find } from "../../core/store";
import {
  amountText,
  besideSum,
  besideTotal,
  chosenOptions,
  costOf,
  costText,
  isPriced,
  ppSum,
  sumText,
  totalText,
  writtenPrice,
} from "../../domain/proposals/pricing";
import { factsOf, nameOn, pieceNumber } from "../../domain/proposals/proposal";
import { type Spot, spot } from "../../ui/fields/paper";

/** What stands on the paper only while somebody writes it. */
export interface PaperTools {
  /** Places for the pictures of a piece. */
  shots(block: ProposalBlock): Markup;
  /** Beside the title of a piece. */
  piece(block: ProposalBlock): Markup;
  /** Beside an example link, by its place in the list. */
  link(block: ProposalBlock, at: number): Markup;
}

/** How a proposal is drawn. Without tools it is there to be read, and every place is plain text. */
export interface PaperLook {
  tools?: PaperTools | undefined;
  /** Without prices an amount reads "견적 문의"; every section keeps its place. */
  prices?: boolean;
}

/** Text of several lines, which keeps them in any program that shows it. */
export const lines = (text: string | null | undefined): Markup =>
  joined((text ?? "").split("\n"), html`<br>`);

const ask = html`<b class="doc-ask">견적 문의</b>`;

/** Words of the proposal. Pieces are named by their id: a colleague may take another one off meanwhile. */
const place =
  ({ tools }: PaperLook) =>
  (field: string, text: string, hint: string, more: Partial<Spot> = {}): Markup =>
    tools ? spot({ field, text, hint, ...more }) : lines(text);

function addressee(proposal: Proposal, { tools }: PaperLook): Markup {
  const { crm } = proposal;
  const brand = find("crm", crm);
  // Those who may not read advertisers have the name that stands in the proposal.
  const isUnseen = !!crm && !may("read", "crm");
  if (!brand && !isUnseen)
    return tools ? html`<p class="doc-n no-print">수신처를 지정해 주세요</p>` : nothing;
  const name = brand ? calledName(brand.brand) : nameOn(proposal);
  // Many write a contact with the word of respect that follows here.
  const contact = hasName(brand?.contact) && `${brand.contact.replace(/\s*님\s*$/, "")} 님`;
  const names = [name, contact].filter(Boolean);
  return names.length ? html`<p class="doc-n">${names.join(" ")} 귀중</p>` : nothing;
}

function head(proposal: Proposal, look: PaperLook): Markup {
  const { at, brand } = proposal;
  const name = look.tools ? place(look)("brand", brand, "OOO", { name: "업체명" }) : nameOn(proposal);
  return html`<header class="doc-h"><span class="doc-b"><span class="doc-m">V</span> <b>VANTU</b></span> <span class="num">제안일 ${at}<br>담당 ${staffOf(inCharge(proposal)).name}</span></header>
<h1 class="doc-t">벤타(VANTU)${name && html` × ${name} 브랜드`}<br> 콘텐츠 캠페인 제안서</h1>
${addressee(proposal, look)}`;
}

function direction({ lead, bullets }: Proposal, look: PaperLook): Markup {
  const words = place(look);
  const points = bullets.map((text, at) => html`<li>${words(`bullets.${at}`, text, "항목")}</li>`);
  return html`<h2 class="doc-s">1. 캠페인 방향</h2>
<p class="doc-p">${words("lead", lead, "캠페인 방향을 적어주세요", { lines: true })}</p>
${points.length > 0 && html`<ul class="doc-l">${points}</ul>`}`;
}

/** Pictures of a piece, as the reader gets them. Nothing where nobody has chosen one. */
function pictures({ shots, title }: ProposalBlock): Markup {
  const addresses = shots.map(safePicture);
  if (!addresses.some(Boolean)) return nothing;
  const frames = addresses.map((address, at) =>
    address
      ? html`<img class="doc-shot" src="${address}" alt="${title} ${at + 1}" width="120">`
      : html`<span class="doc-shot"></span>`,
  );
  return html`<div class="doc-shots">${frames}</div>`;
}

function links(block: ProposalBlock, { tools }: PaperLook): Markup {
  const list = block.links.flatMap((address, at) => {
    const href = safeHref(address);
    const shown = href
      ? html`<a class="doc-a"${tools && html` id="link-${block.id}-${at}"`} href="${href}" target="_blank" rel="noopener noreferrer">${address}</a>`
      : address;
    return address ? html`<p class="doc-n">${shown}${tools?.link(block, at)}</p>` : [];
  });
  return list.length ? html`<p class="doc-n"><b>예시 링크</b></p>${list}` : nothing;
}

function price(block: ProposalBlock, look: PaperLook): Markup {
  if (look.prices === false) return ask;
  const { id, price, priceNote } = block;
  const { cost, remark } = costOf(price, priceNote, "만 원");
  const amount = look.tools
    ? html`${place(look)(`blocks.${id}.price`, writtenPrice(block), cost, { name: "비용 (만 원)" })}${!!price && !isInWon(price) && "만 원"}`
    : cost;
  return html`<b>${amount}</b>${remark && `${price ? " " : " · "}${remark}`}${!!price && " (VAT 별도)"}`;
}

function piece(block: ProposalBlock, index: number, look: PaperLook): Markup {
  const words = place(look);
  const { id, title, optional, note } = block;
  const showsNote = !!note && (look.prices !== false || !namesAmount(note));
  const facts = (look.tools ? block.rows : factsOf(block)).map(
    ({ k, v }, at) =>
      html`<tr><th class="doc-td doc-k">${words(`blocks.${id}.rows.${at}.k`, k, "구분")}</th><td class="doc-td">${words(`blocks.${id}.rows.${at}.v`, v, "내용", { lines: true })}</td></tr>`,
  );
  return html`<section${look.tools && html` data-id="${id}"`}>
<h2 class="doc-s">${pieceNumber(index)} ${words(`blocks.${id}.title`, title, "콘텐츠 제목")}${optional && html` <span class="doc-tag">선택 제안</span>`}${look.tools && html` ${look.tools.piece(block)}`}</h2>
${look.tools ? look.tools.shots(block) : pictures(block)}
<table class="doc-tbl"><thead><tr><th class="doc-th">구분</th><th class="doc-th">내용</th></tr></thead>
<tbody>${facts}<tr><th class="doc-td doc-k">비용</th><td class="doc-td">${price(block, look)}</td></tr></tbody></table>
${links(block, look)}
${showsNote && html`<p class="doc-n">${words(`blocks.${id}.note`, note, "비고", { lines: true })}</p>`}
</section>`;
}

function bundle(proposal: Proposal, { tools, prices = true }: PaperLook): Markup {
  if (!proposal.pkgOn) return nothing;
  const { n, blocks, dis } = ppSum(proposal);
  const rest = besideSum(proposal.blocks);
  const amount = html`${dis !== 0 && html`<s>${amountText(blocks, "만 원")}</s> `}<b>${amountText(blocks - dis, "만 원")}</b>${rest && ` · ${rest}`}`;
  const cost = blocks ? amount : html`<b>${sumText(proposal.blocks, "만 원")}</b>`;
  return html`<div class="doc-part"><h2 class="doc-s">2. 패키지 할인 구조</h2>
<table class="doc-tbl"><thead><tr><th class="doc-th">진행 편수</th><th class="doc-th">총 비용 (VAT 별도)</th></tr></thead>
<tbody><tr><td class="doc-td">${n}편 진행 시</td><td class="doc-td">${prices ? cost : ask}</td></tr></tbody></table>
${tools && !!blocks && dis !== 0 && html`<p class="doc-n">패키지 구성 시 ${amountText(dis, "만 원")} 할인이 적용됩니다</p>`}</div>`;
}

function selling(proposal: Proposal, { prices = true }: PaperLook): Markup {
  const options = chosenOptions(proposal);
  if (!options.length) return nothing;
  const heading = html`<h2 class="doc-s">${proposal.pkgOn ? 3 : 2}. 커머스 연계 옵션 <small>(선택)</small></h2>`;
  return html`${options.map(
    (
      { n, price, bullets, com },
      at,
    ) => html`<div class="doc-part">${at === 0 && heading}<p class="doc-p"><b>${n} 구성</b></p>
<ul class="doc-l">${bullets.map((text) => html`<li>${text}</li>`)}</ul>
<table class="doc-tbl"><thead><tr><th class="doc-th">구분</th><th class="doc-th">비용 (VAT 별도)</th><th class="doc-th">판매 커미션</th></tr></thead>
<tbody><tr><td class="doc-td">${n}</td><td class="doc-td">${prices ? costText(price, "만 원", "+") : ask}</td><td class="doc-td">${com}</td></tr></tbody></table></div>`,
  )}`;
}

function total(proposal: Proposal, { tools, prices = true }: PaperLook): Markup {
  const totals = ppSum(proposal);
  const { n, com, dis, sup } = totals;
  if (!prices)
    return html`<div class="doc-sum">총 제안 금액 <div class="doc-sum-v">${ask}</div>
<div class="doc-h">콘텐츠 ${n}편 구성 · 회신 주시면 상세 견적을 보내드립니다</div></div>`;
  if (!isPriced(totals))
    return html`<div class="doc-sum">총 제안 금액 <div class="doc-sum-v">${totalText(proposal)}</div>
<div class="doc-h">콘텐츠 ${n}편</div></div>`;
  const parts = [
    `콘텐츠 ${n}편 ${sumText(proposal.blocks, "만")}`,
    com !== 0 && `${tools ? "커머스 옵션" : "커머스"} ${amountText(com, "만")}`,
    dis !== 0 && `${tools ? "패키지 할인" : "할인"} −${amountText(dis, "만")}`,
  ];
  return html`<div class="doc-sum">총 제안 금액 <div class="doc-sum-v">${nf(totals.tot)}<small>원 · ${besideTotal(proposal)}</small></div>
<div class="doc-h"><span>${dotted(...parts)}</span> <span>공급가액 ${nf(sup)}원</span></div></div>`;
}

/** The paper of a proposal, as it is written and as the advertiser reads it. */
export const proposalPaper = (proposal: Proposal, look: PaperLook = {}): Markup => html`<article class="doc">
${head(proposal, look)}
${direction(proposal, look)}
${proposal.blocks.map((block, index) => piece(block, index, look))}
${bundle(proposal, look)}
${selling(proposal, look)}
<div class="doc-part">${total(proposal, look)}
<footer class="doc-h"><span>${place(look)("foot", proposal.foot, "맺음말", { lines: true })}</span> <span>${proposal.at}</span></footer></div>
</article>`;
