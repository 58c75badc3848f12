import { $, $$ } from "../../base/dom";
import { html, type Markup } from "../../base/html";

export interface Chip {
  value: string;
  label: string | Markup;
  title?: string;
}

const group = (root: ParentNode, name: string): HTMLElement | null => $(`[data-chips="${name}"]`, root);
const buttons = (root: ParentNode, name: string): HTMLElement[] => {
  const box = group(root, name);
  return box ? $$("[data-v]", box) : [];
};

/** A row of choices under a name. `chosen` holds one value, or several for a row that takes more than one. */
export function chips(name: string, choices: readonly Chip[], chosen: string | readonly string[]): Markup {
  const on = new Set(typeof chosen === "string" ? [chosen] : chosen);
  return html`<div class="chips" role="group" data-chips="${name}">${choices.map(
    ({ value, label, title }) =>
      html`<button type="button" class="chip ${on.has(value) && "on"}" data-v="${value}" title="${title}" aria-pressed="${String(on.has(value))}">${label}</button>`,
  )}</div>`;
}

/** The values marked in a row, in the order shown. */
export const chosenChips = (root: ParentNode, name: string): string[] =>
  buttons(root, name)
    .filter((chip) => chip.classList.contains("on"))
    .map((chip) => chip.dataset.v ?? "");

const mark = (chip: HTMLElement, on: boolean): void => {
  chip.classList.toggle("on", on);
  chip.setAttribute("aria-pressed", String(on));
};

function wire(root: ParentNode, name: string, press: (chip: HTMLElement) => void): void {
  const box = group(root, name);
  if (!box) return;
  // One for all draws: each puts its own in the place of the last.
  box.onclick = ({ target }) => {
    const chip = (target as Element).closest<HTMLElement>("[data-v]");
    if (chip) press(chip);
  };
}

/** Takes every choice back, when something beside the row was chosen. */
export function clearChips(root: ParentNode, name: string): void {
  for (const chip of buttons(root, name)) mark(chip, false);
}

/**
 * One of the row is on. A sheet that reads the choice when it saves needs no `onPick`. Pressing the chosen
 * one again does nothing, so that what was changed since stays.
 */
export function wireOneChip(root: ParentNode, name: string, onPick?: (value: string) => void): void {
  wire(root, name, (chip) => {
    if (chip.classList.contains("on")) return;
    for (const other of buttons(root, name)) mark(other, other === chip);
    onPick?.(chip.dataset.v ?? "");
  });
}

/** Any number of the row is on. */
export function wireManyChips(root: ParentNode, name: string, onChange?: (values: string[]) => void): void {
  wire(root, name, (chip) => {
    mark(chip, !chip.classList.contains("on"));
    onChange?.(chosenChips(root, name));
  });
}
