import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { chips, chosenChips, wireOneChip } from "./chips";

/** The chip for a group that is not there yet. None can be called that: names are trimmed. */
const NEW = " new";

/** Groups that exist through their members alone: one of them is chosen, or a new one is named. */
export const groupField = (groups: readonly string[], chosen: string, word: string): Markup =>
  html`${chips("group", [...groups.map((value) => ({ value, label: value })), { value: NEW, label: `+ 새 ${word}` }], chosen)}
    <input class="field below" name="newGroup" placeholder="새 ${word} 이름" aria-label="새 ${word} 이름" maxlength="80" autocomplete="off" hidden>`;

const newName = (sheet: HTMLElement) => $<HTMLInputElement>("[name=newGroup]", sheet);

export const wireGroups = (sheet: HTMLElement): void =>
  wireOneChip(sheet, "group", (group) => {
    newName(sheet)?.toggleAttribute("hidden", group !== NEW);
    if (group === NEW) newName(sheet)?.focus();
  });

/** Empty when a new one was not named. */
export function groupIn(sheet: HTMLElement): string {
  const [group = ""] = chosenChips(sheet, "group");
  return group === NEW ? (newName(sheet)?.value.trim() ?? "") : group;
}
