import type { Page } from "playwright-core";
import { makePdf } from "../apps/desktop-shell/printing";

/** Looks at the screen as the browser itself prints it. */
export async function onPaper<Seen>(page: Page, look: () => Promise<Seen>): Promise<Seen> {
  await page.emulateMedia({ media: "print" });
  await page.evaluate(() => dispatchEvent(new Event("beforeprint")));
  const seen = await look();
  await page.evaluate(() => dispatchEvent(new Event("afterprint")));
  await page.emulateMedia({ media: null });
  return seen;
}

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
