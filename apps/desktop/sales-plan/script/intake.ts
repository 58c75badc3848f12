import { $, $$, write } from "../../scripts/base/dom";
import { imeEnter, 조사 } from "../../scripts/base/korean";
import { industries, plans } from "../choices";
import { GOAL_REPLY, INTAKE_INDUSTRY, INTAKE_RULES, scoreRules } from "../concerns";
import { chosen } from "./chosen";
import { bring, focusAfter } from "./moving";
import { choose, echoTo, firstIndustry, markAwaiting, planner } from "./planner";
import { renderPlan } from "./result";

const reply = (text: string): void => write($("#intakeReply"), text);

/** Reads what hurts and chooses a plan for it, or asks for what is missing. */
function runIntake(text: string): void {
  const rule = scoreRules(text, INTAKE_RULES);
  if (!rule) {
    const isEmpty = !text.trim();
    reply(
      isEmpty
        ? "고민을 한 줄만 적어주시면 맞는 구성을 찾아드립니다."
        : "적어주신 내용으로는 구성을 특정하기 어렵습니다. 아래에서 직접 선택해 주세요.",
    );
    echoTo("");
    bring(planner);
    if (!isEmpty) focusAfter(700, firstIndustry());
    return;
  }
  const { goal, plan } = rule;
  const industry = scoreRules(text, INTAKE_INDUSTRY)?.industry ?? chosen.industry;
  choose({ goal, plan, ...(industry && { industry }) });
  const message = industry
    ? `${industries[industry].label} · ${GOAL_REPLY[goal]} 기준으로 ${조사(plans[plan].label, "을")} 찾았습니다.`
    : `${조사(GOAL_REPLY[goal], "이")} 목표시군요. 업종만 고르시면 바로 플랜이 나옵니다.`;
  reply(message);
  echoTo(message);
  if (industry) renderPlan(true);
  else {
    markAwaiting();
    bring(planner);
  }
}

export function wireIntake(): void {
  const input = $<HTMLInputElement>("#intakeInput");
  if (!input) return;
  const read = () => runIntake(input.value);
  $("#intakeGo")?.addEventListener("click", read);
  input.addEventListener("keydown", (event) => {
    if (imeEnter(event)) read();
  });
  const chips = $$("[data-seed]");
  for (const chip of chips)
    chip.addEventListener("click", () => {
      for (const one of chips) one.classList.toggle("on", one === chip);
      input.value = chip.dataset.seed ?? "";
      read();
    });
}
