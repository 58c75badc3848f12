import {
  CAMP_STATUS,
  CAMP_STEP_KEYS,
  CAMP_STEPS,
  type Campaign,
  type CampStepKey,
  campDates,
} from "../../../../contracts";
import { html, type Markup } from "../base/html";
import { isOpen } from "../core/render";
import { campProgress, stepLook } from "../domain/campaigns/days";

/** Month and day; of the filming both ends, as far as they are known. */
function daysText(from: string, to: string): string {
  const [first, last] = [from.slice(5), to.slice(5)];
  return first === last ? first || "—" : `${first} ~ ${last}`.trim();
}

function track(round: Campaign): Markup {
  const dates = campDates(round);
  const step = (key: CampStepKey): Markup => {
    const [from, to] = key === "shoot" ? [dates.shootFrom, dates.shootTo] : [dates[key], dates[key]];
    return html`<span class="track-i ${stepLook(to)}"><span class="cap">${CAMP_STEPS[key].label}</span><span>${daysText(from, to)}</span></span>`;
  };
  return html`<span class="track">${CAMP_STEP_KEYS.map(step)}</span>`;
}

/** A round with its six steps. Where the campaigns are open to the person, it is a button `data-a="round"`. */
export function roundCard(round: Campaign): Markup {
  const [status, , sign] = CAMP_STATUS[round.status] ?? ["진행", "", "📋"];
  const inside = html`<span class="row keep"><span class="tag">${round.round || "회차"}</span><b class="grow one">${round.product || round.channel || "제품 미정"}</b>
    <span class="note">${sign} ${status}</span><span class="strong">${campProgress(round)}%</span></span>${track(round)}`;
  return isOpen("campaign")
    ? html`<button type="button" class="kcard" data-a="round" data-id="${round.id}">${inside}</button>`
    : html`<div class="kcard still">${inside}</div>`;
}
