import { render } from "../../../apps/desktop/scripts/core/render";
import { S } from "../../../apps/desktop/scripts/core/store";
import { magInit, mgDeck, mgItem, mgPage } from "../../../apps/desktop/scripts/domain/magazine";
import { mgDraw, type Studio } from "../../../apps/desktop/scripts/screens/magazine/slides/draw";
import { withLetters } from "../../../apps/desktop/scripts/screens/magazine/slides/letters";
import { timeOf } from "../../median";

const FRAMES = 20;

async function picture(at: number) {
  const canvas = new OffscreenCanvas(640, 853);
  const brush = canvas.getContext("2d");
  if (brush) brush.fillStyle = `hsl(${at * 30} 50% 50%)`;
  brush?.fillRect(0, 0, 640, 853);
  return { file: new Blob(), url: "", copy: await createImageBitmap(canvas) };
}

/** Shows a preview with many slides. Gives what a drawn frame costs, and the same pictures with nothing around them. */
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
  const deck = mgDeck(mag);
  const studio: Studio = { mag, pictureOf: (one) => one?.copy };
  const canvases = deck.map(() => document.createElement("canvas"));
  const draw = () =>
    canvases.forEach((canvas, at) => {
      const slide = deck[at];
      if (slide) mgDraw(canvas, slide, studio);
    });
  await withLetters(draw);

  const drawn: [CanvasRenderingContext2D, Parameters<CanvasRenderingContext2D["drawImage"]>][] = [];
  const { prototype } = CanvasRenderingContext2D;
  const { drawImage } = prototype;
  prototype.drawImage = function (...args: unknown[]) {
    drawn.push([this, args as never]);
  };
  draw();
  prototype.drawImage = drawImage;

  /** Reading a point makes the browser finish what it was told to draw. */
  const frames = (one: () => void) => () => {
    for (let frame = 0; frame < FRAMES; frame++) {
      one();
      for (const canvas of canvases) canvas.getContext("2d")?.getImageData(0, 0, 1, 1);
    }
  };
  const plain = () => {
    for (const [brush, args] of drawn) brush.drawImage(...args);
  };
  S.route = "mag";
  mag.step = 4;
  render();
  const times = { whole: await timeOf(frames(draw)), plain: await timeOf(frames(plain)) };
  return { slides: deck.length, whole: times.whole / FRAMES, plain: times.plain / FRAMES };
}
