import { execFileSync } from "node:child_process";
import { statfsSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { PRODUCT, type ShellSettings } from "../settings";
import { err } from "./update-error";

export const APP_NAME = `${PRODUCT}.app`;
/** The executable inside the bundle. */
export const EXE_REL = join("Contents", "MacOS", PRODUCT);

/** What runs now, where its updates go, and the system's tools for them. */
export interface Installation {
  /** `https://` and the release host, without a closing slash: the only place that updates come from. */
  releaseBase: string;
  version: string;
  packaged: boolean;
  executable: string;
  /** Name of the packaged page among the bundle's resources. */
  archive: string;
  /** Staged builds and the records about them. */
  updates: string;
  log: string;
  temp: string;
  fetch: typeof fetch;
  /** Runs a tool of the system and gives back what it printed. */
  run(tool: string, args: readonly string[]): string;
  freeBytes(folder: string): number;
}

/** Free for this user. What cannot be asked for does not stand in the way. */
export function freeBytes(folder: string): number {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize;
  } catch {
    return Number.POSITIVE_INFINITY;
  }
}

export const installationOf = (settings: ShellSettings): Installation => ({
  releaseBase: settings.releaseBase,
  version: settings.version,
  packaged: settings.packaged,
  executable: process.execPath,
  archive: basename(settings.pageFolder),
  updates: join(settings.profile, "updates"),
  log: join(settings.logs, "self-update.log"),
  temp: tmpdir(),
  fetch,
  run: (tool, args) => execFileSync(tool, args, { encoding: "utf8", stdio: ["ignore", "pipe", "ignore"] }),
  freeBytes,
});

/** The bundle that runs now. */
export function detectBundle({ executable }: Installation): string {
  const bundle = dirname(dirname(dirname(executable)));
  if (!bundle.endsWith(".app")) throw err("no-bundle", bundle);
  return bundle;
}
