import type { Page } from "playwright-core";

/** What a page holds. */
export interface Held {
  /** Of its own objects, in megabytes. */
  heap: number;
  /** Elements and texts, on the page and off it. */
  nodes: number;
  listeners: number;
}

/** What the page holds once everything that nobody needs has been let go. */
export async function heldBy(page: Page): Promise<Held> {
  const browser = await page.context().newCDPSession(page);
  await browser.send("Performance.enable");
  // What is let go first may have held others.
  for (let round = 0; round < 3; round++) await browser.send("HeapProfiler.collectGarbage");
  const { metrics } = await browser.send("Performance.getMetrics");
  await browser.detach();
  const of = (wanted: string): number => metrics.find(({ name }) => name === wanted)?.value ?? 0;
  return { heap: of("JSHeapUsedSize") / 1e6, nodes: of("Nodes"), listeners: of("JSEventListeners") };
}
