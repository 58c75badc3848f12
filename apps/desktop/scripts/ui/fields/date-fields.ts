import { sayAt } from "../layers/say-at";
import { isDated, isShortYear } from "./typed-year";

/** Years that people mean. The browser takes "26" for the year 26, and "27.3" typed over a date for 2731. */
const [FIRST, LAST] = ["1900-01-01", "2099-12-31"];

/** The day in a field, empty when it was cleared. Nothing while it is half written, or in a year that nobody means. */
export function dayIn(field: HTMLInputElement): string | undefined {
  const { value, validity } = field;
  if (!value) return validity.badInput ? undefined : "";
  return value >= FIRST && value <= LAST && !isShortYear(field) ? value : undefined;
}

/** Why there is no day to be read in a field, if there is none. */
export function dayFault(field: HTMLInputElement): string | undefined {
  if (dayIn(field) !== undefined) return undefined;
  const year = field.value && !isShortYear(field) && Number.parseInt(field.value, 10);
  return year && year > 99
    ? `${year}년으로 적혀 있어요 — 연도를 확인해 주세요`
    : "날짜를 읽지 못했어요 — 2026.9.5처럼 연도 네 자리부터 끝까지 적어 주세요";
}

/**
 * The day that somebody has given a record. Where none can be read, that is said at the field, which shows the record's
 * own day again; whoever has gone on is not called back.
 */
export function dayFor(field: HTMLInputElement, before: string): string | undefined {
  const fault = dayFault(field);
  if (!fault) return dayIn(field);
  field.value = before;
  sayAt(field, `${fault}. 전에 있던 대로 뒀어요`);
  return undefined;
}

/**
 * Browsers report a date with every digit that is typed. It counts when the field is left or Enter is pressed, and at
 * once when it was picked from the calendar.
 */
export function wireDates(
  root: HTMLElement,
  take: (field: HTMLInputElement) => void,
  signal?: AbortSignal,
): void {
  const on = <Type extends "keydown" | "change" | "focusout">(
    type: Type,
    run: (field: HTMLInputElement, event: HTMLElementEventMap[Type]) => void,
  ): void =>
    root.addEventListener(type, (event) => isDated(event.target) && run(event.target, event), { signal });
  const finish = (field: HTMLInputElement): void => {
    if (typed.delete(field)) take(field);
  };
  on("keydown", (field, { key }) => {
    if (key === "Enter") finish(field);
    else if (key !== "Tab" && key !== "Escape") typed.add(field);
  });
  on("change", (field) => {
    if (!typed.has(field)) take(field);
  });
  on("focusout", finish);
}

/**
 * Tab leads from one date to the next field, and back to the year. To the browser, the calendar's button lies between the
 * two and drops what is typed there, and whoever comes back begins with the day. The calendar also opens by Alt and the
 * arrow down.
 */
let goesBack = false;
const root = document.documentElement;
document.addEventListener(
  "keydown",
  ({ key, shiftKey }) => {
    if (key !== "Tab") return;
    goesBack = shiftKey;
    root.toggleAttribute("data-by-tab", true);
    setTimeout(() => {
      goesBack = false;
      root.toggleAttribute("data-by-tab", false);
    });
  },
  true,
);
// At once: the next key may already be on its way.
document.addEventListener("focusin", ({ target }) => {
  if (!goesBack || !isDated(target)) return;
  goesBack = false;
  target.blur();
  target.focus();
});

/** Fields in which somebody types. A draw may bind them anew meanwhile. */
const typed = new WeakSet<HTMLInputElement>();
