import type { Page } from "playwright-core";
import { makePdf } from "../apps/desktop-shell/printing";

/** Stands in for the window's printing. What was printed last is in the answer. */
export async function withPrinter(page: Page): Promise<{ html: string }> {
  const printed = { html: "" };
  await page.exposeFunction("make", (html: string) => {
    printed.html = html;
    return makePdf(html, page.url());
  });
  await page.evaluate(() =>
    Object.assign(globalThis, { kvosPDF: { make: Reflect.get(globalThis, "make") } }),
  );
  return printed;
}
