import { $$, onceLaidOut } from "../base/dom";
import { isInput, isSwitch } from "../ui/fields/field-text";

const CAN_SCROLL = 6;
const AT_END = 4;
const REST_MS = 160;

const below = (box: Element): number => box.scrollHeight - box.clientHeight - box.scrollTop;

function mark(box: Element, more: boolean): void {
  for (const element of [box, box.closest(".scrollwrap")]) element?.toggleAttribute("data-more", more);
}

/** Shows at each scrolling box of a screen whether more lies below. */
export function markScrollables(root: ParentNode = document): void {
  onceLaidOut(() => {
    const boxes = $$(".vscroll", root).map((box) => {
      const scrolls = box.scrollHeight > box.clientHeight + CAN_SCROLL;
      return { box, more: scrolls && below(box) > AT_END };
    });
    return () => {
      for (const { box, more } of boxes) mark(box, more);
    };
  });
}

/** Endless drawings rest while somebody writes. Asked by `:has`, the browser would go through the screen at each draw. */
function restWhileWriting(): void {
  for (const way of ["focusin", "focusout"])
    document.addEventListener(way, ({ target, type }) => {
      const writes = type === "focusin" && isInput(target as Element) && !isSwitch(target as Element);
      document.body.classList.toggle("writes", writes);
    });
}

/** Binds scrolling to the page, once: fades follow it, and endless drawings rest while it lasts. */
export function installScrolling(): void {
  restWhileWriting();
  let resting = 0;
  document.addEventListener(
    "scroll",
    ({ target }) => {
      document.body.classList.add("scrolling");
      clearTimeout(resting);
      resting = window.setTimeout(() => document.body.classList.remove("scrolling"), REST_MS);
      if (target instanceof Element && target.matches(".vscroll")) mark(target, below(target) > AT_END);
    },
    { capture: true, passive: true },
  );
}
