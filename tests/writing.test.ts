import type { CDPSession, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { importInPage, type OpenPage, type Remote } from "../tools/page";
import { openSources } from "./page";

let opened: OpenPage;
let page: Page;
let keyboard: CDPSession;
let paper: Remote<typeof import("./in-page/paper")>;
beforeAll(async () => {
  opened = await openSources();
  page = opened.page;
  keyboard = await page.context().newCDPSession(page);
  paper = importInPage(page, "tests/in-page/paper.ts");
  await paper.show();
});
afterAll(() => opened?.close());
beforeEach(async () => {
  await paper.colleague("lead", "");
  await paper.colleague("foot", "");
  await paper.colleague("brand", "보람");
});

const field = (name: string) => page.locator(`[data-field="${name}"]`);
const compose = (text: string) =>
  keyboard.send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });

test("text, caret, undo and half a syllable outlive draws all the time, on paper and in cells", async () => {
  for (const name of ["lead", "foot"]) {
    await field(name).click();
    await page.keyboard.type("ab");
    await page.keyboard.press("ArrowLeft");
    for (const part of ["ㅎ", "하", "한"]) {
      await compose(part);
      await paper.redraw();
    }
    await keyboard.send("Input.insertText", { text: "한" });
    await paper.redraw();
    await page.keyboard.type("글");
    expect(await paper.record()).toMatchObject({ [name]: "a한글b" });
    await page.keyboard.press("Control+z");
    await paper.redraw();
    expect((await paper.record())?.[name as "lead"]).not.toContain("글");
  }
});

test("a colleague's words show around the resting caret, and nobody's are replaced unseen", async () => {
  await field("lead").click();
  await page.keyboard.type("여름 캠페인");
  await paper.colleague("lead", "2026년 여름 캠페인");
  await page.keyboard.type(" 제안");
  expect(await paper.record()).toMatchObject({ lead: "2026년 여름 캠페인 제안" });
  for (const _ of "여름 캠페인 제안") await page.keyboard.press("Control+z");
  expect(await paper.record()).toMatchObject({ lead: "2026년 " });

  // They write before and after it at once, also while it stands in a new, empty line.
  for (const [name, line] of [
    ["lead", "\n"],
    ["foot", ""],
  ] as const) {
    await paper.colleague(name, "");
    await field(name).click();
    await page.keyboard.type("하나 둘");
    if (line) await page.keyboard.press("Enter");
    await paper.redraw();
    await paper.colleague(name, `첫째, 하나 둘${line}`);
    await page.keyboard.type("셋 넷");
    for (let step = 0; step < 2; step++) await page.keyboard.press("ArrowLeft");
    await paper.colleague(name, `하나 둘${line}셋 넷, 끝`);
    await page.keyboard.type("!");
    expect(await paper.record()).toMatchObject({ [name]: `하나 둘${line}셋! 넷, 끝` });
  }
});

test("an amount that was put in order outlives Ctrl+Z, which still brings back what was typed since", async () => {
  const after = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
    return [await field("pkgDis").inputValue(), (await paper.record())?.pkgDis];
  };
  await field("pkgDis").click();
  await after("Control+a", "Delete");
  await page.keyboard.type("5만");
  const inOrder = ["50000", 50_000];
  expect(await after("Tab", "Control+z")).toEqual(inOrder);
  expect(await after("Control+Shift+z")).toEqual(inOrder);
  expect(await after("Home", "Backspace", "Control+z")).toEqual(inOrder);
  expect(await after("Control+Shift+z")).toEqual(inOrder);

  expect(await after("End", "0", "Shift+ArrowLeft", "Delete")).toEqual(inOrder);
  expect(await after("Control+z")).toEqual(["500000", 500_000]);
  expect(await after("Control+z", "Control+z")).toEqual(inOrder);
  expect(await after("Control+Shift+z", "Control+Shift+z")).toEqual(["500000", 500_000]);
});

test("a press straight after typing does its work, and the way to the next field loses no caret", async () => {
  await field("brand").click();
  await page.keyboard.press("End");
  await page.keyboard.type("상점");
  const before = await page.textContent("#pkg");
  await page.click("#pkg");
  expect(await page.textContent("#pkg")).not.toBe(before);
  await expect.poll(() => page.textContent("#title")).toContain("보람상점 제안서");

  await field("brand").click();
  await page.keyboard.press("End");
  await page.keyboard.type("!");
  await page.keyboard.press("Tab");
  await page.keyboard.type("끝");
  expect(await paper.record()).toMatchObject({ brand: "보람상점!", foot: "끝" });
});

test("line breaks are those that were typed, and an emptied place is empty", async () => {
  await field("lead").click();
  await page.keyboard.type("하나");
  await page.keyboard.press("Enter");
  await page.keyboard.type("둘");
  expect(await paper.record()).toMatchObject({ lead: "하나\n둘" });
  await page.keyboard.press("Enter");
  expect(await paper.record()).toMatchObject({ lead: "하나\n둘\n" });
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Delete");
  expect(await paper.record()).toMatchObject({ lead: "" });
  expect(await field("lead").evaluate((one) => getComputedStyle(one, "::before").content)).toContain("방향");
});

test("a record's sheet follows what colleagues do to it, and stays where the person reads and writes", async () => {
  await paper.colleague("lead", "옛 방향");
  await paper.openSheet();
  await page.waitForSelector("#modal-in.scrolls");
  const sheet = page.locator("#modal-in");
  const foot = sheet.locator('[data-field="foot"]');
  await foot.click();
  await page.keyboard.type("추신");
  const top = await sheet.evaluate((one) => one.scrollTop);
  // Above the foot that stays in view.
  expect(top).toBeGreaterThan(500);
  await paper.colleague("lead", "새 방향");
  await expect.poll(() => sheet.locator(".sheet-lead").textContent()).toBe("새 방향");
  await page.keyboard.type("!");
  expect(await foot.inputValue()).toBe("추신!");
  expect(await sheet.evaluate((one) => one.scrollTop)).toBe(top);

  await paper.deleteIt();
  await expect.poll(() => page.textContent("#toast")).toContain("그 제안서를 찾을 수 없어요");
  expect(await page.getAttribute("#modal", "class")).not.toBe("veil on");
});
