import type { Brand } from "../../../../contracts";
import { html, type Markup } from "../base/html";
import { STAGE_STEPS } from "../domain/brands/brands";
import { type Contacts, WEEKS } from "../domain/brands/contacts";
import { freshness } from "../domain/brands/quiet";
import { STAGES } from "../domain/words";

const NO_HUE = 210;

/** An advertiser's own mark: the first letter on the brand's colour. In pixels: 28, 40, 56. */
export const brandTile = (
  { brand, hue }: Partial<Pick<Brand, "brand" | "hue">>,
  size: "" | "lg" | "xl" = "",
): Markup =>
  html`<span class="hue ${size}" style="--h:${hue ?? NO_HUE}" aria-hidden="true">${[...(brand?.trim() || "?")][0]}</span>`;

const stepOf = (stage: Brand["stage"]): number => (STAGE_STEPS as readonly string[]).indexOf(stage);

/** The way to a contract as four thin lines, for rows and cards. */
export function stageLines(stage: Brand["stage"]): Markup {
  const at = stepOf(stage);
  const look = (step: number): string => (at < 0 ? "lost" : step <= at ? "past" : "");
  return html`<span class="stages slim" aria-hidden="true">${STAGE_STEPS.map((_, step) => html`<i class="stage ${look(step)}"></i>`)}</span>`;
}

/** The same with words: where the advertiser stands, and what comes next. */
export function stepper(stage: Brand["stage"]): Markup {
  const next = STAGE_STEPS[stepOf(stage) + 1];
  const [now, then] =
    stepOf(stage) < 0
      ? ["진행 중단", ""]
      : [STAGES[stage][0], next ? `다음 · ${STAGES[next][0]}` : "운영 중"];
  return html`<span class="col">${stageLines(stage)}<span class="ends cap"><span>${now}</span><span>${then}</span></span></span>`;
}

/** To change the stage: each step is a button `data-a="stage"` with its key in `data-id`. */
export const stageButtons = (stage: Brand["stage"]): Markup =>
  html`<div class="stages" role="group" aria-label="진행 단계">${STAGE_STEPS.map((step, at) => {
    const here = stepOf(stage);
    const look = here < 0 ? "lost" : at === here ? "on" : at < here ? "past" : "";
    return html`<button type="button" class="stage ${look}" data-a="stage" data-id="${step}" aria-pressed="${String(at === here)}">${STAGES[step][0]}</button>`;
  })}</div>`;

/** How often somebody spoke with an advertiser, week by week. */
export function weeksOf({ weeks }: Pick<Contacts, "weeks">): Markup {
  const most = Math.max(1, ...weeks);
  const bar = (count: number, at: number): Markup => {
    const ago = WEEKS - 1 - at;
    const height = count ? Math.max(18, Math.round((count / most) * 100)) : 8;
    return html`<i class="${count ? !ago && "now" : "none"}" style="--v:${height}%" title="${ago ? `${ago}주 전` : "이번 주"} · ${count}회"></i>`;
  };
  const sum = weeks.reduce((all, count) => all + count, 0);
  return html`<span><span class="spark" aria-hidden="true">${weeks.map(bar)}</span><span class="cap">최근 12주 접촉 ${sum}회</span></span>`;
}

export const FRESH_COLOR = { hot: "green", warm: "orange", cold: "red" } as const;

/** How long ago anything happened with an advertiser: whole days, or nothing at all. */
export function freshPill(days: number | undefined): Markup {
  const { look, text } = freshness(days);
  return html`<span class="strong"><span class="dot" style="--k:var(--${FRESH_COLOR[look]})"></span> ${text}</span>`;
}
