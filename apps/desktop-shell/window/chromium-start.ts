import { mkdir, readFile, readlink, rename, rm, writeFile } from "node:fs/promises";
import { hostname } from "node:os";
import { join } from "node:path";
import { type BrowserContext, chromium } from "playwright-core";
import { LINUX_NAME, PRODUCT } from "../settings";
import { installedChromium } from "./browser";

const SIZE = { width: 1440, height: 920 };

/** What stands in the window until the page has been painted, or when there is no page. */
export const emptyPage = (line = ""): string =>
  `<title>${PRODUCT}</title><link rel="icon" href="data:,"><body style="display:grid;place-items:center;height:100vh;margin:0;background:#0e0f12;color:#eef0f4;font:16px sans-serif">${line}`;
export const blank = (line?: string): string =>
  `data:text/html;charset=utf-8,${encodeURIComponent(emptyPage(line))}`;

/** A person's choices, as the browser keeps them. Those for printing are a text of their own. */
interface Choices {
  [of: string]: unknown;
  printing?: { print_preview_sticky_settings?: { appState?: string } };
}

/** What people type is never kept as form history, and the browser offers nothing of its own over the page. */
const PREFERENCES: Choices = {
  autofill: { profile_enabled: false, credit_card_enabled: false },
  browser: { enable_spellchecking: false },
  credentials_enable_service: false,
  // The page says what it has saved; here the notice would be an empty patch.
  download_bubble: { partial_view_enabled: false },
  translate: { enabled: false },
};

/** What the browser has written down, or else a beginning. */
function read<Content extends object>(text: string | undefined, beginning: Content): Content {
  try {
    return Object(JSON.parse(text ?? ""));
  } catch {
    return beginning;
  }
}

/** On a paper for a client, no edge tells of the application, its address and the hour. */
function withPlainPaper({ printing, ...others }: Choices): Choices {
  const last = printing?.print_preview_sticky_settings;
  const appState = { ...read(last?.appState, { version: 2 }), isHeaderFooterEnabled: false };
  const chosen = { ...last, appState: JSON.stringify(appState) };
  return { ...others, printing: { ...printing, print_preview_sticky_settings: chosen } };
}

/** To reopen windows after a crash the browser writes down what stands in the fields of their pages. */
const REOPENING = ["Sessions", "Sessions_Encrypted"];

export async function prepareProfile(folder: string): Promise<void> {
  const inside = join(folder, "Default");
  await mkdir(inside, { recursive: true });
  const file = join(inside, "Preferences");
  const before = await readFile(file, "utf8").catch(() => undefined);
  // In one step: a start that breaks off would leave half a file, and all choices with it.
  await writeFile(`${file}.new`, JSON.stringify(withPlainPaper(read(before, PREFERENCES))));
  await rename(`${file}.new`, file);
  // No setting turns that off, but it cannot write into a folder whose name a file has.
  for (const name of REOPENING) {
    await rm(join(inside, name), { recursive: true, force: true });
    await writeFile(join(inside, name), "");
  }
  // Nor are letters of clients written down, which a page keeps for the time of its window. A file in place of this
  // folder would hold the page up for seconds; one that cannot be read in it does not.
  const ofWindow = join(inside, "Session Storage");
  await rm(ofWindow, { recursive: true, force: true });
  await mkdir(join(ofWindow, "CURRENT", "barred"), { recursive: true });
  // A lock that a crash left behind names this computer. Under a new name, which a network may give it, the browser
  // would take it for another's and ask. One application for each profile is assured before.
  const lock = join(folder, "SingletonLock");
  const holder = await readlink(lock).catch(() => "");
  if (holder && !holder.startsWith(`${hostname()}-`)) await rm(lock);
}

/** Starts the browser on a profile of its own, with one empty window. */
export async function startChromium(folder: string, headless: boolean): Promise<BrowserContext> {
  await prepareProfile(folder);
  const installed = installedChromium();
  const context = await chromium.launchPersistentContext(folder, {
    ...installed,
    headless,
    // The browser's own questions are asked in the application's language. Without any character set, files that are
    // saved would lose their Korean names.
    env: { LANG: "C.UTF-8", ...process.env, LANGUAGE: "ko" },
    // The window is the person's, not a test's: its size, theme and settings are theirs.
    viewport: null,
    colorScheme: null,
    reducedMotion: null,
    forcedColors: null,
    contrast: null,
    // Days are the company's, which works in Korea. On a trip, or where somebody has set the hour in place of the zone,
    // a contract would bear yesterday's date.
    timezoneId: "Asia/Seoul",
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    ignoreDefaultArgs: ["--enable-automation"],
    args: [
      `--app=${blank()}`,
      `--window-size=${SIZE.width},${SIZE.height}`,
      "--lang=ko",
      `--class=${LINUX_NAME}`,
      "--hide-crash-restore-bubble",
      // Writes down within a second what the page keeps. Much of it at once would be lost with the window.
      "--enable-aggressive-domstorage-flushing",
      // Without this, each window would begin with a warning about the sandbox.
      ...(installed.chromiumSandbox ? [] : ["--test-type"]),
    ],
  });
  // The application has none: a sign-in that stood in this window has left them.
  await context.clearCookies();
  return context;
}
