import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { shellSettings } from "../../apps/desktop-shell/settings";
import { startShell } from "../../apps/desktop-shell/shell";
import { installedChromium } from "../../apps/desktop-shell/window/browser";
import { chromiumWindow } from "../../apps/desktop-shell/window/chromium-window";
import type { Measurement } from "../bench";
import { builtPage } from "../page-build";

/** Seconds until it shows; what it gives back ends it. */
type Opening = (profile: string) => Promise<() => Promise<unknown>>;

async function timed(open: Opening): Promise<number> {
  const profile = mkdtempSync(join(tmpdir(), "kvos-bench-"));
  try {
    const start = performance.now();
    const close = await open(profile);
    const took = performance.now() - start;
    await close();
    return took / 1000;
  } finally {
    rmSync(profile, { recursive: true, force: true });
  }
}

const emptyPage: Opening = async (profile) => {
  const context = await chromium.launchPersistentContext(profile, installedChromium());
  return () => context.close();
};

/** How long a person waits for the application beyond what its browser needs to show an empty page. */
export async function measure(): Promise<Measurement[]> {
  const pageFolder = await builtPage();
  const application: Opening = async (profile) => {
    let page: Page | undefined;
    const host = await chromiumWindow(profile, {
      headless: true,
      onPage: (own) => {
        page = own;
      },
    });
    const shell = await startShell({ settings: shellSettings({ profile, pageFolder }), host });
    await page?.waitForSelector("#login:not([hidden])");
    return shell.quit;
  };
  // In turns, and the best of each: other programs make single starts slow.
  const empty: number[] = [];
  const whole: number[] = [];
  for (let turn = 0; turn < 3; turn++) {
    empty.push(await timed(emptyPage));
    whole.push(await timed(application));
  }
  const [bare, full] = [Math.min(...empty), Math.min(...whole)];
  const name = `window open (${full.toFixed(1)} s) after an empty page (${bare.toFixed(1)} s)`;
  return [{ name, value: full - bare, limit: 2, unit: " s" }];
}
