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

/** Whether somebody has written a year of two digits there. */
export const isShortYear = (field: HTMLInputElement): boolean =>
  /^\d{1,2}[.\-/]/.test(typed.get(field) ?? "");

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
