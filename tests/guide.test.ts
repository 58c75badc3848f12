import type { Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { type OpenPage, openPage } from "../tools/page";

let opened: OpenPage;
let page: Page;
beforeAll(async () => {
  opened = await openPage();
  page = opened.page;
  await page.evaluate(() => {
    location.hash = "#/tasks";
  });
  // The segments' thumbs take their places on the first frame.
  await page.waitForSelector("#ws-mode .seg-th[style]", { state: "attached" });
});
afterAll(() => opened?.close());
beforeEach(async () => {
  await page.keyboard.press("Escape");
  await page.fill("#qa", "쓰던 글");
});

const screen = () => page.innerHTML("#view");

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
  const redraw = () => page.evaluate(() => (globalThis as unknown as Outside).OS.render());
  const blinks = () => page.$eval(".gd-q", (button) => button.classList.contains("new"));
  await page.click(".gd-q");
  await page.keyboard.press("Escape");
  await redraw();
  expect(await blinks()).toBe(false);
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.includes("guide-seen")) localStorage.removeItem(key);
  });
  const seen: boolean[] = [];
  for (let pass = 0; pass < 4; pass++) {
    await redraw();
    seen.push(await blinks());
  }
  expect(seen).toEqual([true, true, false, false]);
});
