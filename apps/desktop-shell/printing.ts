import { launchBrowser } from "../../tools/browser";

/** Fonts and pictures settle in this time; printed sooner, text comes out shifted. */
const SETTLE = 700;
/** In whole pixels, as the engine itself measures a page rule that asks for A4. */
const A4 = { width: 793, height: 1122 };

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
    const address = new URL("/document-to-print", pageOrigin || "http://localhost").href;
    await page.route(address, (route) =>
      route.fulfill({ body: text, contentType: "text/html; charset=utf-8" }),
    );
    await page.goto(address, { waitUntil: "load" });
    await page.waitForTimeout(SETTLE);
    // The page's font comes in many pieces, and a slow computer takes longer over them.
    await page.evaluate(() => document.fonts.ready.then(() => {}));
    const pdf = await page.pdf({ ...A4, printBackground: true, preferCSSPageSize: true });
    return pdf.toString("base64");
  } finally {
    await browser.close();
  }
}
