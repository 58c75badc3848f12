// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { FT, ftFmt, ftStart, ftStop, ftTick, ftToggle } from "./focus-timer";

const pill = (): string =>
  [...document.querySelectorAll("#focus-pill span")].map(({ textContent }) => textContent).join(" ");
const toasted = (): string | null | undefined => document.querySelector("#toast")?.textContent;
const START = Date.parse("2026-08-07T09:00:00");

beforeEach(() => {
  document.body.innerHTML = `<div id="focus-pill" hidden></div><div id="toast"></div>`;
  vi.useFakeTimers({ now: START });
});
afterEach(() => {
  ftStop();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it("counts down, rests while paused, and says when it is over", () => {
  ftStart("timer", 1);
  expect(pill()).toBe("01:00 집중 중");
  vi.advanceTimersByTime(10_400);
  expect(pill()).toBe("00:50 집중 중");
  ftToggle();
  vi.advanceTimersByTime(300_000);
  expect(pill()).toBe("00:50 일시정지");
  ftToggle();
  vi.advanceTimersByTime(49_500);
  expect(toasted()).toBe("");
  vi.advanceTimersByTime(200);
  expect([pill(), toasted()]).toEqual(["00:00 완료 ✓", "집중 1분 완료 — 수고했어요"]);
});

it("rings on time in a hidden window, where repeated timers hardly run", () => {
  vi.spyOn(window, "setInterval").mockReturnValue(0 as never);
  ftStart("timer", 25);
  vi.advanceTimersByTime(25 * 60_000 - 1);
  expect(FT.running).toBe(true);
  vi.advanceTimersByTime(1);
  expect(pill()).toBe("00:00 완료 ✓");
});

it("is not late when the computer slept", () => {
  ftStart("timer", 25);
  vi.advanceTimersByTime(5000);
  vi.setSystemTime(START + 40 * 60_000);
  vi.advanceTimersByTime(1000);
  expect(pill()).toBe("00:00 완료 ✓");
});

it("rounds the minutes it tells, and bears more of them than a browser waits", () => {
  ftStart("timer", 1.5);
  vi.advanceTimersByTime(90_000);
  expect(toasted()).toBe("집중 2분 완료 — 수고했어요");
  ftStart("timer", 99_999);
  vi.advanceTimersByTime(1000);
  expect(pill()).toBe("99998:59 집중 중");
});

it("tells what the stopwatch counted, unless nothing was", () => {
  ftStart("watch", 0);
  ftStop();
  expect(toasted()).toBe("");
  ftStart("watch", 0);
  vi.setSystemTime(START + 75_000);
  ftTick();
  expect(pill()).toBe("01:15 스톱워치");
  ftStop();
  expect(toasted()).toBe("스톱워치 종료 · 01:15 기록");
  expect(ftFmt(6000)).toBe("100:00");
});
