import type { Page } from "playwright-core";
import { median } from "./median";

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

const ROUNDS = 9;
const DRAWS = 3;
/** Quick screens are drawn more often: a stray millisecond counts there. */
const ROUNDS_MS = 2500;

/** Milliseconds of drawing the screen on show, and of setting its markup alone, by turns. `draw` does either so many times. */
export async function drawnAndBare(
  draw: (times: number, alone: boolean) => Promise<void>,
  worked: () => Promise<number>,
): Promise<[drawn: number, bare: number]> {
  // The first draws are those of code that the browser does not know yet.
  await draw(ROUNDS, false);
  const costs: [number[], number[]] = [[], []];
  const until = Date.now() + ROUNDS_MS;
  for (let round = 0; round < ROUNDS || Date.now() < until; round++)
    for (const [alone, own] of costs.entries()) {
      const before = await worked();
      await draw(DRAWS, !!alone);
      own.push(((await worked()) - before) / DRAWS);
    }
  return [median(costs[0]), median(costs[1])];
}
