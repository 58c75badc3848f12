import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { putOffBriefing } from "../tools/page";
import { drop } from "./drop";
import { press, told } from "./hand";
import { type Desk, startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  // Both may do everything: nothing but the change of person keeps the work of one from the other.
  office = await startWorkplace([harin, { ...doyun, perm: "pm" }]);
  await office.control.seed("crm", [{ id: "rudam", brand: "루담", owner: HARIN }]);
  await office.control.seed("contracts", [{ id: "ct", crm: "rudam", company: "루담", by: HARIN }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

function gate() {
  let open = () => {};
  const opened = new Promise<void>((done) => {
    open = done;
  });
  return { open, opened };
}

/** Requests to this address wait until the answer is called. */
async function hold(page: Page, address: RegExp): Promise<() => void> {
  const { open, opened } = gate();
  await page.route(address, async (route) => {
    await opened;
    // Whoever has asked may be gone.
    await route.continue().catch(() => {});
  });
  return open;
}

/** Somebody takes the seat of whoever has locked the window or signed out. */
async function signIn(desk: Desk, { workEmail = "", name = "" }: { workEmail?: string; name?: string }) {
  desk.account = workEmail;
  await desk.page.click("#google-login-btn");
  return desk.page.locator("#app.on #me-name", { hasText: name });
}

test("what was on its way for somebody ends with them, and they find their work again", async () => {
  const desk = await office.open(HARIN, { at: "crm" });
  const { page } = desk;
  const asked: string[] = [];
  page.on("dialog", (question) => {
    asked.push(question.type());
    void question.accept();
  });
  // Line and printer take their time.
  const goOn = await hold(page, /\/objects$/);
  const printer = gate();
  await page.exposeFunction("print", () => printer.opened.then(() => btoa("%PDF-1.4")));
  const usePrinter = () =>
    page.evaluate(() => Object.assign(globalThis, { kvosPDF: { make: Reflect.get(globalThis, "print") } }));
  await usePrinter();
  await page.addInitScript(putOffBriefing, { person: DOYUN, time: await office.control.time() });

  await page.locator('[data-crm="rudam"]').click();
  await drop(page, "[role=dialog] .drop", {
    "사업자등록증.pdf": ["application/pdf", 0],
    "통장.pdf": ["application/pdf", 0],
  });
  await page.locator("[data-upload]").first().waitFor();
  await page.locator('[data-ctgo="ct"]').click();
  await page.waitForSelector("#ct-doc");
  await press(page, "PDF 만들기");
  await page.click("#more-btn");
  await page.click("#lock-btn");

  const next = await signIn(desk, doyun);
  await page
    .locator(".ask.on", { hasText: "윤하린님이 쓰던 내용이 있어요" })
    .getByText("쓰던 곳: 고객관리")
    .waitFor();
  await press(page, "저장하지 않고 닫기");
  const load = await hold(page, /:\d+\/$/);
  await page.getByRole("button", { name: "그래도 들어가기" }).evaluate((leave: HTMLElement) => {
    // The page of whoever has left lives on until the new one is there.
    setTimeout(() => leave.click());
    setTimeout(() => {
      const { OS } = globalThis as unknown as Outside;
      for (const brand of OS.DB.crm) brand.memo = "너무 늦게";
      void OS.save("crm");
    }, 500);
  });
  await new Promise((done) => setTimeout(done, 500));
  await office.control.clearRequests();
  goOn();
  printer.open();
  // All of it would arrive now.
  await new Promise((done) => setTimeout(done, 1_000));
  load();
  await next.waitFor();
  expect(new URL(page.url()).hash).toBe("#/");
  await page.waitForTimeout(500);
  const taken = (await office.control.requests()).filter(
    ({ method, path, status }) => method !== "GET" && status < 300 && /records|objects/.test(path),
  );
  expect(taken).toEqual([]);
  expect([await office.records("files"), await office.records("acts")]).toEqual([[], []]);
  expect(await page.textContent("#toast")).toBe("");

  await page.click("#more-btn");
  await page.click("#logout-btn");
  await page.getByText("로그인 전").waitFor();
  await (await signIn(desk, harin)).waitFor();
  await usePrinter();
  await page.click('[data-route="crm"]');
  await page.locator('[data-crm="rudam"]').click();
  await page.locator('[data-ctgo="ct"]').waitFor();
  expect(await page.locator("[data-upload]").count()).toBe(0);
  await page.locator('[data-ctgo="ct"]').click();
  await press(page, "PDF 만들기");
  await told(page, "PDF 를 만들고 파일함(PM 전용)에 넣었어요");
  expect(await office.records("files")).toMatchObject([{ contract: "ct", by: HARIN }]);
  // Whoever left has answered in the application: the browser does not ask once more.
  expect(asked).toEqual([]);
});
