/**
 * Draws every screen and the page of controls in both themes and two window sizes: `npm run shots [route …]`. The
 * pictures go into `shots/`, or where SHOTS says.
 */
import { mkdirSync } from "node:fs";
import type { Browser, Page } from "playwright-core";
import { launchBrowser } from "../apps/desktop-shell/window/browser";
import { exampleCompany } from "./example-company";
import { putOffBriefing, READY, serveSources } from "./page";

const FOLDER = process.env.SHOTS ?? "shots";
const SIZES = [
  { width: 1440, height: 920 },
  { width: 1080, height: 700 },
];
/** Beside the screens: the door of the application, and every control and layer. */
const PLACES: Record<string, { address: string; ready: string }> = {
  login: { address: "/?login", ready: "#login:not([hidden])" },
  controls: { address: "/controls.html", ready: ".shelf" },
};

type Theme = "light" | "dark";

/** A person who has chosen a theme and put today's greeting off, so that no sheet covers the screens. */
async function newPage(browser: Browser, theme: Theme, viewport: (typeof SIZES)[number]): Promise<Page> {
  const context = await browser.newContext({ viewport, reducedMotion: "reduce", locale: "ko-KR" });
  await context.addInitScript((chosen) => {
    if (window !== window.top) return;
    localStorage.setItem("kovi8-prefs", JSON.stringify({ theme: chosen, me: "100001" }));
  }, theme);
  await context.addInitScript(putOffBriefing, { person: "100001" });
  // Several pages load their hundreds of modules at once.
  context.setDefaultNavigationTimeout(60_000);
  const page = await context.newPage();
  page.on("pageerror", (error) => console.error(`${page.url()}: ${error.message}`));
  return page;
}

async function enter(page: Page, origin: string): Promise<string[]> {
  await page.goto(origin);
  await page.waitForSelector(READY, { timeout: 60_000 });
  const draw = "/scripts/core/render.ts";
  return page.evaluate(async (path) => Object.keys((await import(path)).VIEWS), draw);
}

async function moveTo(page: Page, route: string): Promise<void> {
  await page.evaluate((to) => {
    location.hash = `#route=${to}`;
  }, route);
  const store = "/scripts/core/store.ts";
  const arrived = page.waitForFunction(
    async ([path, to]) => (await import(path ?? "")).S.route === to,
    [store, route],
    { timeout: 5000 },
  );
  await arrived.catch(() => console.error(`${route}: the page did not move there`));
}

async function drawAll(page: Page, origin: string, asked: string[], name: (of: string) => string) {
  const routes = await enter(page, origin);
  const wanted = asked.length ? asked : [...routes, ...Object.keys(PLACES)];
  // Screens first: the other places lead out of the application.
  for (const place of wanted.toSorted((a, b) => Number(a in PLACES) - Number(b in PLACES))) {
    const beside = PLACES[place];
    if (beside) {
      await page.goto(origin + beside.address);
      await page.waitForSelector(beside.ready);
    } else await moveTo(page, place);
    await page.waitForTimeout(250);
    // Some screens greet with a question, which would stand before the next ones too. Those among the controls stay.
    while (await page.locator("body > .ask.on").count()) {
      await page.keyboard.press("Escape");
      await page.waitForTimeout(250);
    }
    await page.evaluate(() => document.fonts.ready);
    await page.screenshot({ path: `${FOLDER}/${name(place)}.png`, fullPage: place === "controls" });
  }
  return wanted.length;
}

const started = Date.now();
const asked = process.argv.slice(2);
mkdirSync(FOLDER, { recursive: true });
const server = await serveSources([exampleCompany()]);
// Without a window the browser hides its scrollbars, and with them each that should not be there.
const browser = await launchBrowser({ ignoreDefaultArgs: ["--hide-scrollbars"] });
try {
  const pages = (["light", "dark"] as const).flatMap((theme) =>
    SIZES.map(async (size) => {
      const page = await newPage(browser, theme, size);
      return drawAll(page, server.origin, asked, (place) => `${place}-${theme}-${size.width}`);
    }),
  );
  const drawn = (await Promise.all(pages)).reduce((sum, count) => sum + count, 0);
  console.log(`${drawn} pictures in ${FOLDER}/ after ${Math.round((Date.now() - started) / 1000)} s`);
} finally {
  await browser.close();
  await server.close();
}
