import { $, $$ } from "../base/dom";
import { marked } from "./picture";
import type { Slide, Step } from "./slide";

/** Plays a slide's steps on its picture: typing, taps and speech bubbles. One scene runs at a time. */

const LEAD_MS = 260;
const LETTER_MS = 40;
const TAP_MS = 900;
const PRESS_MS = 380;
const BUBBLE_ROOM = 34;
const EDGE = 6;

let timers: number[] = [];
const later = (ms: number, run: () => void): void => void timers.push(window.setTimeout(run, ms));

export function stopScene(): void {
  for (const timer of timers) clearTimeout(timer);
  timers = [];
}

function targetIn(picture: HTMLElement, selector: string | undefined): HTMLElement | null {
  if (!selector) return null;
  const found = marked(picture, selector);
  if (found || selector.startsWith("#")) return found;
  try {
    return $(selector, picture);
  } catch {
    return null;
  }
}

/** Where an element stands within the picture. */
function boxIn(picture: HTMLElement, element: HTMLElement) {
  const [inner, outer] = [element.getBoundingClientRect(), picture.getBoundingClientRect()];
  return {
    left: inner.left - outer.left,
    top: inner.top - outer.top,
    width: inner.width,
    height: inner.height,
  };
}

function put(picture: HTMLElement, look: string, left: number, top: number): HTMLElement {
  const element = document.createElement("span");
  element.className = look;
  element.style.left = `${left}px`;
  element.style.top = `${top}px`;
  picture.append(element);
  return element;
}

function tap(picture: HTMLElement, target: HTMLElement): void {
  const { left, top, width, height } = boxIn(picture, target);
  const mark = put(picture, "gd-tap", left + width / 2, top + height / 2);
  target.classList.add("gd-press");
  later(PRESS_MS, () => target.classList.remove("gd-press"));
  later(TAP_MS, () => mark.remove());
}

/** Above its target, or below when the picture's upper edge would cut it off; never over the right one. */
function say(picture: HTMLElement, target: HTMLElement, text: string): void {
  for (const old of $$(".gd-say", picture)) old.remove();
  const { left, top, height } = boxIn(picture, target);
  const above = top > BUBBLE_ROOM;
  const from = Math.max(EDGE, left);
  const bubble = put(picture, above ? "gd-say" : "gd-say down", from, above ? top - 30 : top + height + 8);
  bubble.textContent = text;
  const over = from + bubble.offsetWidth + EDGE - picture.clientWidth;
  if (over <= 0) return;
  bubble.style.left = `${from - over}px`;
  bubble.style.setProperty("--tail", `${13 + over}px`);
}

/** Plans one step from a moment on, and answers how long it takes. */
function plan(picture: HTMLElement, shot: string | undefined, step: Step, from: number): number {
  const act = (run: (target: HTMLElement) => void, at = from): void =>
    later(at, () => {
      const target = targetIn(picture, ("at" in step && step.at) || shot);
      if (target) run(target);
    });
  const write = (text: string) => (target: HTMLElement) => {
    if ("value" in target) target.value = text;
  };
  switch (step.do) {
    case "wait":
      return step.ms ?? 500;
    case "click":
      act((target) => tap(picture, target));
      return 700;
    case "say":
      act((target) => say(picture, target, step.text));
      return 1200;
    case "type":
      act((target) => {
        write("")(target);
        target.classList.add("gd-focus");
      });
      for (let length = 1; length <= step.text.length; length++)
        act(write(step.text.slice(0, length)), from + LETTER_MS * length);
      return LETTER_MS * step.text.length + 420;
    default:
      return 0;
  }
}

/** Plays the scene from its start, `delay` from now. `done` runs when the person may want to see it again. */
export function playScene(picture: HTMLElement, { shot, play }: Slide, done: () => void, delay = 0): void {
  stopScene();
  if (!play?.length) return;
  later(delay, () => {
    for (const old of $$(".gd-say, .gd-tap", picture)) old.remove();
    const end = play.reduce((clock, step) => clock + plan(picture, shot, step, clock), LEAD_MS);
    later(end + 200, done);
  });
}
