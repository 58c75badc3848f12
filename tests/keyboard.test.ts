import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { READY } from "../tools/page";
import { told } from "./hand";
import { clock, startWorkplace, type Workplace } from "./page";
import { HARIN, harin } from "./small-company";

/** Somebody without a mouse. Nothing here clicks, and no field is filled but by its keys. */
let office: Workplace;
let page: Page;
beforeAll(async () => {
  const team = Array.from({ length: 30 }, (_, at) => ({
    id: String(100100 + at),
    name: `동료 ${at}`,
    perm: "member" as const,
    workEmail: `${at}@kovarin.example`,
  }));
  office = await startWorkplace([harin, ...team]);
  await office.control.seed("inquiries", [
    {
      id: "asks",
      brand: "새벽빵집",
      contact: "김서아",
      email: "seoa@bakery.example",
      status: "new",
      at: new Date(clock()).toISOString(),
    },
  ]);
  ({ page } = await office.open(HARIN));
});
afterAll(() => office?.close());

/** How often somebody presses Tab before they would rather have a mouse. */
const PATIENCE = 45;

/** What has the focus, as it is read out. */
const here = (): Promise<string> =>
  page.evaluate(() => {
    const at = document.activeElement as HTMLInputElement;
    // A part of the screen is where somebody is, and nothing to press.
    if (at.matches("body, [tabindex='-1']")) return "";
    const label = at.labels?.[0]?.textContent ?? "";
    return (at.ariaLabel || label || at.textContent || at.title || "")
      .trim()
      .replaceAll(/\s+/g, " ")
      .slice(0, 60);
  });

async function tabTo(name: string | RegExp): Promise<void> {
  const passed: string[] = [];
  for (let steps = 0; steps < PATIENCE; steps++) {
    const now = await here();
    if (typeof name === "string" ? now.includes(name) : name.test(now)) return;
    passed.push(now);
    await page.keyboard.press("Tab");
  }
  throw new Error(`${name} is more than ${PATIENCE} stops away: ${passed.join(" | ")}`);
}
async function press(name: string | RegExp, key = "Enter"): Promise<void> {
  await tabTo(name);
  await page.keyboard.press(key);
}
async function answer(name: string): Promise<void> {
  await page.getByRole("alertdialog").waitFor();
  await press(name);
}
async function write(field: string, text: string): Promise<void> {
  await tabTo(field);
  await page.keyboard.type(text);
}
/** By the palette, as those who know the application do. */
async function goTo(screen: string): Promise<void> {
  await page.keyboard.press("Control+K");
  await page.keyboard.type(screen);
  await page.locator(".cmd-i.on", { hasText: screen }).waitFor();
  await page.keyboard.press("Enter");
}

test("an inquiry becomes a published issue without a mouse", async () => {
  await goTo("고객관리");
  await press(/문의/);
  await press("새벽빵집");
  await press("고객관리에 등록");
  await press(/^등록/);
  await told(page, "고객관리에 등록");

  await press(/^제안서$/);
  await page.waitForSelector("#view .doc");
  await press("메일에 담기");
  await write("제목", "새벽빵집 제안서");
  await write("본문", "함께 보시지요");
  await press("1건 발송");
  await answer("보내기");
  await told(page, "새벽빵집 · 1명에게 보냈어요");

  await goTo("매거진");
  await press("아이템");
  await write("아이템 이름", "소금빵");
  while (!(await page.isVisible("text=매거진 제목"))) await press("다음");
  await write("매거진 제목", "새벽의 빵");
  await press("발행 큐에 등록");
  await answer("공개하기");
  await told(page, "웹 매거진에 발행했어요");
  expect((await office.records("magazineIssues")).map(({ title }) => title)).toEqual(["새벽의 빵"]);
});

test.each([
  ["a leave that was accepted", "roster", "수락"],
  ["a film that was checked", "upload", /^검수 완료 처리/],
  ["a price that was deleted", "master", /삭제$/],
  ["a paper that was left", "prop", "← 목록"],
])("the keyboard goes on where the button of %s stood", async (_, route, button) => {
  const soon = "2099-01-05";
  await office.control.seed("leaves", [
    { id: "off", staff: "100100", kind: "연차", from: soon, to: soon, status: "wait2", at: soon },
  ]);
  await office.control.seed("uploads", [{ id: "film", title: "새벽의 빵", state: "review" }]);
  await office.control.seed("rates", [
    { id: "price", group: "영상", item: "쇼츠", price: 3_000_000, ord: 1 },
  ]);
  await page.reload();
  await page.waitForSelector(READY);
  await page.evaluate((to) => {
    location.hash = `#route=${to}`;
  }, route);
  await page.waitForFunction((to) => document.querySelector(`[data-route="${to}"][aria-current]`), route);
  if (route === "prop") await press(/캠페인 제안서$/);
  await press(button);
  if (route === "master") await answer("삭제");
  if (route === "upload") await answer("발행 완료");
  await page.waitForTimeout(300);
  expect(await page.evaluate(() => document.activeElement?.closest("#view")?.id)).toBe("view");
});
