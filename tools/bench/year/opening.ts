import type { Browser, Page } from "playwright-core";
import { preview } from "vite";
import { COLLECTIONS } from "../../../apps/desktop/scripts/core/store";
import { launchBrowser } from "../../../apps/desktop-shell/window/browser";
import { LIST_MAX_LIMIT } from "../../../contracts";
import type { OpenCompany } from "../../example-company";
import { median } from "../../median";
import { putOffBriefing } from "../../page";
import { builtPage } from "../../page-build";

const TURNS = 3;

/** Runs in a page of the application's address: fetches and parses everything that it reads at its start. */
async function readPlainly({ names, limit }: { names: readonly string[]; limit: number }): Promise<number> {
  const { api } = (globalThis as unknown as { KVOS_BACKEND_CONFIG: { api: { baseUrl: string } } })
    .KVOS_BACKEND_CONFIG;
  const session = await globalThis.kvosSession?.get();
  const headers = { Authorization: `Bearer ${session?.token}` };
  const start = performance.now();
  const lists = names.map(async (name) => {
    const pages: unknown[] = [];
    for (let cursor: string | undefined = ""; cursor !== undefined; ) {
      const address = `${api.baseUrl}/v1/workspaces/kovarin/records/${name}?limit=${limit}`;
      const reply = await fetch(address + (cursor && `&cursor=${cursor}`), { headers });
      const page = JSON.parse(await reply.text());
      pages.push(page);
      cursor = page.nextCursor;
    }
    return pages;
  });
  await Promise.all(lists);
  return performance.now() - start;
}

/** Milliseconds until the window can be used, and what fetching and parsing its records takes alone, by turns. */
export async function timeOpening({ script }: OpenCompany): Promise<{ opened: number; read: number }> {
  const outDir = await builtPage();
  const served = await preview({ build: { outDir }, preview: { port: 0 }, logLevel: "error" });
  const { origin } = new URL(served.resolvedUrls?.local[0] ?? "");
  const browser = await launchBrowser();
  const inNewPage = async (run: (page: Page) => Promise<number>): Promise<number> => {
    const page = await newPage(browser, script);
    const took = await run(page);
    await page.context().close();
    return took;
  };
  const opened: number[] = [];
  const read: number[] = [];
  try {
    for (let turn = 0; turn < TURNS; turn++) {
      const plainly = await inNewPage(async (page) => {
        await page.goto(`${origin}/styles/01-tokens.css`);
        return page.evaluate(readPlainly, { names: COLLECTIONS, limit: LIST_MAX_LIMIT });
      });
      read.push(plainly);
      const whole = await inNewPage(async (page) => {
        const start = performance.now();
        await page.goto(origin);
        await page.waitForSelector("#app.on .vwrap", { timeout: 120_000 });
        return performance.now() - start;
      });
      opened.push(whole);
    }
    return { opened: median(opened), read: median(read) };
  } finally {
    await browser.close();
    await served.close();
  }
}

/** Of somebody who has worked here before. */
async function newPage(browser: Browser, script: string): Promise<Page> {
  const context = await browser.newContext({ locale: "ko-KR", viewport: { width: 1440, height: 920 } });
  await context.addInitScript({ content: script });
  await context.addInitScript(() => localStorage.setItem("kvos_schema_ver", "4"));
  await context.addInitScript(putOffBriefing, "100001");
  return context.newPage();
}
