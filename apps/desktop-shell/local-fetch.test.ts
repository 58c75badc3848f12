import { expect, it } from "vitest";
import { localFetch } from "./local-fetch";
import { isRoot, programOf, SOMEBODY_ELSE } from "./program-fixture";

const question = { method: "POST", body: "촬영" };

it.runIf(isRoot).each([
  ["the person's own program", 0],
  ["a service of the system", 99],
])("talks to %s", async (_, uid) => {
  const { address } = await programOf(uid);
  const answer = await localFetch(address, question);
  expect(await answer.json()).toEqual({ ok: true, id: "촬영" });
});

it.runIf(isRoot)("gives another person's program not a byte", async () => {
  const { address, bytes } = await programOf(SOMEBODY_ELSE);
  const brought = bytes();
  await expect(localFetch(address, question)).rejects.toThrow("fetch failed");
  expect(await brought).toBe(0);
});
