import type { Outside } from "../apps/desktop/scripts/facade";
import type { Slide } from "../apps/desktop/scripts/onboarding/slide";

/**
 * Runs in the page: plays every slide of the screen on show to its end without waiting, and names what nobody would
 * see. A slide without its part is text alone, which `missing` tells apart from real faults.
 */
export function playScenes(): { faults: string[]; missing: string[] } {
  const { GUIDE, OS } = globalThis as unknown as Outside & { GUIDE: Record<string, readonly Slide[]> };
  const faults: string[] = [];
  const missing: string[] = [];
  const find = (selector: string, root: ParentNode = document) => root.querySelector<HTMLElement>(selector);
  const boxOf = (element: Element) => element.getBoundingClientRect();
  /** The lowest lines of a picture fade out. */
  const isSeen = (box: DOMRect, { left, right, top, bottom }: DOMRect) =>
    box.width * box.height > 0 &&
    box.left >= left &&
    box.right <= right &&
    box.top >= top &&
    box.bottom <= bottom - 12;
  const meet = (one: DOMRect, other: DOMRect) =>
    one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;

  const own = { setTimeout: window.setTimeout, clearTimeout: window.clearTimeout };
  const timers = new Map<number, { at: number; run: () => void }>();
  let clock = 0;
  let lastTimer = 1e9;
  Object.assign(window, {
    setTimeout(run: () => void, ms = 0) {
      timers.set(++lastTimer, { at: clock + ms, run });
      return lastTimer;
    },
    clearTimeout: (id: number) => timers.delete(id) || own.clearTimeout.call(window, id),
  });
  /** Runs all timers in their order, those too that are set meanwhile. */
  const runOut = (afterEach: () => void) => {
    while (timers.size) {
      const [id, { at, run }] = [...timers].reduce((first, one) => (one[1].at < first[1].at ? one : first));
      timers.delete(id);
      clock = at;
      run();
      afterEach();
    }
  };

  const play = ({ shot = "", play: steps = [] }: Slide, name: string) => {
    const fault = (text: string) => void faults.push(`${name}: ${text}`);
    const picture = find("#gd-shot");
    if (!picture) return void (shot && missing.push(`${name}: ${shot}`));
    const frame = boxOf(picture);
    const part = picture.firstElementChild;
    if (!part?.textContent?.trim() || !boxOf(part).height) fault("the stage is empty");
    const bubbles = new Map<string, DOMRect>();
    runOut(() => {
      const bubble = find(".gd-say", picture);
      const text = bubble?.textContent ?? "";
      if (bubble && !bubbles.has(text)) bubbles.set(text, boxOf(bubble));
    });
    const again = boxOf(find(".gd-re") ?? picture);
    for (const step of steps) {
      if (step.do === "wait") continue;
      const at = step.at ?? shot;
      const target =
        find(`[data-gd="${CSS.escape(at)}"]`, picture) ?? (at.startsWith("#") ? null : find(at, picture));
      if (!target) {
        missing.push(`${name}: ${at}`);
        continue;
      }
      if (!isSeen(boxOf(target), frame)) fault(`${at} is cut off`);
      if (target !== part && meet(boxOf(target), again)) fault(`${at} is covered`);
      if (step.do === "type") {
        const { value, scrollWidth, clientWidth } = target as HTMLInputElement;
        if (value !== step.text || scrollWidth > clientWidth) fault(`${at} does not show "${step.text}"`);
      }
      if (step.do !== "say") continue;
      const bubble = bubbles.get(step.text);
      if (!bubble || !isSeen(bubble, frame)) fault(`"${step.text}" is not seen`);
      else if (meet(bubble, again)) fault(`"${step.text}" is covered`);
    }
  };

  try {
    find(".gd-q")?.click();
    const dots = [...document.querySelectorAll<HTMLElement>(".gd-dot")];
    if (!dots.length) faults.push(`${OS.S.route}: no guide`);
    dots.forEach((dot, index) => {
      dot.click();
      const slide = GUIDE[OS.S.route]?.find(({ t }) => t === dot.title);
      if (slide) play(slide, `${OS.S.route} ${index + 1}`);
    });
  } finally {
    Object.assign(window, own);
    OS.closeModal();
  }
  return { faults, missing };
}
