import { type ChildProcess, execFile, spawn } from "node:child_process";
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { APP_NAME, EXE_REL } from "./installation";
import { type Fixture, installedApplication, makeBundle, versionOf } from "./release-fixture";
import { applyPending, clearStaleLock, preflight, sweepOrphans } from "./swap-launch";
import { buildHelper } from "./swap-script";

let app: Fixture;
let running: ChildProcess[];
beforeEach(() => {
  app = installedApplication();
  running = [];
});
afterEach(() => {
  for (const program of running) program.kill("SIGKILL");
  app.remove();
});

const inUpdates = (...names: string[]) => join(app.place.updates, ...names);
const staged = () => inUpdates("1.1.0", "stage", APP_NAME);
const stand = (name: string, lines: string) => writeFileSync(join(app.stand, name), lines);
const executable = () => join(app.bundle, EXE_REL);

/** A program that the process list shows as the installed application. */
function start(): number {
  const program = spawn("/bin/sleep", ["60"]);
  running.push(program);
  const pid = program.pid ?? 0;
  app.runs(pid);
  return pid;
}

/** No process has this number: the application has quit already. */
const GONE = 999_999_999;

/** Runs the script to its end and gives back its record, if it wrote one. */
async function swap(pid = GONE): Promise<{ reason: string; failedVersion: string } | undefined> {
  const script = buildHelper({
    pid,
    bundle: app.bundle,
    staged: staged(),
    keep: inUpdates("keep.noindex"),
    result: inUpdates("last-swap.json"),
    log: app.place.log,
    lock: inUpdates(".swap.lock"),
    sentinel: inUpdates("booted-1.1.0"),
    newVersion: "1.1.0",
    oldVersion: "1.0.0",
    alive: inUpdates(".helper-alive-1"),
  }).replace(/_WAIT=1/g, "_WAIT="); // 20 and 30 rounds are enough here.
  await new Promise((ended) => execFile("/bin/bash", ["-c", script], { env: app.env }, ended));
  const result = inUpdates("last-swap.json");
  return existsSync(result) ? JSON.parse(readFileSync(result, "utf8")) : undefined;
}

/** Nothing of a swap lies about: neither beside the application nor among the records. */
function expectTidy(): void {
  expect(readdirSync(dirname(app.bundle))).toEqual([APP_NAME]);
  expect(readdirSync(app.place.updates).filter((name) => name.startsWith("."))).toEqual([]);
  expect(existsSync("owned")).toBe(false);
}

/** The new version draws its first screen, once. */
const STARTS = `touch "$STAND/../profile/updates/booted-1.1.0"; rm "$STAND/on-open"`;
const QUITS = 'kill $(cut -d\' \' -f1 "$STAND/processes") 2>/dev/null; rm -f "$STAND/on-wait"';

test("waits for the quit, swaps, and keeps the old build as the only archive", async () => {
  makeBundle(staged(), "1.1.0");
  mkdirSync(inUpdates("keep.noindex"));
  writeFileSync(inUpdates("keep.noindex", "old-0.9.0.zip"), "");
  utimesSync(inUpdates("keep.noindex", "old-0.9.0.zip"), 1, 1);
  // The application quits once the script is alive, not before.
  stand(
    "on-wait",
    `[ -e ${JSON.stringify(inUpdates(".helper-alive-1")).replace("$", "\\$")} ] && { ${QUITS}; }`,
  );
  stand("on-open", STARTS);

  expect(await swap(start())).toEqual({
    ok: true,
    reason: "ok",
    failedVersion: "",
    from: "1.0.0",
    to: "1.1.0",
    at: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/),
  });
  expect(versionOf(app.bundle)).toBe("1.1.0");
  expect(readdirSync(inUpdates("keep.noindex"))).toEqual(["old-1.0.0.zip"]);
  expect(existsSync(dirname(staged()))).toBe(false);
  expect(existsSync(inUpdates("booted-1.1.0"))).toBe(false);
  expectTidy();
});

test("puts the old build back when the new one shows nothing, and ends the new one", async () => {
  makeBundle(staged(), "1.1.0");
  // It runs, ignores a polite request to end, and never marks itself as started.
  stand(
    "on-open",
    `case "$(cat "$1/Contents/Info.plist")" in *1.1.0*)
  (trap '' TERM; exec /bin/sleep 60) >/dev/null 2>&1 &
  echo "$! $1/${EXE_REL}" >>"$STAND/processes" ;;
esac`,
  );
  expect(await swap()).toMatchObject({
    ok: false,
    reason: "boot-timeout",
    failedVersion: "1.1.0",
  });
  expect(versionOf(app.bundle)).toBe("1.0.0");
  expect(readFileSync(join(app.stand, "opened"), "utf8")).toBe(`${app.bundle}\n`.repeat(2));
  expect(readFileSync(join(app.stand, "processes"), "utf8")).toContain(executable());
  expect(app.place.run("ps", [])).toBe("");
  expectTidy();
});

test.each<[string, () => unknown, number?]>([
  [
    "quit-timeout",
    () => {
      stand("list", `77 ${executable()}\n`);
      stand("ps", '#!/bin/sh\nexec cat "$(dirname "$0")/list"\n');
    },
    77,
  ],
  ["other-instance", start],
  ["stage-copy", () => stand("ditto", '#!/bin/bash\nmkdir -p "$2"; exit 1\n')],
  ["stage-broken", () => chmodSync(join(staged(), EXE_REL), 0o644)],
  [
    "move-new",
    () => {
      // The copy vanishes between the two renames.
      stand("mv", '#!/bin/bash\ncase "$1" in *incoming*) rm -rf "$1"; exit 1 ;; esac\nexec /bin/mv "$@"\n');
      chmodSync(join(app.stand, "mv"), 0o755);
    },
  ],
])("%s leaves the old build in place, open, and blocks nothing", async (reason, arrange, pid) => {
  makeBundle(staged(), "1.1.0");
  arrange();
  expect(await swap(pid)).toMatchObject({ ok: false, reason, failedVersion: "" });
  expect(versionOf(app.bundle)).toBe("1.0.0");
  expect(readFileSync(join(app.stand, "opened"), "utf8")).toBe(`${app.bundle}\n`);
  expect(existsSync(staged())).toBe(true);
  expectTidy();
});

test("one swap at a time: a second script gives way, a dead one's lock is taken over", async () => {
  makeBundle(staged(), "1.1.0");
  const lock = inUpdates(".swap.lock");
  writeFileSync(lock, String(process.pid));
  expect(await swap()).toBeUndefined();
  expect(readFileSync(app.place.log, "utf8")).toContain(`bail: 다른 헬퍼(pid ${process.pid})가 진행 중`);
  expect(versionOf(app.bundle)).toBe("1.0.0");
  expect(readFileSync(lock, "utf8")).toBe(String(process.pid));

  clearStaleLock(lock);
  expect(existsSync(lock)).toBe(true);
  writeFileSync(lock, String(GONE));
  stand("on-open", STARTS);
  expect(await swap()).toMatchObject({ reason: "ok" });
  expectTidy();

  for (const make of [() => writeFileSync(lock, String(GONE)), () => mkdirSync(lock)]) {
    make();
    clearStaleLock(lock);
    expect(existsSync(lock)).toBe(false);
  }
});

test("the application starts the swap and learns that it is alive", async () => {
  makeBundle(staged(), "1.1.0");
  stand("on-open", STARTS);
  // What somebody else left under the script's name is neither followed nor run.
  const victim = join(app.stand, "victim");
  writeFileSync(victim, "untouched");
  symlinkSync(victim, join(app.place.temp, `kvos-swap-${process.pid}.sh`));
  vi.stubEnv("PATH", app.env.PATH);
  const pending = { version: "1.1.0", appPath: staged(), at: "" };
  app.runs(process.pid);
  try {
    expect(await applyPending(app.place, pending)).toBe(true);
  } finally {
    vi.unstubAllEnvs();
  }
  app.quits();
  await expect.poll(() => existsSync(inUpdates("last-swap.json"))).toBe(true);
  await vi.waitFor(expectTidy, 30_000);
  expect(versionOf(app.bundle)).toBe("1.1.0");
  expect(readFileSync(victim, "utf8")).toBe("untouched");

  await expect(applyPending(app.place, pending)).rejects.toThrow("no-pending");
  await expect(applyPending({ ...app.place, packaged: false }, pending)).rejects.toThrow("dev-mode");
});

test("refuses before anything ends where the bundle cannot be replaced", () => {
  const moved = { executable: `/private/var/AppTranslocation/1/d/${APP_NAME}/${EXE_REL}` };
  expect(() => preflight(moved, app.bundle)).toThrow("translocated");
  expect(() => preflight(app.place, join(app.bundle, "gone.app"))).toThrow(/^noperm: /);
  preflight(app.place, app.bundle);
  expect(readdirSync(join(app.bundle, "Contents"))).not.toContain(".kvos-wprobe");
});

test("sweeps what old swaps left, and nothing else", () => {
  const beside = dirname(app.bundle);
  const names = [".kvos-old-1.app", ".kvos-failed-2.app", ".kvos-incoming-x.app", "Other.app"];
  for (const name of names) mkdirSync(join(beside, name, "Contents"), { recursive: true });
  for (const name of names.slice(0, 1).concat(names.slice(2))) utimesSync(join(beside, name), 1, 1);
  sweepOrphans(app.place, app.bundle);
  expect(readdirSync(beside).sort()).toEqual([
    ".kvos-failed-2.app",
    ".kvos-incoming-x.app",
    APP_NAME,
    "Other.app",
  ]);
});
