import { statSync } from "node:fs";
import type { Handlers } from "../bridge";
import type { Question, ShellWindow } from "../window/window-host";
import type { UpdateDesk } from "./desk";
import type { Installation } from "./installation";
import { macUpdates } from "./mac-updates";
import { markBooted } from "./records";
import { type ReleaseUpdater, releaseUpdates } from "./release-updates";

interface UpdateOptions {
  place: Installation;
  /** The packaged page: its time is that of the build. */
  pageFolder: string;
  platform?: NodeJS.Platform;
  /** The updater of a Windows or Linux release. */
  loadUpdater?: () => Promise<ReleaseUpdater>;
  openOutside(address: string): Promise<void>;
  quit(): Promise<boolean>;
}

const READY_EVERY = 500;
/** Ends before a waiting swap takes the new version for broken. */
const READY_MAX = 220;
/** The page has really drawn its sign-in or the application, with its styles. */
export const READY_PROBE = `(() => {
  try {
    const login = document.getElementById("login");
    return (
      typeof OS.render === "function" &&
      document.styleSheets.length >= 3 &&
      ((login && getComputedStyle(login).display !== "none") ||
        document.getElementById("app").classList.contains("on"))
    );
  } catch {
    return false;
  }
})()`;

function buildDate(pageFolder: string): string | null {
  const built = statSync(pageFolder, { throwIfNoEntry: false })?.mtime;
  if (!built) return null;
  const two = (value: number) => String(value).padStart(2, "0");
  return `${built.getFullYear()}.${two(built.getMonth() + 1)}.${two(built.getDate())}`;
}

async function probeReadyThenMark(window: ShellWindow, place: Installation): Promise<void> {
  for (let tries = 0; tries < READY_MAX && window.open; tries++) {
    if ((await window.evaluate(READY_PROBE).catch(() => false)) === true) return markBooted(place);
    await new Promise((next) => setTimeout(next, READY_EVERY));
  }
}

/** Looks for new versions, tells the page about them and carries out what the person decides. */
export function updateControl(options: UpdateOptions) {
  const { place, pageFolder, platform = process.platform } = options;
  let window: ShellWindow | undefined;
  const asked = new Set<string>();

  async function put(question: Question, opened: ShellWindow): Promise<boolean> {
    // Over a long weekend the same question would pile up.
    if (asked.has(question.title)) return false;
    asked.add(question.title);
    try {
      return (await opened.ask(question)) === 0;
    } catch {
      return false;
    } finally {
      asked.delete(question.title);
    }
  }

  const desk: UpdateDesk = {
    tell(status) {
      if (window?.open) window.send("kvosUpdate.onStatus", status);
      return status;
    },
    ask: (question) => (window?.open ? put(question, window) : undefined),
  };
  const updates =
    platform === "darwin"
      ? macUpdates(desk, place, options.quit)
      : releaseUpdates(desk, place, options.openOutside, options.loadUpdater);

  const handlers: Handlers<"kvosUpdate"> = {
    "kvosUpdate.version": () => place.version,
    "kvosUpdate.buildDate": () => buildDate(pageFolder),
    "kvosUpdate.platform": () => platform,
    "kvosUpdate.check": () => updates.check(),
    "kvosUpdate.apply": () => updates.apply(),
    "kvosUpdate.install": () => updates.install(),
  };

  return {
    handlers,
    /** Binds each new window, before its page loads. */
    attach(opened: ShellWindow): void {
      window = opened;
      if (!place.packaged || platform !== "darwin") return;
      let loaded = false;
      opened.onLoad(() => {
        if (!loaded) void probeReadyThenMark(opened, place);
        loaded = true;
      });
    },
    initAutoUpdate(): void {
      if (place.packaged) updates.start();
    },
  };
}
