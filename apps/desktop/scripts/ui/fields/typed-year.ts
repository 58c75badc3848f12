import { digitsOf } from "../../../../../contracts/written-numbers";

/**
 * What was typed in each date field in one go. The browser tells only what it has made of that, and to it a dot ends no
 * year: "20.9" is 2090.
 */
const typed = new WeakMap<EventTarget, string>();
/** The next digit begins anew. */
const END = " ";
let isPressed = false;

export const isDated = (field: EventTarget | null): field is HTMLInputElement =>
  field instanceof HTMLInputElement && field.type === "date";

/** Whether somebody has written a year of two digits there. A month and its day are typed the same way. */
export function isShortYear(field: HTMLInputElement): boolean {
  const keys = typed.get(field) ?? "";
  const year = digitsOf(keys).slice(0, 4).padStart(4, "0");
  return /^\d{1,2}[.\-/]/.test(keys) && field.value.startsWith(year);
}

function note(field: EventTarget | null, key: string): void {
  if (!isDated(field)) return;
  const before = typed.get(field) ?? "";
  const goesOn = /^[\d.\-/]$/.test(key);
  typed.set(field, goesOn && before.endsWith(END) ? key : before + (goesOn ? key : END));
}

const listen = <Type extends "keydown" | "keyup" | "pointerdown" | "input">(
  type: Type,
  run: (event: DocumentEventMap[Type]) => void,
): void => document.addEventListener(type, run, true);
listen("keydown", ({ target, key }) => {
  isPressed = true;
  note(target, key);
});
listen("keyup", () => {
  isPressed = false;
});
listen("pointerdown", ({ target }) => note(target, END));
listen("input", ({ target }) => {
  // Chosen from the calendar.
  if (target && !isPressed) typed.delete(target);
});
