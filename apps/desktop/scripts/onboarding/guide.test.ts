// @vitest-environment happy-dom
import { describe, expect, test, vi } from "vitest";
import { GUIDE, guideStepHidden } from "./guide";
import { targetsOf } from "./slide";

vi.mock("../core/access", () => ({ featureHidden: (feature: string) => feature === "taskRequest" }));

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

test("nobody reads the same sentence twice", () => {
  const told = slides.flatMap(({ slide: { t, d, play = [] } }) => [
    t,
    ...d.split(/(?<=\.) /),
    ...play.flatMap((step) => (step.do === "say" ? step.text : [])),
  ]);
  expect(told.filter((text, at) => told.indexOf(text) < at)).toEqual([]);
});

test("while colleagues cannot be asked for anything, no slide tells how", () => {
  const left = slides.filter(({ slide }) => guideStepHidden(slide)).map(({ title }) => title);
  expect(left).toEqual(["부탁할 땐 사람부터 골라요", "부탁만 할 일은 업무 요청으로"]);
});
