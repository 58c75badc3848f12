import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { clock, setClock } from "./dates";

const HOUR = 3_600_000;
const NOON = Date.parse("2026-08-06T12:00:00+09:00");

beforeEach(() => void vi.useFakeTimers({ now: NOON, toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

it("goes by the server's clock, unless its answer was long on the way", () => {
  const cases = [
    { name: "an hour ahead", server: NOON - HOUR, right: NOON - HOUR },
    { name: "the way of an answer", server: NOON - HOUR - 20_000, right: NOON - HOUR },
    { name: "slept meanwhile", server: NOON - 9 * HOUR, asked: NOON - 8 * HOUR, right: NOON - HOUR },
    { name: "no time in the answer", server: Number.NaN, right: NOON - HOUR },
    { name: "set right at last", server: NOON, right: NOON },
  ];
  for (const { name, server, asked = NOON, right } of cases) {
    setClock(server, asked);
    expect(clock(), name).toBe(right);
  }
});
