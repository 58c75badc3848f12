// @vitest-environment happy-dom
import { expect, test } from "vitest";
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
