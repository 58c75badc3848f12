import { $, fill, reduceMo } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { wait } from "../../base/wait";
import { isInput, isSwitch, RECORD_FIELD } from "../fields/field-text";
import { isWriting, leadSoon, PAUSE_MS, staysInText, untilPause } from "../hand/letters";
import { askPick } from "./ask";
import { guardKeys } from "./ask-keys";
import { escapeTaken, onEscape } from "./escape";
import { focusTitle, holdFocus, nameDialog } from "./focus";
import { beginLook, keepLook } from "./look";
import { watchOverflow } from "./overflow";

/**
 * The page's one sheet. Opening it again replaces its content whole, unless somebody's words stand there: those wait
 * beneath the newcomer, and come back when it closes.
 */
interface Sheet {
  root: HTMLElement;
  /** Fields written in since it opened. */
  written: Set<Element>;
  /** What it would lose beside the words in its fields: lines taken away, a choice that was made. */
  holdsMore?: () => boolean;
  enders: Set<() => void>;
  /** Shows it again as it was, while it waits beneath. */
  comeBack?: () => void;
  /** Its person went on while it was being sent: it comes back only where that fails. */
  isLeft?: boolean;
}
let shown: Sheet | undefined;
const waiting: Sheet[] = [];

const SINK_MS = 260;
const FOCUS_MS = 80;

const backdrop = (): HTMLElement | null => $("#modal");
/** The sheet itself, whatever it shows. */
export function mdl(): HTMLElement {
  const sheet = $("#modal-in");
  if (!sheet) throw new Error("The page has no sheet.");
  return sheet;
}

let closing = 0;
/** Ends what leads the keys into the sheet on show. */
let leading = new AbortController();
let letGo: (() => void) | undefined;

/** Ends what belongs to the sheet that has just opened alone, when it closes or another replaces it. */
export const onSheetEnd = (run: () => void): void => void shown?.enders.add(run);
export const askBeforeLeaving = (holds: () => boolean): void => {
  if (shown) shown.holdsMore = holds;
};

function end({ enders }: Sheet): void {
  const due = [...enders];
  enders.clear();
  for (const run of due) run();
}

export const modalOpen = (): boolean => {
  const states = backdrop()?.classList;
  return !!states?.contains("on") && !states.contains("closing");
};

/** What is typed into a search, or goes into its record with each letter, is nothing that could be lost. */
const SAVED = `${RECORD_FIELD}, [type=search], .search > *`;
const wouldLose = (field: Element): boolean =>
  field.isConnected &&
  isInput(field) &&
  !isSwitch(field) &&
  !field.matches(SAVED) &&
  !!field.value.trim() &&
  field.value !== field.defaultValue;
const holdsWork = ({ written, holdsMore }: Sheet): boolean => !!holdsMore?.() || [...written].some(wouldLose);

const isAt = (within: Element, sheet: Sheet | undefined): boolean => !!sheet?.root.contains(within);

/** The dialog from which something begins that takes a while, to close that one in the end; on a screen there is none. */
export const sheetNow = (): Element => (modalOpen() && shown?.root) || document.body;

/** Whether this dialog is on show: one that has closed, or waits beneath another, is not. */
export const isShown = (within: Element): boolean => modalOpen() && isAt(within, shown);

/** Whether somebody's words would go with this dialog, or with any of those that are open. */
export const sheetHoldsWork = (within?: Element): boolean =>
  [...waiting, ...(modalOpen() && shown ? [shown] : [])].some(
    (sheet) => (!within || isAt(within, sheet)) && holdsWork(sheet),
  );

/** Puts a sheet in front. What was there last goes out of sight only now: it is still seen as it sinks away. */
function show(sheet: Sheet): HTMLElement {
  const frame = mdl();
  shown = sheet;
  clearTimeout(closing);
  letGo ??= holdFocus(frame);
  const beneath = waiting.map(({ root }) => root);
  for (const root of [...frame.children]) if (!beneath.includes(root as HTMLElement)) root.remove();
  for (const root of beneath) root.hidden = true;
  return frame;
}

/**
 * Leads the keys into the sheet that has come up: to a place in it, or to its title. Whoever is writing has not
 * asked for it. They go on where they were and, after a pause, into nothing, until they look.
 */
function leadKeys(placeIn: () => HTMLElement | null | undefined, after = 0): void {
  const frame = mdl();
  leading.abort();
  leading = new AbortController();
  const { signal } = leading;
  const isUnasked = isWriting() || staysInText();
  const lead = (): void => {
    if (signal.aborted || escapeTaken()) return;
    const now = document.activeElement;
    // On a busy computer this comes late: whoever is further on in the sheet already stays there.
    if (now !== frame && frame.contains(now)) return;
    const place = isUnasked ? undefined : placeIn();
    if (place) place.focus();
    else focusTitle(frame);
    // Left alone, the caret would stand before the text that people came to go on with.
    if (place && isInput(place) && place.selectionEnd === 0)
      place.setSelectionRange(place.value.length, place.value.length);
  };
  if (isUnasked) void wait(PAUSE_MS).then(untilPause).then(lead);
  else if (after) leadSoon(lead, after, signal);
  else lead();
  guardKeys(frame, signal);
}

function unveil(frame: HTMLElement): void {
  nameDialog(frame);
  backdrop()?.classList.remove("closing");
  backdrop()?.classList.add("on");
  watchOverflow(frame);
}

function putBeneath(sheet: Sheet): void {
  const { className, scrollTop } = mdl();
  const { activeElement } = document;
  const bringLookBack = keepLook();
  waiting.push(sheet);
  sheet.enders.add(bringLookBack);
  sheet.comeBack = () => {
    const frame = show(sheet);
    waiting.splice(waiting.indexOf(sheet), 1);
    sheet.root.hidden = false;
    frame.className = className;
    unveil(frame);
    frame.scrollTop = scrollTop;
    sheet.enders.delete(bringLookBack);
    bringLookBack();
    leadKeys(() => (sheet.root.contains(activeElement) ? (activeElement as HTMLElement) : undefined));
  };
}

/**
 * Shows a dialog and gives its root, to wire what is in it: each has one of its own, so listeners go with it.
 * `[data-focus]` gets the focus, `[data-close]` closes, `[data-leave]` asks first where something would be lost.
 */
export function openModal(markup: Markup, wide = false): HTMLElement {
  if (shown && modalOpen() && holdsWork(shown)) putBeneath(shown);
  else if (shown) end(shown);
  const root = document.createElement("div");
  const written = new Set<Element>();
  root.addEventListener("input", ({ target }) => written.add(target as Element));
  fill(root, markup);
  const frame = show({ root, written, enders: new Set() });
  frame.className = wide ? "mdl wide" : "mdl";
  // The one before is out of sight, and with it what it showed.
  beginLook();
  // Before those that wait: whoever looks something up in the sheet finds it here.
  frame.prepend(root);
  unveil(frame);
  // Only a shown sheet can be scrolled: hidden, it would come back where the last one was left.
  frame.scrollTop = 0;
  leadKeys(() => $("[data-focus]", root), FOCUS_MS);
  return root;
}

/** The way out of a dialog, which looks the same in the foot of each. `asks` goes where something would be lost. */
export const closeButton = (label = "닫기", { asks = false, focus = false } = {}): Markup =>
  html`<button type="button" class="btn"${asks ? " data-leave" : " data-close"}${focus && " data-focus"}>${label}</button>`;

function sink(): void {
  const states = backdrop()?.classList;
  const sinks = modalOpen() && !reduceMo;
  clearTimeout(closing);
  leading.abort();
  letGo?.();
  letGo = undefined;
  if (!sinks) {
    states?.remove("on", "closing");
    return;
  }
  states?.add("closing");
  closing = window.setTimeout(() => states?.remove("on", "closing"), SINK_MS);
}

function showNext(): void {
  shown = undefined;
  const next = waiting.findLast(({ isLeft }) => !isLeft);
  if (next) next.comeBack?.();
  else sink();
}

/**
 * Closes the dialog in which this stands, if it is still open, and never another. Whoever has waited for an answer
 * names it; without one, that on show is meant.
 */
export function closeModal(within?: Element): void {
  const beneath = within && waiting.find((sheet) => isAt(within, sheet));
  if (beneath) {
    waiting.splice(waiting.indexOf(beneath), 1);
    end(beneath);
    beneath.root.remove();
  } else if (!within || isAt(within, shown)) {
    if (shown) end(shown);
    showNext();
  }
}

/** Its person goes on with something else while it is being sent. */
function leaveSent(sheet: Sheet): void {
  sheet.isLeft = true;
  putBeneath(sheet);
  showNext();
}

/** The sending is over. Where the dialog is still open, it has failed: whoever has left it gets their words back. */
export async function backAfterSending(within: Element): Promise<void> {
  const sheet = waiting.find((one) => isAt(within, one));
  if (!sheet?.isLeft) return;
  sheet.isLeft = false;
  if (!holdsWork(sheet)) return closeModal(within);
  await untilPause();
  if (!modalOpen() && waiting.includes(sheet)) sheet.comeBack?.();
}

/**
 * Asks before somebody's words go with what holds them, and names where they stand unless it is in sight. Where another
 * person answers, it says whose they are.
 */
export async function mayLose(places = "", writer = ""): Promise<boolean> {
  const way = await askPick(
    writer ? `${writer}님이 쓰던 내용이 있어요` : "쓰던 내용이 있어요",
    [
      // First, so that an Enter pressed in haste loses nothing.
      { value: "stay", label: writer ? "그대로 두기" : "계속 쓰기" },
      { value: "leave", label: "저장하지 않고 닫기", danger: true },
    ],
    { desc: `${places && `쓰던 곳: ${places}\n`}닫으면 적은 내용이 사라집니다.`, no: "취소" },
  );
  return way === "leave";
}

let asking = false;

/** Leaves the dialog on show. False when its person would rather stay, as their words would go with it. */
export async function leaveDialog(): Promise<boolean> {
  const sheet = shown;
  if (!sheet || !modalOpen()) return true;
  if (asking) return false;
  if ($("[inert]", sheet.root)) leaveSent(sheet);
  else {
    asking = true;
    const leaves = !holdsWork(sheet) || (await mayLose());
    asking = false;
    if (!leaves) return false;
    closeModal(sheet.root);
  }
  return true;
}

onEscape(() => void leaveDialog());

// A press that began in the sheet (text marked with the mouse) and ends outside it is no wish to close, nor is one
// that only shuts a pop-up or a list of choices over it.
let pressed: EventTarget | null = null;
window.addEventListener(
  "pointerdown",
  ({ target }) => {
    const shutsOther = escapeTaken() || document.activeElement instanceof HTMLOptionElement;
    pressed = shutsOther ? null : target;
  },
  true,
);
// Whoever stays after all goes on in the same field. A list that this press shuts gives the focus back by itself.
document.addEventListener("mousedown", (event) => {
  if (pressed && event.target === backdrop()) event.preventDefault();
});
document.addEventListener("click", ({ target }) => {
  const outside = backdrop();
  const isOutside = !!outside && target === outside && pressed === outside;
  if (isOutside) void leaveDialog();
  if (!(target instanceof Element)) return;
  if (target.closest("#modal-in [data-close]")) closeModal(target);
  else if (target.closest("#modal-in [data-leave]")) void leaveDialog();
});
