import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ERROR_CODES, errorEnvelope } from "../../../../../contracts";
import { BACKEND_ERROR, BackendError, backendErrorFromHttp } from "../../../backend/errors";
import { LINE_BROKEN, overBreaks, SERVER_LOCKED } from "./over-breaks";

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("addEventListener", () => {});
  vi.stubGlobal("removeEventListener", () => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const locked = backendErrorFromHttp(503, errorEnvelope(ERROR_CODES.READ_ONLY, ""), "objects.upload");
const broken = new BackendError(BACKEND_ERROR.UNAVAILABLE);

test.each([
  ["a locked server", locked, [SERVER_LOCKED, SERVER_LOCKED, SERVER_LOCKED, SERVER_LOCKED]],
  ["a broken line", broken, [LINE_BROKEN, LINE_BROKEN]],
])("work goes on by itself after %s, which its person is told", async (_, error, told) => {
  const says: string[] = [];
  const work = vi.fn(async () => "done");
  for (let tries = 0; tries < 4; tries++) work.mockRejectedValueOnce(error);
  const done = overBreaks(work, { broken: (why) => void says.push(why) });
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await done, says]).toEqual(["done", told]);
});

test("where there is no server to store anything, nothing is tried again", async () => {
  const work = vi.fn().mockRejectedValue(new BackendError(BACKEND_ERROR.READ_ONLY));
  await expect(overBreaks(work)).rejects.toThrow("지금은 저장이 잠겨 있어요.");
  expect(work).toHaveBeenCalledTimes(1);
});
