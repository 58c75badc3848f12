import type { Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { importInPage, type OpenPage, READY } from "../tools/page";
import { answer } from "./hand";
import { openSources } from "./page";

let opened: OpenPage;
let page: Page;
beforeAll(async () => {
  opened = await openSources();
  page = opened.page;
});
afterAll(() => opened?.close());
beforeEach(async () => {
  await page.keyboard.press("Escape");
  await page.evaluate(() => {
    location.hash = "#/tasks";
  });
  await page.waitForSelector("#qa");
});

const isOpen = () => page.isVisible("#cmdk.on:not(.closing)");
const pressAs = (key: string, init: { code: string; metaKey?: boolean; shiftKey?: boolean }) =>
  page.evaluate(
    ([key, init]) => {
      const press = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...init });
      (document.activeElement ?? document.body).dispatchEvent(press);
    },
    [key, init] as const,
  );

test("a brand's name leads to its record, over its own screen", async () => {
  await importInPage<typeof import("./in-page/crm-stand-in")>(
    page,
    "tests/in-page/crm-stand-in.ts",
  ).openCrm();
  await page.focus("#qa");
  await page.keyboard.press("Control+k");
  await page.keyboard.type("다솜하우스고객관리");
  expect(await page.textContent(".cmd-i.on")).toContain("다솜하우스");
  await page.keyboard.press("Enter");
  await expect.poll(() => page.title()).toBe("crm: 다솜하우스");
  expect(await isOpen()).toBe(false);
});

test("whoever opens a project by keys alone has the keys in it at once, and still after the palette, another window or a press", async () => {
  const isThere = () => page.evaluate(() => !!document.activeElement?.closest("#modal-in"));
  await page.keyboard.press("Control+k");
  await page.keyboard.type("보람상점 8월 캠페인");
  await page.keyboard.press("Enter");
  await page.waitForSelector("#modal.on");
  // As long as a dialog takes to get the focus, and shorter than it waits for somebody who writes elsewhere.
  await page.waitForTimeout(300);
  expect(await isThere()).toBe(true);
  await page.keyboard.press("Control+k");
  await page.keyboard.press("Escape");
  expect(await isThere()).toBe(true);
  // What has the focus hears of it when the window is left, and keeps it.
  await page.evaluate(() => {
    document.activeElement?.dispatchEvent(new FocusEvent("blur"));
    return new Promise(requestAnimationFrame);
  });
  expect(await isThere()).toBe(true);
  for (let step = 0; step < 2; step++) await page.keyboard.press("Tab");
  await page.click("#modal-in .mdl-t");
  await page.keyboard.press("Shift+Tab");
  expect(await isThere()).toBe(true);
});

test("the arrows stay within the list, and nothing happens on an empty one", async () => {
  await page.keyboard.press("Control+k");
  await page.keyboard.press("ArrowUp");
  await page.keyboard.press("ArrowDown");
  expect(await page.$$eval(".cmd-i", (all) => all.findIndex((one) => one.classList.contains("on")))).toBe(1);
  await page.keyboard.type("없는 말");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  expect([await page.textContent("#cmd-list"), await isOpen()]).toEqual(["결과가 없습니다", true]);
});

test("where more fit than are shown, the newest of each kind stand first, behind who is called just so", async () => {
  await page.evaluate(() => {
    const { DB } = (globalThis as unknown as Outside).OS;
    const [project, brand] = [DB.projects[0], DB.crm[0]];
    for (let at = 1; at <= 45; at++)
      DB.projects.push({ ...project, id: `many-${at}`, title: `노을들 ${at}차` } as never);
    DB.projects.push({ ...project, id: "newest", title: "가을 촬영", brand: "노을들" } as never);
    for (const more of ["", "상사", " 가구", "빛", "유통", " 화장품"])
      DB.crm.push({ ...brand, id: `noeul${more}`, brand: `노을들${more}` } as never);
  });
  await page.keyboard.press("Control+k");
  await page.keyboard.type("노을들");
  const found = await page.locator(".cmd-i .one").allInnerTexts();
  expect([found.length, ...found.slice(0, 11)]).toEqual([
    40,
    "가을 촬영",
    ...[45, 44, 43, 42].map((at) => `노을들 ${at}차`),
    ...["노을들", "노을들 화장품", "노을들유통", "노을들빛", "노을들 가구", "노을들 41차"],
  ]);
});

test("its keys work with the Korean input method on, and Shift+F is a letter where people write", async () => {
  await pressAs("ㅏ", { code: "KeyK", metaKey: true });
  expect(await isOpen()).toBe(true);
  await pressAs("ㅏ", { code: "KeyK", metaKey: true });
  expect(await isOpen()).toBe(false);
  await page.focus("#qa");
  await page.keyboard.press("Shift+F");
  expect([await page.inputValue("#qa"), await isOpen()]).toEqual(["F", false]);
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await pressAs("ㄹ", { code: "KeyF", shiftKey: true });
  expect(await isOpen()).toBe(true);
});

test("neither a slip of the mouse nor the palette nor a link takes away what somebody writes in a dialog", async () => {
  await page.getByRole("button", { name: "상세 설정" }).click();
  const name = page.locator("#modal-in [name=text]");
  await name.fill("반쯤 쓴");
  await page.mouse.click(2, 2);
  await page.getByRole("button", { name: "계속 쓰기" }).click();
  await page.keyboard.type(" 업무");
  await page.keyboard.press("Control+k");
  await page.keyboard.type("프로젝트이동");
  await page.keyboard.press("Enter");
  await answer(page, "계속 쓰기");
  expect(await name.inputValue()).toBe("반쯤 쓴 업무");

  await page.evaluate(() => {
    location.hash = "#proj=dev-p2";
  });
  await page.locator("#modal-in").getByText("연결 자료").waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => name.inputValue()).toBe("반쯤 쓴 업무");
  await page.keyboard.press("Escape");
  await answer(page, "저장하지 않고 닫기");
  await name.waitFor({ state: "hidden" });
});

test("the lock keeps it closed", async () => {
  await page.evaluate(() => globalThis.__lockApp?.("manual"));
  await page.waitForSelector("#login:not([hidden])");
  await page.keyboard.press("Control+k");
  expect(await isOpen()).toBe(false);
  await page.reload();
  await page.waitForSelector(`${READY}, #login:not([hidden])`);
});
