import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { launchBrowser } from "../apps/desktop-shell/window/browser";
import { bringWriting } from "../apps/desktop-shell/window/kept-writing";
import { LOOPBACK_PORTS } from "../contracts/ids";

const [usual, next] = LOOPBACK_PORTS;
const TRASH = "kvos_trash_v1";

it("brings along what stands at the application's other ports, and leaves nothing there", async () => {
  const folder = mkdtempSync(join(tmpdir(), "kvos-kept-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Another program, where the port is free. Once asked, it would write there as well.
  const other = createServer((_, response) => {
    response.writeHead(200, { "Content-Type": "text/html" }).end("<script>localStorage.other = 1</script>");
  });
  other.on("error", () => {}).listen(usual);
  onTestFinished(() => void other.close().closeAllConnections());

  const browser = await launchBrowser();
  onTestFinished(() => browser.close());
  const page = await browser.newPage();

  /** The page as it finds its storage at a port, with what it then writes there itself. */
  const work = async (port: number, written: Record<string, unknown>): Promise<Record<string, unknown>> => {
    await page.route("**/*", (route) => route.fulfill({ contentType: "text/html", body: "" }));
    await page.goto(`http://localhost:${port}`);
    const found = await page.evaluate((values) => {
      const kept = Object.entries(localStorage).map(([key, text]) => [key, JSON.parse(text)]);
      for (const [key, value] of Object.entries(values)) localStorage.setItem(key, JSON.stringify(value));
      return Object.fromEntries(kept);
    }, written);
    await page.unroute("**/*");
    return found;
  };
  const start = async (port: number, written: Record<string, unknown> = {}) => {
    await bringWriting(page, `http://localhost:${port}`, folder);
    return work(port, written);
  };

  // Earlier versions have left something at both.
  const [paper, film, price] = ["paper", "film", "price"].map((id) => ({ id }));
  const replied = { brand: { replied: true } };
  await work(usual, { [TRASH]: [paper], "kovi8-prefs": { theme: "dark" }, "kovi8-brand-memory": replied });
  await work(next, { [TRASH]: [film], "kovi8-prefs": { theme: "light" }, "kvos-skp": 1 });
  const found = await start(next, { [TRASH]: [price, film] });
  expect(found).toEqual({
    [TRASH]: [film, paper],
    "kovi8-prefs": { theme: "dark" },
    "kovi8-brand-memory": replied,
    "kvos-skp": 1,
  });

  // What has been deleted or sent since does not come back, here or there.
  const now = { ...found, [TRASH]: [price, film] };
  expect(await start(usual, { [TRASH]: [] })).toEqual(now);
  expect(await start(next)).toEqual({ ...now, [TRASH]: [] });
  expect(await start(usual)).toEqual({ ...now, [TRASH]: [] });
});
