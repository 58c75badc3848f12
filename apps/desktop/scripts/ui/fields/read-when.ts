import { $$ } from "../../base/dom";
import { sayAt } from "../layers/say-at";
import { dayFault } from "./date-fields";
import { timeFault, timeOf } from "./time-fields";

/** Fields that somebody has changed. Half a date is no change to the browser. */
const changed = new WeakSet<EventTarget>();
document.addEventListener("input", ({ target }) => target && changed.add(target), true);

function faultIn(field: HTMLInputElement): string | undefined {
  // The browser gives "2-1" as nothing, which would be stored as 0.
  if (field.type === "number")
    return field.validity.badInput ? "숫자로 읽지 못했어요 — 숫자만 적어 주세요" : undefined;
  return field.matches("[data-time]") ? timeFault(field.value) : dayFault(field);
}

/**
 * Whether all days, times and numbers of a form can be read, before anything is made of them. The first that cannot says
 * so and gets the focus; what nobody has touched stays as it is stored. Of something new nothing is stored yet, and a
 * screen that was left and opened again has other fields than those that were written in: `isNew` reads them all.
 */
export function readWhen(form: HTMLElement, { isNew = false } = {}): boolean {
  for (const field of $$<HTMLInputElement>("[type=date], [data-time], [type=number]", form)) {
    if (!isNew && !changed.has(field) && !field.validity.badInput) continue;
    if (field.matches("[data-time]")) field.value = timeOf(field) ?? field.value;
    const fault = faultIn(field);
    if (!fault || !field.checkVisibility()) continue;
    // Anew, so that the caret is in front: a date is typed from its year.
    field.blur();
    field.focus();
    sayAt(field, fault);
    return false;
  }
  return true;
}
