import type { Brand } from "../../../../../../contracts";
import { addressIn } from "../../../base/addresses";
import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { lastingEach } from "../../../base/lasting-each";
import { feeNum, nf } from "../../../base/numbers";
import { canMoney } from "../../../core/access";
import { add } from "../../../core/records/save";
import { wireTyping } from "../../../core/records/typing";
import { DB } from "../../../core/store";
import { newBrand, writeStage } from "../../../domain/brands/brands";
import { CRM_IG_SUFFIX, crmIgNorm } from "../../../domain/brands/names";
import { STAGES } from "../../../domain/words";
import { importModal } from "../../../tools/import";
import { icon } from "../../../ui/drawing/icons";
import { amountFault } from "../../../ui/fields/amounts";
import {
  type Choice,
  cell,
  shortMenu,
  type WrittenCell,
  wireCells,
  wireMenus,
} from "../../../ui/fields/cells";
import type { Actions } from "../../../ui/hand/actions";
import { leaveFocus, writing } from "../../../ui/layers/focus";
import { toast } from "../../../ui/layers/toast";
import { emptyNote } from "../../../ui/lists/empty";
import { idsIn, longList, showRow, withRowComing } from "../../../ui/lists/long-list";
import { pickAllBox, pickBox } from "../../../ui/lists/row-picks";
import { wideTable } from "../../../ui/lists/wide-table";
import { crmSelSet } from "../state";
import { brandImport } from "./import-spec";
import { crmPasteModal } from "./paste-dialog";
import { deleteBrand } from "./remove";
import { tidyNames } from "./tidy-names";

const LIST = "crm-table";

const TEXTS: readonly (Omit<WrittenCell, "value"> & { field: keyof Brand; width?: number })[] = [
  { field: "brand", name: "브랜드", hint: "브랜드명", look: "strong", width: 158 },
  { field: "contact", name: "담당자", hint: "홍길동", width: 76 },
  { field: "email", name: "이메일", hint: "name@brand.com", kind: "email", width: 190 },
  { field: "phone", name: "전화", hint: "010-", kind: "tel", width: 126 },
  { field: "instagram", name: "인스타그램", hint: "@계정", width: 116 },
];

/** On a narrow window the table moves sideways, so that a few words of the memo can still be read. */
const NARROWEST = TEXTS.reduce((sum, { width = 0 }) => sum + width, 470);

const stageChoices: readonly Choice[] = Object.entries(STAGES).map(([key, [label]]) => [key, label]);

const ownerChoices = (): readonly Choice[] => [
  ["", "—"],
  ...DB.staff.map(({ id, name }): Choice => [id, name]),
];

/** What a cell shows of its advertiser. */
function read(brand: Brand, field: string): string {
  if (field === "budget") return brand.budget ? nf(brand.budget) : "";
  return String(Reflect.get(brand, field) ?? "");
}

function write(brand: Brand, field: string, text: string): void {
  if (field === "budget") brand.budget = feeNum(text);
  else if (field === "owner") brand.owner = text || null;
  else if (field === "stage") writeStage(brand, text as Brand["stage"]);
  else Reflect.set(brand, field, text);
}

const marks = lastingEach(
  ({ brand }: Brand) => ({ brand, isMarked: CRM_IG_SUFFIX.test(brand) }),
  (made, { brand }) => made.brand === brand,
);

/** Every advertiser as a line that is written in, like a spreadsheet. */
export function brandTable(list: readonly Brand[]): Markup {
  const chosen = crmSelSet();
  const money = canMoney();
  const owners = ownerChoices();
  const marked = marks(list).filter(({ isMarked }) => isMarked).length;
  const row = (brand: Brand): Markup => {
    const { id } = brand;
    const value = (field: string): string => read(brand, field);
    return html`<tr class="tr ${chosen.has(id) && "on"}" data-id="${id}" data-crm="${id}">
      <td class="td">${pickBox(LIST, chosen.has(id), brand.brand)}</td>
      ${TEXTS.map((one) => html`<td class="td in ${one.field === "brand" && "hold"}">${cell({ ...one, value: value(one.field) })}</td>`)}
      <td class="td in">${shortMenu({ field: "stage", value: brand.stage, name: "단계" }, stageChoices)}</td>
      <td class="td in">${shortMenu({ field: "owner", value: brand.owner, name: "우리 담당" }, owners)}</td>
      ${money && html`<td class="td in num hold">${cell({ field: "budget", value: value("budget"), name: "연 예산", hint: "원", look: "num", kind: "number" })}</td>`}
      <td class="td in">${cell({ field: "memo", value: brand.memo, name: "메모", hint: "-" })}</td>
      <td class="td in"><span class="acts"><button type="button" class="ib sm danger" data-a="delete" title="삭제" aria-label="삭제">${icon("x")}</button></span></td></tr>`;
  };
  const allOn = list.length > 0 && list.every(({ id }) => chosen.has(id));
  return html`<div class="card list">
    <div class="pane-h">
      <button type="button" class="btn pri" id="ct-add" data-a="line">＋ 줄 추가</button>
      <button type="button" class="btn" id="ct-paste" data-a="paste">엑셀에서 붙여넣기</button>
      <button type="button" class="btn" id="ct-import" data-a="csv">CSV 파일로 올리기</button>
      ${marked > 0 && html`<button type="button" class="btn quiet" id="ct-tidy" data-a="tidy">이름에 붙은 INSTAGRAM 정리 (${marked}건)</button>`}
      <span class="note right">칸을 고치면 바로 저장돼요 · Tab 다음 칸 · Enter 아래 칸</span></div>
    ${wideTable(
      NARROWEST,
      html`<table class="tbl-g cells" id="crm-cells">
      <colgroup><col style="width:38px">${TEXTS.map(({ width }) => html`<col style="width:${width}px">`)}<col style="width:70px"><col style="width:82px">${money && html`<col style="width:122px">`}<col><col style="width:36px"></colgroup>
      <thead><tr><th class="th">${pickAllBox(LIST, allOn)}</th>${TEXTS.map(({ name, field }) => html`<th class="th ${field === "brand" && "hold"}">${name}</th>`)}<th class="th">단계</th><th class="th">우리 담당</th>${money && html`<th class="th num hold">연 예산</th>`}<th class="th">메모</th><th class="th"></th></tr></thead>
      <tbody>${longList(LIST, list, row)}</tbody></table>`,
    )}
    ${!list.length && emptyNote("＋ 줄 추가 를 눌러 시작하거나, 엑셀에서 바로 붙여넣으세요")}</div>`;
}

/** A real advertiser from the first moment: what is typed into it is never lost. */
function addLine(): void {
  const brand = newBrand();
  withRowComing(LIST, brand.id, () => void add("crm", brand));
  if (idsIn(LIST).includes(brand.id)) showRow(LIST, brand.id, "[data-field=brand]");
  else {
    // Whoever types on would write into the line above.
    if (writing()) leaveFocus();
    toast("새 줄을 추가했어요 · 지금 찾는 조건에는 안 보여요");
  }
}

export const tableActions: Actions = {
  line: addLine,
  delete: (id) => void deleteBrand(id),
  paste: crmPasteModal,
  csv: () => importModal(brandImport),
  tidy: () => void tidyNames(),
};

export function wireCrmTable(view: HTMLElement, signal: AbortSignal): void {
  const table = $("#crm-cells", view);
  if (!table) return;
  wireCells(table, signal, addLine);
  wireMenus(table, { stage: () => stageChoices, owner: ownerChoices }, signal);
  wireTyping(
    table,
    {
      collection: "crm",
      read,
      write,
      fault: (field, text) => (field === "budget" ? amountFault(text) : undefined),
      leave(brand, field) {
        if (field === "instagram") brand.instagram = crmIgNorm(brand.instagram);
        if (field === "email") brand.email = addressIn(brand.email);
      },
      redraws: (field) => field === "stage" || field === "owner",
    },
    signal,
  );
}
