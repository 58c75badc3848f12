import { spawn } from "node:child_process";
import {
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { messageOf } from "../errors";
import { detectBundle, EXE_REL, type Installation } from "./installation";
import { appendLog, type PendingUpdate, resultFile, rmDeep, sentinelFile } from "./records";
import { buildHelper } from "./swap-script";
import { err } from "./update-error";

const DAY = 24 * 60 * 60 * 1000;

/**
 * Tries a real write inside the bundle and beside it: the system refuses some that the permission bits allow.
 * A download that was never moved runs from a read-only place of the system's choice.
 */
export function preflight({ executable }: Pick<Installation, "executable">, bundle: string): void {
  if (executable.includes("/AppTranslocation/")) throw err("translocated");
  const inside = join(bundle, "Contents", ".kvos-wprobe");
  const beside = join(dirname(bundle), `.kvos-wprobe-${process.pid}`);
  try {
    writeFileSync(inside, "x");
    rmSync(inside);
    mkdirSync(beside);
    rmdirSync(beside);
  } catch (error) {
    throw err("noperm", messageOf(error));
  }
}

export function isPidAlive(pid: number): boolean {
  if (!Number.isInteger(pid) || pid <= 0) return false;
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}

/** Removes the lock of a script that died. One that cannot be read is left to the next script. */
export function clearStaleLock(lock: string): void {
  try {
    if (lstatSync(lock).isDirectory()) {
      for (const name of readdirSync(lock)) rmSync(join(lock, name));
      rmdirSync(lock);
    } else if (!isPidAlive(Number(readFileSync(lock, "utf8").trim()))) rmSync(lock);
  } catch {
    // No lock, or somebody else took it meanwhile.
  }
}

function sweepOld(folder: string, name: RegExp): void {
  try {
    for (const found of readdirSync(folder)) {
      const path = join(folder, found);
      if (name.test(found) && Date.now() - lstatSync(path).mtimeMs > DAY) rmDeep(path);
    }
  } catch {
    // Next time.
  }
}

/** Removes what swaps left that did not come to their end. */
export function sweepOrphans({ temp }: Pick<Installation, "temp">, bundle: string): void {
  sweepOld(dirname(bundle), /^\.kvos-(?:incoming|old|failed)-\d+\.app$/);
  sweepOld(temp, /^kvos-swap-\d+\.sh$/);
}

/** Resolves once the swap waits for the application to quit. Before that nothing may quit: who would reopen it? */
export async function applyPending(place: Installation, pending: PendingUpdate): Promise<true> {
  if (!place.packaged) throw err("dev-mode");
  if (!existsSync(join(pending.appPath, EXE_REL))) throw err("no-pending");
  const bundle = detectBundle(place);
  preflight(place, bundle);

  const { updates } = place;
  const alive = join(updates, `.helper-alive-${process.pid}`);
  const lock = join(updates, ".swap.lock");
  const script = join(place.temp, `kvos-swap-${process.pid}.sh`);
  const text = buildHelper({
    pid: process.pid,
    bundle,
    staged: pending.appPath,
    keep: join(updates, "keep.noindex"),
    result: resultFile(place),
    log: place.log,
    lock,
    sentinel: sentinelFile(place, pending.version),
    newVersion: pending.version,
    oldVersion: place.version,
    alive,
  });
  mkdirSync(updates, { recursive: true });
  clearStaleLock(lock);
  // The person was about to quit before, and stayed: that swap still waits.
  if (existsSync(alive) && existsSync(lock)) return true;
  rmSync(alive, { force: true });
  sweepOrphans(place, bundle);
  // Never into a file that somebody else put there.
  rmSync(script, { force: true });
  writeFileSync(script, text, { mode: 0o700, flag: "wx" });
  appendLog(place, `spawn helper ${script} for ${pending.version}`);

  let failed = false;
  const helper = spawn("/bin/bash", [script], { detached: true, stdio: "ignore" });
  helper.once("error", () => {
    failed = true;
  });
  helper.unref();
  for (let tries = 0; tries < 50; tries++) {
    await wait(100);
    if (failed) throw err("helper-spawn");
    if (existsSync(alive)) return true;
  }
  throw err("helper-no-start");
}
