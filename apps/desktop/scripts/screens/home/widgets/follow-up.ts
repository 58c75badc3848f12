import { html, type Markup } from "../../../base/html";
import { isQuiet } from "../../../domain/brands/quiet";
import { STAGES } from "../../../domain/words";
import { tag } from "../../../pieces/tags";
import { type LeftAlone, leftAlone } from "../left-alone";
import { arrowTo, widgetHead, widgetRows } from "./parts";

function row({ brand: { brand, stage }, days }: LeftAlone): Markup {
  const color = isQuiet(days) ? "red" : "orange";
  return html`<li class="it slim"><span class="dot" style="--k:var(--${color})"></span>
    <span class="grow"><span class="it-t one">${brand}</span><span class="it-s">${days === undefined ? "접촉 기록 없음" : `${days}일째 무접촉`}</span></span>
    ${tag(STAGES[stage])}</li>`;
}

export function followUp(): Markup {
  return html`${widgetHead("팔로업 필요", "", arrowTo("crm", "고객관리"))}${widgetRows(leftAlone().map(row), "모든 브랜드가 따끈해요")}`;
}
