import { $, fill, reduceMo } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { isInput, RECORD_FIELD } from "../fields/field-text";
import { askPick } from "./ask";
import { escapeTaken, onEscape } from "./escape";
import { holdFocus, nameDialog } from "./focus";
import { beginLook } from "./look";

/** The page's one sheet. Opening it again replaces its content whole. */
const SINK_MS = 260;

const backdrop = (): HTMLElement | null => $("#modal");

/** The sheet itself, whatever it shows. */
export function mdl(): HTMLElement {
  const sheet = $("#modal-in");
  if (!sheet) throw new Error("The page has no sheet.");
  return sheet;
}

let closing = 0;
/** Fields written in since the sheet opened. */
let written = new Set<Element>();
let focusing = 0;
let watcher: ResizeObserver | undefined;
let letGo: (() => void) | undefined;
const closeHooks: (() => void)[] = [];

/** For what must not outlive the dialog it was meant for. */
export const onCloseModal = (run: () => void): void => void closeHooks.push(run);

/** Ends what belongs to the sheet on show alone, when it closes or another takes its place. */
const enders = new Set<() => void>();
export const onSheetEnd = (run: () => void): void => void enders.add(run);

/** What a sheet would lose beside the words in its fields: lines taken away, a choice that was made. */
let holdsMore: (() => boolean) | undefined;
export const askBeforeLeaving = (holds: () => boolean): void => {
  holdsMore = holds;
};
function endSheet(): void {
  const due = [...enders];
  enders.clear();
  holdsMore = undefined;
  for (const run of due) run();
}

export const modalOpen = (): boolean => {
  const states = backdrop()?.classList;
  return !!states?.contains("on") && !states.contains("closing");
};

function watchOverflow(sheet: HTMLElement): void {
  // On the next frame: a class changed while sizes are being reported makes the browser complain of a loop.
  const measure = () =>
    requestAnimationFrame(() =>
      sheet.classList.toggle("scrolls", sheet.scrollHeight > sheet.clientHeight + 4),
    );
  watcher?.disconnect();
  measure();
  if (typeof ResizeObserver !== "function") {
    setTimeout(measure, 200);
    return;
  }
  watcher = new ResizeObserver(measure);
  // The sheet stops growing at its greatest height; its parts go on telling when the content changes.
  for (const element of [sheet, ...sheet.children]) watcher.observe(element);
}

/**
 * Shows a dialog and gives its root, to wire what is in it: each has one of its own, so listeners go with it.
 * `[data-focus]` gets the focus, `[data-close]` closes, `[data-leave]` asks first where something would be lost.
 */
export function openModal(markup: Markup, wide = false): HTMLElement {
  const sheet = mdl();
  endSheet();
  clearTimeout(closing);
  clearTimeout(focusing);
  letGo ??= holdFocus(sheet);
  sheet.className = wide ? "mdl wide" : "mdl";
  written = new Set();
  const root = document.createElement("div");
  root.addEventListener("input", ({ target }) => written.add(target as Element));
  fill(root, markup);
  sheet.replaceChildren();
  // The one before is gone, and with it what it showed.
  beginLook();
  sheet.append(root);
  nameDialog(sheet);
  backdrop()?.classList.remove("closing");
  backdrop()?.classList.add("on");
  // Only a shown sheet can be scrolled: hidden, it would come back where the last one was left.
  sheet.scrollTop = 0;
  watchOverflow(sheet);
  focusing = window.setTimeout(() => {
    if (escapeTaken()) return;
    const first = $<HTMLInputElement>("[data-focus]", sheet);
    const now = document.activeElement;
    // On a busy computer this comes late: whoever is further on in the sheet already stays there.
    if (now !== first && now !== sheet && sheet.contains(now)) return;
    (first ?? sheet).focus({ preventScroll: !first });
    // Left alone, the caret would stand before the text that people came to go on with.
    if (first?.selectionEnd === 0) first.setSelectionRange(first.value.length, first.value.length);
  }, 80);
  return root;
}

/** The way out of a dialog, which looks the same in the foot of each. `asks` goes where something would be lost. */
export const closeButton = (label = "닫기", { asks = false, focus = false } = {}): Markup =>
  html`<button type="button" class="btn"${asks ? " data-leave" : " data-close"}${focus && " data-focus"}>${label}</button>`;

export function closeModal(): void {
  endSheet();
  for (const run of closeHooks) run();
  const states = backdrop()?.classList;
  const sinks = modalOpen() && !reduceMo;
  clearTimeout(closing);
  clearTimeout(focusing);
  letGo?.();
  letGo = undefined;
  if (!sinks) {
    states?.remove("on", "closing");
    return;
  }
  states?.add("closing");
  closing = window.setTimeout(() => states?.remove("on", "closing"), SINK_MS);
}

/** What is typed into a search, or goes into its record with each letter, is nothing that could be lost. */
const SAVED = `${RECORD_FIELD}, [type=search], .search > *`;
const wouldLose = (field: Element): boolean =>
  field.isConnected &&
  isInput(field) &&
  !field.matches(SAVED) &&
  !!field.value.trim() &&
  field.value !== field.defaultValue;

let asking = false;

const holdsWork = (): boolean => !!holdsMore?.() || [...written].some(wouldLose);

/** Whether somebody's words would go with the sheet on show. */
export const sheetHoldsWork = (): boolean => modalOpen() && holdsWork();

/** Asks before somebody's words go with what holds them. */
export async function mayLose(): Promise<boolean> {
  const way = await askPick(
    "쓰던 내용이 있어요",
    [
      // First, so that an Enter pressed in haste loses nothing.
      { value: "stay", label: "계속 쓰기" },
      { value: "leave", label: "저장하지 않고 닫기", danger: true },
    ],
    { desc: "닫으면 적은 내용이 사라집니다.", no: "취소" },
  );
  return way === "leave";
}

/** Whether the sheet may go. Where that would take somebody's work away, they are asked. */
export async function mayLeave(): Promise<boolean> {
  if (asking) return false;
  if (!sheetHoldsWork()) return true;
  asking = true;
  const loses = await mayLose();
  asking = false;
  return loses;
}

async function leaveModal(forced = false): Promise<void> {
  if (asking || (!modalOpen() && !forced)) return;
  if (forced || !holdsWork() || (await mayLeave())) closeModal();
}

onEscape((forced) => void leaveModal(forced));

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
  if (isOutside) void leaveModal();
  if (!(target instanceof Element)) return;
  if (target.closest("#modal-in [data-close]")) closeModal();
  else if (target.closest("#modal-in [data-leave]")) void leaveModal();
});
