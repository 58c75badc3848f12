import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { accessSync, constants, existsSync, mkdirSync, readFileSync, renameSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { messageOf } from "../errors";
import { FEEDS, fetchRelease } from "./feed";
import type { Installation } from "./installation";
import { downloadFailure, NOPERM } from "./reasons";
import { appendLog, rmDeep, sweepStaleVersions } from "./records";
import type { ReleaseUpdater } from "./release-updates";
import { fetchChecked } from "./staging";
import { err } from "./update-error";
import { isNewer } from "./version";

/** A release that was downloaded and waits for the application to end. */
interface Ready {
  version: string;
  file: string;
  sha512: string;
}

function start(program: string, args: readonly string[] = []): void {
  const started = spawn(program, args, { detached: true, stdio: "ignore" });
  started.once("error", () => {});
  started.unref();
}

/** What an installed application consists of. Whatever else lies in its folder belongs to the person. */
const partsOf = ({ executable }: Installation) => [basename(executable), "resources"];

/** Puts the release in the place of the running version, or leaves that as it is. */
function replaceParts(place: Installation, { file, version }: Ready): void {
  const folder = dirname(place.executable);
  const [next, old] = [join(folder, ".next"), join(folder, ".old")];
  for (const beside of [next, old]) {
    rmDeep(beside);
    mkdirSync(beside);
  }
  const parts = partsOf(place);
  const moved: string[] = [];
  try {
    place.run("tar", ["-xzf", file, "-C", next, "--strip-components=1"]);
    const { version: found } = JSON.parse(readFileSync(join(next, "resources", "package.json"), "utf8"));
    if (found !== version) throw err("version-mismatch", found);
    if (!existsSync(join(next, basename(place.executable)))) throw err("no-exe");
    for (const part of parts) {
      renameSync(join(folder, part), join(old, part));
      moved.push(part);
      renameSync(join(next, part), join(folder, part));
    }
  } catch (error) {
    for (const part of moved) {
      rmDeep(join(folder, part));
      renameSync(join(old, part), join(folder, part));
    }
    throw error;
  } finally {
    rmDeep(next);
    rmDeep(old);
  }
}

/** Whether the new version can take the place of this one. On Windows the installer sees to that. */
function assertReplaceable({ executable }: Installation): void {
  try {
    accessSync(dirname(executable), constants.W_OK);
  } catch {
    throw new Error(NOPERM);
  }
}

/**
 * Keeps an installed application up to date from the release host: downloads when asked, and installs when the
 * application ends, so that nothing changes under the person's hands. `quit` says whether they left.
 */
export function releaseUpdater(
  place: Installation,
  quit: () => Promise<boolean>,
  platform: NodeJS.Platform = process.platform,
): ReleaseUpdater {
  const feed = platform === "win32" ? FEEDS.win32 : FEEDS.linux;
  let events: Parameters<ReleaseUpdater["on"]>[0] | undefined;
  let ready: Ready | undefined;
  let restart = false;

  function install({ file, sha512, version }: Ready): void {
    // Hours may have passed since the download.
    if (createHash("sha512").update(readFileSync(file)).digest("base64") !== sha512)
      throw err("sha-mismatch");
    if (platform === "win32") {
      // Silently; it waits until this process has ended, and starts the new version if that is wanted.
      start(file, ["/S", ...(restart ? ["/RESTART"] : [])]);
      restart = false;
    } else replaceParts(place, { file, sha512, version });
    appendLog(place, `installed ${version} over ${place.version}`);
  }

  function installReady(): void {
    if (!ready) return;
    try {
      install(ready);
    } catch (error) {
      appendLog(place, `${ready.version} was not installed: ${messageOf(error)}`);
    }
    if (restart) start(place.executable);
  }

  return {
    installAtEnd() {
      sweepStaleVersions(place, "");
      process.once("exit", installReady);
    },
    on(given) {
      events = given;
    },
    async check() {
      const { version } = await fetchRelease(place, feed);
      if (version === ready?.version) events?.downloaded(version);
      else if (isNewer(version, place.version)) events?.available(version);
      else events?.none();
      return version;
    },
    async download() {
      if (platform !== "win32") assertReplaceable(place);
      try {
        const { version, file } = await fetchRelease(place, feed);
        if (!isNewer(version, place.version)) return events?.none();
        if (version !== ready?.version) {
          ready = undefined;
          const target = await fetchChecked(place, version, file, (percent) => events?.progress(percent));
          ready = { version, file: target, sha512: file.sha512 };
        }
        events?.downloaded(version);
      } catch (error) {
        throw new Error(downloadFailure(error));
      }
    },
    quitAndInstall() {
      if (!ready) return events?.failed(new Error("준비된 업데이트가 없어요 — 새 버전 확인을 눌러 주세요"));
      restart = true;
      // Somebody who stays for unsaved work ends the application later, and does not want it to start again
      // then.
      void quit().then((left) => {
        restart = left;
      });
    },
  };
}
