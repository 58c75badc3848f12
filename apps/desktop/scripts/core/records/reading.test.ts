// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { wait } from "../../base/wait";
import { server } from "../server";
import { COLLECTIONS } from "../store";
import { READ_LAST, readInTurn } from "./reading";

test("lists that are asked for again and again all have their turn on a slow server", async () => {
  vi.useFakeTimers();
  let reads = 0;
  server.local = {
    ...server.local,
    async listRecords(name: string) {
      if (name === READ_LAST) reads++;
      await wait(2_000);
      return [];
    },
  } as typeof server.local;
  for (const name of COLLECTIONS)
    void (async () => {
      for (;;) {
        await readInTurn(name);
        await wait(15_000);
      }
    })();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(reads).toBeGreaterThan(2);
  vi.useRealTimers();
});
