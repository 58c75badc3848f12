import { appendFileSync, mkdirSync, renameSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";

const LOG = "save-errors.log";
const FULL = 512 * 1024;

/** Adds one line. A log that cannot be written never makes a failed save fail a second time. */
export function appendSaveLog(folder: string, entry: object): void {
  if (!folder) return;
  const file = join(folder, LOG);
  try {
    mkdirSync(folder, { recursive: true });
    if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) >= FULL) {
      rmSync(`${file}.1`, { force: true });
      renameSync(file, `${file}.1`);
    }
    appendFileSync(file, `${JSON.stringify(entry)}\n`);
  } catch {
    // The person gets the diagnosis all the same.
  }
}
