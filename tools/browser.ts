import type { Browser } from "playwright-core";
import { launchBrowser } from "../apps/desktop-shell/window/browser";
import { findHeadless } from "../apps/desktop-shell/window/find-chromium.mjs";

/** For tests: where there is one that can show no window, it does with half the work. Its date fields are English. */
export const launchLightBrowser = (args: string[] = []): Promise<Browser> =>
  launchBrowser({ args, executablePath: findHeadless() });
