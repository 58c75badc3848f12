import { type Browser, chromium, type LaunchOptions } from "playwright-core";
import { findChromium } from "./find-chromium.mjs";

/** What every start of the installed Chromium takes. */
export function installedChromium(executablePath = findChromium()) {
  if (!executablePath)
    throw new Error("Please install Chromium, Chrome or Edge, or name one in KVOS_CHROMIUM.");
  // It refuses to run as root with its sandbox.
  return { executablePath, chromiumSandbox: process.getuid?.() !== 0 };
}

/** A browser of one's own, without a window. Close it when done. */
export const launchBrowser = ({ args = [], executablePath, ...more }: LaunchOptions = {}): Promise<Browser> =>
  chromium.launch({
    ...installedChromium(executablePath),
    args: ["--font-render-hinting=none", ...args],
    // The browser's own parts, date fields above all, read as in the application's window. Where the computer names no
    // character set, files would lose their Korean names.
    env: { ...process.env, LANGUAGE: "ko", LC_ALL: "C.UTF-8" },
    ...more,
  });
