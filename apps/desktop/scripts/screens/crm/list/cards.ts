import type { Brand } from "../../../../../../contracts";
import { html, type Markup, nothing } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { money } from "../../../base/numbers";
import { canMoney, MASK } from "../../../core/access";
import { hooks } from "../../../core/hooks";
import { DB } from "../../../core/store";
import { daysFrom } from "../../../domain/acts";
import { repliedOf } from "../../../domain/brands/memory";
import { isQuiet } from "../../../domain/brands/quiet";
import { STAGES } from "../../../domain/words";
import { brandTile, freshPill, stepper, weeksOf } from "../../../pieces/brands";
import { av } from "../../../pieces/people";
import { tag } from "../../../pieces/tags";
import { icon } from "../../../ui/drawing/icons";
import { emptyNote } from "../../../ui/lists/empty";
import { longList } from "../../../ui/lists/long-list";
import type { Log } from "./results";

/** Nobody fits, or nobody is there yet. */
export const noBrands = (): Markup =>
  emptyNote("조건에 맞는 결과가 없습니다", {
    sign: "◦",
    ...(!DB.crm.length && {
      about: "광고주를 추가하면 메일·통화·미팅이 자동 기록됩니다",
      button: addBrand("pri"),
    }),
  });

export const addBrand = (look: string): Markup =>
  html`<button type="button" class="btn ${look}" data-a="add">${icon("plus", "s")}추가</button>`;

export const budgetText = (budget: number): string => (canMoney() ? `${money(budget)}원` : MASK);

export const followUpDot = (days: number | undefined): Markup =>
  isQuiet(days)
    ? html`<span class="dot urges" style="--k:var(--orange)" title="팔로업 필요"></span>`
    : nothing;

/** A press anywhere on it opens the advertiser's card; by keyboard, its name does. */
export const opensCard = (): Markup => (hooks.crmSheet ? html` data-a="open"` : nothing);
export const brandName = ({ brand }: Pick<Brand, "brand">, more: Markup = nothing): Markup =>
  hooks.crmSheet
    ? html`<button type="button" class="it-t one" data-a="open">${brand || "무제"}${more}</button>`
    : html`<span class="it-t one">${brand || "무제"}${more}</span>`;

function replyMark(id: string): Markup {
  const replied = repliedOf(id) === true;
  return html`<button type="button" class="${replied ? "quiet-t" : "note"}" data-a="reply" title="회신 여부 토글" aria-pressed="${String(replied)}">${replied ? "회신 옴 ✓" : "회신 대기"}</button>`;
}

function brandCard(brand: Brand, log: Log): Markup {
  const { id, contact, email, stage, owner, budget } = brand;
  const contacts = log(id);
  const days = daysFrom(contacts.last?.at);
  return html`<div class="card pad roomy ${hooks.crmSheet && "tap"}" data-id="${id}" data-crm="${id}"${opensCard()}>
    <span class="row keep">${brandTile(brand)}
      <span class="grow">${brandName(brand, html` ${followUpDot(days)}`)}<span class="it-s one">${dotted(contact || "담당자 미정", email)}</span></span>
      ${tag(STAGES[stage])}</span>
    ${stepper(stage)}
    <span class="row keep">${freshPill(days)}${replyMark(id)}<span class="grow note one">${contacts.last?.title}</span>${av(owner, "sm")}</span>
    <span class="ends">${weeksOf(contacts)}${budget > 0 && html`<span class="strong">집행 ${budgetText(budget)}</span>`}</span></div>`;
}

export const brandCards = (list: readonly Brand[], log: Log): Markup =>
  list.length
    ? html`<div class="cards" style="--min:300px">${longList("crm-cards", list, (brand) => brandCard(brand, log))}</div>`
    : html`<div class="card">${noBrands()}</div>`;
