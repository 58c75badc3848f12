import { $$ } from "../../base/dom";
import { sayAt } from "../layers/say-at";
import { dayFault } from "./date-fields";
import { timeFault, timeIn } from "./time-fields";

/** Fields that somebody has changed. Half a date is no change to the browser. */
const changed = new WeakSet<EventTarget>();
document.addEventListener("input", ({ target }) => target && changed.add(target), true);

/**
 * Whether all days and times of a form can be read, before anything is made of them. The first that cannot says so and
 * gets the focus; what nobody has touched stays as it is stored. Of something new nothing is stored yet, and a screen that
 * was left and opened again has other fields than those that were written in: `isNew` reads them all.
 */
export function readWhen(form: HTMLElement, { isNew = false } = {}): boolean {
  for (const field of $$<HTMLInputElement>("[type=date], [data-time]", form)) {
    if (!isNew && !changed.has(field) && !field.validity.badInput) continue;
    const isTime = field.matches("[data-time]");
    if (isTime) field.value = timeIn(field.value) ?? field.value;
    const fault = isTime ? timeFault(field.value) : dayFault(field);
    if (!fault || !field.checkVisibility()) continue;
    // Anew, so that the caret is in front: a date is typed from its year.
    field.blur();
    field.focus();
    sayAt(field, fault);
    return false;
  }
  return true;
}
