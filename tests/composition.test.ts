import { afterAll, beforeAll, expect, it } from "vitest";
import { importInPage, type OpenPage } from "../tools/page";
import { openSources } from "./page";

let opened: OpenPage;
beforeAll(async () => {
  opened = await openSources();
});
afterAll(() => opened?.close());

it("keeps a half-written syllable while a colleague's change redraws the screen", async () => {
  const { page } = opened;
  const screen = importInPage<typeof import("./in-page/quick-entry")>(page, "tests/in-page/quick-entry.ts");
  const draws = () => page.textContent("#draws").then(Number);
  const entry = () => page.inputValue("#entry");
  const keyboard = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    keyboard.send("Input.imeSetComposition", {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });

  await screen.show();
  await page.focus("#entry");
  await page.keyboard.type("ab");
  await page.keyboard.press("ArrowLeft");
  await compose("ㅎ");
  await compose("하");
  const before = await draws();

  // The screen is drawn at once, around the field: syllable and caret stay where they are.
  await screen.redraw();
  expect([await entry(), await draws()]).toEqual(["a하b", before + 1]);
  await compose("한");
  await screen.redraw();
  expect(await entry()).toBe("a한b");
  await keyboard.send("Input.insertText", { text: "한" });
  await page.keyboard.type("글");
  expect(await entry()).toBe("a한글b");
});

it("leaves whoever uses a player there while the screen around it is drawn anew", async () => {
  const { page } = opened;
  const screen = importInPage<typeof import("./in-page/quick-entry")>(page, "tests/in-page/quick-entry.ts");
  await screen.show();
  const inside = page.frameLocator("iframe").locator("input");
  await inside.click();
  await page.keyboard.type("a");
  await screen.redraw();
  await page.keyboard.type("b");
  expect(await inside.inputValue()).toBe("ab");
});

it("leaves everything in a row as it is while colleagues move, add and delete others around it", async () => {
  const { page } = opened;
  const screen = importInPage<typeof import("./in-page/moving-rows")>(page, "tests/in-page/moving-rows.ts");
  const keyboard = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    keyboard.send("Input.imeSetComposition", { text, selectionStart: 1, selectionEnd: 1 });
  const row = page.locator('[data-id="b"]');
  const field = row.locator("input");
  const inside = row.frameLocator("iframe").locator("input");
  await screen.show(["a", "b", "c", "d"]);
  await inside.fill("본 데까지");
  await row.locator(".box").evaluate((box) => box.scrollTo(0, 50));
  await field.fill("여름 ");
  await compose("ㅎ");
  for (const order of [
    ["x", "b", "c", "d"],
    ["d", "c", "b"],
    ["b", "a"],
    ["a", "b"],
  ]) {
    await screen.show(order);
    await compose("하");
    expect(await field.inputValue()).toBe("여름 하");
  }
  await keyboard.send("Input.insertText", { text: "한" });
  expect(await field.inputValue()).toBe("여름 한");
  expect(await inside.inputValue()).toBe("본 데까지");
  expect(await row.locator(".box").evaluate(({ scrollTop }) => scrollTop)).toBe(50);

  // A draw in the middle of a press, and many before it: it counts, and once.
  const button = await row.getByRole("button").boundingBox();
  await page.mouse.move((button?.x ?? 0) + 5, (button?.y ?? 0) + 5);
  await page.mouse.down();
  await screen.show(["a", "b"]);
  await page.mouse.up();
  expect(await screen.presses()).toBe(1);
});

it("leaves the focus on the same button after a redraw", async () => {
  const { page } = opened;
  const screen = importInPage<typeof import("./in-page/quick-entry")>(page, "tests/in-page/quick-entry.ts");
  await screen.show();
  const buttons = { "[data-id] button": "업무", "[data-v=large]": "크게", "#view [data-close]": "닫기" };
  for (const [button, text] of Object.entries(buttons)) {
    await page.focus(button);
    await screen.redraw();
    expect(await page.textContent(":focus")).toBe(text);
  }
});

it("shuts an open list of choices first, and its sheet only with the next press or Escape", async () => {
  const { page } = opened;
  const open = importInPage<typeof import("./in-page/sheet")>(page, "tests/in-page/sheet.ts").openFilled;
  const sheet = () => page.getAttribute("#modal", "class");
  const pressOutside = () => page.mouse.click(10, 400);
  const pressEscape = () => page.keyboard.press("Escape");
  for (const leave of [pressEscape, pressOutside]) {
    await open();
    await page.click("#list");
    await page.waitForSelector("#list:open");
    await leave();
    expect(await sheet()).toBe("veil on");
    await leave();
    expect(await sheet()).not.toBe("veil on");
  }
});

it("leaves the caret to whoever was in a field before the sheet gave it away", async () => {
  const { page } = opened;
  const sheet = importInPage<typeof import("./in-page/sheet")>(page, "tests/in-page/sheet.ts");
  await sheet.openAndChoose();
  await page.waitForTimeout(200);
  expect(await page.evaluate(() => document.activeElement?.id)).toBe("list");
  await page.keyboard.press("Escape");
});

it("goes on at the end of a sheet's text", async () => {
  const { page } = opened;
  await importInPage<typeof import("./in-page/sheet")>(page, "tests/in-page/sheet.ts").openFilled();
  await page.waitForSelector("#text:focus");
  await page.keyboard.type("!");
  expect(await page.inputValue("#text")).toBe("적던 글!");
  // A slip takes no words away.
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "저장하지 않고 닫기" }).click();
});

it("takes a double click for one: it unfolds, opens a sheet, or closes it without pressing what lies behind", async () => {
  const { page } = opened;
  const sheet = () => page.getAttribute("#modal", "class");
  await page.dblclick("#set-btn");
  expect(await sheet()).toBe("veil on");
  const before = page.url();
  const behind = await page.locator("#nav [data-route]:not([aria-current])").first().boundingBox();
  await page.mouse.dblclick((behind?.x ?? 0) + 20, (behind?.y ?? 0) + 10);
  expect(await sheet()).not.toBe("veil on");
  expect(page.url()).toBe(before);
});

it("makes chosen pictures small enough for a record, and takes nothing that is none", async () => {
  const { pictures } = importInPage<typeof import("./in-page/picture")>(
    opened.page,
    "tests/in-page/picture.ts",
  );
  const kind = "data:image/jpeg";
  expect(await pictures()).toMatchObject({
    wide: { kind, width: 960, height: 480, corner: "light" },
    face: { kind, width: 240, height: 240 },
    drawing: { kind, corner: "dark" },
    text: null,
  });
});
