import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { importInPage, type OpenPage } from "../tools/page";
import { openSources } from "./page";

let opened: OpenPage;
beforeAll(async () => {
  opened = await openSources();
});
afterAll(() => opened?.close());

describe("a list of thousands", () => {
  const screenOf = (page: Page) =>
    importInPage<typeof import("./in-page/long-list")>(page, "tests/in-page/long-list.ts");
  const row = (page: Page, id: number) => page.locator(`#long > [data-id="${id}"]`);
  const drawn = (page: Page) => page.locator("#long > [data-id]").count();
  /** Where a row stands in the window. */
  const heightOf = async (page: Page, id: number) => (await row(page, id).boundingBox())?.y ?? 0;

  it("shows the rows that somebody jumps to without drawing its way there, and lets go of the others", async () => {
    const { page } = opened;
    const screen = screenOf(page);
    await screen.show();
    await screen.jump(1000);
    await row(page, 1005).waitFor();
    expect(await screen.timesDrawn()).toBeLessThan(4);
    expect(await drawn(page)).toBeLessThan(100);
    expect(await row(page, 0).count()).toBe(0);
  });

  it("stands still while it is drawn anew, and while uneven rows come and go above", async () => {
    const { page } = opened;
    const screen = screenOf(page);
    await screen.show();
    await screen.jump(1000);
    await row(page, 1005).waitFor();
    // Whatever is just coming in still moves.
    await page.waitForFunction(() => !document.querySelector(".vwrap")?.getAnimations().length);
    const before = await heightOf(page, 1005);
    await screen.draw();
    expect(await heightOf(page, 1005)).toBeCloseTo(before, 0);
    for (let step = 1; step <= 12; step++) {
      await page.locator("#view").evaluate((view) => view.scrollBy(0, -60));
      await page.evaluate(() => new Promise(requestAnimationFrame));
    }
    expect(Math.abs((await heightOf(page, 1005)) - before - 720)).toBeLessThan(2);
  });

  it("is on paper from its first row on, wherever somebody has scrolled to, and counts what is left out", async () => {
    const { page } = opened;
    const screen = screenOf(page);
    await screen.show();
    await screen.jump(1500);
    await row(page, 1505).waitFor();
    // The browser prints right after it has told of it.
    const printed = await page.evaluate(() => {
      dispatchEvent(new Event("beforeprint"));
      const [list, rows] = [document.querySelector("#long"), document.querySelectorAll("#long > [data-id]")];
      const ends = [rows[0], [...rows].at(-1)].map((row) => row?.getAttribute("data-id"));
      const left = list?.lastElementChild?.getAttribute("data-left");
      dispatchEvent(new Event("afterprint"));
      return [...ends, left];
    });
    expect(printed).toEqual(["0", "999", "외 1,000건"]);
    await expect.poll(() => drawn(page)).toBeLessThan(100);
    // And they are where they were.
    await row(page, 1505).waitFor();
  });

  it("keeps the field in which somebody writes, however far they scroll", async () => {
    const { page } = opened;
    const screen = screenOf(page);
    await screen.show();
    await screen.goTo("700");
    await page.keyboard.type("적던 ");
    await screen.jump(50);
    await row(page, 52).waitFor();
    await screen.draw();
    await page.keyboard.type("글");
    expect(await row(page, 700).locator("[data-keep]").inputValue()).toBe("적던 글");
    expect(await drawn(page)).toBeLessThan(100);
  });

  it("chooses by the whole list, with Shift and all at once", async () => {
    const { page } = opened;
    const screen = screenOf(page);
    await screen.show();
    await screen.goTo("2");
    await row(page, 2).getByRole("checkbox").click();
    await screen.goTo("1500");
    await row(page, 1500)
      .getByRole("checkbox")
      .click({ modifiers: ["Shift"] });
    expect(await screen.howManyPicked()).toBe(1499);
    await page.getByRole("checkbox", { name: "보이는 것 전체 선택" }).click();
    expect(await screen.howManyPicked()).toBe(2000);
  });

  it("leaves the rows that somebody reads in their place while colleagues add others on top", async () => {
    const { page } = opened;
    const screen = screenOf(page);
    await screen.show();
    await screen.jump(1000);
    await row(page, 1007).waitFor();
    await page.waitForFunction(() => !document.querySelector(".vwrap")?.getAnimations().length);
    const before = await heightOf(page, 1007);
    for (const many of [1, 100]) {
      await screen.addOnTop(many);
      await page.evaluate(() => new Promise(requestAnimationFrame));
      expect(Math.abs((await heightOf(page, 1007)) - before)).toBeLessThan(10);
    }
  });
});

describe("cards on a board", () => {
  const lit = (page: Page) => page.locator(".lane.over .lane-h").allTextContents();

  it("are carried to a column that takes them, and to no other", async () => {
    const { page } = opened;
    const board = importInPage<typeof import("./in-page/carry")>(page, "tests/in-page/carry.ts");
    await board.show();
    const card = page.locator('[data-id="a"]');
    await card.dragTo(page.locator('[data-lane="완료"]'));
    expect(await board.laneOf("a")).toBe("완료");
    await card.dragTo(page.locator('[data-lane="잠김"]'));
    expect(await board.laneOf("a")).toBe("완료");
    expect(await lit(page)).toEqual([]);
  });

  it("go by keyboard too, through a colleague's change, and back with Escape", async () => {
    const { page } = opened;
    const board = importInPage<typeof import("./in-page/carry")>(page, "tests/in-page/carry.ts");
    await board.show();
    await page.getByRole("button", { name: "카드 b" }).focus();
    await page.keyboard.press("ArrowLeft");
    expect(await lit(page)).toEqual(["예정"]);
    await page.keyboard.press("Escape");
    expect([await lit(page), await board.laneOf("b")]).toEqual([[], "진행중"]);

    await page.keyboard.press("ArrowRight");
    await board.draw();
    expect(await lit(page)).toEqual(["완료"]);
    await page.keyboard.press("Enter");
    expect(await board.laneOf("b")).toBe("완료");
    expect(await page.evaluate(() => document.activeElement?.textContent)).toBe("카드 b");
  });
});
