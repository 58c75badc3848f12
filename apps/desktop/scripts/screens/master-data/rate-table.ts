import { PP_PRESETS, type Rate } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { firstOf } from "../../base/korean";
import { DB, find, S } from "../../core/store";
import { costText, wonText } from "../../domain/proposals/pricing";
import {
  priceOfLine,
  RATE_BM,
  RATE_KIND,
  type RateLine,
  ratesInOrder,
  rateTree,
  soldOtherwise,
} from "../../domain/proposals/rates";
import { icon } from "../../ui/drawing/icons";
import { type Choice, cell, choiceCell, rowInUse } from "../../ui/fields/cells";
import { longList } from "../../ui/lists/long-list";
import { searchTexts } from "../../ui/lists/search-key";
import { wideTable } from "../../ui/lists/wide-table";

/** The rows by the name under which any of them is brought into sight. */
export const RATE_LIST = "rates";
const UNNAMED = "이름 없음";

const textOf = (line: RateLine): string => {
  if ("head" in line) return line.head;
  const { group, item, spec, note } = line.rate;
  return [group, item, spec, note].join(" ");
};

/** The lines in which the words searched for stand, and the one that is written in. */
export function foundLines(): RateLine[] {
  const fits = searchTexts(S.masterQ ?? "");
  const written = rowInUse("#md-rates");
  return rateTree(DB.rates).filter(
    (line) => ("rate" in line && line.rate.id === written) || fits(textOf(line)),
  );
}

const MODELS: readonly Choice[] = [
  ["", "— 갈래를 고르세요"],
  ...Object.entries(RATE_BM).map(([key, { n }]): Choice => [key, n]),
];
const KINDS: readonly Choice[] = Object.entries(RATE_KIND);

/** What an added product can be sold with: the main products of its own model, and the one it has. */
function parents(rate: Rate, rates: readonly Rate[]): Choice[] {
  const fits = ({ id, kind, bm }: Rate): boolean =>
    id !== rate.id && (id === rate.parent || (kind === "program" && bm === rate.bm));
  return [
    ["", "어디에든 붙일 수 있음"],
    ...rates.filter(fits).map(({ id, item }): Choice => [id, `${item || UNNAMED}에만`]),
  ];
}

/** What customers pay for it, below the price that is written. */
export function soldFor(rate: Pick<Rate, "item" | "price" | "note">): string {
  const price = priceOfLine(rate);
  return rate.price || !price ? wonText(price, rate.note) : `기본가 ${costText(price, "만원")}`;
}

/** Somebody may change a price here that nobody pays. */
export function aboutUsual(rates: readonly Rate[] = DB.rates): Markup {
  const names = soldOtherwise(rates).map(
    ({ key, price, why }) => `${PP_PRESETS[key].n} ${costText(price, "만원")} (${why})`,
  );
  return names.length
    ? html`<p class="note below">ⓘ 제안서에 <b>이 표와 다르게</b> 나가는 상품: ${firstOf(names, "개")}</p>`
    : nothing;
}

const isAdded = ({ kind }: Rate): boolean => kind === "addon" || kind === "option";

function rateRow(rate: Rate, under: string | undefined, rates: readonly Rate[]): Markup {
  const { id, item, spec, price, note, bm, kind, parent } = rate;
  const remove = `${item || "상품"} 삭제`;
  return html`<tr class="tr" data-id="${id}">
    <td class="td in">${choiceCell({ field: "bm", value: bm, name: "갈래" }, MODELS)}${choiceCell({ field: "kind", value: kind || "program", name: "성격", look: "md-under" }, KINDS)}${
      isAdded(rate) &&
      choiceCell(
        { field: "parent", value: parent, name: "붙일 상품", look: "md-under" },
        parents(rate, rates),
      )
    }</td>
    <td class="td in hold">${cell({ field: "item", value: item, name: "상품", look: "strong" })}${!!under && html`<span class="cap md-under">↳ ${under}에 붙음</span>`}</td>
    <td class="td in">${cell({ field: "spec", value: spec, name: "구성" })}</td>
    <td class="td in num hold">${cell({ field: "price", value: price, name: "단가", look: "num", kind: "number" })}<span class="cap num md-under" data-won>${soldFor(rate)}</span></td>
    <td class="td in">${cell({ field: "note", value: note, name: "비고", hint: "선택 사항" })}</td>
    <td class="td in"><span class="acts"><button type="button" class="ib sm danger" data-a="delete" title="${remove}" aria-label="${remove}">${icon("x")}</button></span></td></tr>`;
}

const LEAST_WIDTH = 760;

/** The price list, written in like a sheet. */
export function rateTable(lines: readonly RateLine[]): Markup {
  const rates = ratesInOrder();
  const rows = lines.map((line) => ({ id: "head" in line ? line.head : line.rate.id, line }));
  const row = ({ line }: (typeof rows)[number]): Markup =>
    "head" in line
      ? html`<tr class="md-group"><th class="td" colspan="6" scope="rowgroup"><span class="md-head"><b>${line.head}</b> <span class="note">${line.hint}</span></span></th></tr>`
      : rateRow(find("rates", line.rate.id) ?? line.rate, line.under, rates);
  const table = html`<table class="tbl-g cells md-cells md-rates" id="md-rates">
    <colgroup><col style="width:17%"><col style="width:20%"><col><col style="width:112px"><col style="width:17%"><col style="width:40px"></colgroup>
    <thead><tr><th class="th">갈래 · 성격</th><th class="th hold">상품</th><th class="th">구성</th><th class="th num hold">단가</th><th class="th">비고</th><th class="th"></th></tr></thead>
    <tbody>${longList(RATE_LIST, rows, row)}</tbody></table>`;
  return wideTable(LEAST_WIDTH, table);
}
