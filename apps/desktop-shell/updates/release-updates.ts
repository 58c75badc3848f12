import type { UpdateStatus } from "../../../contracts/bridge";
import { messageOf } from "../errors";
import { EVERY, type PlatformUpdates, type UpdateDesk } from "./desk";
import type { Installation } from "./installation";
import { isNewer } from "./version";

/** What keeps a Windows or Linux release up to date. It knows its own feed, and downloads nothing by itself. */
export interface ReleaseUpdater {
  /** From now on, what was downloaded is installed when the application ends. */
  installAtEnd(): void;
  /** Resolves with the version of the feed. */
  check(): Promise<string>;
  download(): Promise<void>;
  quitAndInstall(): void;
  on(events: {
    available(version: string): void;
    none(): void;
    progress(percent?: number): void;
    downloaded(version: string): void;
    failed(error: Error): void;
  }): void;
}

export function releaseUpdates(
  desk: UpdateDesk,
  place: Pick<Installation, "version" | "releaseBase">,
  openOutside: (address: string) => Promise<void>,
  loadUpdater?: () => Promise<ReleaseUpdater>,
): PlatformUpdates {
  let updater: ReleaseUpdater | undefined;
  let downloading = false;

  const fail = (error: unknown): UpdateStatus => {
    downloading = false;
    return desk.tell({ state: "error", message: messageOf(error).slice(0, 120) });
  };

  /** Tried again at each call until it succeeds. */
  async function setupWin(): Promise<ReleaseUpdater | undefined> {
    if (updater || !loadUpdater) return updater;
    try {
      const loaded = await loadUpdater();
      if (updater) return updater;
      loaded.installAtEnd();
      loaded.on({
        available: (version) => void desk.tell({ state: "available", version }),
        none: () => void desk.tell({ state: "latest", version: place.version }),
        progress: (percent = 0) => void desk.tell({ state: "downloading", percent: Math.round(percent) }),
        downloaded(version) {
          downloading = false;
          desk.tell({ state: "downloaded", version });
        },
        failed: fail,
      });
      updater = loaded;
    } catch (error) {
      console.error("[updater]", messageOf(error));
    }
    return updater;
  }

  return {
    async start() {
      const loaded = await setupWin();
      if (!loaded) return;
      const look = () => void loaded.check().catch(() => {});
      look();
      setInterval(look, EVERY).unref();
    },
    async check() {
      desk.tell({ state: "checking" });
      const loaded = await setupWin();
      if (!loaded) return desk.tell({ state: "error", message: "updater unavailable" });
      try {
        const version = await loaded.check();
        return isNewer(version, place.version)
          ? { state: "available", version }
          : { state: "latest", version: place.version };
      } catch (error) {
        return desk.tell({ state: "error", message: messageOf(error).slice(0, 120) });
      }
    },
    async apply() {
      const loaded = await setupWin();
      if (!loaded) return { state: "error" };
      if (downloading) return { state: "downloading" };
      downloading = true;
      desk.tell({ state: "downloading", percent: 0 });
      try {
        await loaded.download();
        return { state: "downloading" };
      } catch (error) {
        return fail(error);
      }
    },
    install() {
      if (!updater) {
        openOutside(`${place.releaseBase}/`).catch(() => {});
        return { state: "opened" };
      }
      try {
        updater.quitAndInstall();
      } catch {
        // It installs when the application quits.
      }
      return { state: "installing" };
    },
  };
}
