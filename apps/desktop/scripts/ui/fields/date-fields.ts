/** The year is still being typed before that: 0002 on the way to 2026. */
export const isWholeYear = (date: string): boolean => date >= "1900";

/** The day in a field, empty when it was cleared. Nothing while it is half written. */
export const dayIn = ({ value, validity }: HTMLInputElement): string | undefined =>
  value ? (isWholeYear(value) ? value : undefined) : validity.badInput ? undefined : "";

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
    root.addEventListener(
      type,
      (event) => {
        const field = event.target as HTMLInputElement;
        if (field.type === "date") run(field, event);
      },
      { signal },
    );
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

/** Fields in which somebody types. A draw may bind them anew meanwhile. */
const typed = new WeakSet<HTMLInputElement>();
