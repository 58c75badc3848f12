import type { Rate } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { $, $$, fill, fragmentOf } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { feeNum, nf } from "../../base/numbers";
import { may } from "../../core/access";
import { hooks } from "../../core/hooks";
import { stands } from "../../core/records/save";
import { changeMany, countOf, type EachOutcome, manyText } from "../../core/records/save-many";
import { find } from "../../core/store";
import { wonText } from "../../domain/proposals/pricing";
import { nextOrd, OTHER_GROUP, priceOfLine, ratesInOrder } from "../../domain/proposals/rates";
import { icon } from "../../ui/drawing/icons";
import { amountOf, wireAmounts } from "../../ui/fields/amounts";
import { cell, wireCells } from "../../ui/fields/cells";
import { withButton } from "../../ui/fields/with-button";
import { idOf, wireActions } from "../../ui/hand/actions";
import { askDel, FOR_GOOD } from "../../ui/layers/ask";
import { askBeforeLeaving, closeButton, closeModal, leaveDialog, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { pasteRates } from "./paste-dialog";
import { aboutUsual } from "./rate-table";

type Line = Pick<Rate, "group" | "item" | "spec" | "price">;

const columns = html`<colgroup><col style="width:132px"><col style="width:200px"><col><col style="width:116px"><col style="width:40px"></colgroup>
  <thead><tr><th class="th stick">그룹</th><th class="th stick">상품</th><th class="th stick">사양</th><th class="th stick num">금액</th><th class="th stick"></th></tr></thead>`;

const field = (name: keyof Line, label: string, value: string, look = ""): Markup =>
  html`<td class="td in">${cell({ field: name, name: label, value, look, ...(name === "price" && { kind: "number" }) })}</td>`;

const editRow = ({ id, group, item, spec, price }: Rate): Markup =>
  html`<tr class="tr" data-id="${id}">${field("group", "그룹", group)}${field("item", "상품", item, "strong")}${field("spec", "사양", spec)}${field("price", "금액", nf(price), "num")}
    <td class="td in"><span class="acts"><button type="button" class="ib sm danger" data-a="delete" title="삭제" aria-label="${item} 삭제">${icon("x")}</button></span></td></tr>`;

const readRow = (rate: Rate): Markup =>
  html`<tr class="tr"><td class="td">${rate.group}</td><td class="td strong">${rate.item}</td><td class="td">${rate.spec}</td><td class="td num">${wonText(priceOfLine(rate), rate.note)}</td><td class="td"></td></tr>`;

function view(rates: readonly Rate[], mayEdit: boolean): Markup {
  return html`<h2 class="mdl-t">단가표</h2><p class="mdl-s">여기서 고친 금액이 소개서와 제안서 프리셋에 함께 반영됩니다</p>
    <div class="vscroll md-grid"><table class="tbl-g cells md-cells">${columns}<tbody id="rate-lines">${rates.map(mayEdit ? editRow : readRow)}</tbody></table></div><div id="rate-usual">${aboutUsual(rates)}</div>
    <div class="row below">${
      mayEdit &&
      html`<button type="button" class="btn sm" data-a="add">＋ 행 추가</button>
      <button type="button" class="btn sm" data-a="paste">엑셀 · CSV 붙여넣기</button>`
    }${hooks.exportSheet && html`<button type="button" class="btn sm" id="rate-exp" data-a="export">CSV 내려받기</button>`}</div>
    <div class="mdl-f">${closeButton("닫기", { asks: true })}${mayEdit && html`<button type="button" class="btn pri" data-a="save">저장</button>`}</div>`;
}

/** What stands in a line at this moment. */
function lineIn(row: HTMLElement): Line {
  const text = (name: string): string => $<HTMLInputElement>(`[data-field=${name}]`, row)?.value.trim() ?? "";
  return { group: text("group"), item: text("item"), spec: text("spec"), price: feeNum(text("price")) };
}

/** What the dialog would change: its lines against those that it opened with. */
function changesIn(sheet: HTMLElement, seen: ReadonlyMap<string, Rate>) {
  const lines = new Map($$("#rate-lines > tr", sheet).map((row) => [idOf(row), lineIn(row)]));
  const edited = [...lines].flatMap(([id, line]) => {
    const before = seen.get(id);
    const fields = Object.entries(line).filter(([name, now]) => now !== before?.[name as keyof Line]);
    return before && fields.length ? [{ before, fields: Object.fromEntries(fields) }] : [];
  });
  return {
    edited,
    added: [...lines].filter(([id]) => !seen.has(id)),
    removed: [...seen.keys()].filter((id) => !lines.has(id)),
  };
}

const PRICES = "[data-field=price]";

/** What the server has taken is no change any more: pressed again, "저장" sends the rest. */
function settle(seen: Map<string, Rate>, each: EachOutcome): void {
  for (const [id, outcome] of each) {
    const rate = find("rates", id);
    if (!stands(outcome)) continue;
    if (rate) seen.set(id, structuredClone(rate));
    else seen.delete(id);
  }
}

async function save(sheet: HTMLElement, seen: Map<string, Rate>): Promise<void> {
  if ($$<HTMLInputElement>(PRICES, sheet).some((price) => amountOf(price) === undefined)) return;
  const { edited, added, removed } = changesIn(sheet, seen);
  const [first] = removed;
  if (first !== undefined) {
    const what = removed.length > 1 ? `상품 ${removed.length}개` : `“${seen.get(first)?.item || "항목"}”`;
    if (!(await askDel(what, { keep: FOR_GOOD }))) return;
  }
  const ord = nextOrd();
  const each = await changeMany((step) => {
    step.remove(
      "rates",
      removed.filter((id) => find("rates", id)),
    );
    for (const { before, fields } of edited)
      step.change("rates", before.id, (rate) => void Object.assign(rate, fields));
    step.add(
      "rates",
      added.map(([id, line], at) => newRecord("rates", { id, ...line, ord: ord + at })),
    );
  });
  settle(seen, each);
  hooks.publishMaterials?.({ prices: true });
  if (!countOf(each, "refused")) closeModal(sheet);
  const words = { unit: "개", refused: "서버가 받지 않아 저장하지 못했어요" };
  toast(manyText(each, words, (count, isAll) => (isAll ? "단가표를 저장했어요" : `${count}를 저장했어요`)));
}

/** The whole price list at a glance. It is written in a copy: nothing changes before "저장". */
export function ratesModal(): void {
  const mayEdit = may("update", "rates");
  const rates = structuredClone(ratesInOrder());
  const seen = new Map(rates.map((rate) => [rate.id, rate]));
  const sheet = openModal(view(rates, mayEdit), true);
  if (mayEdit) askBeforeLeaving(() => Object.values(changesIn(sheet, seen)).some(({ length }) => length > 0));

  const lines = $("#rate-lines", sheet);
  const addLine = (): void => {
    lines?.append(fragmentOf(editRow(newRecord("rates", { group: OTHER_GROUP }))));
    $("tr:last-child [data-field=item]", sheet)?.focus();
  };
  const lookThrough = (): void => {
    const written = $$("#rate-lines > tr", sheet).map((row, ord) =>
      newRecord("rates", { ...lineIn(row), ord }),
    );
    fill($("#rate-usual", sheet), aboutUsual(written));
  };
  lines?.addEventListener("change", lookThrough);
  wireAmounts(sheet, PRICES);
  wireCells(lines, new AbortController().signal, addLine);
  wireActions(sheet, {
    add: addLine,
    delete(_, button) {
      const row = button.closest("tr");
      const next = row?.nextElementSibling ?? row?.previousElementSibling;
      row?.remove();
      lookThrough();
      if (next) $("[data-a=delete]", next)?.focus({ preventScroll: true });
    },
    export: () => hooks.exportSheet?.("rates"),
    async paste() {
      if (await leaveDialog()) pasteRates(ratesModal);
    },
    save: (_, button) => void withButton(button as HTMLButtonElement, () => save(sheet, seen)),
  });
}
