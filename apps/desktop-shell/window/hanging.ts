import { setTimeout as wait } from "node:timers/promises";
import type { CDPSession, Page } from "playwright-core";

/** As long as browsers wait themselves before they call a page unresponsive. */
const PATIENCE = 15_000;

/** What the page says within that time. One that hangs says nothing. */
export const answerOf = (page: Page, expression: string, ms: number): Promise<unknown> =>
  Promise.race([page.evaluate(expression).catch(() => "gone"), wait(ms)]);

/**
 * Looks after a page that may hang: the browser itself does not, once a driver is attached, and ignores even the X of
 * its window. `onHang` is called with a promise that ends when the page answers again. Gives back what is to be told
 * of printing, which stops a page as well.
 */
export async function watchForHanging(
  page: Page,
  session: CDPSession,
  onHang: (recovered: Promise<unknown>) => Promise<void>,
  patience = PATIENCE,
): Promise<(printing: boolean) => void> {
  // While the browser asks or prints, the page stands still and nothing is wrong.
  let asks = false;
  let prints = false;
  session.on("Page.javascriptDialogOpening", () => {
    asks = true;
  });
  session.on("Page.javascriptDialogClosed", () => {
    asks = false;
  });
  await session.send("Page.enable");
  const watch = async (): Promise<void> => {
    while (!page.isClosed()) {
      await wait(patience / 3);
      const answer = page.evaluate("true").catch(() => true);
      // A computer that slept meanwhile finds the answer there a moment after its time has run out.
      const answered =
        (await Promise.race([answer, wait(patience)])) ?? (await Promise.race([answer, wait(1000)]));
      if (!answered && !asks && !prints) await onHang(answer);
    }
  };
  watch().catch(() => {});
  return (printing) => {
    prints = printing;
  };
}
