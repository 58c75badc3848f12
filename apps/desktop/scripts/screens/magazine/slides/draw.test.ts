// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { type MagPage, mgItem, mgPage } from "../../../domain/magazine/magazine";
import { mgDraw, type Studio } from "./draw";

const mag = { ratio: "4:5", orient: "vertical", poster: null, shots: [] } as unknown as Studio["mag"];
const item = {
  ...mgItem(),
  brand: "보람상점",
  name: "오버사이즈 캐시미어 블렌드 더블 코트",
  price: "189,000원",
  desc: "가볍고 수납이 넉넉해서 출근할 때도 여행 갈 때도 들기 좋은 가방이에요",
};

/** What a page writes, each text with its height. */
function written(page: MagPage) {
  const texts: { text: string; top: number; foot: number }[] = [];
  const own = {
    font: "",
    measureText: (text: string) => ({ width: 0.87 * text.length * size() }),
    fillText: (text: string, _: number, foot: number) => texts.push({ text, top: foot - 0.8 * size(), foot }),
  };
  const size = (): number => Number(/([\d.]+)px/.exec(own.font)?.[1]);
  const on = new Proxy(own, {
    get: (_, name) => Reflect.get(own, name) ?? (() => ({ addColorStop() {} })),
  });
  const canvas = { width: 0, height: 0, getContext: () => on } as unknown as HTMLCanvasElement;
  mgDraw(canvas, { ...page, items: Array(page.cols).fill(item) }, { mag, pictureOf: () => undefined });
  return texts;
}

test.each([1, 2, 3, 4] as const)("a caption stands below all that is said of %d items", (cols) => {
  for (const pos of ["bottom", "right"] as const)
    for (const words of [3, 20, 99]) {
      const texts = written(mgPage("item", { cols, pos, cap: "매일 ".repeat(words) }));
      const caption = texts.findIndex(({ text }) => text.startsWith("매일"));
      const said = texts.slice(0, caption);
      expect(said.filter(({ text }) => text === item.price)).toHaveLength(cols);
      expect(Math.max(...said.map(({ foot }) => foot))).toBeLessThan(texts[caption]?.top ?? 0);
    }
});
