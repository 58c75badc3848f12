import { copyText } from "../../scripts/base/clipboard";
import { $, fill, write } from "../../scripts/base/dom";
import { html, type Markup } from "../../scripts/base/html";
import { goals, industries, plannedContent, plans, resultsOf } from "../choices";
import { prepFor } from "../preparation";
import { AGREED } from "../prices";
import { mailsOf, priceShown, stagesOf, summaryOf } from "../proposal";
import { REPLY_WITHIN } from "../settings";
import { PRICING, wholeChoice } from "./chosen";
import { bring } from "./moving";

const card = $("#planResult");
const placeholder = $("#resultPlaceholder");

const list = (lines: readonly Markup[]): Markup => html`${lines.map((line) => html`<li>${line}</li>`)}`;

/** Shows the plan for the choice; nothing as long as something is not chosen. */
export function renderPlan(scroll = false): void {
  const choice = wholeChoice();
  if (!choice || !card) return;
  const [industry, goal, plan] = [industries[choice.industry], goals[choice.goal], plans[choice.plan]];
  const { capture, end } = resultsOf(choice);
  const { price, note } = priceShown(PRICING, choice);
  const isSpread = choice.goal === "spread";
  const texts = {
    resultFit: `${industry.label} × ${goal.name} × ${plan.label}`,
    resultTitle: `${industry.label} ${plan.label}`,
    resultPromise: `${goal.promise} ${plan.desc}`,
    resultPrice: price || AGREED,
    resultPriceNote: note,
    resultFormat: plannedContent(choice),
    resultCaptureLabel: isSpread ? "확산 결과" : "고객 연락처",
    resultCapture: capture,
    resultConversion: end,
    timelineLabel: choice.plan === "seeding" ? "3개월 지속 배포 순서" : "4주 진행 순서",
    dockTitle: `${industry.label} · ${plan.label.replace(/ 구성$/, "")} 구성을 선택하셨습니다.`,
    dockLine: PRICING
      ? "조건을 조정한 별도 견적도 바로 받아보실 수 있습니다."
      : `이 구성 기준 견적을 ${REPLY_WITHIN} 이내에 보내드립니다.`,
  };
  for (const [id, text] of Object.entries(texts)) write($(`#${id}`), text);

  const stages = stagesOf(choice).map(
    ({ code, title, text }) => html`<li><span class="code">${code}</span><b>${title}</b><p>${text}</p></li>`,
  );
  fill($("#resultFlow"), html`${stages}`);
  const { ours, theirs } = prepFor(choice);
  fill($("#kovarinTasks"), list(ours));
  fill($("#brandTasks"), list(theirs));

  const mails = mailsOf(PRICING, choice);
  const links = {
    mailPlan: mails.plan,
    resultPriceCard: mails.price,
    customQuote: mails.quote,
    dockQuote: mails.quote,
  };
  for (const [id, address] of Object.entries(links)) $(`#${id}`)?.setAttribute("href", address);

  if (placeholder) placeholder.hidden = true;
  card.hidden = false;
  if (scroll) setTimeout(() => bring(card), 120);
}

export function hideResult(): void {
  if (card) card.hidden = true;
  if (placeholder) placeholder.hidden = false;
}

export function wireCopy(): void {
  const button = $("#copyPlan");
  let back = 0;
  button?.addEventListener("click", async () => {
    const choice = wholeChoice();
    const isCopied = !!choice && (await copyText(summaryOf(PRICING, choice)));
    clearTimeout(back);
    write(button, isCopied ? "복사했습니다." : "복사하지 못했습니다.");
    if (isCopied) back = window.setTimeout(() => write(button, "플랜 요약 복사"), 1600);
  });
}

/** The choice in a line, for the inquiry. Empty while something is missing. */
export const askPickedLine = (): string => {
  const choice = wholeChoice();
  return choice
    ? [industries[choice.industry].label, goals[choice.goal].name, plans[choice.plan].label].join(" · ")
    : "";
};
