import { afterAll, beforeAll, expect, test } from "vitest";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, doyun]);
});
afterAll(() => office?.close());

const ADVERTISERS = "h1:has-text('고객관리')";
const DIALOG = ":is(#modal.on, .ask.on) :is(input, [data-way])";

/** What there is to see once the button in the notice of an empty screen was pressed. */
const STEPS = {
  crm: DIALOG,
  sched: DIALOG,
  channels: DIALOG,
  staff: DIALOG,
  campaign: ADVERTISERS,
  sms: ADVERTISERS,
  inf: "tbody .tr",
  master: "tbody .tr",
};

test("a company that has just begun finds the first step on every screen, and it leads on", async () => {
  const { page } = await office.open(HARIN);
  for (const [route, next] of Object.entries(STEPS)) {
    await page.click(`[data-route="${route}"]`);
    await page.waitForSelector(`[data-route="${route}"][aria-current]`);
    await page.locator("#view .empty button").first().click();
    await page.waitForSelector(next);
    await page.keyboard.press("Escape");
    await page.waitForSelector(".ask.on, #modal.on", { state: "hidden" });
  }
  await page.click('[data-route="files"]');
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    page.locator("#view .empty button").click(),
  ]);
  expect(chooser.isMultiple()).toBe(true);
});

test("whoever may not take the first step reads who does", async () => {
  const { page } = await office.open(DOYUN);
  await page.click('[data-route="sched"]');
  expect(await page.locator("#view .empty").innerText()).toContain("새 프로젝트는 리드와 PM이 만들어요");
  expect(await page.locator("#view .empty button").count()).toBe(0);
});
