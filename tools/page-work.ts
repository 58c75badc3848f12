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
const LETTERS = 40;

/** What a letter costs that is typed into the field in use, in milliseconds of work. */
export async function workPerLetter(page: Page, worked: () => Promise<number>): Promise<number> {
  await page.waitForTimeout(500);
  const before = await worked();
  for (let letter = 0; letter < LETTERS; letter++) {
    await page.keyboard.press("a");
    await page.waitForTimeout(FRAME_MS);
  }
  return ((await worked()) - before) / LETTERS;
}
