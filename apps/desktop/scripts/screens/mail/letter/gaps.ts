import { mayPublish } from "../../../core/access";
import { isPriced, ppSum } from "../../../domain/proposals/pricing";
import { mailAtt } from "../../../domain/sending/draft";
import { lineupSource, mailLineup } from "../../../domain/sending/lineup";
import { linkedProposal, selectedRates } from "../../../domain/sending/offer";
import { hasReplied, type Recipient } from "../../../domain/sending/recipients";
import { mailFill } from "../../../pieces/documents/mail/fill";
import { inBrief } from "../recipients";
import { hasWritten } from "../thread";
import { losesDesign, type MailWriting, withinWriting } from "./letter";

const LEADS_TO_PRICES = /\{\{(?:links|sales_plan_\w+)\}\}/;
/** What nothing has filled, such as a name with a typing error in it, leaves as it was written. */
const UNFILLED = /\{\{[^{}\n]*\}+/g;

function hasPricedOffer(recipient: Recipient): boolean {
  const proposal = linkedProposal(recipient);
  return !!proposal && isPriced(ppSum(proposal));
}

/**
 * What a mail would lack, or tell strangers, as its sender reads it before it leaves. The mail itself says nothing of
 * that: an empty place closes without a trace.
 */
export function gapsIn(writing: MailWriting, people: readonly Recipient[], design = ""): (string | false)[] {
  const text = writing.body + design;
  return withinWriting(writing, {}, () => {
    const hasOffer = (one: Recipient): boolean =>
      !!linkedProposal(one)?.blocks.length || selectedRates().length > 0;
    const alone = text.includes("{{lineup}}") ? people.filter((one) => !mailLineup(one).shown.length) : [];
    const who = lineupSource().length ? `${inBrief(alone)}에는 새로 소개할` : "라인업에 담은";
    const strangers = people.filter((one) => !hasReplied(one));
    const hasPaper = !!writing.hasPapers && mayPublish("proposal") && mailAtt().std.includes("proposal");
    const silent = strangers.filter((one) => !hasWritten(one));
    // The page behind the link names them, where prices are chosen for all.
    const unpriced = writing.prices && hasPaper ? [] : strangers.filter(hasPricedOffer);
    const unheard = unpriced.filter((one) => silent.includes(one));
    const unmarked = unpriced.filter((one) => !silent.includes(one));
    const filled = mailFill(`${writing.subject}\n${writing.body}`, people[0]);
    const places = [...new Set(filled.match(UNFILLED))];
    return [
      places.length > 0 && `“${places.join("”, “")}” 자리는 채워지지 않고 그대로 나가요`,
      losesDesign(writing) && "디자인 없이 글만 나가요",
      text.includes("{{programs}}") &&
        !people.some(hasOffer) &&
        "고른 제안 프로그램이 없어 “상세 견적은 회신 주시면” 안내만 들어가요",
      alone.length > 0 && `${who} 인플루언서가 없어 라인업 자리가 빈 채로 나가요`,
      writing.prices &&
        silent.length > 0 &&
        (hasPaper || LEADS_TO_PRICES.test(text)) &&
        `답변 이력이 없는 ${inBrief(silent)}도 링크에서 단가를 보게 돼요`,
      unheard.length > 0 && `답변 이력이 없는 ${inBrief(unheard)}에는 제안서 금액이 빠진 채로 나가요`,
      unmarked.length > 0 &&
        `고객관리에 “회신 옴” 표시가 없는 ${inBrief(unmarked)}에는 제안서 금액이 빠진 채로 나가요`,
    ];
  });
}
