import { $$, fill, fragmentOf } from "../base/dom";
import type { Markup } from "../base/html";
import { followRecord, RECORD_FIELD, textIn } from "./field-text";
import { FIELDS, focusOnScreen, goOnFrom, orBusy, screenFocus } from "./focus";
import { keepFrames } from "./frames";

/**
 * Draws a screen or a sheet anew under the person's hands. The field in which they write stays where it is, with its
 * caret, its undo and half a Korean syllable, and everything around it is replaced. Other fields marked `data-keep`
 * get their text back; one that belongs to a record has that record's id in the mark, or the text would turn up at
 * the next record. Fields that show a record (`data-field`) take what it says.
 */

/** What the person holds while all else is replaced. */
interface Held {
  kept: Map<string, { value?: string; checked?: boolean; from?: number | null; to?: number | null }>;
  scrolled: Map<string, { top: number; left: number }>;
  /** Ways to what has the focus and, should its row go, to the rows beside it. */
  focus: string[];
  /** How many buttons stand before it. */
  place: number;
  /** The list in which it was. */
  list: string | undefined;
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;
const isField = (element: Element): element is Field => element.matches("input, textarea, select");

const attribute = (element: Element, name: string): string => {
  const value = element.getAttribute(name);
  return value ? `[${name}="${CSS.escape(value)}"]` : "";
};

/** A way back to an element after a redraw: by its name, or by its place in the row of a record. */
function pathTo(element: Element | null, root: Element): string | undefined {
  if (!element || element === root || !root.contains(element)) return undefined;
  const keep = attribute(element, "data-keep");
  if (keep) return keep;
  if (element.id) return `#${CSS.escape(element.id)}`;
  const own = attribute(element, "data-field") || attribute(element, "data-a");
  const row = element.closest("[data-id]");
  if (!row || !root.contains(row)) return attribute(element, "data-field") || undefined;
  const record = attribute(row, "data-id");
  if (element === row) return record + own;
  return own ? `${record} ${own}` : undefined;
}

/** The record, the row of choices or the part of the screen in which something stands. */
function placeOf(element: Element, root: Element): string {
  const around = element.parentElement?.closest("[data-id], [data-chips], [id]");
  if (!around || around === root || !root.contains(around)) return "";
  return attribute(around, "data-id") || attribute(around, "data-chips") || attribute(around, "id");
}

/** A button without a name is found by all that it says of itself. */
function waysTo(element: Element | null | undefined, root: Element): string[] {
  const path = pathTo(element ?? null, root);
  const ways = path ? [path] : [];
  if (!element?.matches("button:not([id], [data-keep])") || !root.contains(element)) return ways;
  const names = element.getAttributeNames().filter((name) => name.startsWith("data-"));
  // The way out of a dialog has a mark without a value.
  const marks = names.map((name) => `[${name}]`).join("");
  const own = names.map((name) => attribute(element, name)).join("") || marks;
  return own ? [`${placeOf(element, root)} ${own}`, ...ways] : ways;
}

const listOf = (element: Element | null | undefined): string | undefined => element?.closest("ul")?.id;

/** The names of the rows after and before an element's own: a press there only opens them. */
function neighbours(element: Element | null): (Element | undefined)[] {
  const row = element?.closest("li");
  const nameOf = (other: Element | null | undefined) =>
    other ? $$("button", other).find(({ textContent }) => textContent?.trim()) : undefined;
  return [nameOf(row?.nextElementSibling), nameOf(row?.previousElementSibling)];
}

function hold(root: HTMLElement): Held {
  const kept: Held["kept"] = new Map();
  const scrolled: Held["scrolled"] = new Map();
  for (const element of $$("[data-keep]", root)) {
    const name = element.dataset.keep ?? "";
    if (!isField(element)) {
      const { scrollTop: top, scrollLeft: left } = element;
      // Setting it makes the browser lay the page out: not for what stands at its beginning anyway.
      if (top || left) scrolled.set(name, { top, left });
    } else if (element.matches(RECORD_FIELD)) continue;
    else if (element instanceof HTMLSelectElement) kept.set(name, { value: element.value });
    else if (element.matches("[type=checkbox], [type=radio]"))
      kept.set(name, { checked: (element as HTMLInputElement).checked });
    else kept.set(name, { value: element.value, from: element.selectionStart, to: element.selectionEnd });
  }
  const { activeElement } = document;
  const there = orBusy(root.contains(activeElement) ? activeElement : screenFocus(), root);
  // Choosing by keyboard, the focus is on a line of the menu still.
  const focused = there?.closest("select") ?? there;
  const focus = [focused, ...neighbours(focused)].flatMap((element) => waysTo(element, root));
  const place = focused ? $$("button", root).indexOf(focused as HTMLElement) : -1;
  return { kept, scrolled, focus, place, list: listOf(focused) };
}

function giveBack(
  root: HTMLElement,
  { kept, scrolled, focus, place, list }: Held,
  inUse: Element | undefined,
): void {
  for (const element of $$("[data-keep]", root)) {
    if (element === inUse) continue;
    const name = element.dataset.keep ?? "";
    const offset = scrolled.get(name);
    if (offset) element.scrollTo(offset);
    const held = kept.get(name);
    if (!held || !isField(element)) continue;
    if (held.value !== undefined) element.value = held.value;
    if (held.checked !== undefined) (element as HTMLInputElement).checked = held.checked;
    if (typeof held.from === "number" && !(element instanceof HTMLSelectElement))
      element.setSelectionRange(held.from, held.to ?? held.from);
  }
  if (inUse) return;
  // What surrounds a button may go by its name as well.
  const reached = focus.map((path) => $$(path, root).find(({ tabIndex }) => tabIndex >= 0));
  // A finished task moves to another list, out of sight, while the person goes on with the next one.
  const first = reached.find((element) => element && listOf(element) === list) ?? reached.find(Boolean);
  if (first) focusOnScreen(first);
  // What was pressed is gone.
  else if (document.activeElement === document.body) goOnFrom($$("button", root)[place - 1]);
}

let composing = false;
const waiting = new Set<() => void>();
document.addEventListener(
  "compositionstart",
  () => {
    composing = true;
  },
  true,
);
const composed = (): void => {
  composing = false;
  // The field's own input event comes after this one and must find the field still there.
  setTimeout(() => {
    const due = [...waiting];
    waiting.clear();
    for (const run of due) run();
  });
};
document.addEventListener("compositionend", composed, true);
// No syllable outlives the focus, and a field that was taken away tells of no end.
document.addEventListener("focusout", () => composing && composed(), true);

/** The field in which somebody writes, when it can be found again by its name. */
function fieldInUse(root: HTMLElement): { field: HTMLElement; path: string } | undefined {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement) || !field.matches(FIELDS)) return undefined;
  if (field.matches("[type=checkbox], [type=radio], [type=range]")) return undefined;
  const path = pathTo(field, root);
  return path ? { field, path } : undefined;
}

/** Whether the person writes where a draw would take the text away. */
export function wouldLoseText(root: HTMLElement): boolean {
  const field = document.activeElement;
  const writes = !!field && root.contains(field) && field.matches(FIELDS);
  return writes && !field.matches("[type=checkbox], [type=radio]") && !fieldInUse(root);
}

/** What a person's own typing sets, and a draw must leave alone. */
const OWN = new Set(["value", "contenteditable", "data-empty"]);

function takeAttributes(mine: Element, theirs: Element, own: ReadonlySet<string> | undefined): void {
  for (const { name } of [...mine.attributes])
    if (!theirs.hasAttribute(name) && !own?.has(name)) mine.removeAttribute(name);
  for (const { name, value } of theirs.attributes)
    if (mine.getAttribute(name) !== value && !own?.has(name)) mine.setAttribute(name, value);
}

/** Puts what surrounds the new element around the old one. */
function takeSurroundings(mine: Element, theirs: Element): void {
  const all = [...(theirs.parentNode?.childNodes ?? [])];
  const at = all.indexOf(theirs as ChildNode);
  while (mine.previousSibling) mine.previousSibling.remove();
  while (mine.nextSibling) mine.nextSibling.remove();
  mine.before(...all.slice(0, at));
  mine.after(...all.slice(at + 1));
}

/** Replaces all but the field in use. False when the new markup has no place like the one in which it stands. */
function drawAround(root: HTMLElement, next: DocumentFragment, field: HTMLElement, path: string): boolean {
  const twin = next.querySelector<HTMLElement>(path);
  const pairs: [Element, Element][] = [];
  let mine: Element | null = field;
  let theirs: Element | null = twin;
  while (mine && theirs && mine !== root && mine.tagName === theirs.tagName) {
    pairs.push([mine, theirs]);
    [mine, theirs] = [mine.parentElement, theirs.parentElement];
  }
  if (mine !== root || theirs || !twin) return false;
  // Half a syllable belongs to the person alone: what a colleague wrote shows with the next draw.
  if (field.matches(RECORD_FIELD) && !composing) followRecord(field, textIn(twin));
  for (const [old, fresh] of pairs) {
    takeAttributes(old, fresh, old === field ? OWN : undefined);
    takeSurroundings(old, fresh);
  }
  return true;
}

/** Gives an element its new content. False when that has to wait for a syllable: `again` is called after it. */
export function redraw(root: HTMLElement, content: Markup, again: () => void): boolean {
  const used = fieldInUse(root);
  const held = hold(root);
  // Where somebody had scrolled to is read before: without its frames, the page would have to be laid out for it.
  const drawn = keepFrames(root, content, (next) => {
    if (used && drawAround(root, next ?? fragmentOf(content), used.field, used.path)) return "around";
    if (composing && root.contains(document.activeElement)) return "later";
    if (next) root.replaceChildren(next);
    else fill(root, content);
    return "whole";
  });
  if (drawn === "later") waiting.add(again);
  else giveBack(root, held, drawn === "around" ? used?.field : undefined);
  return drawn !== "later";
}
