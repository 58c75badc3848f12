import { $$, fill, write } from "../../../base/dom";
import { html, type Markup, raw } from "../../../base/html";
import { S } from "../../../core/store";
import { CT_HOLE } from "../../../domain/contracts/holes";
import { caretAfter } from "../../../ui/fields/field-text";
import { cleanWording } from "../wording";
import { pastedWording, unwrap } from "./pasted";

/** Wording that is written as a whole: its holes stand in it as pills, each of which is one letter to the caret. */

declare module "../../../core/store" {
  interface UiState {
    /** Where the caret was left in a wording. */
    ctCaret?: { wording: string; from: number; to: number; letters: string };
  }
}

/** What a pill says. */
interface Pill {
  text: string;
  /** More classes: "empty". */
  look?: string;
  /** Pressed, it asks for its value. */
  asks?: boolean;
}
export type Pills = (key: string) => Pill;

const lookOf = ({ look, asks }: Pill): string => ["ct-pill", look, asks && "asks"].filter(Boolean).join(" ");

/** A pill that can be pressed has a name, so that the focus finds back to it. */
function pillMarkup(key: string, pill: Pill, name = ""): Markup {
  const press = pill.asks && html` role="button" tabindex="0"${name && html` id="${name}"`}`;
  return html`<span class="${lookOf(pill)}" contenteditable="false" data-hole="${key}"${press}>${pill.text}</span>`;
}

function withPills(wording: string, pills: Pills): Markup {
  let count = 0;
  const pill = (_: string, key: string): string => pillMarkup(key, pills(key), `ct-pill-${count++}`).text;
  // Cleaned just before; pills escape what they say.
  return raw(cleanWording(wording).text.replace(CT_HOLE, pill));
}

const nameOf = (id: string): string => `wording-${id}`;

export const surface = (id: string, wording: string, pills: Pills): Markup =>
  html`<div class="ct-write" contenteditable="true" tabindex="0" spellcheck="false" role="textbox" aria-multiline="true" aria-label="계약서 글" id="${nameOf(id)}" data-own>${withPills(wording, pills)}</div>`;

/** What stands there, with its holes as they are stored. */
function wordingIn(written: HTMLElement): string {
  const copy = written.cloneNode(true) as HTMLElement;
  for (const pill of $$("[data-hole]", copy)) pill.replaceWith(`{{${pill.dataset.hole}}}`);
  // What the browser puts around text that it moves says nothing by itself.
  for (const span of $$("span:not([class])", copy)) unwrap(span);
  // At the end of a line the browser writes a blank that never breaks, and forgets it there.
  return cleanWording(copy.innerHTML).text.replace(/(?<=[^\s>;])&nbsp;(?=[^\s<&])/g, " ");
}

/** Text as the caret passes it: a pill, and the beginning of a paragraph, is one letter. */
function lettersOf(content: DocumentFragment): string {
  for (const pill of $$("[data-hole]", content)) pill.replaceChildren();
  const box = document.createElement("div");
  box.append(content);
  return box.innerHTML.replace(/<\/[^>]*>/g, "").replace(/<[^>]*>|&\w+;/g, "\n");
}

function lettersTo(written: HTMLElement, ...end: [node: Node, offset: number]): string {
  const range = new Range();
  range.setStart(written, 0);
  range.setEnd(...end);
  return lettersOf(range.cloneContents());
}
const allLetters = (written: HTMLElement): string => lettersTo(written, written, written.childNodes.length);

function pointAt(written: HTMLElement, count: number): [Node, number] {
  const parts = document.createTreeWalker(written, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, (node) =>
    node.parentElement?.closest("[data-hole]") ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
  );
  let left = count;
  let last: [Node, number] = [written, 0];
  for (let part = parts.nextNode(); part; part = parts.nextNode()) {
    if (part instanceof Text) {
      if (left <= part.length) return [part, left];
      left -= part.length;
      last = [part, part.length];
    } else if (left === 0) return last;
    else {
      left--;
      const at = [...(part.parentNode?.childNodes ?? [])].indexOf(part as ChildNode);
      const isWhole = (part as Element).matches("br, [data-hole]");
      last = isWhole && part.parentNode ? [part.parentNode, at + 1] : [part, 0];
    }
  }
  return last;
}

/** What is marked within the wording, if anything is. */
function rangeIn(written: HTMLElement): Range | undefined {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  return range && written.contains(range.commonAncestorContainer) ? range : undefined;
}

function keepCaret(written: HTMLElement): void {
  const range = rangeIn(written);
  if (!range) return;
  const from = lettersTo(written, range.startContainer, range.startOffset).length;
  const to = range.collapsed ? from : lettersTo(written, range.endContainer, range.endOffset).length;
  S.ctCaret = { wording: written.id, from, to, letters: allLetters(written) };
}

function giveCaretBack(written: HTMLElement): void {
  const caret = S.ctCaret;
  if (!caret || caret.wording !== written.id) return;
  const now = allLetters(written);
  const point = (place: number) => pointAt(written, caretAfter(caret.letters, now, place));
  getSelection()?.setBaseAndExtent(...point(caret.from), ...point(caret.to));
}

function caretBeside(pill: Element, isAfter = true): void {
  const around = pill.parentNode;
  if (around)
    getSelection()?.collapse(around, [...around.childNodes].indexOf(pill as ChildNode) + Number(isAfter));
}

const LINES = "p, h1, h2, h3, li, td, th, div";
const closest = (node: Node | null | undefined, what: string): Element | null | undefined =>
  (node instanceof Element ? node : node?.parentElement)?.closest(what);

/**
 * What is typed while the caret is within a pill goes nowhere. A press there, or past a line that ends with one, leads
 * to its nearer side.
 */
function leavePill({ clientX }: MouseEvent): void {
  const { anchorNode, focusNode } = getSelection() ?? {};
  const pill = closest(anchorNode, "[data-hole]");
  if (!pill?.contains(focusNode ?? null)) return;
  const { left, width } = pill.getBoundingClientRect();
  caretBeside(pill, clientX > left + width / 2);
}

/** Behind a pill that ends a paragraph, the browser would take the end of the line for the next paragraph. */
function toLineEnd(isMarking: boolean): void {
  const selection = getSelection();
  const line = closest(selection?.focusNode, LINES);
  selection?.modify(isMarking ? "extend" : "move", "forward", "lineboundary");
  if (!selection || !line || line.contains(selection.focusNode)) return;
  if (isMarking) selection.extend(line, line.childNodes.length);
  else selection.collapse(line, line.childNodes.length);
}

/**
 * Puts markup where the caret is, or in the place of what is marked, by the browser's own way, so that it can be
 * undone. Closed from the start, a pill at the edge of a paragraph would end up outside it.
 */
function insert(written: HTMLElement, content: Markup): void {
  const made = document.createElement("template");
  fill(made, content);
  const pills = $$("[data-hole]", made.content).map((pill) => pill.cloneNode() as HTMLElement);
  for (const pill of $$("[data-hole]", made.content)) pill.removeAttribute("contenteditable");
  document.execCommand("insertHTML", false, made.innerHTML);
  const selection = getSelection();
  const around = selection?.anchorNode?.parentElement?.closest("span") ?? null;
  const open = $$("[data-hole]:not([contenteditable])", written);
  // At the end of a paragraph the browser keeps no more of a pill than its text.
  const found = open.length || !around ? open : [around];
  for (const [at, pill] of found.entries())
    for (const { name, value } of pills[at]?.attributes ?? []) pill.setAttribute(name, value);
  const last = selection?.anchorNode?.parentElement?.closest("[data-hole]");
  if (last) caretBeside(last);
  written.dispatchEvent(new InputEvent("input"));
}

/** False when the caret is not in the wording. */
export function insertPill(written: HTMLElement | null, key: string, pill: Pill): boolean {
  if (!written || !rangeIn(written)) return false;
  written.focus({ preventScroll: true });
  insert(written, pillMarkup(key, pill));
  return true;
}

/** Below a heading people go on with its text. */
function leaveHeading(): void {
  const line = closest(getSelection()?.anchorNode, ".ct-a, .ct-b");
  if (line && !line.textContent) line.className = "ct-p";
}

export interface Wording {
  id: string;
  /** The wording as it is now, a colleague's changes included. */
  read(): string;
  /** Each letter. `seen` is what the person had before them. */
  write(text: string, seen: string): void;
  pills: Pills;
  /** A pill that asks for its value was pressed. */
  press?(key: string): void;
}

/** What each surface last showed. */
const shown = new WeakMap<Element, string>();
let composing = false;

/** What surrounds a wording in use may be drawn at any time; the wording itself takes over what is new by itself. */
function follow(written: HTMLElement, { read, pills }: Wording): void {
  const now = read();
  const before = shown.get(written);
  if (before === undefined) shown.set(written, now);
  else if (before !== now) {
    // Half a syllable is the person's own; the next draw brings the colleague's words.
    if (composing) return;
    const isIn = written.contains(document.activeElement);
    if (isIn) keepCaret(written);
    // All of it new, as on other paper: undo would take a colleague's letters out of the text that stays.
    fill(written, withPills(now, pills));
    if (isIn) giveCaretBack(written);
    shown.set(written, now);
  } else
    for (const pill of $$("[data-hole]", written)) {
      const next = pills(pill.dataset.hole ?? "");
      if (pill.textContent !== next.text) write(pill, next.text);
      if (pill.className !== lookOf(next)) pill.className = lookOf(next);
    }
}

export function wireWording(written: HTMLElement, wording: Wording, signal: AbortSignal): void {
  follow(written, wording);
  const on = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    run: (event: HTMLElementEventMap[Name]) => void,
  ): void => written.addEventListener(name, run, { signal });

  const take = (): void => {
    const text = wordingIn(written);
    const seen = shown.get(written) ?? text;
    shown.set(written, text);
    wording.write(text, seen);
  };
  on("compositionstart", () => {
    composing = true;
  });
  on("compositionend", () => {
    composing = false;
  });
  document.execCommand("defaultParagraphSeparator", false, "p");
  on("input", (event) => {
    if ((event as InputEvent).inputType === "insertParagraph") leaveHeading();
    // Joining two paragraphs, the browser writes down how the second one looked.
    if (!composing) for (const styled of $$("[style]", written)) styled.removeAttribute("style");
    take();
  });
  on("beforeinput", (event) => {
    const { inputType, dataTransfer } = event;
    if (!dataTransfer || !/^insertFrom(?:Paste|Drop)/.test(inputType)) return;
    event.preventDefault();
    const [place] = event.getTargetRanges();
    if (place && inputType === "insertFromDrop")
      getSelection()?.setBaseAndExtent(
        place.startContainer,
        place.startOffset,
        place.endContainer,
        place.endOffset,
      );
    const markup = dataTransfer.getData("text/html");
    const text = dataTransfer.getData("text/plain");
    insert(written, withPills(pastedWording(markup, text), wording.pills));
  });
  on("focusout", () => keepCaret(written));
  on("focusin", ({ target }) => {
    if (target === written) giveCaretBack(written);
  });
  const pillAt = ({ target }: Event) => (target as Element).closest<HTMLElement>(".ct-pill.asks");
  // The caret stays in its sentence.
  on("mousedown", (event) => pillAt(event) && event.preventDefault());
  on("click", (event) => {
    const key = pillAt(event)?.dataset.hole;
    if (key) wording.press?.(key);
    else leavePill(event);
  });
  on("keydown", (event) => {
    const { key, shiftKey, ctrlKey, metaKey, altKey, isComposing } = event;
    if (key !== "End" || ctrlKey || metaKey || altKey || isComposing) return;
    event.preventDefault();
    toLineEnd(shiftKey);
  });
  on("keydown", (event) => {
    const pill = pillAt(event);
    if (!pill || !["Enter", " "].includes(event.key)) return;
    event.preventDefault();
    pill.click();
  });
}
