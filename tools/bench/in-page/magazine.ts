/*
 * Draws the slides of a magazine on canvases of its own and on those of the preview, many frames
 * in a row, to find the cost of one. `showPreview` fills the magazine with pictures, items and
 * pages, records which pictures the deck draws, and then times these alone against a redraw of the
 * current slide. `drawAll` only repeats the whole deck and returns the number of frames, leaving
 * the timing to its caller.
 */
import { $$ } from "../../../apps/desktop/scripts/base/dom";
import { render } from "../../../apps/desktop/scripts/core/render";
import { S } from "../../../apps/desktop/scripts/core/store";
import { magInit, mgDeck, mgItem, mgPage } from "../../../apps/desktop/scripts/domain/magazine/magazine";
import { drawSlides } from "../../../apps/desktop/scripts/screens/magazine/preview";
import { mgDraw, type Studio } from "../../../apps/desktop/scripts/screens/magazine/slides/draw";
import { withLetters } from "../../../apps/desktop/scripts/screens/magazine/slides/letters";
import { timeOf } from "../../median";

const FRAMES = 20;
/**
 * One canvas for each place in the deck, created when first needed and used again by later draws.
 */
const canvases: HTMLCanvasElement[] = [];

/**
 * A plain coloured area stands for a photograph. The hue moves on by 30 degrees, so picture 12
 * looks like picture 0. Only `copy` holds pixels, and `pictureOf` hands out just that.
 */
async function picture(at: number) {
  const canvas = new OffscreenCanvas(640, 853);
  const brush = canvas.getContext("2d");
  if (brush) brush.fillStyle = `hsl(${at * 30} 50% 50%)`;
  brush?.fillRect(0, 0, 640, 853);
  return { file: new Blob(), url: "", copy: await createImageBitmap(canvas) };
}

/** Reading a point makes the browser finish what it was told to draw. */
const frames = (draw: () => void, touched: readonly HTMLCanvasElement[]) => () => {
  for (let frame = 0; frame < FRAMES; frame++) {
    draw();
    for (const canvas of touched) canvas.getContext("2d")?.getImageData(0, 0, 1, 1);
  }
};

function drawDeck(): void {
  const mag = magInit();
  const studio: Studio = { mag, pictureOf: (one) => one?.copy };
  mgDeck(mag).forEach((slide, at) => {
    canvases[at] ??= document.createElement("canvas");
    mgDraw(canvases[at], slide, studio);
  });
}

/** Draws every slide anew, as a video without a cover asks for with each of its frames. */
export function drawAll(): number {
  // The array itself is passed, so canvases that the first draw adds are read from as well.
  frames(drawDeck, canvases)();
  return FRAMES;
}

/**
 * Shows a preview with many slides. Gives what a frame costs while somebody moves a part of one, and what the
 * pictures of all of them cost with nothing around them.
 */
export async function showPreview() {
  const mag = magInit();
  mag.poster = await picture(0);
  const cap = "가방 하나로 분위기가 확 달라졌어. 어깨에 툭 걸치기만 해도 돋보이지? 매일 들기 좋은 크기야.";
  mag.items = await Promise.all(
    Array.from({ length: 16 }, async (_, at) => ({
      ...mgItem(),
      img: await picture(at),
      brand: "보람상점",
      name: `미니 토트백 라이트 ${at}`,
      price: "189,000원",
      desc: "가볍고 넉넉해서 매일 들기 좋은 가방",
    })),
  );
  mag.pages = [
    ...Array.from({ length: 4 }, () => mgPage("brand", { cap })),
    ...Array.from({ length: 3 }, () => mgPage("item", { cols: 4, cap })),
    mgPage("hero", { cap }),
    mgPage("still", { cap }),
    ...Array.from({ length: 3 }, () => mgPage("qa", { cap, q1: "그 가방, 어디 거야?" })),
  ];
  await withLetters(drawDeck);

  const drawn: [CanvasRenderingContext2D, Parameters<CanvasRenderingContext2D["drawImage"]>][] = [];
  const { prototype } = CanvasRenderingContext2D;
  const { drawImage } = prototype;
  // For one pass over the deck, `drawImage` notes its context and arguments and draws nothing.
  // drawDeck runs without waiting, so no other drawing can fall in between before the real method
  // is put back.
  prototype.drawImage = function (...args: unknown[]) {
    drawn.push([this, args as never]);
  };
  drawDeck();
  prototype.drawImage = drawImage;
  const plain = () => {
    for (const [brush, args] of drawn) brush.drawImage(...args);
  };

  S.route = "mag";
  // Set before `render()`, and the canvases are looked up after it, since they have to be the ones
  // that the preview now shows.
  Object.assign(mag, { step: 4, cur: 1 });
  render();
  const moved = () => drawSlides(document, mag, "current");
  const current = $$<HTMLCanvasElement>("#mg-canvas, .mg-slide.on canvas");
  return {
    slides: canvases.length,
    plain: (await timeOf(frames(plain, canvases))) / FRAMES,
    moved: (await timeOf(frames(moved, current))) / FRAMES,
  };
}
