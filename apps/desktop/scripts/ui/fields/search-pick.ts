import { $, $$, fill } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { dotted, imeEnter } from "../../base/korean";
import { clamp } from "../../base/numbers";
import { askLayer, cancelButton, focusSoon, questionHead } from "../layers/ask";
import { toast } from "../layers/toast";
import { emptyNote } from "../lists/empty";
import { namedFirst, searchTexts } from "../lists/search-key";

export interface Entry<T> {
  value: T;
  label: string;
  /** A second, quieter line; searched too. */
  note?: string;
  /** Drawn before the label: an avatar, a mark. */
  lead?: Markup;
  /** Further words that find the entry. */
  words?: string;
}

const SLICE = 80;

interface Finding {
  desc?: string;
  ph?: string;
  empty?: string;
  /** Shown below the list, for those who do not find what they look for. */
  below?: Markup;
}

/** Finds one of many by typing; thousands are fine. Nothing when cancelled. */
export const searchPick = <T>(
  title: string,
  entries: readonly Entry<T>[],
  options: Finding & { wire?(box: HTMLElement, close: (answer: T) => void): void } = {},
): Promise<T | null> =>
  find(title, entries, options, (close, box) => {
    options.wire?.(box, close);
    return { press: (index) => close(entries[index]?.value ?? null) };
  });

/** The same for any number of them. `none` answers a press on the button before anything is chosen. */
export function searchPickMany<T>(
  title: string,
  entries: readonly Entry<T>[],
  { ok, none, chosen = [], ...options }: Finding & { ok: string; none: string; chosen?: readonly T[] },
): Promise<T[] | null> {
  const picked = new Set(entries.flatMap(({ value }, index) => (chosen.includes(value) ? index : [])));
  const label = (): string => (picked.size ? `${ok} ${picked.size}` : ok);
  const names = (): string => [...picked].map((index) => entries[index]?.label).join(" · ");
  return find<T, T[]>(title, entries, options, (close, box) => {
    const foot = $(".mdl-f", box);
    // Those who are chosen stay in sight while the list shows others.
    const chosenNow = foot?.insertBefore(document.createElement("span"), foot.firstChild);
    if (chosenNow) Object.assign(chosenNow, { className: "note one grow", textContent: names() });
    const button = foot?.appendChild(document.createElement("button"));
    if (button) Object.assign(button, { type: "button", className: "btn pri", textContent: label() });
    button?.addEventListener("click", () => {
      // In the order of the list, whatever was pressed first.
      const values = entries.flatMap(({ value }, index) => (picked.has(index) ? [value] : []));
      if (values.length) close(values);
      else toast(none);
    });
    return {
      isChosen: (index) => picked.has(index),
      press(index) {
        if (!picked.delete(index)) picked.add(index);
        if (button) button.textContent = label();
        if (chosenNow) chosenNow.textContent = names();
      },
    };
  });
}

interface Way {
  press(index: number): void;
  /** Only where several may be chosen. */
  isChosen?(index: number): boolean;
}

function find<T, Answer = T>(
  title: string,
  entries: readonly Entry<T>[],
  { desc, ph = "찾기", empty = "맞는 것이 없어요", below }: Finding,
  wayOf: (close: (answer: Answer | null) => void, box: HTMLElement) => Way,
): Promise<Answer | null> {
  const textOf = (index: number): string => {
    const { label, note, words } = entries[index] as Entry<T>;
    return dotted(label, note, words);
  };
  const content = html`${questionHead(title, desc)}
    <input class="field" placeholder="${ph}" aria-label="${title}" role="combobox" aria-expanded="true" aria-controls="find-list" autocomplete="off" spellcheck="false">
    <div class="find-l" id="find-list" role="listbox" aria-label="${title}"></div>${below}
    <div class="mdl-f">${cancelButton()}</div>`;

  return askLayer<Answer>(content, (box, close) => {
    const input = $<HTMLInputElement>(".field", box);
    const list = $(".find-l", box);
    if (!input || !list) return;
    const way = wayOf(close, box);
    if (way.isChosen) list.setAttribute("aria-multiselectable", "true");
    let found: number[] = [];
    let shown = 0;
    let active = 0;

    const row = (index: number, at: number): Markup => {
      const entry = entries[index];
      if (!entry) return nothing;
      const isChosen = way.isChosen?.(index);
      return html`<div class="it ${isChosen && "chosen"}" id="find-${at}" role="option" data-at="${at}" aria-selected="${String(!!isChosen)}">${way.isChosen && html`<span class="ck-i"></span>`}${entry.lead}
        <span class="grow"><span class="it-t">${entry.label}</span>${entry.note && html`<span class="it-s">${entry.note}</span>`}</span></div>`;
    };
    const more = (): void => {
      const next = found.slice(shown, shown + SLICE).map((index, at) => row(index, shown + at));
      list.insertAdjacentHTML("beforeend", html`${next}`.text);
      shown += next.length;
    };
    const mark = (at: number): void => {
      active = clamp(at, 0, Math.max(0, found.length - 1));
      if (active >= shown) more();
      for (const option of $$(".it", list)) {
        const on = option.dataset.at === String(active);
        option.classList.toggle("on", on);
        if (!way.isChosen) option.setAttribute("aria-selected", String(on));
        if (on) option.scrollIntoView({ block: "nearest" });
      }
      input.setAttribute("aria-activedescendant", found.length ? `find-${active}` : "");
    };
    const search = (): void => {
      const fits = searchTexts(input.value);
      found = [...entries.keys()].filter((index) => fits(textOf(index)));
      if (input.value.trim()) found = namedFirst(input.value, found, textOf);
      shown = 0;
      fill(list, found.length ? nothing : emptyNote(empty));
      more();
      mark(0);
    };
    const pick = (at: number): void => {
      const index = found[at];
      if (index === undefined) return;
      way.press(index);
      const option = $(`[data-at="${at}"]`, list);
      if (!way.isChosen || !option) return;
      option.classList.toggle("chosen", way.isChosen(index));
      option.setAttribute("aria-selected", String(way.isChosen(index)));
      mark(at);
    };

    input.addEventListener("input", search);
    input.addEventListener("keydown", (event) => {
      const by = { ArrowDown: 1, ArrowUp: -1, PageDown: 8, PageUp: -8 }[event.key];
      if (by && !event.isComposing) {
        event.preventDefault();
        mark(active + by);
      } else if (imeEnter(event)) {
        event.preventDefault();
        pick(active);
        if (way.isChosen) input.select();
      }
    });
    list.addEventListener("scroll", () => {
      if (list.scrollTop + list.clientHeight > list.scrollHeight - 200) more();
    });
    list.addEventListener("click", (event) => {
      const option = (event.target as Element).closest<HTMLElement>(".it");
      if (option) pick(Number(option.dataset.at));
    });
    $("[data-no]", box)?.addEventListener("click", () => close(null));
    search();
    focusSoon(input);
  });
}
