// @ts-check
// Plain JavaScript without packages: it is also asked before any are installed.
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "microsoft-edge"];
/** Without windows, it starts sooner and takes half the work. */
const HEADLESS = ["chromium-headless-shell", "chrome-headless-shell"];
const PLACES = [
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
  "C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe",
  "C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe",
];

/** @param {string} file */
function runs(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** @param {string[]} names */
const onPath = (names) =>
  (process.env.PATH ?? "").split(delimiter).flatMap((folder) => names.map((name) => join(folder, name)));

/** The Chromium of this machine: the one KVOS_CHROMIUM names, else one on the path, else one in its usual place. */
export const findChromium = () => process.env.KVOS_CHROMIUM || [...onPath(NAMES), ...PLACES].find(runs);

/** One that can show no window, for work that needs none. */
export const findHeadless = () => process.env.KVOS_CHROMIUM || onPath(HEADLESS).find(runs);
