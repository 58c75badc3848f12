import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { EXE_REL } from "./installation";
import { consumeLastSwap, markBooted, readBlocked, readPending, shouldOffer } from "./records";
import { type Fixture, installedApplication, program, versionOf } from "./release-fixture";
import { stageUpdate } from "./staging";
import { machoArchs } from "./verify";

let app: Fixture;
beforeEach(() => {
  app = installedApplication();
});
afterEach(() => app.remove());

const stage = () => stageUpdate(app.place, () => {});
const inUpdates = (...names: string[]) => join(app.place.updates, ...names);
const swapped = (result: object) => writeFileSync(inUpdates("last-swap.json"), JSON.stringify(result));

test("stages a verified build and clears away the versions before it", async () => {
  for (const name of ["0.9.0", "keep.noindex", "booted-1.0.0"])
    mkdirSync(inUpdates(name), { recursive: true });
  app.publish("1.1.0");
  const staged = await stage();
  expect(readPending(app.place)).toEqual(staged);
  expect(versionOf(readPending(app.place)?.appPath ?? "")).toBe("1.1.0");
  expect(readdirSync(app.place.updates).sort()).toEqual([
    "1.1.0",
    "booted-1.0.0",
    "keep.noindex",
    "pending.json",
  ]);
  expect(readdirSync(inUpdates("1.1.0"))).toEqual(["stage"]);
  expect(existsSync("owned")).toBe(false);

  app.publish("1.0.0");
  expect(await stage()).toEqual({ upToDate: true });
});

const OTHER = process.arch === "x64" ? 0x0100000c : 0x01000007;

test.each([
  ["other bytes than the feed names", { sha512: "AAAA==" }, "sha-mismatch"],
  ["a shorter archive", { size: 999_999 }, "size-mismatch"],
  ["another version inside", { bundle: "1.0.9" }, "version-mismatch"],
  ["a program for another processor", { executable: program(OTHER) }, /^arch-missing: \w+ 없음\(\w+\)$/],
  ["a text for a program", { executable: Buffer.from("#!/bin/sh\n") }, "파싱실패"],
  ["more than fits", { size: 3 * 1024 ** 3 }, "too-big"],
])("refuses %s and keeps nothing of it", async (_, changes, message) => {
  app.publish("1.1.0", changes);
  await expect(stage()).rejects.toThrow(message);
  expect(existsSync(inUpdates("1.1.0"))).toBe(false);
  expect(readPending(app.place)).toBeUndefined();
});

test("needs room for the archive, its copy and the swap", async () => {
  app.publish("1.1.0", { size: 1000 });
  const room: Record<string, number> = { profile: 734_003_200 + 999, Applications: 1_258_291_199 };
  app.place.freeBytes = (folder) => room[folder.split("/").at(-1) ?? ""] ?? 0;
  await expect(stage()).rejects.toThrow("disk-userdata");
  room.profile = 734_003_200 + 1000;
  await expect(stage()).rejects.toThrow("disk-appvol");
  app.publish("1.1.0");
  Object.assign(room, { profile: 2 ** 40, Applications: 1_258_291_200 });
  expect(await stage()).toMatchObject({ version: "1.1.0" });
});

test("a staged build is examined again before it is used", async () => {
  app.publish("1.1.0");
  const spoil: Record<string, (appPath: string) => void> = {
    "installed by hand meanwhile": () => {
      app.place.version = "1.1.0";
    },
    blocked: () => writeFileSync(inUpdates("blocked-version"), "1.1.0\n"),
    changed: (appPath) => writeFileSync(join(appPath, EXE_REL), "x"),
  };
  for (const change of Object.values(spoil)) {
    app.place.version = "1.0.0";
    const staged = await stage();
    if ("version" in staged) change(staged.appPath);
    expect(readPending(app.place)).toBeUndefined();
    expect(existsSync(inUpdates("1.1.0"))).toBe(false);
    rmSync(inUpdates("blocked-version"), { force: true });
  }
});

test("a damaged record deletes nothing", () => {
  mkdirSync(inUpdates("1.1.0"), { recursive: true });
  writeFileSync(inUpdates("pending.json"), JSON.stringify({ version: "..", appPath: "/x" }));
  expect(readPending(app.place)).toBeUndefined();
  swapped({ ok: false, reason: "boot-timeout", failedVersion: "../.." });
  expect(consumeLastSwap(app.place)).toBeUndefined();
  expect(existsSync(inUpdates("1.1.0"))).toBe(true);
});

test("a version that did not start stays blocked until a newer one comes or a swap succeeds", async () => {
  app.publish("1.1.0");
  await stage();
  swapped({ ok: false, reason: "stage-copy", failedVersion: "", to: "1.1.0" });
  expect(consumeLastSwap(app.place)).toMatchObject({ reason: "stage-copy" });
  expect(readPending(app.place)).toBeDefined();

  swapped({ ok: false, reason: "boot-timeout", failedVersion: "1.1.0", to: "1.1.0" });
  expect(consumeLastSwap(app.place)).toMatchObject({ failedVersion: "1.1.0" });
  expect(consumeLastSwap(app.place)).toBeUndefined();
  expect(existsSync(inUpdates("1.1.0"))).toBe(false);
  expect(["1.0.0", "1.0.5", "1.1.0"].map((version) => shouldOffer(app.place, version))).toEqual([
    false,
    true,
    false,
  ]);
  expect(readBlocked(app.place)).toBe("1.1.0");
  expect(shouldOffer(app.place, "1.1.1")).toBe(true);
  expect(readBlocked(app.place)).toBeUndefined();

  writeFileSync(inUpdates("blocked-version"), "1.1.0");
  swapped({ ok: true, reason: "ok" });
  consumeLastSwap(app.place);
  expect(readBlocked(app.place)).toBeUndefined();
});

test("only the running version is marked as started", () => {
  mkdirSync(app.place.updates);
  writeFileSync(inUpdates("booted-0.9.0"), "1");
  markBooted(app.place);
  expect(readdirSync(app.place.updates)).toEqual(["booted-1.0.0"]);
  expect(Number(readFileSync(inUpdates("booted-1.0.0"), "utf8"))).toBeGreaterThan(0);
});

test("reads the processors of a program that is built for several", () => {
  const file = join(app.stand, "program");
  const bytes = (...numbers: number[]) =>
    Buffer.concat(
      numbers.map((number) => {
        const word = Buffer.alloc(4);
        word.writeUInt32BE(number);
        return word;
      }),
    );
  const slice = (type: number, words: number) => [type, ...Array<number>(words - 1).fill(0)];
  const cases: [Buffer, string[] | undefined][] = [
    [bytes(0xcafebabe, 2, ...slice(0x01000007, 5), ...slice(0x0100000c, 5)), ["x86_64", "arm64"]],
    [bytes(0xcafebabf, 2, ...slice(7, 8), ...slice(0x0100000c, 8)), ["arm64"]],
    [bytes(0xcafebabe, 2, ...slice(0x01000007, 5)), undefined],
    [bytes(0xcafebabe, 65), undefined],
    [bytes(0xfeedfacf, 0x0100000c), ["arm64"]],
    [bytes(0xfeedfacf), undefined],
  ];
  for (const [content, archs] of cases) {
    writeFileSync(file, content);
    expect(machoArchs(file)).toEqual(archs);
  }
});
