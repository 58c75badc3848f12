// @vitest-environment happy-dom
import { describe, expect, test } from "vitest";
import { GUIDE, targetsOf } from "./guide";

const slides = Object.entries(GUIDE).flatMap(([route, all]) =>
  all.map((slide) => ({ route, title: slide.t, slide })),
);
const within = (text: string, least: number, most: number) =>
  expect(text.length >= least && text.length <= most, `"${text}" has ${text.length} letters`).toBe(true);

describe("every slide fits the player", () => {
  test.each(slides)("$route: $title", ({ slide }) => {
    within(slide.t, 9, 24);
    within(slide.d, 50, 180);
    for (const selector of targetsOf(slide)) expect(() => document.querySelector(selector)).not.toThrow();
    for (const step of slide.play ?? []) {
      if (step.do === "say") within(step.text, 10, 28);
      if (step.do === "type") within(step.text, 2, 16);
    }
  });
});
