import type { Brand } from "../../../../../../contracts";
import { addressIn } from "../../../base/addresses";
import { $, write } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { feeNum, money, nf } from "../../../base/numbers";
import { canMoney, MASK } from "../../../core/access";
import { wireTyping } from "../../../core/records/typing";
import { render } from "../../../core/render";
import { find } from "../../../core/store";
import { aboutNumber, gradeOf } from "../../../domain/brands/brands";
import { TIERS } from "../../../domain/words";
import { isSheetOpen } from "../../../pieces/record-sheet";
import { amountFault } from "../../../ui/fields/amounts";
import { inlineField } from "../../../ui/fields/cells";
import { onRecordFields, RECORD_FIELD, showWords, textIn } from "../../../ui/fields/field-text";
import { isEscape } from "../../../ui/layers/escape";
import { toast } from "../../../ui/layers/toast";
import { type BrandCard, caption, part } from "./parts";

const BUDGET = "[data-field=budget]";
const isWriting = (selector: string): boolean => !!document.activeElement?.matches(selector);

/** The person has the caret in what is known of this advertiser. */
export const isWritingInfo = (id: string): boolean =>
  isWriting(`#modal-in [data-id="${CSS.escape(id)}"] ${RECORD_FIELD}`);

/** Short to read, and to the last won for whoever changes it. */
const shortBudget = ({ budget }: Brand): string => (budget ? `${money(budget)}원` : "");
const fullBudget = ({ budget }: Brand): string => (budget ? nf(budget) : "");

function gradePicker(brand: Brand): Markup {
  const now = gradeOf(brand);
  const chip = (grade: keyof typeof TIERS): Markup =>
    html`<button type="button" class="chip sm ${grade === now && "on"}" data-a="grade" data-id="${grade}" title="${TIERS[grade].d}" aria-pressed="${String(grade === now)}">${TIERS[grade].n}</button>`;
  return html`<span class="kv-k">중요도</span><span class="row"><span class="chips" role="group" aria-label="중요도">${(
    Object.keys(TIERS) as (keyof typeof TIERS)[]
  ).map(chip)}</span><span class="cap">${TIERS[now].d}</span></span>`;
}

function budgetField(brand: Brand): Markup {
  if (!canMoney()) return inlineField("집행 규모", { field: "budget", text: MASK, hint: "—", fixed: true });
  const text = isWriting(`#modal-in ${BUDGET}`) ? fullBudget(brand) : shortBudget(brand);
  return inlineField("집행 규모", { field: "budget", text, hint: "—" });
}

/** What is known of the advertiser, to be changed where it stands. */
export function infoPart(brand: Brand): Markup {
  const field = (label: string, name: "brand" | "contact" | "email"): Markup =>
    inlineField(label, { field: name, text: brand[name], hint: "—" });
  return part(
    "정보",
    html`<div class="kv even">${field("브랜드", "brand")}${field("담당자", "contact")}${field("이메일", "email")}
      ${canMoney() && gradePicker(brand)}${budgetField(brand)}
      ${inlineField("메모", { field: "memo", text: brand.memo, hint: "—", lines: true })}</div>`,
    caption("항목에 마우스를 올리면 그 자리에서 수정"),
  );
}

/** What stood in a field before somebody typed there. */
const before = new WeakMap<Element, string>();

/** Escape takes back what was typed since the field was entered. It does not close the card. */
function wireEscape(root: HTMLElement, takenBack: () => void, signal: AbortSignal): void {
  const on = <E extends Event>(name: string, run: (field: HTMLElement, event: E) => void): void =>
    onRecordFields(root, name, run, signal);
  on("beforeinput", (field) => {
    if (!before.has(field)) before.set(field, textIn(field));
  });
  // Ctrl+Z leads into a field only after that, and an amount stands there in full from then on.
  on("focusin", (field) => {
    if (before.has(field)) before.set(field, textIn(field));
  });
  on("focusout", (field) => before.delete(field));
  on<KeyboardEvent>("keydown", (field, event) => {
    if (!isEscape(event)) return;
    event.preventDefault();
    const text = before.get(field);
    if (text !== undefined && text !== textIn(field)) {
      write(field, text);
      field.dispatchEvent(new InputEvent("input", { bubbles: true }));
    }
    field.blur();
    takenBack();
  });
}

export function wireInfo(root: HTMLElement, card: BrandCard, signal: AbortSignal): void {
  const { id } = card;
  const showBudget = (text: (brand: Brand) => string) => (event: FocusEvent) => {
    const field = (event.target as Element).closest<HTMLElement>(BUDGET);
    const brand = find("crm", id);
    if (field && brand) showWords(field, text(brand));
  };
  root.addEventListener("focusin", showBudget(fullBudget), { signal });
  const tellOfNumber = (field: HTMLElement): void => {
    const name = field.dataset.field === "contact" ? before.get(field) : "";
    const number = name && aboutNumber(find("crm", id)?.phone, name, textIn(field));
    if (number) toast(number);
  };
  // Ahead of `wireEscape`, which forgets what stood there.
  onRecordFields(root, "focusout", tellOfNumber, signal);
  wireEscape(
    root,
    () => {
      card.isWritten = false;
    },
    signal,
  );
  wireTyping(
    root,
    {
      collection: "crm",
      id,
      read: (brand, field) => (field === "budget" ? fullBudget(brand) : String(brand[field as "memo"] ?? "")),
      write(brand, field, text) {
        if (field === "budget") brand.budget = feeNum(text);
        else brand[field as "memo"] = text;
      },
      fault: (field, text) => (field === "budget" ? amountFault(text) : undefined),
      leave(brand, field) {
        if (field === "email") brand.email = addressIn(brand.email);
        card.isWritten = true;
      },
      // Its name and address stand at the head of the card, too.
      redraws: () => true,
    },
    signal,
  );
  root.addEventListener("focusout", showBudget(shortBudget), { signal });
  // Whoever goes on in what is unfolded finds it there, the grades and the business details too: it is put away once all
  // of it is left.
  const left = (): void => {
    const part = document.activeElement?.closest("section");
    const isIn = !!part && !!$("[data-field], [data-a=business]", part);
    if (!card.isWritten || isIn || !isSheetOpen("crm", id)) return;
    card.isWritten = false;
    const byKey = document.activeElement === document.body;
    card.fold();
    render();
    if (byKey) $("#modal-in [data-a=info]")?.focus({ preventScroll: true });
  };
  root.addEventListener("focusout", () => setTimeout(left), { signal });
}
