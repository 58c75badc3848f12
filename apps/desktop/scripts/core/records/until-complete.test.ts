// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { server } from "../server";
import { isOnItsWay } from "./save";
import { untilComplete } from "./until-complete";

test("a choice that has to wait for a list counts as under way, or a closed window would forget it", async () => {
  vi.useFakeTimers();
  server.client = { records: {} } as typeof server.client;
  const waits = untilComplete(["proposals"]);
  expect(isOnItsWay()).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await waits, isOnItsWay()]).toEqual([false, false]);
  vi.useRealTimers();
});
