/** Fields of paper and cells of tables: they show a record, and each letter goes into it. */
export const RECORD_FIELD = "[data-field]";

/** Hears of all fields of records in `root`, those that are drawn later as well. */
export const onRecordFields = <E extends Event>(
  root: HTMLElement,
  name: string,
  run: (field: HTMLElement, event: E) => void,
  signal: AbortSignal | undefined,
): void =>
  root.addEventListener(
    name,
    (event) => {
      const field = event.target instanceof Element && event.target.closest<HTMLElement>(RECORD_FIELD);
      if (field && root.contains(field)) run(field, event as E);
    },
    { signal },
  );

type Input = HTMLInputElement | HTMLTextAreaElement;
export const isInput = (field: Element): field is Input =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;

/** Ticked, not written in. */
export const SWITCH = "[type=checkbox], [type=radio]";
export const isSwitch = (field: Element): field is HTMLInputElement => field.matches(SWITCH);

/** Text and line breaks, as they stand there. */
function textOf(root: Node): string {
  let text = "";
  const parts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  for (let part = parts.nextNode(); part; part = parts.nextNode())
    text += part instanceof Text ? part.data : part instanceof HTMLBRElement ? "\n" : "";
  return text;
}

/**
 * What stands in a field. Editable text ends with a line break that only makes its last, empty line visible, and one
 * that was emptied keeps a break of its own: neither was written by anybody.
 */
export function textIn(field: Element): string {
  if (isSwitch(field)) return field.checked ? "true" : "";
  if (isInput(field) || field instanceof HTMLSelectElement) return field.value;
  const text = textOf(field).replace(/\n$/, "");
  return field.ariaMultiLine === "true" ? text : text.replace(/\s*\n\s*/g, " ");
}

/** The same the other way round, or the last break would be missing as soon as it is read again. */
export const withLastLine = (text: string): string => (text.endsWith("\n") ? `${text}\n` : text);

/**
 * What each field last showed of its record. Where the record says otherwise by now, the next letter would
 * replace a colleague's words that nobody here has seen.
 */
const seen = new WeakMap<Element, string>();
export const lastSeen = (field: Element): string | undefined => seen.get(field);
export const rememberSeen = (field: Element, text: string): void => void seen.set(field, text);

/** How many letters are the same from there on, at most so many, forwards (1) or backwards (-1). */
function alike(old: string, at: number, now: string, to: number, step: 1 | -1, most: number): number {
  let count = 0;
  while (count < most && old[at + count * step] === now[to + count * step]) count++;
  return count;
}

/** Letters around a caret by which its place is known again. */
const AROUND = 40;

interface Change {
  from: number;
  to: number;
  fresh: string;
  /** Where a caret stands afterwards. */
  caret(at: number): number;
}

/** What to replace, so that all around it stays. */
function change(old: string, now: string): Change {
  const shorter = Math.min(old.length, now.length);
  const from = alike(old, 0, now, 0, 1, shorter);
  const tail = alike(old, old.length - 1, now, now.length - 1, -1, shorter - from);
  const [to, end] = [old.length - tail, now.length - tail];
  const caret = (at: number): number => {
    if (at <= from) return at;
    if (at >= to) return at + end - to;
    // Something has changed on either side: the same words still stand around it.
    const known = (place: number) =>
      alike(old, at - 1, now, place - 1, -1, AROUND) + alike(old, at, now, place, 1, AROUND);
    let best = from;
    for (let place = from; place <= end; place++) if (known(place) >= known(best)) best = place;
    return best;
  };
  return { from, to, fresh: now.slice(from, end), caret };
}

/** Where a caret stands once others have written around it. */
export const caretAfter = (old: string, now: string, at: number): number => change(old, now).caret(at);

/** The texts in which the caret or the ends of what is marked stand. */
let marked: readonly (Node | null)[] | undefined;

/**
 * Does work that changes many texts. Asking where the caret is makes the browser lay out all that has changed so far:
 * once, before the first of them, is enough.
 */
export function changingWords(work: () => void): void {
  // Part of a larger draw, which has asked.
  if (marked) {
    work();
    return;
  }
  const { anchorNode = null, focusNode = null } = getSelection() ?? {};
  marked = [anchorNode, focusNode];
  try {
    work();
  } finally {
    marked = undefined;
  }
}

/** Other words in the same text: what is marked in it, and the caret, stay between the letters where they were. */
export function replaceWords(text: Text, now: string): void {
  if (marked && !marked.includes(text)) {
    text.data = now;
    return;
  }
  const selection = getSelection();
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
  const { from, to, fresh, caret } = change(text.data, now);
  text.replaceData(from, to - from, fresh);
  if (!anchorNode || !focusNode || (anchorNode !== text && focusNode !== text)) return;
  const place = (node: Node, at: number): [Node, number] => [node, node === text ? caret(at) : at];
  selection?.setBaseAndExtent(...place(anchorNode, anchorOffset), ...place(focusNode, focusOffset));
}

/**
 * Puts other words into editable text, around the caret. They get a text of their own: the browser's undo goes by the
 * places of letters, and would take a colleague's out of the old one. Beside that, what was typed can still be taken back.
 */
function showOnPaper(field: HTMLElement, now: string): void {
  const old = textOf(field);
  const { from, to, fresh, caret } = change(old, now);
  if (old && (to === 0 || from === old.length)) {
    field[to ? "append" : "prepend"](fresh);
    return;
  }
  const { anchorNode, anchorOffset, focusNode, focusOffset } = getSelection() ?? {};
  const placeOf = (node: Node | null = null, at = 0): number => {
    const before = new Range();
    before.selectNodeContents(field);
    if (node && field.contains(node)) before.setEnd(node, at);
    return caret(textOf(before.cloneContents()).length);
  };
  const [anchor, focus] = [placeOf(anchorNode, anchorOffset), placeOf(focusNode, focusOffset)];
  const text = new Text(now);
  field.replaceChildren(text);
  getSelection()?.setBaseAndExtent(text, anchor, text, focus);
}

function showAround(field: HTMLElement, now: string): void {
  if (!isInput(field)) showOnPaper(field, withLastLine(now));
  // Dates and the like have no caret.
  else if (field.selectionStart === null) field.value = now;
  else {
    const { selectionStart, selectionEnd, value } = field;
    const { from, to, fresh, caret } = change(value, now);
    field.setRangeText(fresh, from, to);
    field.setSelectionRange(caret(selectionStart), caret(selectionEnd ?? selectionStart));
  }
}

/** A colleague has written into the field in which the caret rests. `now` is what the record says. */
export function followRecord(field: HTMLElement, now: string): void {
  const before = seen.get(field) ?? textIn(field);
  seen.set(field, now);
  if (before === now || textIn(field) === now) return;
  if (field instanceof HTMLSelectElement) field.value = now;
  else showAround(field, now);
}

/**
 * Words that nobody typed, by the fields that got them: whether typing came last there, and how many of the browser's steps
 * have passed over them.
 */
const given = new WeakMap<Element, { words: string; isTyped: boolean; passed: number }>();

/** Puts other words into a field in which nobody writes. */
export function showWords(field: HTMLElement, now: string): void {
  if (textIn(field) === now) return;
  if (isInput(field) || field instanceof HTMLSelectElement) field.value = now;
  else field.textContent = withLastLine(now);
  given.set(field, { words: now, isTyped: false, passed: given.get(field)?.passed ?? 0 });
}

/** A field in which nobody writes shows what its record says. */
export function showRecord(field: HTMLElement, now: string): void {
  seen.delete(field);
  showWords(field, now);
}

const isStep = ({ inputType }: InputEvent): boolean => /^history/.test(inputType);

// Only what has changed something can be taken back: a Backspace in front of all letters has not.
window.addEventListener(
  "input",
  (event) => {
    const last = event.target instanceof Element && given.get(event.target);
    if (last && !isStep(event)) Object.assign(last, { isTyped: true, passed: 0 });
  },
  true,
);

/**
 * Taking back what was typed before such words came, the browser would write older ones beside them: where 0 gave way to
 * "5만", which became 50000, that makes 500000. Out of reach, they stay as they are, and their record is not written.
 */
window.addEventListener("beforeinput", (event) => {
  const { target, inputType, defaultPrevented } = event;
  const last = target instanceof HTMLElement && given.get(target);
  if (!last || defaultPrevented || !isStep(event)) return;
  const isOld = !last.isTyped && textIn(target) === last.words;
  const isBack = inputType === "historyUndo";
  last.isTyped = false;
  if (isOld && (isBack || last.passed)) {
    last.passed += isBack ? 1 : -1;
    // The same step, taken at once: the browser's own may not follow, and the field would stay out of reach.
    event.preventDefault();
    const hush = (input: Event): void => input.stopPropagation();
    target.addEventListener("input", hush);
    target.inert = true;
    document.execCommand(isBack ? "undo" : "redo");
    target.inert = false;
    target.removeEventListener("input", hush);
  }
});
