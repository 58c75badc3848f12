import { html } from "../base/html";
import { cell, choiceCell, inlineField } from "../ui/fields/cells";
import { docTool, saveMark, spot } from "../ui/fields/paper";
import { wideTable } from "../ui/lists/wide-table";
import type { Sample } from "./layers";

/** What people write in: on paper, in tables, in facts. */
export const writingSamples: Sample[] = [
  {
    names:
      "docbar   docTool · saveMark · spot   (ui/fields/paper, bound by core/records/typing)   with paper and side panel: paperScreen, papers",
    broad: true,
    look: html`<div class="docbar">${saveMark("2026-08-06")}${docTool("print", "인쇄 · PDF")}</div>
      <article class="doc"><h2 class="doc-t">벤타 × ${spot({ field: "brand", text: "보람상점", hint: "OOO" })} 브랜드</h2>
        <p class="doc-p">${spot({ field: "lead", text: "", hint: "캠페인 방향을 적어주세요", lines: true })}</p></article>`,
  },
  {
    names:
      "tbl-g cells · hold · in · mid   across · across-bar   wideTable   (ui/lists/wide-table)   cell · several   cell · choiceCell · wireCells   (ui/fields/cells)",
    broad: true,
    look: html`<div class="card list">${wideTable(
      600,
      html`<table class="tbl-g cells"><thead><tr><th class="th">브랜드</th><th class="th">단계</th><th class="th num">연 예산</th></tr></thead>
      <tbody>${["보람상점", "다솜하우스"].map(
        (brand) => html`<tr class="tr" data-id="${brand}">
          <td class="td in">${cell({ field: "brand", value: brand, name: "브랜드", look: "strong" })}</td>
          <td class="td in">${choiceCell({ field: "stage", value: "b", name: "단계" }, [
            ["a", "신규"],
            ["b", "협상"],
          ])}</td>
          <td class="td in">${cell({ field: "budget", value: "52,000,000", name: "연 예산", look: "num", kind: "number" })}</td></tr>`,
      )}</tbody></table>`,
    )}</div>`,
  },
  {
    names: "kv even   inlineField   (ui/fields/cells)",
    look: html`<div class="kv even">${inlineField("담당자", { field: "contact", text: "정보람", hint: "이름" })}${inlineField("메모", { field: "memo", text: "", hint: "—", lines: true })}</div>`,
  },
];
