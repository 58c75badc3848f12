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

/** Runs something with the built page at hand: a page of somebody who has worked here before, and its address. */
export async function inBuiltPage<Result>(
  { script }: OpenCompany,
  run: (page: Page, origin: string, another: () => Promise<Page>) => Promise<Result>,
): Promise<Result> {
  const outDir = await builtPage();
  const served = await preview({ build: { outDir }, preview: { port: 0 }, logLevel: "error" });
  const browser = await launchBrowser();
  const another = () => newPage(browser, script);
  try {
    return await run(await another(), new URL(served.resolvedUrls?.local[0] ?? "").origin, another);
  } finally {
    await browser.close();
    await served.close();
  }
}

/** Milliseconds until the window can be used, and what fetching and parsing its records takes alone, by turns. */
export const timeOpening = (company: OpenCompany): Promise<{ opened: number; read: number }> =>
  inBuiltPage(company, async (_, origin, another) => {
    const opened: number[] = [];
    const read: number[] = [];
    for (let turn = 0; turn < TURNS; turn++) {
      const plain = await another();
      await plain.goto(`${origin}/styles/01-tokens.css`);
      read.push(await plain.evaluate(readPlainly, { names: COLLECTIONS, limit: LIST_MAX_LIMIT }));
      await plain.context().close();
      const page = await another();
      const start = performance.now();
      await page.goto(origin);
      await page.waitForSelector("#qw-t", { timeout: 120_000 });
      opened.push(performance.now() - start);
      await page.context().close();
    }
    return { opened: median(opened), read: median(read) };
  });

/** Of somebody who has worked here before. */
async function newPage(browser: Browser, script: string): Promise<Page> {
  const context = await browser.newContext({ locale: "ko-KR", viewport: { width: 1440, height: 920 } });
  await context.addInitScript({ content: script });
  await context.addInitScript(() => localStorage.setItem("kvos_schema_ver", "4"));
  await context.addInitScript(putOffBriefing, { person: "100001" });
  return context.newPage();
}
