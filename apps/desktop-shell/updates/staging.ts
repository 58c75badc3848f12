import { existsSync, mkdirSync, rmSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { download } from "./download";
import { fetchManifest, type ReleaseFile } from "./feed";
import { APP_NAME, detectBundle, type Installation } from "./installation";
import { appendLog, type PendingUpdate, rmDeep, sweepStaleVersions, writePending } from "./records";
import { err } from "./update-error";
import { sha512Base64, validateApp } from "./verify";
import { isNewer } from "./version";

const MIB = 1024 * 1024;
const MAX_ZIP = 2048 * MIB;
/** Above the archive, for its extracted copy. */
const STAGING_MARGIN = 700 * MIB;
/** The new and the old build stand side by side during the swap. */
const INSTALL_SPACE = 1200 * MIB;

/** Extracts the archive and examines what was in it. */
function unpack(place: Installation, archive: string, stage: string, version: string): string {
  mkdirSync(stage);
  try {
    place.run("/usr/bin/ditto", ["-xk", archive, stage]);
  } catch {
    throw err("ditto-fail");
  }
  const appPath = join(stage, APP_NAME);
  if (!existsSync(appPath)) throw err("no-app-in-zip");
  validateApp(place, appPath, version);
  return appPath;
}

/** Downloads a release into a folder of its version. What differs from its announcement is not kept. */
export async function fetchChecked(
  place: Installation,
  version: string,
  { url, sha512, size }: ReleaseFile,
  onProgress: (percent: number) => void,
): Promise<string> {
  const folder = join(place.updates, version);
  const archive = join(folder, basename(url));
  rmDeep(folder);
  mkdirSync(folder, { recursive: true });
  const received = await download(place, `${place.releaseBase}/${url}`, archive, size, onProgress);
  let fault: Error | undefined;
  if (received !== size) fault = err("size-mismatch", `${received}/${size}`);
  else if ((await sha512Base64(archive)) !== sha512) fault = err("sha-mismatch");
  if (!fault) return archive;
  rmDeep(folder);
  throw fault;
}

/** Turns a newer release into a verified build on disk, ready to be installed. */
export async function stageUpdate(
  place: Installation,
  onProgress: (percent: number) => void,
): Promise<PendingUpdate | { upToDate: true }> {
  const { version, zip } = await fetchManifest(place);
  if (!isNewer(version, place.version)) return { upToDate: true };
  if (zip.size > MAX_ZIP) throw err("too-big", zip.size);
  // The updates folder itself comes with the first update.
  if (place.freeBytes(dirname(place.updates)) < zip.size + STAGING_MARGIN) throw err("disk-userdata");
  if (place.freeBytes(dirname(detectBundle(place))) < INSTALL_SPACE) throw err("disk-appvol");

  const archive = await fetchChecked(place, version, zip, onProgress);
  const folder = dirname(archive);
  try {
    const appPath = unpack(place, archive, join(folder, "stage"), version);
    rmSync(archive);
    const pending = { version, appPath, at: new Date().toISOString() };
    writePending(place, pending);
    sweepStaleVersions(place, version);
    appendLog(place, `staged ${version} at ${appPath}`);
    return pending;
  } catch (error) {
    rmDeep(folder);
    throw error;
  }
}
