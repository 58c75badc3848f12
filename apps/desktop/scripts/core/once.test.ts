import { expect, it } from "vitest";
import { isRunning, once } from "./once";

it("runs work of one name once, and again when it has ended, whatever became of it", async () => {
  let runs = 0;
  const fail = async () => {
    runs += 1;
    // A button drawn by the work itself is out of reach.
    expect(isRunning("mail")).toBe(true);
    await Promise.resolve();
    throw new Error("offline");
  };
  const first = once("mail", fail);
  expect(await once("mail", fail)).toBeUndefined();
  await expect(first).rejects.toThrow("offline");
  await expect(once("mail", fail)).rejects.toThrow("offline");
  expect(runs).toBe(2);
});
