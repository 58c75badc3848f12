import type { Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { READY } from "../tools/page";
import { playScenes } from "./guide-scenes";
import { type Desk, startWorkplace, type Workplace } from "./page";

const PM = "100001";
const MEMBER = "100006";

let workplace: Workplace;
let desk: Desk;
let page: Page;
beforeAll(async () => {
  workplace = await startWorkplace();
  desk = await sitDown(PM);
  page = desk.page;
});
afterAll(() => workplace?.close());

/** Nothing moves on its own there, so that places can be measured at any moment. */
async function sitDown(person: string): Promise<Desk> {
  const opened = await workplace.open(person, { storage: { kvos_realtime: "on" } });
  await still(opened.page);
  return opened;
}
const still = (page: Page) =>
  page.addStyleTag({ content: "* { transition: none !important; animation: none !important; }" });

async function moveTo(page: Page, route: string): Promise<void> {
  await page.evaluate((to) => {
    location.hash = `#route=${to}`;
  }, route);
  await page.waitForFunction(
    (to) => (globalThis as unknown as Outside).OS.S.route === to && !!document.querySelector("#view .gd-q"),
    route,
  );
}

const WINDOWS = [
  { width: 1440, height: 920 },
  { width: 1080, height: 700 },
];

/** Goes through the guides of all screens that the person may open. */
async function tryGuides(page: Page, windows = WINDOWS.slice(1)) {
  const routes = await page.evaluate(() => {
    const { GUIDE, OS } = globalThis as unknown as Outside & { GUIDE: object };
    return Object.keys(GUIDE).filter((route) => OS.canSee(route) && (route !== "staff" || OS.isPM()));
  });
  const faults: string[] = [];
  const missing = new Set<string>();
  for (const route of routes) {
    await moveTo(page, route);
    for (const size of windows) {
      await page.setViewportSize(size);
      const found = await page.evaluate(playScenes);
      faults.push(...found.faults.map((fault) => `${fault} at ${size.width}`));
      for (const one of found.missing) missing.add(one);
    }
  }
  return { screens: routes.length, faults, missing: [...missing] };
}

describe("beside a half-written task", () => {
  beforeAll(() => moveTo(page, "tasks"));
  beforeEach(async () => {
    await page.keyboard.press("Escape");
    await page.fill("#qa", "쓰던 글");
  });

  // A draw meanwhile only ends the entrance.
  const screen = async () => (await page.innerHTML("#view")).replace(/ enters?"/, '"');

  test("the guide plays over a copy of the screen and leaves no trace in it", async () => {
    await page.$eval(".gd-q", (button) => button.classList.remove("new"));
    const before = await screen();
    const picture = () => page.inputValue("#gd-shot input");
    // In one go: the scene begins to write half a second later.
    const first = await page.$eval(".gd-q", (button: HTMLElement) => {
      button.click();
      return document.querySelector<HTMLInputElement>("#gd-shot input")?.value;
    });
    expect(first).toBe("쓰던 글");
    expect(await page.$$("#gd-shot [id], #gd-shot :is(button, input):not([tabindex='-1'])")).toHaveLength(0);
    await expect.poll(picture).toBe("금요일까지 콘티");
    await expect.poll(() => page.isVisible("#gd-shot .gd-say")).toBe(true);
    expect([await screen(), await page.inputValue("#qa")]).toEqual([before, "쓰던 글"]);
  });

  test("slides turn by the arrows, the last one closes, and hidden features have none", async () => {
    await page.click(".gd-q");
    expect(await page.$$(".gd-dot")).toHaveLength(8);
    await page.keyboard.press("ArrowLeft");
    expect(await page.isDisabled("#gd-prev")).toBe(true);
    await page.keyboard.press("ArrowRight");
    await page.press("#gd-prev", "Enter");
    expect(await page.$eval("#gd-next", (next) => next === document.activeElement)).toBe(true);
    for (let slide = 1; slide < 8; slide++) await page.keyboard.press("ArrowRight");
    expect(await page.textContent("#gd-next")).toBe("닫기");
    await page.keyboard.press("ArrowRight");
    await expect.poll(() => page.isVisible("#modal")).toBe(false);
    // The keys belong to the screen again.
    await page.focus("#qa");
    await page.keyboard.press("ArrowLeft");
    await page.keyboard.type("!");
    expect(await page.inputValue("#qa")).toBe("쓰던 !글");
  });

  test("the button draws the eye twice, and no more once its guide was seen", async () => {
    /** Waits for the draw, which itself waits for a press to end. */
    const redraw = async () => {
      await page.$eval(".gd-q", (button) => button.removeAttribute("title"));
      await page.evaluate(() => (globalThis as unknown as Outside).OS.render());
      await page.waitForSelector(".gd-q[title]");
    };
    const blinks = () => page.$eval(".gd-q", (button) => button.classList.contains("new"));
    await page.click(".gd-q");
    await page.keyboard.press("Escape");
    await redraw();
    expect(await blinks()).toBe(false);
    await page.evaluate(() => {
      for (const key of Object.keys(localStorage))
        if (key.includes("guide-seen")) localStorage.removeItem(key);
    });
    const seen: boolean[] = [];
    for (let pass = 0; pass < 4; pass++) {
      await redraw();
      seen.push(await blinks());
    }
    expect(seen).toEqual([true, true, false, false]);
  });
});

test("a scene goes on while a colleague moves an advertiser to another stage behind it", async () => {
  await moveTo(page, "crm");
  const brand = (await workplace.records("crm")).find(({ stage }) => stage === "contacted");
  if (!brand) throw new Error("nobody to move");
  const onHold = () => page.textContent("#crm-seg-hold").then((text) => Number(text?.match(/\d+/)));
  const before = await onHold();
  await page.click(".gd-q");
  await workplace.control.seed("crm", [{ ...brand, stage: "lost" }]);
  await expect.poll(onHold).toBe(before + 1);
  await page.waitForSelector(".gd-re.on");
  expect(await page.isVisible("#gd-shot .gd-say")).toBe(true);
  await page.keyboard.press("Escape");
});

test("a PM sees every scene whole: each part, each control that is pointed at, each bubble", async () => {
  expect(await tryGuides(page, WINDOWS)).toEqual({ screens: 20, faults: [], missing: [] });
});

test("others see the same, but for what only leads and PMs have on their screens", async () => {
  const { page } = await sitDown(MEMBER);
  expect(await tryGuides(page)).toEqual({ screens: 16, faults: [], missing: ["sched 3: #add-proj"] });
  await page.click('[data-route="staff"]');
  await page.getByRole("heading", { name: "내 프로필" }).waitFor();
  expect(await page.locator(".gd-q").count()).toBe(0);
  await page.close();
});

test("in a company without records there is no empty stage, and nothing fails", async () => {
  const errors: string[] = [];
  page.on("pageerror", ({ message }) => errors.push(message));
  await desk.context.route(/\/records\/(?!staff\b)\w+\?/, (route) =>
    route.fulfill({ json: { items: [], nextCursor: null } }),
  );
  await page.reload();
  await page.waitForSelector(READY);
  await still(page);
  expect([(await tryGuides(page)).faults, errors]).toEqual([[], []]);
});
