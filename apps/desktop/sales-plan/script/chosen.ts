import type { Choice, Custom } from "../choices";

/** Nothing in the copy without prices. */
export const PRICING = globalThis.__SALES_PLAN_PRICING__ ?? null;

export const PLAIN: Custom = { base: "single", commerce: "none" };

type Chosen = Partial<Omit<Choice, "custom">> & { custom: Custom };

/** What the reader has chosen so far. A reload forgets it. */
export const chosen: Chosen = { custom: PLAIN };

export function wholeChoice(): Choice | undefined {
  const { industry, goal, plan, custom } = chosen;
  return industry && goal && plan && { industry, goal, plan, custom };
}
