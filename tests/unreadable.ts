interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/**
 * Runs in the page: names what nobody can read at a place as it stands. That is a number or a button's words that are
 * cut off, and texts that lie on each other. What stands in the records may be shortened: it is a name.
 */
export function unreadable(place: Element, records: object): string[] {
  const styles = new Map<Element, CSSStyleDeclaration>();
  const styleOf = (element: Element) => {
    const style = styles.get(element) ?? getComputedStyle(element);
    styles.set(element, style);
    return style;
  };
  const isShown = (element: Element) =>
    !element.closest(".unseen, select") &&
    element.checkVisibility({ visibilityProperty: true, opacityProperty: true, contentVisibilityAuto: true });
  const inside = (element: Element): Box => {
    const { left, right, top, bottom } = element.getBoundingClientRect();
    const { paddingLeft, paddingRight } = styleOf(element);
    return {
      left: left + Number.parseFloat(paddingLeft),
      right: right - Number.parseFloat(paddingRight),
      top,
      bottom,
    };
  };
  /** Letters stand in the middle of their line: its rims may reach into the neighbours'. */
  const inked = ({ left, right, top, bottom }: Box): Box => {
    const rim = (bottom - top) / 5;
    return { left: left + 1, right: right - 1, top: top + rim, bottom: bottom - rim };
  };
  const common = (one: Box, other: Box): Box => ({
    left: Math.max(one.left, other.left),
    right: Math.min(one.right, other.right),
    top: Math.max(one.top, other.top),
    bottom: Math.min(one.bottom, other.bottom),
  });

  const texts: { words: string; element: Element; lines: Box[]; text?: Node }[] = [];
  const walker = document.createTreeWalker(place, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  while (walker.nextNode()) {
    const element = walker.currentNode.parentElement;
    const words = walker.currentNode.textContent?.trim() ?? "";
    if (!element || !/[\p{L}\p{N}]/u.test(words) || !isShown(element)) continue;
    const text = walker.currentNode;
    range.selectNodeContents(text);
    texts.push({ words, element, lines: [...range.getClientRects()].map(inked), text });
  }
  const FIELDS = "textarea, input:not([type=checkbox], [type=radio], [type=range], [type=file])";
  for (const field of place.querySelectorAll<HTMLInputElement>(FIELDS)) {
    const words = field.value || field.placeholder;
    if (words && isShown(field)) texts.push({ words, element: field, lines: [inked(inside(field))] });
  }

  /** What the boxes around a text leave of it, up to one that can be scrolled or, if given, that holds the other too. */
  const shown = (line: Box, element: Element, other?: Element): Box => {
    let rest = line;
    for (
      let box: Element | null = element;
      box && box !== place && !(other && box.contains(other));
      box = box.parentElement
    ) {
      const { overflowX, overflowY, textOverflow, display } = styleOf(box);
      if (overflowX === "visible" || display === "inline") continue;
      if (!other && /auto|scroll/.test(overflowX + overflowY)) break;
      rest = common(rest, textOverflow === "ellipsis" ? inside(box) : box.getBoundingClientRect());
    }
    return rest;
  };
  const isCut = (line: Box, element: Element) => {
    const { left, right, top, bottom } = shown(line, element);
    // What lies below the edge altogether is left out on purpose.
    return top < bottom && (left > line.left || right < line.right || top > line.top || bottom < line.bottom);
  };
  const isNumber = (words: string) => {
    const digits = words.match(/\d/g)?.length ?? 0;
    return digits > 0 && digits >= (words.match(/\p{L}/gu)?.length ?? 0);
  };
  let names: string[] | undefined;
  const isNamed = (words: string, part = "") => {
    const gather = (value: unknown): string[] =>
      typeof value === "string" ? [value.trim()] : Object.values(value ?? {}).flatMap(gather);
    names ??= [...new Set(gather(records))].filter(({ length }) => length > 2);
    return names.some((name) => name !== part && name.includes(part) && words.includes(name));
  };
  /** Of a date after a long name, "2026-1…" may be left: another number. */
  const isHalf = (text: Node, element: Element, { 0: digits, index }: RegExpExecArray) => {
    range.setStart(text, index);
    range.setEnd(text, index + digits.length);
    const number = range.getBoundingClientRect();
    const { right } = shown(number, element);
    // The dots themselves take the place of a letter.
    return right < number.right - 1 && right > number.left + 12;
  };
  const faults = new Set<string>();
  for (const { words, element, lines, text } of texts) {
    const isLost = text
      ? lines.some((line) => isCut(line, element))
      : element.matches("input") && element.scrollWidth > element.clientWidth + 1;
    if (!isLost) continue;
    if (isNumber(words) || (text && element.closest("button, .btn, .tag") && !isNamed(words)))
      faults.add(`"${words}" is cut off`);
    for (const number of text?.textContent?.matchAll(/\d[\d.,:-]*/g) ?? [])
      if (text && isHalf(text, element, number) && !isNamed(words, number[0]))
        faults.add(`${number[0]} in "${words}" is cut off`);
  }

  /** Heads and feet that keep their place lie on what passes beneath them. */
  const isAbove = (element: Element, other: Element): boolean => {
    for (let box: Element | null = element; box && !box.contains(other); box = box.parentElement)
      if (/sticky|fixed/.test(styleOf(box).position)) return true;
    return false;
  };
  const lines = texts
    .flatMap(({ lines, ...text }) => lines.map((box) => ({ ...text, box })))
    .sort((one, other) => one.box.top - other.box.top);
  for (const [at, one] of lines.entries())
    for (const other of lines.slice(at + 1)) {
      if (other.box.top >= one.box.bottom) break;
      if (one.element === other.element) continue;
      const { left, right, top, bottom } = common(
        shown(one.box, one.element, other.element),
        shown(other.box, other.element, one.element),
      );
      if (right - left < 1 || bottom - top < 1) continue;
      if (!isAbove(one.element, other.element) && !isAbove(other.element, one.element))
        faults.add(`"${one.words}" and "${other.words}" lie on each other`);
    }
  return [...faults];
}
