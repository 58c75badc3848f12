import { $, $$, fill } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { imeEnter } from "../../base/korean";
import { screenFocus } from "../layers/focus";
import { isInput } from "./field-text";
import { option } from "./options";
import { type Spot, spot } from "./paper";

/** A cell of a table that is written in like a sheet: no frame until the pointer or the caret is there. */
export interface WrittenCell {
  /** Where its value lives in the record of its row. */
  field: string;
  value: string | number | null | undefined;
  /** The heading of its column. */
  name: string;
  hint?: string;
  /** "strong", "num". */
  look?: string;
  kind?: "text" | "number" | "email" | "tel" | "date";
  /** Id of a `datalist` with suggestions. */
  list?: string;
  /** For those who may only read it. Its `td` then goes without `in`, which leaves the margin to the field. */
  fixed?: boolean;
}

const KEYPADS = { text: "text", number: "numeric", email: "email", tel: "tel", date: "none" } as const;

// Always text fields: in those for numbers or addresses, browsers hide a text that does not fit, and where
// the caret is.
export function cell({
  field,
  value,
  name,
  hint = "",
  look = "",
  kind = "text",
  list,
  fixed,
}: WrittenCell): Markup {
  if (fixed) return html`${value || "—"}`;
  const about = html`data-field="${field}" placeholder="${hint}" aria-label="${name}" autocomplete="off" spellcheck="false"`;
  // A field of one line would drop the breaks, and the first letter typed there would drop them from the record.
  if (String(value ?? "").includes("\n"))
    return html`<textarea class="cell several ${look}" rows="1" ${about}>${value}</textarea>`;
  return html`<input class="cell ${look}" type="${kind === "date" ? kind : "text"}" inputmode="${KEYPADS[kind]}" value="${value}" ${about}${list ? html` data-list="${list}" role="combobox" aria-autocomplete="list" aria-expanded="false"` : ""}>`;
}

/**
 * The browser builds an arrow and a list for each field with suggestions, in sight or not. Long columns would be slow, so
 * a field gets its list only when the pointer or the caret comes to it.
 */
const suggest = ({ target }: Event): void => {
  const list = target instanceof HTMLInputElement && target.dataset.list;
  if (list) target.setAttribute("list", list);
};
for (const way of ["pointerover", "focusin"]) document.addEventListener(way, suggest);

export type Choice = readonly [value: string, label: string];

type ChoiceCell = Pick<WrittenCell, "field" | "value" | "name" | "look">;

const menu = ({ field, value, name, look = "" }: ChoiceCell, choices: readonly Choice[], more: Markup) =>
  html`<select class="cell pick ${look}" data-field="${field}" aria-label="${name}"${more}>${choices.map(([key, label]) => option(key, label, String(value ?? "")))}</select>`;

export const choiceCell = (about: ChoiceCell, choices: readonly Choice[]): Markup =>
  menu(about, choices, nothing);

/**
 * The same for each row of a long table, where the menus would be most of what is drawn: only what is chosen stands there,
 * and `wireMenus` brings the others as somebody comes to the cell.
 */
export const shortMenu = (about: ChoiceCell, choices: readonly Choice[]): Markup => {
  const now = choices.find(([key]) => key === String(about.value ?? "")) ?? choices[0];
  return menu(about, now ? [now] : [], html` data-short`);
};

/** The choices of each field that stands in the table as a `shortMenu`. */
export function wireMenus(
  table: HTMLElement,
  choices: Readonly<Record<string, () => readonly Choice[]>>,
  signal: AbortSignal,
): void {
  const complete = ({ target }: Event): void => {
    if (!(target instanceof HTMLSelectElement) || !target.matches("[data-short]")) return;
    const { value, dataset, options } = target;
    if (options.length > 1) return;
    fill(target, html`${choices[dataset.field ?? ""]?.().map(([key, label]) => option(key, label, value))}`);
  };
  // A press opens the menu before the cell has the focus.
  for (const way of ["pointerdown", "focusin"]) table.addEventListener(way, complete, { signal });
}

/** A named fact that is written in where it stands; `fixed` is for those who may only read it. */
export const inlineField = (
  label: string,
  { fixed, ...fact }: Omit<Spot, "look" | "name"> & Pick<WrittenCell, "fixed">,
): Markup =>
  html`<span class="kv-k">${label}</span><span>${fixed ? fact.text || "—" : spot({ ...fact, look: fact.lines ? "edit lines" : "edit", name: label })}</span>`;

/** The record in whose line or card somebody is. They go on there, even when it no longer fits what is listed. */
export const rowInUse = (list: string): string | undefined =>
  screenFocus()?.closest<HTMLElement>(`${list} [data-id]`)?.dataset.id;

/** Enter goes to the cell below, and past the last row it asks for a new one. */
export function wireCells(table: HTMLElement | null, signal: AbortSignal, past: () => void = () => {}): void {
  table?.addEventListener(
    "keydown",
    (event) => {
      const now = event.target as HTMLElement;
      if (!imeEnter(event) || !now.matches(".cell")) return;
      event.preventDefault();
      const rows = $$("[data-id]", table);
      const row = now.closest<HTMLElement>("[data-id]");
      const below = row && rows[rows.indexOf(row) + 1];
      const next = below && $(`[data-field="${CSS.escape(now.dataset.field ?? "")}"]`, below);
      if (!next) return past();
      next.focus();
      if (isInput(next)) next.select();
    },
    { signal },
  );
}
