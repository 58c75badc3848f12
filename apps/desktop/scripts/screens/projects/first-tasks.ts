import { $, $$, fill } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { imeEnter } from "../../base/korean";
import { staffOf } from "../../core/people";
import { S } from "../../core/store";
import { av } from "../../pieces/people";
import { pickRecord } from "../../pieces/pickers";

/** The first tasks of a new project, a line each, with who does it. */
export interface FirstTask {
  text: string;
  owner: string;
}
const ROWS = 3;

const face = (id: string): Markup => html`${av(id, "sm")}${staffOf(id).name}`;

export const firstTasksView = (): Markup => html`<span class="lbl">첫 업무 미리 적기</span>
  <div class="col">${Array.from(
    { length: ROWS },
    (_, at) => html`<div class="row keep" data-first>
      <input class="field grow" maxlength="200" autocomplete="off" aria-label="첫 업무 ${at + 1}"><button type="button" class="chip" data-a="face" data-who="${S.me}" title="담당자">${face(S.me)}</button></div>`,
  )}</div>`;

export async function pickFace(_: string, button: HTMLElement): Promise<void> {
  const id = await pickRecord("staff", button.dataset.who, { none: "" });
  if (!id) return;
  button.dataset.who = id;
  fill(button, face(id));
}

/** Enter leads to the next line, and from the last one to the button: nobody means the project while writing its tasks. */
export function wireFirstTasks(sheet: HTMLElement): void {
  const lines = $$<HTMLInputElement>("[data-first] input", sheet);
  for (const [at, line] of lines.entries())
    line.addEventListener("keydown", (event) => {
      if (!imeEnter(event)) return;
      event.preventDefault();
      (lines[at + 1] ?? $(".mdl-f .pri", sheet))?.focus();
    });
}

export const firstTasks = (sheet: HTMLElement): FirstTask[] =>
  $$("[data-first]", sheet).flatMap((row) => {
    const text = row.querySelector("input")?.value.trim();
    const owner = row.querySelector<HTMLElement>("[data-who]")?.dataset.who;
    return text && owner ? { text, owner } : [];
  });
