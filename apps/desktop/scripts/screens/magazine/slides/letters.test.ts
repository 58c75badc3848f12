// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { Slide } from "../../../domain/magazine/magazine";
import { mgDraw, type Studio } from "./draw";
import { clippedTo, linesIn } from "./letters";

/** Every letter is one wide. */
const on = { measureText: (text: string) => ({ width: text.length }) } as CanvasRenderingContext2D;
const letters = { font: "16px", on };

test.each([
  ["가을 공항", 5, "가을 공항"],
  ["가을 공항에서", 5, "가을 공…"],
  ["가을", 1, "가…"],
  ["아무리 길어도", 0, "아무리 길어도"],
])("%s in a width of %i ends as %s", (text, width, shown) => {
  expect(clippedTo(text, width, letters)).toBe(shown);
});

test.each([
  ["가방 하나로 확 달라졌어", 6, ["가방 하나로", "확 달라졌어"]],
  ["공항에서만난가방 하나", 4, ["공항에서만난가방", "하나"]],
  ["첫 줄\n둘째 줄", 20, ["첫 줄", "둘째 줄"]],
])("%s breaks between words", (text, width, lines) => {
  expect(linesIn(text, width, letters)).toEqual(lines);
});

test.each(["cover", "intro"] as const)("a title too long for the %s ends in …, inside of it", (k) => {
  const written: string[] = [];
  const on = new Proxy({} as Record<string | symbol, unknown>, {
    get: (own, name) =>
      own[name] ??
      (name === "measureText"
        ? (text: string) => ({ width: 10 * text.length })
        : (text: unknown) => (name === "fillText" ? written.push(String(text)) : { addColorStop() {} })),
  });
  const canvas = { getContext: () => on } as unknown as HTMLCanvasElement;
  const title = "가방에서 꺼낸 애장품 열두 가지를 모두";
  const mag = { ratio: "4:5", sub1: title, sub2: title, sub: "", series: "pklook", shots: [] };
  const slide = { k, items: [], cap: "", shot: 0 } as unknown as Slide;
  mgDraw(canvas, slide, { mag, pictureOf: () => undefined } as unknown as Studio);
  expect(written.filter((text) => text.startsWith("가방"))).toEqual(
    Array(2).fill("가방에서 꺼낸 애장품 열두 가지를…"),
  );
});
