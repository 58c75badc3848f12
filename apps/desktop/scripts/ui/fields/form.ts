import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { readWhen } from "./read-when";
import { withButton } from "./with-button";

/** What a field is called, with a quiet word about it. */
export const label = (text: string, hint: Markup | string = ""): Markup =>
  html`<span class="lbl">${text}${hint && html` <span class="note">${hint}</span>`}</span>`;

/** What stands in a field of a dialog's form, by its name. */
export function fieldText(sheet: HTMLElement, name: string): string {
  const form = $<HTMLFormElement>("form", sheet);
  return form ? String(new FormData(form).get(name) ?? "").trim() : "";
}

/**
 * Runs when the form of a dialog is sent, by its button or by Enter. As long as that takes, the button is out of reach:
 * nobody sends the same twice. Nothing is sent while a day or a time in it cannot be read.
 */
export function onSubmit(
  sheet: HTMLElement,
  run: (field: (name: string) => string) => unknown,
  signal?: AbortSignal,
): void {
  const send = async (): Promise<unknown> => run((name) => fieldText(sheet, name));
  sheet.addEventListener(
    "submit",
    (event) => {
      event.preventDefault();
      if (!readWhen(sheet)) return;
      void withButton(event.submitter as HTMLButtonElement | null, send);
    },
    { signal },
  );
}
