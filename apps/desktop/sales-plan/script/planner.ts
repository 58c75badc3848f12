import { $, $$, write } from "../../scripts/base/dom";
import {
  type Custom,
  customBases,
  customCommerces,
  type GoalKey,
  type IndustryKey,
  type PlanKey,
  plans,
  recommendations,
} from "../choices";
import { cardPrice, tablePrices } from "../prices";
import { chosen, PLAIN, PRICING } from "./chosen";
import { bring } from "./moving";
import { hideResult, renderPlan } from "./result";

export const planner = $("#planner");
const firstQuestion = $("#industryQuestion");
const echo = $("#plannerEcho");

/** Asks for the industry, the one thing missing. */
export const markAwaiting = (): void => firstQuestion?.classList.add("awaiting");
const clearAwaiting = (): void => firstQuestion?.classList.remove("awaiting");

/** Repeats an answer where the reader arrives. */
export function echoTo(message: string): void {
  write(echo, message);
  if (echo) echo.hidden = !message;
}

export const firstIndustry = (): HTMLElement | null => $("[data-industry]");

/** Buttons, steps and the builder as the choice stands. */
function showChosen(): void {
  const { industry, goal, plan, custom } = chosen;
  for (const [name, key] of Object.entries({ industry, goal, plan, ...custom }))
    for (const button of $$(`button[data-${name}]`))
      button.setAttribute("aria-pressed", String(button.dataset[name] === key));
  $("#stepGoal")?.classList.toggle("on", !!industry);
  $("#stepPlan")?.classList.toggle("on", !!goal);
  $("#planGrid")?.classList.toggle("has-selection", !!plan);
  const builder = $("#customBuilder");
  if (builder) builder.hidden = plan !== "custom";
  updatePricingDisplay();
}

function updatePricingDisplay(): void {
  const { industry = "beauty", custom } = chosen;
  if (PRICING) {
    document.documentElement.classList.add("pricing-mode");
    for (const slot of $$("[data-price]"))
      write(slot, cardPrice(PRICING, { industry, plan: slot.dataset.price as PlanKey, custom }));
    for (const [id, price] of Object.entries(tablePrices(PRICING, industry))) write($(`#${id}`), price);
    write(
      $("#packageNote"),
      "표기 금액은 VAT 별도 기준가입니다. 출장·추가 모델·유료 매체는 별도 견적입니다.",
    );
  }
  updateCustomSummary();
}

function updateCustomSummary(): void {
  const { industry = "beauty", custom } = chosen;
  const commerce = custom.commerce === "none" ? "" : ` + ${customCommerces[custom.commerce]}`;
  const price = PRICING ? ` · ${cardPrice(PRICING, { industry, plan: "custom", custom })}` : "";
  write($("#customPlanTotal"), `${customBases[custom.base]}${commerce}${price}`);
}

function updateRecommendation(): void {
  const { goal } = chosen;
  const advice = goal && recommendations[goal];
  for (const card of $$("button[data-plan]"))
    card.classList.toggle("is-recommended", card.dataset.plan === advice?.plan);
  write(
    $("#recommendation"),
    advice
      ? `${advice.text} 다른 것도 고를 수 있습니다.`
      : "2번 목표를 선택하면 가장 맞는 구성을 표시합니다.",
  );
}

/** Takes over part of a choice and shows what follows from it. */
export function choose(part: Partial<typeof chosen>): void {
  Object.assign(chosen, part);
  if (part.industry) clearAwaiting();
  if (part.goal) updateRecommendation();
  showChosen();
}

function reset(): void {
  clearAwaiting();
  echoTo("");
  Object.assign(chosen, { industry: undefined, goal: undefined, plan: undefined, custom: PLAIN });
  showChosen();
  hideResult();
  updateRecommendation();
  // The button that was pressed has gone with the result.
  firstIndustry()?.focus({ preventScroll: true });
  bring($("#industries"), "center");
}

const isPlan = (key: string): key is PlanKey => Object.hasOwn(plans, key);

export function wirePlanner(): void {
  planner?.addEventListener("click", ({ target }) => {
    const { industry, goal, plan, base, commerce } =
      (target as Element).closest<HTMLElement>("button")?.dataset ?? {};
    if (industry) choose({ industry: industry as IndustryKey });
    else if (goal) choose({ goal: goal as GoalKey });
    else if (plan && isPlan(plan)) choose({ plan });
    else if (base || commerce) {
      const part = base ? { base } : { commerce };
      choose({ plan: "custom", custom: { ...chosen.custom, ...part } as Custom });
    } else return;
    renderPlan(!!plan);
  });
  $("#resetPlan")?.addEventListener("click", reset);
  updatePricingDisplay();
}
