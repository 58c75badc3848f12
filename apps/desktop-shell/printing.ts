import type { Page } from "playwright-core";
import { launchBrowser } from "./window/browser";

/** Fonts and pictures settle in this time; printed sooner, text comes out shifted. */
const SETTLE = 700;
/** Pictures that have not come by then stay away: the person waits for the document, not for a server. */
const PATIENCE = 5000;
/** In whole pixels, as the engine itself measures a page rule that asks for A4. */
const A4 = { width: 793, height: 1122 };

/** Answers the first request for a document with the one given. One that would lead elsewhere by itself stays. */
async function give(page: Page, html: string): Promise<void> {
  let given = false;
  await page.route("**/*", (route) => {
    const request = route.request();
    if (!request.isNavigationRequest() || request.frame().parentFrame()) return route.continue();
    if (given) return route.abort("aborted");
    given = true;
    return route.fulfill({ body: html, contentType: "text/html; charset=utf-8" });
  });
}

async function settle(page: Page): Promise<void> {
  const complete = async () => {
    await page.waitForLoadState("load");
    await page.waitForTimeout(SETTLE);
    // The page's font comes in many pieces, and a slow computer takes longer over them.
    await page.evaluate(() => document.fonts.ready.then(() => {}));
  };
  const late = new Promise((done) => setTimeout(done, PATIENCE));
  await Promise.race([complete().catch(() => late), late]);
  // What still loads would hold up the printing as well.
  const session = await page.context().newCDPSession(page);
  await session.send("Page.stopLoading");
  // The mark of a missing picture would go out to the client.
  await page.evaluate(() =>
    Promise.all(
      [...document.images].map((picture) =>
        picture.decode().catch(() => picture.style.setProperty("visibility", "hidden")),
      ),
    ),
  );
}

/**
 * Prints a document as the page's own engine lays it out, in a browser of its own that nobody sees. The
 * document may hold a person's identity and account numbers, so it never touches the disk: the browser is
 * given it under an address beside the page, where the page's fonts and pictures are found too.
 */
export async function makePdf(html: string, pageOrigin: string): Promise<string> {
  const text = String(html ?? "");
  if (!text) throw new Error("빈 문서입니다");
  const browser = await launchBrowser();
  try {
    const page = await browser.newPage({ javaScriptEnabled: false, viewport: { width: 1000, height: 1400 } });
    // Pictures may come from a server in the office's own network. Older browsers do not ask and know no such right.
    await page
      .context()
      .grantPermissions(["local-network-access"])
      .catch(() => {});
    await give(page, text);
    const address = new URL("/document-to-print", pageOrigin || "http://localhost").href;
    await page.goto(address, { waitUntil: "commit" });
    await settle(page);
    const pdf = await page.pdf({ ...A4, printBackground: true, preferCSSPageSize: true });
    return pdf.toString("base64");
  } finally {
    await browser.close();
  }
}
