import type { Page } from "playwright-core";

/** Tells how many milliseconds the page's thread has really worked: other programs of a busy machine do not count. */
export async function workOf(page: Page): Promise<() => Promise<number>> {
  const browser = await page.context().newCDPSession(page);
  await browser.send("Performance.enable", { timeDomain: "threadTicks" });
  return async () => {
    const { metrics } = await browser.send("Performance.getMetrics");
    return (metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0) * 1000;
  };
}

/** A sixtieth of a second: what is typed is on screen with the next picture. */
export const FRAME_MS = 16;
