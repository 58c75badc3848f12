import type { Proposal, ProposalBlock, Rate } from "../../../../../../contracts";
import { html, type Markup, safeHref } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { inGroups } from "../../../base/numbers";
import { S } from "../../../core/store";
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
} from "../../../domain/proposals/pricing";
import { priceOfLine } from "../../../domain/proposals/rates";
import { costInList, linkedProposal, selectedRates } from "../../../domain/sending/offer";
import { type Filling, factsInMail, mailNumber } from "../../../domain/sending/offer-text";
import { hasReplied, type Recipient } from "../../../domain/sending/recipients";
import { cell, columnHeading, INK, LINE, link, note, SOFT, smallPrint, style, table } from "./parts";

type Reader = Partial<Recipient> | undefined;

const RIGHT = "text-align:right;white-space:nowrap";
const ON_REPLY = note("※ 상세 견적은 회신 주시면 브랜드에 맞춰 바로 보내드리겠습니다.");

/** Under what is offered. The paper with everything is named only where the mail leads to it. */
function notes(showAmounts: boolean, hasAmounts: boolean, sent: boolean): Markup {
  const hasPaper = sent ? !!S.mailLinkUrls?.proposal : !!S.mailAtt?.std.includes("proposal");
  const onAmounts = hasAmounts && note("※ 표기 금액은 VAT 별도이며, 구성에 따라 조정 가능합니다.");
  return html`${showAmounts ? onAmounts : ON_REPLY}${
    hasPaper &&
    note(
      html`※ 위 내용은 요약입니다 — 구성·일정·예시 영상까지 담은 <b>자세한 제안서</b>는 맨 아래 <b>함께 보실 자료</b>의 <b>제안서 · 견적서</b> 링크에서 보실 수 있습니다.`,
    )
  }`;
}

function priceList(rates: readonly Rate[], showAmounts: boolean): Markup {
  const groups = inGroups(rates);
  const row = (rate: Rate) => {
    const { group, item, spec } = rate;
    const { cost, remark } = costInList(rate, showAmounts);
    return html`<tr>${cell(html`<b>${item}</b>${groups.length === 1 && smallPrint(group)}`)}${cell(html`${spec || "-"}${remark && smallPrint(remark)}`)}${showAmounts && cell(cost, RIGHT)}</tr>`;
  };
  const groupRow = (name: string, count: number) =>
    html`<tr><td colspan="${showAmounts ? 3 : 2}" ${style(`padding:8px 6px;border-bottom:1px solid ${LINE};font-size:12px;font-weight:700;color:${INK};background:#f5f5f7`)}>${name}<span style="font-weight:400;color:${SOFT}">&nbsp;${count}개</span></td></tr>`;
  return table([
    html`<tr>${columnHeading("프로그램")}${columnHeading("구성")}${showAmounts && columnHeading("비용 (VAT 별도)", RIGHT)}</tr>`,
    ...groups.flatMap(([name, own]) => [
      ...(groups.length > 1 ? [groupRow(name, own.length)] : []),
      ...own.map(row),
    ]),
  ]);
}

function card(block: ProposalBlock, index: number, showAmounts: boolean): Markup {
  const { title, optional, price, priceNote } = block;
  const facts = factsInMail(block).map(
    ({ k, v }) =>
      html`<tr><td width="27%" valign="top" ${style(`padding:4px 10px 4px 0;font-size:12px;line-height:1.6;color:${SOFT};word-break:keep-all`)}>${k}</td><td valign="top" ${style(`padding:4px 0;font-size:13px;line-height:1.6;color:${INK};word-break:keep-all;overflow-wrap:anywhere`)}>${v}</td></tr>`,
  );
  const addresses = block.links.filter(Boolean);
  const examples = addresses.flatMap((address, at) => {
    const href = safeHref(address);
    return href ? html`${link(href, block.links.length > 1 ? `예시 영상 ${at + 1}` : "예시 영상")} ` : [];
  });
  const pill =
    optional &&
    html` <span ${style(`padding:1px 8px;border-radius:9px;font-size:11px;font-weight:600;white-space:nowrap;color:${SOFT};background:#f0f0f3`)}>선택 제안</span>`;
  const { cost, remark } = costOf(price, priceNote, "만원");
  const amount =
    showAmounts &&
    html`<td valign="top" align="right" ${style(`font-size:15px;font-weight:700;color:${INK};white-space:nowrap`)}>${cost}</td>`;
  const about = showAmounts && dotted(!!price && "VAT 별도", remark);
  return html`<tr><td style="padding:0 0 10px">${table(
    html`<tr><td style="padding:14px 16px">${table([
      html`<tr><td valign="top" ${style(`padding-right:10px;font-size:15px;font-weight:700;color:${INK};word-break:keep-all`)}>${mailNumber(index)} ${title || "콘텐츠"}${pill}</td>${amount}</tr>`,
      html`${about && html`<tr><td colspan="2" align="right">${smallPrint(about)}</td></tr>`}`,
    ])}${facts.length > 0 && table(facts, "margin-top:6px")}${
      examples.length > 0 && html`<div ${style("margin-top:6px;font-size:13px")}>${examples}</div>`
    }</td></tr>`,
    `border:1px solid ${LINE};border-collapse:separate;border-radius:8px`,
  )}</td></tr>`;
}

function amounts(proposal: Proposal): Markup {
  const totals = ppSum(proposal);
  const { n, blocks, dis } = totals;
  const rest = besideSum(proposal.blocks);
  const grey = (text: string) => html`<span style="font-weight:400;color:${SOFT}">&nbsp;${text}</span>`;
  const row = (name: Markup | string, amount: Markup | string, rules = "") =>
    html`<tr>${cell(name, rules)}${cell(amount, `${RIGHT};font-weight:700;${rules}`)}</tr>`;
  return table([
    ...(proposal.pkgOn
      ? [
          row(
            `패키지 ${n}편 진행`,
            blocks
              ? html`${amountText(blocks - dis, "만원")}${dis !== 0 && grey(`(${amountText(dis, "만")} 할인)`)}${rest && smallPrint(rest)}`
              : sumText(proposal.blocks, "만원"),
          ),
        ]
      : []),
    ...chosenOptions(proposal).map(({ n: name, com, price }) =>
      row(html`커머스 옵션 · ${name}${com && grey(`판매 커미션 ${com}`)}`, costText(price, "만원", "+")),
    ),
    row(
      html`<b>총 제안 금액</b>`,
      html`<span style="font-size:17px">${totalText(proposal)}</span>${isPriced(totals) && smallPrint(besideTotal(proposal))}`,
      `border-top:2px solid ${INK};border-bottom:0`,
    ),
  ]);
}

/** A proposal as the mail sums it up. */
export function proposalMiniHTML(
  proposal: Proposal,
  recipient: Reader,
  { sent = false }: Filling = {},
): Markup {
  if (!proposal.blocks.length) return sent ? ON_REPLY : note("제안서에 아직 내용이 없습니다.");
  const showAmounts = hasReplied(recipient);
  const cards = proposal.blocks.map((block, index) => card(block, index, showAmounts));
  return html`${table(cards)}${showAmounts && amounts(proposal)}${notes(showAmounts, isPriced(ppSum(proposal)), sent)}`;
}

/** What is offered, as a table that any mail program draws. */
export function programsBlockHTML(recipient?: Reader, filling: Filling = {}): Markup {
  const linked = linkedProposal(recipient);
  if (linked) return proposalMiniHTML(linked, recipient, filling);
  const { sent = false } = filling;
  const rates = selectedRates();
  if (!rates.length)
    return sent ? ON_REPLY : note("제안 프로그램을 선택하면 이 자리에 표로 정리되어 들어갑니다.");
  const showAmounts = hasReplied(recipient);
  return html`${priceList(rates, showAmounts)}${notes(
    showAmounts,
    rates.some((rate) => priceOfLine(rate) > 0),
    sent,
  )}`;
}
