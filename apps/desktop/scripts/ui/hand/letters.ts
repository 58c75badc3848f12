import { wait } from "../../base/wait";
import { isInput, isSwitch, RECORD_FIELD } from "../fields/field-text";
import { keyName } from "../fields/whole-keys";

/** After so long without a letter, nobody is in the middle of a word. */
export const PAUSE_MS = 1000;

/** A key that writes, whether anything takes its letter or not. Space presses buttons too. */
export function isLetterKey(event: KeyboardEvent): boolean {
  // A browser that fills a field in by itself tells of a key without a name.
  const { key = "", keyCode, ctrlKey, metaKey } = event;
  // An input method takes its keys for itself, also those that only end a syllable.
  if (keyCode === 229) return !/^(Enter|Tab|Escape|Space)$/.test(keyName(event));
  return key.length === 1 && key !== " " && !ctrlKey && !metaKey;
}

let lastLetter = Number.NEGATIVE_INFINITY;
let writes = false;
/** The last letter went into nothing: nobody looks, and the Enter that ends such a line is not meant for a button. */
let isLost = false;
/** Where Enter was pressed last, once it has done its work. */
let entered: HTMLElement | undefined;
/** The key that was pressed last ends a syllable, which comes after it. */
let endsSyllable = false;

document.addEventListener(
  "input",
  (event) => {
    // Pasting, choosing and ticking are done with at once, like a press.
    const { inputType = "" } = event as InputEvent;
    if (endsSyllable || !/^(insert(Text|Composition|Line|Paragraph)|delete)/.test(inputType)) return;
    lastLetter = performance.now();
    writes = true;
  },
  true,
);

const isText = (place: HTMLElement): boolean =>
  place.isContentEditable || (isInput(place) && !isSwitch(place));

/** In a list of choices, letters lead to one of them. */
const isChoice = (place: EventTarget | null): boolean =>
  place instanceof Element && !!place.closest("select");

/** Whether a key may open something. Tab, and Enter in a line of a record, only lead on to the next words. */
function opens(key: string, place: HTMLElement): boolean {
  if (key === "Escape") return true;
  if (isText(place)) return key === "Enter" && !place.closest(RECORD_FIELD);
  return key !== "Tab" && (isChoice(place) || (place.tabIndex >= 0 && !isLost));
}

/** People expect that something changes now. */
function endWriting(): void {
  lastLetter = Number.NEGATIVE_INFINITY;
  writes = false;
}

function onKey(event: KeyboardEvent): void {
  const place = event.target as HTMLElement;
  const key = keyName(event);
  const isLetter = isLetterKey(event) && !isChoice(place);
  endsSyllable = event.keyCode === 229 && !isLetter;
  if (isLetter) {
    writes = true;
    isLost = !isText(place);
  } else {
    if (opens(key, place)) endWriting();
    if (/^(Tab|Escape)$/.test(event.key)) isLost = false;
  }
  entered = undefined;
  if (key === "Enter")
    setTimeout(() => {
      entered = place;
    });
}

function onPress(event: Event): void {
  // Assistive software presses without a pointer or a key; the page itself presses things too.
  if (event.type === "click" && (isLost || !event.isTrusted)) return;
  // Whoever puts the caret into a text is about to write.
  if (event.type !== "drop" && isText(event.target as HTMLElement)) writes = true;
  else endWriting();
  endsSyllable = false;
  isLost = false;
  entered = undefined;
}

for (const press of ["pointerdown", "keydown", "drop", "click"])
  window.addEventListener(
    press,
    (event) => (event instanceof KeyboardEvent ? onKey(event) : onPress(event)),
    true,
  );

/** Somebody writes, or has stopped for a thought: they have not asked for what opens now. */
export const isWriting = (): boolean => writes;

const left = (): number => lastLetter + PAUSE_MS - performance.now();
/** The same, in a field, and the next letter may come at any moment. */
export const inMidWord = (): boolean => left() > 0;

/**
 * They may go on in the text that they have sent off with Enter: what opens later came by itself. Where that text has
 * gone out of sight, as a note does that was the last one, they are done with it.
 */
export const staysInText = (): boolean =>
  !!entered &&
  isText(entered) &&
  !entered.closest("[inert]") &&
  entered.checkVisibility() &&
  getComputedStyle(entered).opacity !== "0";

/** Leads the keys on in a moment, and at once for whoever writes before that: what they have asked for gets the first letter. */
export function leadSoon(lead: () => void, after: number, signal?: AbortSignal): void {
  const led = new AbortController();
  const now = (): void => {
    if (led.signal.aborted) return;
    led.abort();
    if (!signal?.aborted) lead();
  };
  setTimeout(now, after);
  window.addEventListener("keydown", (event) => isLetterKey(event) && now(), {
    capture: true,
    signal: led.signal,
  });
}

/** For what comes late and would take the keys away: it waits until they rest. */
export async function untilPause(): Promise<void> {
  while (inMidWord()) await wait(left());
}
