import { html } from "../../apps/desktop/scripts/base/html";
import { feeNum } from "../../apps/desktop/scripts/base/numbers";
import { add, change, hasUnsaved } from "../../apps/desktop/scripts/core/records/save";
import { wireTyping } from "../../apps/desktop/scripts/core/records/typing";
import { render, VIEWS, WIRE } from "../../apps/desktop/scripts/core/render";
import { DB, find, S } from "../../apps/desktop/scripts/core/store";
import { recordSheet } from "../../apps/desktop/scripts/pieces/record-sheet";
import { cell, wireCells } from "../../apps/desktop/scripts/ui/fields/cells";
import { spot } from "../../apps/desktop/scripts/ui/fields/paper";
import { wireActions } from "../../apps/desktop/scripts/ui/hand/actions";
import { newRecord } from "../../contracts/new-record";

const ID = "paper";
let draws = 0;

const paper = () => {
  const proposal = find("proposals", ID);
  if (!proposal) return html`<p id="nothing">없음</p>`;
  const { lead, foot, brand, pkgDis, pkgOn } = proposal;
  // The number of lines above the fields changes with what was drawn.
  return html`<p id="draws">${++draws}</p>${draws % 2 ? html`<p>둘째 줄</p>` : ""}
    <h1 id="title">${brand} 제안서</h1>
    <button type="button" class="btn" id="pkg" data-a="pkg">${pkgOn ? "켬" : "끔"}</button>
    <article class="doc"><p class="doc-p">${spot({ field: "lead", text: lead, hint: "방향", lines: true })}</p>
      <p class="doc-p">${spot({ field: "brand", text: brand, hint: "업체" })}</p></article>
    <table class="tbl cells"><tbody><tr class="tr" data-id="${ID}"><td class="td in">${cell({ field: "foot", value: foot, name: "끝말" })}</td>
      <td class="td in">${cell({ field: "pkgDis", value: pkgDis, name: "할인", kind: "number" })}</td></tr></tbody></table>`;
};

/** A document and a table row over one record, as the coming screens have them. */
export async function show({ make = true } = {}): Promise<void> {
  if (make && !find("proposals", ID))
    await add("proposals", newRecord("proposals", { id: ID, lead: "", brand: "보람" }));
  VIEWS.tasks = paper;
  WIRE.tasks = (view, signal) => {
    wireTyping(
      view,
      {
        collection: "proposals",
        id: ID,
        write: (record, field, text) =>
          void Reflect.set(record, field, field === "pkgDis" ? feeNum(text) : text),
        redraws: (field) => field === "brand",
      },
      signal,
    );
    wireCells(view, signal);
    wireActions(
      view,
      { pkg: () => void change("proposals", ID, (one) => Object.assign(one, { pkgOn: !one.pkgOn })) },
      signal,
    );
  };
  S.route = "tasks";
  render();
}

export const redraw = (): void => render();
export const record = () => structuredClone(find("proposals", ID));
export const unsaved = (): boolean => hasUnsaved();

/** What a colleague wrote arrives in the store, and is drawn as live changes are. */
export function colleague(field: "lead" | "foot" | "brand", text: string): void {
  const proposal = find("proposals", ID);
  if (proposal) proposal[field] = text;
  render();
}

/** The same record as a sheet over the screen, longer than the window. */
export function openSheet(): void {
  recordSheet("proposals", ID, {
    view: ({ brand, lead, foot }) => html`<h2 class="mdl-t">${brand}</h2><p class="sheet-lead">${lead}</p>
      <div style="height:1500px"></div><div data-id="${ID}">${cell({ field: "foot", value: foot, name: "끝말" })}</div>
      <div class="mdl-f"><button type="button" class="btn" data-close>닫기</button></div>`,
    wire: (root, id, signal) => wireTyping(root, { collection: "proposals", id }, signal),
  });
}

export function deleteIt(): void {
  DB.proposals = DB.proposals.filter(({ id }) => id !== ID);
  render();
}
