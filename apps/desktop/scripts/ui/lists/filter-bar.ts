import { $$ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { imeEnter } from "../../base/korean";
import { nf } from "../../base/numbers";
import { icon } from "../drawing/icons";
import { option } from "../fields/options";
import { type Segment, seg } from "../fields/segment";
import { keyName } from "../fields/whole-keys";
import { announce } from "../layers/announce";
import { countIn } from "./long-list";

/** What stands above a list: the field to search in, menus to choose by, and how the list is shown. */

/** After the last letter. Thousands of records are gone through then, and the list is drawn once. */
const PAUSE_MS = 250;

/** A field to search in. `words` is what the screen searches for now. */
export const searchField = (name: string, words: string | undefined, hint: string, label = hint): Markup =>
  html`<label class="search grow">${icon("search")}<input class="field" id="${name}" data-search="${name}" value="${words}" placeholder="${hint}" aria-label="${label}" autocomplete="off" spellcheck="false"></label>`;

export interface Choice {
  value: string;
  label: string;
}

/** A menu of which one line holds. `what` says what it chooses. */
export const filterMenu = (name: string, what: string, choices: readonly Choice[], current: string): Markup =>
  html`<select class="field pick fit" id="${name}" data-filter="${name}" aria-label="${what}">${choices.map(({ value, label }) => option(value, label, current))}</select>`;

/** Takes something in or leaves it out: "on" or nothing is handed on. */
export const filterSwitch = (name: string, label: string, on: boolean | undefined): Markup =>
  html`<label class="ck" title="${label}">${label} <input type="checkbox" class="sw" id="${name}" data-filter="${name}"${on && html` checked`}></label>`;

const SHOWN_AS: readonly (Segment & { k: ListView })[] = [
  { k: "grid", n: "카드 보기", icon: "layout-grid" },
  { k: "list", n: "리스트 보기", icon: "list" },
  { k: "table", n: "표로 입력 — 여러 곳을 한번에", icon: "table" },
];
export type ListView = "grid" | "list" | "table";

/** Cards, a list or, where records are typed in rows, a table. `wireSeg` tells what was chosen. */
export const vtog = (id: string, current: ListView, withTable = false): Markup =>
  seg(id, withTable ? SHOWN_AS : SHOWN_AS.slice(0, 2), current);

/** Stores what was chosen or typed, by the name of its control. */
export type Filters = Readonly<Record<string, (value: string) => void>>;

/** Searches that wait for their person to stop typing, by the name of their field. */
const waiting = new Map<string, { timer: number; find: () => void }>();

/** For who takes all that is listed: what was typed a moment ago narrows the list first. */
export function searchNow(): void {
  for (const { find } of [...waiting.values()]) find();
}

/**
 * Hands each choice on and draws: for a menu at once, for a search when the person stops typing. Their words are
 * handed on at every letter, so that whatever draws in between shows them.
 */
export function wireFilters(
  view: HTMLElement,
  filters: Filters,
  draw: () => void,
  signal: AbortSignal,
): void {
  const nameOf = ({ dataset }: HTMLInputElement): string => dataset.search ?? "";
  const search = (field: HTMLInputElement, wait: number): void => {
    const name = nameOf(field);
    filters[name]?.(field.value.trim());
    clearTimeout(waiting.get(name)?.timer);
    // Not ended by the signal: a draw in between must not swallow the one that was asked for.
    const find = (): void => {
      clearTimeout(waiting.get(name)?.timer);
      waiting.delete(name);
      draw();
      const count = countIn(view) ?? $$("[data-id]:is(li, tr, .card)", view).length;
      announce(count ? `${nf(count)}건 찾았어요` : "찾은 것이 없어요");
    };
    waiting.set(name, { timer: window.setTimeout(find, wait), find });
  };
  for (const field of $$<HTMLInputElement>("[data-search]", view)) {
    field.addEventListener("input", () => search(field, PAUSE_MS), { signal });
    field.addEventListener(
      "keydown",
      (event) => {
        if (imeEnter(event)) search(field, 0);
        // Tab leads into what was found, and not into the list from before. The last syllable may still be in the making.
        else if (keyName(event) === "Tab") waiting.get(nameOf(field))?.find();
      },
      { signal },
    );
  }
  for (const choice of $$<HTMLSelectElement | HTMLInputElement>("[data-filter]", view))
    choice.addEventListener(
      "change",
      () => {
        const isOff = choice instanceof HTMLInputElement && !choice.checked;
        filters[choice.dataset.filter ?? ""]?.(isOff ? "" : choice.value);
        draw();
      },
      { signal },
    );
}
