import type { Page } from "playwright-core";
import type { Measurement } from "../../bench";
import type { OpenCompany } from "../../example-company";
import { inBuiltPage } from "../year/opening";

/** Bytes a second. */
const LINE = 5_000_000 / 8;
const LATENCY_MS = 40;
const TEXT = "회의 자료 챙기기";

/** Only what comes from the company server takes the weak line: the page itself lies on the computer. */
async function weaken(page: Page, server: string): Promise<() => number> {
  const browser = await page.context().newCDPSession(page);
  await browser.send("Network.enable");
  await browser.send("Network.emulateNetworkConditionsByRule", {
    matchedNetworkConditions: [
      {
        urlPattern: `${server}/*`,
        latency: LATENCY_MS,
        downloadThroughput: LINE,
        uploadThroughput: LINE / 5,
      },
    ],
  });
  const fromServer = new Set<string>();
  let bytes = 0;
  browser.on("Network.requestWillBeSent", ({ requestId, request }) => {
    if (request.url.startsWith(server)) fromServer.add(requestId);
  });
  browser.on("Network.dataReceived", ({ requestId, encodedDataLength }) => {
    if (fromServer.has(requestId)) bytes += encodedDataLength;
  });
  return () => bytes;
}

/** How soon somebody can begin their day, and what has to come for it. `isSaved` looks at the server. */
export function beginDay(company: OpenCompany, isSaved: (text: string) => boolean): Promise<Measurement[]> {
  return inBuiltPage(company, async (page, origin) => {
    const read = await weaken(page, company.url);
    const start = performance.now();
    const seconds = (since: number): number => (performance.now() - since) / 1000;
    await page.goto(origin);
    await page.waitForSelector("#qw-t");
    const [usable, bytes] = [seconds(start), read()];
    const typed = performance.now();
    await page.fill("#qw-t", TEXT);
    await page.keyboard.press("Enter");
    while (!isSaved(TEXT)) await page.waitForTimeout(20);
    const saved = seconds(typed);
    await page.waitForFunction(() => !document.querySelector("#view .wait"));
    return [
      { name: "home can be used on 5 Mbit/s", value: usable, limit: 5, unit: " s" },
      { name: "bytes read by then", value: bytes / 1e6, limit: 1, unit: " MB" },
      { name: "a task typed then is saved", value: saved, limit: 2, unit: " s" },
      { name: "bytes read until home is complete", value: read() / 1e6, limit: 4, unit: " MB" },
    ];
  });
}
