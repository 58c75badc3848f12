import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { chromiumWindow } from "../../apps/desktop-shell/chromium-window";
import { shellSettings } from "../../apps/desktop-shell/settings";
import { startShell } from "../../apps/desktop-shell/shell";
import type { Measurement } from "../bench";
import { installedChromium } from "../browser";
import { builtPage } from "../page-build";

async function timed(work: () => Promise<() => Promise<unknown>>): Promise<number> {
  const start = performance.now();
  const end = await work();
  const took = performance.now() - start;
  await end();
  return took / 1000;
}

/** How long a person waits for the application beyond what its browser needs to show an empty page. */
export async function measure(): Promise<Measurement[]> {
  const folder = mkdtempSync(join(tmpdir(), "kvos-bench-"));
  const pageFolder = await builtPage();
  const emptyPage = (name: string) => () =>
    chromium
      .launchPersistentContext(join(folder, name), installedChromium())
      .then((context) => () => context.close());
  const application = (name: string) => async () => {
    let page: Page | undefined;
    const shell = await startShell({
      settings: shellSettings({ profile: join(folder, name), pageFolder }),
      host: await chromiumWindow(join(folder, name), {
        headless: true,
        onPage: (own) => {
          page = own;
        },
      }),
    });
    await page?.waitForSelector("#login:not([hidden])");
    return shell.quit;
  };
  try {
    // The first start of a browser reads it from the disk.
    await timed(emptyPage("first"));
    const empty = await timed(emptyPage("empty"));
    const whole = await timed(application("whole"));
    const name = `window open (${whole.toFixed(1)} s) after an empty page (${empty.toFixed(1)} s)`;
    return [{ name, value: whole - empty, limit: 2, unit: " s" }];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
