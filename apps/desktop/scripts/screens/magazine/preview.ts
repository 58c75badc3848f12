import { $, $$ } from "../../base/dom";
import { clamp } from "../../base/numbers";
import { S } from "../../core/store";
import { type Magazine, type MagPage, type MagRegion, magInit, mgDeck } from "../../domain/magazine/magazine";
import { wireArrows, wireDrag } from "../../ui/hand/drag";
import { mgDraw, type Studio } from "./slides/draw";
import { withLetters } from "./slides/letters";
import { regionsOf } from "./slides/regions";
import { regionStyle } from "./steps/preview";
import { frameOf, loop } from "./video";

const studioOf = (mag: Magazine): Studio => ({
  mag,
  pictureOf: (picture) => picture?.copy,
  video: frameOf(mag),
});

/** Draws the slide in hand, large and in its place among the others, or all of them. */
export function drawSlides(view: ParentNode, mag: Magazine, which: "all" | "current"): void {
  const deck = mgDeck(mag);
  const studio = studioOf(mag);
  const draw = (canvas: HTMLCanvasElement | null | undefined, at: number, scale = 1): void => {
    const slide = deck[at];
    if (canvas && slide) mgDraw(canvas, slide, studio, scale);
  };
  // Its captions are read, not only seen.
  draw($<HTMLCanvasElement>("#mg-canvas", view), mag.cur, 2);
  $$<HTMLCanvasElement>(".mg-slide canvas", view).forEach((canvas, at) => {
    if (which === "all" || at === mag.cur) draw(canvas, at);
  });
}

/** Keeps the slides up with the video, where they show it for want of a cover. */
export function mgLoop(view: HTMLElement, mag: Magazine, signal: AbortSignal): void {
  const draw = (): void => drawSlides(view, mag, "all");
  draw();
  withLetters(draw).then(
    () => !signal.aborted && draw(),
    () => {},
  );
  if (!mag.video || mag.poster) return;
  // Later, as moving it off the first step stops the player only after this.
  setTimeout(() => !signal.aborted && loop.play().catch(() => {}));
  signal.addEventListener("abort", () => S.route !== "mag" && loop.pause());
  let shown = -1;
  const next = (): void => {
    if (signal.aborted) return;
    // The display is quicker than a film.
    if (loop.currentTime !== shown) draw();
    shown = loop.currentTime;
    requestAnimationFrame(next);
  };
  next();
}

const LEAST = { w: 0.08, h: 0.05 };

function movedBy(region: MagRegion, x: number, y: number): MagRegion {
  return { ...region, x: clamp(region.x + x, 0, 1 - region.w), y: clamp(region.y + y, 0, 1 - region.h) };
}
const sizedBy = (region: MagRegion, x: number, y: number): MagRegion => ({
  ...region,
  w: clamp(region.w + x, LEAST.w, 1),
  h: clamp(region.h + y, LEAST.h, 1),
});

/** Lets the parts of a page be moved, and made larger by their corner. The slide follows at once. */
export function wireLayout(view: HTMLElement, page: MagPage, signal: AbortSignal): void {
  const begin = (box: HTMLElement, { target }: Event) => {
    const found = regionsOf(page).find(([key]) => key === box.dataset.region);
    const stage = box.parentElement?.getBoundingClientRect();
    if (!found || !stage) return null;
    const [key, from] = found;
    const place = (target as Element).matches(".mg-grip") ? sizedBy : movedBy;
    const before = page.lay;
    const show = (region: MagRegion): void => {
      box.style.cssText = regionStyle(region);
    };
    const move = ({ dx, dy }: { dx: number; dy: number }): void => {
      const region = place(from, dx / stage.width, dy / stage.height);
      page.lay = { ...page.lay, [key]: region };
      show(region);
      drawSlides(view, magInit(), "current");
    };
    const cancel = (): void => {
      page.lay = before;
      show(from);
      drawSlides(view, magInit(), "current");
    };
    return { move, drop: move, cancel };
  };
  wireDrag(view, ".mg-box", begin, signal);
  wireArrows(view, ".mg-box", begin, signal);
}
