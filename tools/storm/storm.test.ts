import { execFile } from "node:child_process";
import { availableParallelism } from "node:os";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";
import { expect, test } from "vitest";
import { isThere, PROTECTIONS } from "./protections";

const STORIES = 1000;
const storm = fileURLToPath(new URL("../storm.ts", import.meta.url));

/** Runs on every core: one process could tell them all, but not within a minute. */
test("a thousand stories of people, cut connections and late answers lose nothing", async () => {
  const parts = availableParallelism();
  const each = Math.ceil(STORIES / parts);
  const tell = async (part: number) => {
    const seeds = ["--from", String(part * each + 1), "--seeds", String(each)];
    const done = promisify(execFile)(process.execPath, ["--import", "tsx", storm, ...seeds]);
    return (await done.catch((failed) => failed)).stdout;
  };
  const told = await Promise.all(Array.from({ length: parts }, (_, part) => tell(part)));
  expect(told).toEqual(Array(parts).fill(`${each} stories, nothing lost\n`));
}, 600_000);

test("what the storm takes out to try itself is still there to be taken out", () => {
  expect(PROTECTIONS.filter((one) => !isThere(one))).toEqual([]);
});
