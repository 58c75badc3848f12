/** Fields of paper and cells of tables: they show a record, and each letter goes into it. */
export const RECORD_FIELD = "[data-field]";

type Input = HTMLInputElement | HTMLTextAreaElement;
export const isInput = (field: Element): field is Input =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
const isSwitch = (field: Element): field is HTMLInputElement =>
  field.matches("[type=checkbox], [type=radio]");

/**
 * What stands in a field. Editable text ends with a line break that only makes its last, empty line visible, and one
 * that was emptied keeps a break of its own: neither was written by anybody.
 */
export function textIn(field: Element): string {
  if (isSwitch(field)) return field.checked ? "true" : "";
  if (isInput(field) || field instanceof HTMLSelectElement) return field.value;
  let text = "";
  const parts = document.createTreeWalker(field, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  for (let part = parts.nextNode(); part; part = parts.nextNode())
    text += part instanceof Text ? part.data : part instanceof HTMLBRElement ? "\n" : "";
  text = text.replace(/\n$/, "");
  return field.ariaMultiLine === "true" ? text : text.replace(/\s*\n\s*/g, " ");
}

/** What each field last showed of its record: without it, the next letter would replace a colleague's unseen. */
const seen = new WeakMap<Element, string>();
export const lastSeen = (field: Element): string | undefined => seen.get(field);
export const rememberSeen = (field: Element, text: string): void => void seen.set(field, text);

/** Where two texts part, counted from both ends. */
function difference(old: string, now: string): { from: number; tail: number } {
  let from = 0;
  while (from < old.length && old[from] === now[from]) from++;
  const most = Math.min(old.length, now.length) - from;
  let tail = 0;
  while (tail < most && old[old.length - 1 - tail] === now[now.length - 1 - tail]) tail++;
  return { from, tail };
}

/** Changes only what differs, so that the caret stays in the sentence in which it was. */
function showAround(field: HTMLElement, now: string): void {
  const old = isInput(field) ? field.value : (field.textContent ?? "");
  const { from, tail } = difference(old, now);
  const fresh = now.slice(from, now.length - tail);
  if (isInput(field)) {
    // Dates and the like have no caret.
    if (field.selectionStart === null) field.value = now;
    else field.setRangeText(fresh, from, old.length - tail, "preserve");
    return;
  }
  field.normalize();
  const [text, ...more] = field.childNodes;
  if (text instanceof Text && !more.length) text.replaceData(from, old.length - from - tail, fresh);
  else field.textContent = now;
}

/** A colleague has written into the field in which the caret rests. `now` is what the record says. */
export function followRecord(field: HTMLElement, now: string): void {
  const before = seen.get(field) ?? textIn(field);
  seen.set(field, now);
  if (before === now || textIn(field) === now) return;
  if (field instanceof HTMLSelectElement) field.value = now;
  else showAround(field, now);
}

/** A field in which nobody writes shows what its record says. */
export function showRecord(field: HTMLElement, now: string): void {
  seen.delete(field);
  if (textIn(field) === now) return;
  if (isInput(field) || field instanceof HTMLSelectElement) field.value = now;
  else field.textContent = now;
}
