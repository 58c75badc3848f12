import type { Proposal, ProposalBlock } from "../../../../../contracts";
import { dotted } from "../../base/korean";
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
} from "../proposals/pricing";
import { factsOf } from "../proposals/proposal";
import { costInList, linkedProposal, selectedRates } from "./offer";
import { hasReplied, type Recipient } from "./recipients";

/** How a placeholder is filled. What leaves the house carries no hints for those who write it. */
export interface Filling {
  sent?: boolean;
}

const CIRCLED = ["①", "②", "③", "④", "⑤", "⑥", "⑦"];
/** The number of a piece in a mail, counted from 0. */
export const mailNumber = (index: number): string => CIRCLED[index] ?? `${index + 1}.`;

/** Facts of a piece as mails have them: each in one line, and none that is empty. */
export const factsInMail = (block: ProposalBlock): ProposalBlock["rows"] =>
  factsOf(block).flatMap(({ k, v }) => (k || v ? { k, v: v.replaceAll("\n", " ") } : []));

const ON_REPLY = "- 상세 견적은 회신 주시면 바로 보내드리겠습니다.";

/** VAT is named beside an amount alone. */
const withVat = (won: number, text: string): string => (won ? `${text} (VAT 별도)` : text);

function costLine({ price, priceNote }: ProposalBlock): string {
  const { cost, remark } = costOf(price, priceNote, "만원");
  return `   · 비용 : ${price ? `${withVat(price, cost)} ${remark}`.trimEnd() : dotted(cost, remark)}`;
}

function pieceText(block: ProposalBlock, index: number, showAmounts: boolean): string[] {
  const { title, optional, links } = block;
  return [
    `${mailNumber(index)} ${title || "콘텐츠"}${optional ? " (선택 제안)" : ""}`,
    ...factsInMail(block).map(({ k, v }) => `   · ${k ? `${k} : ` : ""}${v}`),
    ...(showAmounts ? [costLine(block)] : []),
    ...(links.length ? [`   · 예시 : ${links.join(" , ")}`] : []),
    "",
  ];
}

function amountsText(proposal: Proposal): string[] {
  const totals = ppSum(proposal);
  const { n, blocks, dis } = totals;
  const saved = dis ? ` (개별 합산 ${amountText(blocks, "만")} → ${amountText(dis, "만")} 할인)` : "";
  const rest = besideSum(proposal.blocks);
  const bundle = blocks
    ? dotted(`${amountText(blocks - dis, "만원")}${saved}`, "VAT 별도", rest)
    : sumText(proposal.blocks, "만원");
  return [
    ...(proposal.pkgOn ? [`[ 패키지 ] ${n}편 진행 시 ${bundle}`] : []),
    ...chosenOptions(proposal).map(({ n: name, price, com }) =>
      dotted(
        `[ 커머스 옵션 ] ${name} ${withVat(price, costText(price, "만원", "+"))}`,
        com && `판매 커미션 ${com}`,
      ),
    ),
    "",
    `■ 총 제안 금액 : ${totalText(proposal)}${isPriced(totals) ? ` (${besideTotal(proposal)})` : ""}`,
  ];
}

export function proposalText(proposal: Proposal | undefined, showAmounts = true): string {
  if (!proposal) return "";
  const pieces = proposal.blocks.flatMap((block, index) => pieceText(block, index, showAmounts));
  return [...pieces, ...(showAmounts ? amountsText(proposal) : [])].join("\n");
}

/** What is offered, as text. */
export function programsBlock(recipient?: Partial<Recipient>, { sent = false }: Filling = {}): string {
  const showAmounts = hasReplied(recipient);
  const linked = linkedProposal(recipient);
  if (linked && (linked.blocks.length || !sent))
    return [proposalText(linked, showAmounts), ...(showAmounts ? [] : [ON_REPLY])].join("\n");
  const rates = linked ? [] : selectedRates();
  if (!rates.length) return sent ? ON_REPLY : "- (우측 “제안 서비스”에서 상품을 선택하세요)";
  const lines = rates.map((rate) => {
    const { group, item, spec } = rate;
    const { cost, remark } = costInList(rate, showAmounts);
    const line = `- ${group} · ${item}${spec ? ` (${spec})` : ""}${cost && ` — ${cost}`}`;
    return remark ? `${line}\n  · ${remark}` : line;
  });
  return [...lines, ...(showAmounts ? [] : [ON_REPLY])].join("\n");
}
