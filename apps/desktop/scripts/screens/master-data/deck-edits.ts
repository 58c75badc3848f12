import { $ } from "../../base/dom";
import { 조사 } from "../../base/korean";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { getDeck } from "../../domain/materials/deck";
import {
  addDeckEntry,
  DECK_ENTRY_GONE,
  deckText,
  removeDeckEntry,
  sendDeckChanges,
  writeDeckEntry,
} from "../../domain/materials/deck-changes";
import { type DeckEntry, type DeckList, findDeckEntry } from "../../domain/materials/deck-entries";
import { type Actions, idOf } from "../../ui/hand/actions";
import { askOk, FOR_GOOD } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { savingBegins, savingEnds } from "./saving";

interface Words {
  fresh: DeckEntry;
  /** The field in which people begin. */
  first: string;
  added: string;
  question(entry: DeckEntry): string;
  desc: string;
  removed: string;
}

const LISTS: Readonly<Record<DeckList, Words>> = {
  stats: {
    fresh: { lab: "", num: "", unit: "" },
    first: "num",
    added: "새 핵심 수치를 추가했어요",
    question: ({ lab }) => `${조사(`“${lab || "핵심 수치"}”`, "를")} 삭제할까요?`,
    desc: "회사소개서에서도 함께 사라집니다.",
    removed: "핵심 수치를 삭제했어요",
  },
  channels: {
    fresh: { name: "", followers: "", ratio: "", price: "", thumb: "X" },
    first: "name",
    added: "새 채널을 추가했어요",
    question: ({ name }) => `${조사(`“${name || "채널"}”`, "을")} 삭제할까요?`,
    desc: "회사소개서 채널 표에서도 함께 사라집니다.",
    removed: "채널을 삭제했어요",
  },
};

/** Draws once the server has answered: what colleagues have changed meanwhile came along. */
async function send(): Promise<boolean> {
  const isTaken = await sendDeckChanges();
  render();
  return isTaken;
}

async function addEntry(list: DeckList): Promise<void> {
  if (!getDeck()) return;
  const { fresh, first, added } = LISTS[list];
  S.masterQ = "";
  const id = addDeckEntry(list, fresh);
  render();
  $(`[data-id="${id}"] [data-field="${first}"]`)?.focus();
  toast(deckText(await send(), added));
}

async function removeEntry(list: DeckList, id: string): Promise<void> {
  const entry = findDeckEntry(list, id);
  if (!entry) return;
  const { question, desc, removed } = LISTS[list];
  if (!(await askOk(question(entry), { desc: `${desc}\n${FOR_GOOD}`, ok: "삭제", danger: true }))) return;
  removeDeckEntry(list, id);
  render();
  toast(deckText(await send(), removed));
}

export const deckActions = (list: DeckList): Actions => ({
  "add-entry": () => void addEntry(list),
  delete: (id) => void removeEntry(list, id),
});

/** Each letter goes into the introduction at once; a field that is left is sent. */
export function wireDeck(view: HTMLElement, list: DeckList, signal: AbortSignal): void {
  const write = (field: HTMLInputElement, text: string): void => {
    if (!writeDeckEntry(list, idOf(field), field.dataset.field ?? "", text)) toast(DECK_ENTRY_GONE);
  };
  const on = (name: string, run: (field: HTMLInputElement) => void): void =>
    $("[data-deck]", view)?.addEventListener(
      name,
      ({ target }) => {
        if (target instanceof HTMLInputElement) run(target);
      },
      { signal },
    );
  on("input", (field) => write(field, field.value));
  on("change", (field) => {
    field.value = field.value.trim();
    write(field, field.value);
    savingBegins();
    void send().then(savingEnds);
  });
}
