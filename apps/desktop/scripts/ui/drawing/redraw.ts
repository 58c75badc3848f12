import { $$, fragmentOf, moveTo } from "../../base/dom";
import type { Markup } from "../../base/html";
import {
  changingWords,
  followRecord,
  isInput,
  RECORD_FIELD,
  replaceWords,
  SWITCH,
  showRecord,
  textIn,
} from "../fields/field-text";
import { FIELDS, focusOnScreen, isStay, leaveFocus, orBusy, screenFocus, stayAt } from "../layers/focus";
import { followOpener } from "../layers/popup";

/**
 * Draws a screen or a sheet anew by changing only what differs. What stays the same keeps its focus, caret,
 * undo, scrolling, a playing video and a press in progress. Elements are matched by their names: whatever
 * shows another record needs that record's id in it, or it would stay scrolled where the last one was left. A
 * field that belongs to a record (`data-field`) shows what the record says. Of the other fields, those marked
 * `data-keep` keep what was typed into them, and the rest take the text of the markup.
 */

/** Attributes that make up an element's name: with another action or picture, it is another element. */
const NAMES = "id name src data-id data-field data-a data-chips data-route data-v data-k".split(" ");

/**
 * For this one draw, names for the field in use and all that is around it, so that it stays whatever comes or
 * goes beside it.
 */
const held = new Map<Node, string>();

const firstClass = (element: Element): string => /\S+/.exec(element.getAttribute("class") ?? "")?.[0] ?? "";

function nameOf(node: Node): string {
  const given = held.size ? held.get(node) : undefined;
  if (given || !(node instanceof Element)) return given ?? node.nodeName;
  let name = node.localName;
  for (const attribute of NAMES) {
    const value = node.getAttribute(attribute);
    if (value) name += ` ${attribute}=${value}`;
  }
  // A line of buttons that comes above a table must not be made out of the table.
  return name === node.localName ? `${name} ${firstClass(node)}` : name;
}

let composing = false;
const compose = ({ type }: Event): void => {
  composing = type === "compositionstart";
};
for (const type of ["compositionstart", "compositionend", "focusout"])
  document.addEventListener(type, compose, true);

/**
 * Attributes that change with what somebody types. A draw leaves them alone while that person is in the
 * field.
 */
const OWN = new Set(["value", "contenteditable", "data-empty", "list"]);

/**
 * Set by code on what stands on the page (the number of a row, whether more lies below, a form out of reach while it is
 * sent), and never in markup.
 */
const BY_CODE = new Set("aria-posinset aria-setsize aria-rowindex aria-rowcount data-more inert".split(" "));

function takeAttributes(mine: Element, theirs: Element, own: ReadonlySet<string> = BY_CODE): void {
  for (const name of mine.getAttributeNames())
    if (!theirs.hasAttribute(name) && !own.has(name) && !isStay(mine, name)) mine.removeAttribute(name);
  for (const { name, value } of theirs.attributes)
    if (mine.getAttribute(name) !== value && !own.has(name)) mine.setAttribute(name, value);
}

/** Whether somebody is choosing from a menu that was completed as they came: the markup has only the chosen line. */
const offers = (menu: HTMLSelectElement, value: string): boolean =>
  menu.hasAttribute("data-short") &&
  menu.contains(document.activeElement) &&
  [...menu.options].some((line) => line.value === value);

/** `isSame` says that both have the same markup: menus of a table are long, and hardly any of them changes. */
function takeField(mine: HTMLElement, theirs: HTMLElement, isSame: boolean): void {
  const isSwitch = theirs.matches(SWITCH);
  const inUse = mine === document.activeElement && !isSwitch && !theirs.matches("[type=range]");
  let text = textIn(mine);
  // Read before the lines of a menu move over: without them, the new menu has no choice.
  const now = textIn(theirs);
  const isTouched = !isInput(mine) || text !== mine.defaultValue;
  if (!isSame) takeAttributes(mine, theirs, inUse ? OWN : undefined);
  if (!isSame && mine instanceof HTMLSelectElement && !offers(mine, now)) {
    takeChildren(mine, theirs);
    // A line that comes or goes must not change which one is chosen.
    if (mine.value !== text) mine.value = text;
    if (mine.selectedIndex < 0) mine.value = text = now;
  }
  if (isSwitch) (mine as HTMLInputElement).checked = (theirs as HTMLInputElement).checked;
  else if (mine.matches(RECORD_FIELD)) {
    if (!inUse) showRecord(mine, now);
    // Half a syllable belongs to the person alone: what a colleague wrote shows with the next draw.
    else if (!composing) followRecord(mine, now);
  } else if (isInput(mine) || mine instanceof HTMLSelectElement) {
    // A text area has its own text between its tags. Left as it was, the next draw would take the field for
    // written in.
    if (isInput(mine) && !inUse && mine.defaultValue !== now) mine.defaultValue = now;
    const next = inUse || (mine.hasAttribute("data-keep") && isTouched) ? text : now;
    if (mine.value !== next) mine.value = next;
  } else if (!inUse) takeContent(mine, theirs);
}

/** What code fills, such as the place of a player, is left to it: `data-own` says so. */
const takeContent = (mine: Element, theirs: Node): void =>
  void (mine.hasAttribute("data-own") || takeChildren(mine, theirs));

/** Elements that draws leave alone for now, each with its latest markup. */
const still = new Map<Node, Node | undefined>();
export const holdStill = (element: Element): void => void still.set(element, undefined);
export function letDraw(element: Element): void {
  const now = still.get(element);
  still.delete(element);
  if (now) take(element, now);
}

const isField = (node: Node): node is HTMLElement => node instanceof Element && node.matches(FIELDS);

function take(mine: Node, theirs: Node): void {
  if (still.has(mine)) still.set(mine, theirs);
  else if (isField(mine) && isField(theirs)) takeField(mine, theirs, mine.isEqualNode(theirs));
  // Most of a screen is as it was, and the browser sees that at a glance. Only what was typed is not in the markup.
  else if (mine.isEqualNode(theirs)) {
    const fields = mine instanceof Element ? $$(FIELDS, mine) : [];
    const now = fields.length ? $$(FIELDS, theirs as Element) : [];
    for (const [at, field] of fields.entries()) takeField(field, now[at] ?? field, true);
  } else if (mine instanceof Element) {
    takeAttributes(mine, theirs as Element);
    takeContent(mine, theirs);
  } else if (mine.nodeValue !== theirs.nodeValue) replaceWords(mine as Text, theirs.nodeValue ?? "");
}

/**
 * A field that is left saves and may draw, which must not happen in the middle of a draw. So the element with
 * the focus is removed last.
 */
const leaving = new Set<Element>();
function remove(element: Element): void {
  if (!element.contains(document.activeElement)) element.remove();
  else {
    leaving.add(element);
    moveTo(element.parentNode as Node, element, null);
  }
}

/** The next element, past the words before it. */
function elementFrom(node: Node | null): Node | null {
  let at = node;
  while (at && !(at instanceof Element)) at = at.nextSibling;
  return at;
}

function drop(node: ChildNode): ChildNode | null {
  const next = node.nextSibling;
  node.remove();
  return next;
}

function takeChildren(mine: Node, theirs: Node): void {
  let at = mine.firstChild;
  let next = theirs.firstChild;
  while (at && next && nameOf(at) === nameOf(next)) {
    take(at, next);
    at = at.nextSibling;
    next = next.nextSibling;
  }
  if (!at && !next) return;
  // From here on something has come, gone or moved.
  const old = new Map<string, Element[]>();
  for (let one = elementFrom(at); one; one = elementFrom(one.nextSibling)) {
    const name = nameOf(one);
    const alike = old.get(name);
    if (alike) alike.push(one as Element);
    else old.set(name, [one as Element]);
  }
  const pairs: [ChildNode, Element | undefined][] = [];
  for (; next; next = next.nextSibling)
    pairs.push([next, next instanceof Element ? old.get(nameOf(next))?.shift() : undefined]);
  // Removed first: otherwise everything behind would have to be moved past them.
  for (const one of [...old.values()].flat()) {
    if (one === at) at = at.nextSibling;
    remove(one);
  }
  for (const [fresh, twin] of pairs) {
    let same: Node | null | undefined = twin;
    if (!(fresh instanceof Element)) same = at?.nodeType === fresh.nodeType ? at : undefined;
    else if (twin && elementFrom(at) === twin) while (at && at !== twin) at = drop(at);
    if (!same) mine.insertBefore(fresh, at);
    else if (same === at) at = at.nextSibling;
    else moveTo(mine, same, at);
    if (same) take(same, fresh);
  }
  while (at) at = leaving.has(at as Element) ? at.nextSibling : drop(at);
}

/** Its name, and that of the record or the row of choices in which it stands. */
function fullName(element: Element): string {
  const around = element.parentElement?.closest("[data-id], [data-chips]");
  return nameOf(element) + (around ? nameOf(around) : "");
}
/** Of all fields of a table, the browser finds those of one column soonest. */
function selectorOf(element: Element): string {
  const named = NAMES.filter((name) => element.getAttribute(name));
  return (
    element.localName +
    named.map((name) => `[${name}="${CSS.escape(element.getAttribute(name) ?? "")}"]`).join("")
  );
}
const called = (name: string, selector: string, root: ParentNode): HTMLElement[] =>
  $$(selector, root).filter((one) => fullName(one) === name);

/** Gives the field in use, and all that is around it, the same names in the old and in the new markup. */
function holdField(root: HTMLElement, next: DocumentFragment): void {
  const field = document.activeElement;
  if (!field?.matches(FIELDS) || !root.contains(field)) return;
  let mine: Element | null = field;
  const [name, selector] = [fullName(field), selectorOf(field)];
  const alike = (within: ParentNode) => called(name, selector, within);
  // The third of several goes on as the third.
  let theirs: Element | null = alike(next)[alike(root).indexOf(field as HTMLElement)] ?? null;
  const pairs: Element[][] = [];
  while (mine && theirs && mine !== root && mine.localName === theirs.localName) {
    pairs.push([mine, theirs]);
    [mine, theirs] = [mine.parentElement, theirs.parentElement];
  }
  if (mine === root && !theirs)
    for (const [at, pair] of pairs.entries()) for (const one of pair) held.set(one, `held ${at}`);
}

const listOf = (element: Element): Element | null => element.closest("ul, ol, tbody");

/** The names of the rows or cards after and before an element's own: a press there only opens them. */
function neighbours(element: Element): HTMLElement[] {
  const row = element.closest("li, tr, .cards > *");
  return [row?.nextElementSibling, row?.previousElementSibling].flatMap(
    (other) => (other && $$("button", other).find(({ textContent }) => textContent?.trim())) ?? [],
  );
}

/** Leads the keyboard on when what had the focus goes with a draw. */
function holdFocus(root: HTMLElement): () => void {
  const { activeElement } = document;
  const there = orBusy(root.contains(activeElement) ? activeElement : screenFocus(), root);
  // Choosing by keyboard, the focus is on a line of the menu still.
  const had = there?.closest("select") ?? there;
  if (!(had instanceof HTMLElement) || had === root || !root.contains(had)) return () => {};
  const [name, selector] = [fullName(had), selectorOf(had)];
  const list = listOf(had);
  const beside = neighbours(had);
  const around: HTMLElement[] = [];
  for (let box = had.parentElement; box && box !== root; box = box.parentElement) around.push(box);
  return () => {
    if (had.isConnected) {
      if (document.activeElement === document.body) focusOnScreen(had);
      return;
    }
    const twins = called(name, selector, root);
    const now = [...twins, ...beside].filter((one) => one.isConnected && one.tabIndex >= 0);
    // A finished task moves to another list, out of sight, while the person goes on with the next one.
    const next = now.find((one) => listOf(one) === list) ?? now[0];
    if (next) focusOnScreen(next);
    else if (document.activeElement === document.body) stayAt(around.find((box) => box.isConnected) ?? root);
  };
}

/** Gives an element its new content. `complete` puts into it what no markup of a screen has. */
export function redraw(
  root: HTMLElement | null,
  content: Markup,
  complete?: (next: DocumentFragment) => void,
): void {
  if (!root) return;
  const next = fragmentOf(content);
  complete?.(next);
  const giveFocus = holdFocus(root);
  holdField(root, next);
  try {
    changingWords(() => takeChildren(root, next));
  } finally {
    held.clear();
  }
  if (leaving.size) {
    // A draw that begins as the field is left must not take these elements for a part of the screen.
    const gone = [...leaving];
    leaving.clear();
    for (const one of gone) held.set(one, "leaving");
    leaveFocus();
    for (const one of gone) one.remove();
    held.clear();
  }
  giveFocus();
  followOpener();
}
