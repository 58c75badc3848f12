import type { Task } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { DB } from "../../core/store";
import { PRIO } from "../../domain/work";
import { chips } from "../../ui/chips";

/** Fields that several dialogs of this screen ask for. */

const NONE = html`<option value="">— 없음 —</option>`;
const options = (
  entries: readonly { id: string; label: string }[],
  chosen: string | null | undefined,
): Markup =>
  html`${NONE}${entries.map(
    ({ id, label }) => html`<option value="${id}"${id === chosen && html` selected`}>${label}</option>`,
  )}`;

export const projectPick = (chosen: string | null | undefined): Markup => {
  const projects = DB.projects.map(({ id, title, brand }) => ({
    id,
    label: [title, brand].filter(Boolean).join(" · "),
  }));
  return html`<select class="field pick" name="proj" aria-label="연결 프로젝트">${options(projects, chosen)}</select>`;
};

export const brandPick = (chosen: string | null | undefined): Markup => {
  const brands = DB.crm.map(({ id, brand }) => ({ id, label: brand }));
  return html`<select class="field pick" name="crm" aria-label="광고주">${options(brands, chosen)}</select>`;
};

const PRIO_ORDER = ["low", "normal", "high", "urgent"] as const;
export const prioChips = (chosen: Task["prio"]): Markup =>
  chips(
    "prio",
    PRIO_ORDER.map((value) => ({ value, label: PRIO[value].label })),
    chosen,
  );
