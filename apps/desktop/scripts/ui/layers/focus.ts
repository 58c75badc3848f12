import { $, $$ } from "../../base/dom";

/** Where people write or choose: keys and drags there belong to the field. */
export const FIELDS = "input, textarea, select, [contenteditable]:not([contenteditable=false])";
export const writing = (): boolean => !!document.activeElement?.closest(FIELDS);

const REACHABLE = `:is(a[href], button, ${FIELDS}, [tabindex]):not(:disabled, [tabindex="-1"])`;

/** What Tab reaches within an element, in order. */
export const reachable = (root: ParentNode): HTMLElement[] =>
  $$(REACHABLE, root).filter((element) => element.checkVisibility());

const holders: { box: HTMLElement; before: Element | null }[] = [];

/** Whether this dialog lies on top, and Tab stays in it. */
export const hasKeys = (box: HTMLElement): boolean => holders.at(-1)?.box === box;

/** A button out of reach while its work runs has lost the focus, but the person is still there. */
export const orBusy = (now: Element | null, root: ParentNode = document): Element | null =>
  now === document.body ? ($("[aria-busy=true]", root) ?? now) : now;

/** Leaves whatever has the focus, so that it is finished with and may go. */
export function leaveFocus(): void {
  const now = document.activeElement as HTMLElement | null;
  now?.blur();
  if (!now?.matches("input") || document.activeElement !== now) return;
  // On the calendar's button in a date field, the browser passes that over.
  const view = $("#view");
  view?.focus({ preventScroll: true });
  view?.blur();
}

/** What has the focus on the screen or, while a dialog is open, gets it back from there. */
export const screenFocus = (): Element | null => (holders[0] ? holders[0].before : document.activeElement);

export function focusOnScreen(element: HTMLElement): void {
  const isUnder = !holders.some(({ box }) => box.contains(element));
  if (holders[0] && isUnder) holders[0].before = element;
  // A player that gets the focus again would take it from its own buttons.
  else if (element !== document.activeElement) element.focus({ preventScroll: true });
}

/** The part of a screen that has the focus after a pressed button has gone; see `stayAt`. */
let stay: HTMLElement | undefined;
/** These are set here for that long. No markup has them, and a draw must not remove them. */
export const isStay = (element: Element, attribute: string): boolean =>
  element === stay && (attribute === "tabindex" || attribute === "role");

/** Lets an element have the focus, for as long as it does. The answer ends that where something else has taken it. */
function lendFocus(box: HTMLElement): () => void {
  if (box.hasAttribute("tabindex")) return () => {};
  box.tabIndex = -1;
  // Without a role, all that stands in it would be read out as its name.
  const isPlain = box.matches("div:not([role]), section:not([role])");
  if (isPlain) box.role = "group";
  const end = (): void => {
    // Whoever only looks into another window is still there, and what has opened over it gives the focus back.
    if (document.activeElement === box || holders.some(({ before }) => before === box)) return;
    box.removeEventListener("blur", end);
    box.removeAttribute("tabindex");
    if (isPlain) box.removeAttribute("role");
    if (stay === box) stay = undefined;
  };
  box.addEventListener("blur", end);
  return end;
}

/**
 * A pressed button is gone, and nothing beside it took its place: Tab goes on from the part that was around
 * it.
 */
export function stayAt(box: HTMLElement): void {
  if (!box.hasAttribute("tabindex")) stay = box;
  lendFocus(box);
  focusOnScreen(box);
}

/**
 * Keeps Tab inside a dialog; of several open ones the newest has it. The answer lets go and puts the focus back
 * where it was, unless it has moved on to something else meanwhile.
 */
export function holdFocus(box: HTMLElement): () => void {
  const holder = { box, before: orBusy(document.activeElement) };
  holders.push(holder);
  return () => {
    holders.splice(holders.indexOf(holder), 1);
    const { before } = holder;
    const now = document.activeElement;
    const free = !now || now === document.body || box.contains(now);
    if (free && before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true });
  };
}

// A press beside all that can be pressed leaves the keys in the dialog: the browser leads them to what lies around it.
window.addEventListener(
  "mousedown",
  () => {
    const box = holders.at(-1)?.box;
    if (box) setTimeout(lendFocus(box));
  },
  true,
);

let left: EventTarget | null = null;
document.addEventListener("focusout", ({ target }) => {
  left = target;
});

document.addEventListener("keydown", (event) => {
  const box = holders.at(-1)?.box;
  if (!box || event.key !== "Tab") return;
  const all = reachable(box);
  const [edge, next] = event.shiftKey ? [all[0], all.at(-1)] : [all.at(-1), all[0]];
  const active = document.activeElement;
  // Enter has ended the writing there: Tab goes on from that field.
  const now = active === document.body && left instanceof Element && box.contains(left) ? left : active;
  // On the title, which comes before them all.
  const isAhead = edge && now && now.compareDocumentPosition(edge) & Node.DOCUMENT_POSITION_FOLLOWING;
  const leaves = now === edge || now === document.body || (event.shiftKey && isAhead);
  if (!leaves) return;
  event.preventDefault();
  next?.focus();
});

/**
 * The browser takes back what was typed last, wherever on the page that was, and shows nobody. So its person is led there;
 * beneath a dialog all stays as it is.
 */
document.addEventListener("beforeinput", (event) => {
  const { target, inputType } = event;
  if (!inputType.startsWith("history") || !(target instanceof HTMLElement)) return;
  // In what has closed nothing changes, and the next press goes on to what was typed before.
  if (!target.checkVisibility({ visibilityProperty: true })) {
    // The browser passes over what is not drawn at all. The closed chat only stands aside.
    target.style.display = "none";
    setTimeout(() => target.style.removeProperty("display"));
    return;
  }
  const box = holders.at(-1)?.box;
  if (!box || box.contains(target)) target.focus();
  if (target !== document.activeElement) event.preventDefault();
});

/** Others may wait beneath a dialog, in the same frame. */
const inSight = (box: HTMLElement, lines: string): HTMLElement[] =>
  $$(lines, box).filter((line) => !line.closest("[hidden]"));

/** Had the dialog itself the focus, all of it would be read out, and again with each line that somebody goes on to. */
export const focusTitle = (box: HTMLElement): void => stayAt(inSight(box, ".mdl-t")[0] ?? box);

/**
 * Tells assistive software that this is a dialog, its name from the title it shows, and what it is about: the focus goes
 * past that, and people hear it before they answer.
 */
export function nameDialog(box: HTMLElement, role: "dialog" | "alertdialog" = "dialog"): void {
  box.setAttribute("role", role);
  box.setAttribute("aria-modal", "true");
  box.setAttribute("aria-label", inSight(box, ".mdl-t")[0]?.textContent.trim() ?? "");
  box.ariaDescribedByElements = inSight(box, ".mdl-s, .ask-b > .part-t, .ask-c");
  // The words above a row of choices are its name.
  for (const name of $$(".lbl:has(+ .chips)", box))
    if (name.nextElementSibling) name.nextElementSibling.ariaLabelledByElements = [name];
}
