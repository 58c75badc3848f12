import type { Task } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { DB } from "../../core/store";
import { PRIO } from "../../domain/work";
import { chips } from "../../ui/chips";
import { searchPick } from "../../ui/search-pick";

/** Fields that several dialogs of this screen ask for. */

const LINKS = {
  proj: {
    name: "프로젝트",
    all: () =>
      DB.projects.map(({ id, title, brand }) => ({
        value: id,
        label: [title, brand].filter(Boolean).join(" · "),
      })),
  },
  crm: {
    name: "광고주",
    all: () => DB.crm.map(({ id, brand }) => ({ value: id, label: brand })),
  },
};
type Link = keyof typeof LINKS;

const NONE = { value: "", label: "— 없음 —" };
const entriesOf = (link: Link) => [NONE, ...LINKS[link].all()];
const nameOf = (entries: ReturnType<typeof entriesOf>, id: string): string =>
  entries.find(({ value }) => value === id)?.label ?? NONE.label;

/** There are thousands to choose from: they are found by typing, and the dialog opens without them. */
const linkPick = (link: Link, chosen: string | null | undefined): Markup => html`
  <button type="button" class="field pick finds" data-a="link" role="combobox" aria-haspopup="dialog" aria-expanded="false" aria-label="${LINKS[link].name}">${nameOf(entriesOf(link), chosen ?? "")}</button><input type="hidden" name="${link}" value="${chosen}">`;

export const projectPick = (chosen: string | null | undefined): Markup => linkPick("proj", chosen);
export const brandPick = (chosen: string | null | undefined): Markup => linkPick("crm", chosen);

/** What a press on these fields does, for the actions of their dialog. */
export async function pickLink(_id: string, button: HTMLElement): Promise<void> {
  const field = button.nextElementSibling as HTMLInputElement;
  const link = field.name as Link;
  const isChosen = ({ value }: { value: string }) => Number(value === field.value);
  // The present choice comes first, so that an Enter changes nothing.
  const entries = entriesOf(link).sort((a, b) => isChosen(b) - isChosen(a));
  const id = await searchPick(`${LINKS[link].name} 고르기`, entries);
  if (id === null) return;
  field.value = id;
  button.textContent = nameOf(entries, id);
}

const PRIO_ORDER = ["low", "normal", "high", "urgent"] as const;
export const prioChips = (chosen: Task["prio"]): Markup =>
  chips(
    "prio",
    PRIO_ORDER.map((value) => ({ value, label: PRIO[value].label })),
    chosen,
  );
