import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, doyun]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** Writes of the pages, as the server saw them. */
const published = async () =>
  (await office.control.requests()).filter(({ path }) => path.includes("/public-assets/")).length;
const asked = async () =>
  (await office.control.requests()).filter(({ path }) => path.includes("/public-links/")).length;

/** Opens a link of a mail on a phone, in a browser that has nothing to do with the application. */
async function read(path: string, width = 360): Promise<Page> {
  const { context } = await office.open();
  const phone = await context.browser()?.newContext({ viewport: { width, height: 740 }, isMobile: true });
  const page = await phone?.newPage();
  if (!page) throw new Error("no browser");
  await page.route("https://**", (route) => route.abort());
  await page.goto(office.url + path);
  return page;
}
const textOf = (page: Page, id: string) => page.textContent(`#${id}`);

test("the pages are published once, again when the server has lost them, and only by who may", async () => {
  const start = async (person: string, storage = {}) => (await office.open(person, { storage })).page;
  const member = await start(DOYUN);
  await member.waitForTimeout(2500);
  expect([await published(), await asked()]).toEqual([0, 0]);

  const first = await start(HARIN);
  await expect.poll(() => first.evaluate(() => localStorage["kvos_pub_sales-plan-price_ok"])).toBe("1");
  expect(await published()).toBe(4);
  const storage = await first.evaluate(() => ({ ...localStorage }));

  await start(HARIN, storage);
  await expect.poll(asked).toBe(1);
  const later = await start(HARIN, storage);
  await later.route("**/public-links/check", (route) =>
    route.fulfill({
      json: { results: { "/sales-plan": 404, "/sales-plan-price": 200 } },
      headers: { "Access-Control-Allow-Origin": "*" },
    }),
  );
  await expect.poll(published).toBe(6);
});

test("an advertiser finds a plan by a concern, and prices follow the choice", async () => {
  const page = await read("/sales-plan-price", 320);
  await page.fill("#intakeInput", "매출이 떨어짐");
  await page.press("#intakeInput", "Enter");
  const reply = "판매 전환이 목표시군요. 업종만 고르시면 바로 플랜이 나옵니다.";
  expect([await textOf(page, "intakeReply"), await textOf(page, "plannerEcho")]).toEqual([reply, reply]);
  expect(await page.isVisible("#planResult")).toBe(false);
  await page.click('[data-industry="fashion"]');
  expect(await textOf(page, "resultPrice")).toBe("650만원");

  await page.click('[data-plan="custom"]');
  await page.click('[data-base="bundle"]');
  await page.click('[data-commerce="shop"]');
  expect(await textOf(page, "customPlanTotal")).toBe("2편 패키지 + 벤타샵 공동구매 · 1,010만원");
  await page.click('[data-commerce="creator"]');
  expect([await textOf(page, "customPlanCardPrice"), await textOf(page, "resultPrice")]).toEqual([
    "상담 후 안내",
    "별도 협의",
  ]);

  await page.fill("#intakeInput", "헬스장 회원 상담 예약이 너무 적어요");
  await page.click("#intakeGo");
  expect(await textOf(page, "intakeReply")).toBe(
    "스포츠·피트니스 · 상담·예약 확보 기준으로 단일 콘텐츠를 찾았습니다.",
  );
  // The card stands free below the header, and nothing is wider than the phone.
  await expect
    .poll(() => page.evaluate(() => document.querySelector("#planResult")?.getBoundingClientRect().top))
    .toBeCloseTo(74, 0);
  const width = () => page.evaluate(() => document.documentElement.scrollWidth);
  expect(await width()).toBe(320);
  await page.addStyleTag({ content: "html { -webkit-text-size-adjust: 130% !important; }" });
  expect(await width()).toBe(320);
});

test("a price that a PM changes is the one that every advertiser reads", async () => {
  const item = "포켓룩 메인 콘텐츠";
  await office.control.seed("rates", [
    { id: "look", item, price: 5_000_000, bm: "channel", kind: "program" },
  ]);
  const sitDown = async () => {
    const { page } = await office.open(HARIN, { at: "master", storage: { kvos_realtime: "on" } });
    await expect.poll(() => page.evaluate(() => localStorage["kvos_pub_sales-plan-price_ok"])).toBe("1");
    return page;
  };
  const price = '#md-rates [data-id="look"] [data-field=price]';
  const setPrice = async (page: Page, text: string) => {
    await page.fill(price, text);
    await page.keyboard.press("Tab");
  };
  const [page, elsewhere] = [await sitDown(), await sitDown()];
  await setPrice(page, "650만");
  const reader = await read("/sales-plan-price");
  const single = async () => {
    await reader.reload();
    return reader.textContent("[data-price=single]");
  };
  await expect.poll(single, { timeout: 10_000 }).toBe("650만원");
  await reader.goto(`${office.url}/pricing`);
  expect(await reader.textContent("article")).toMatch(/포켓룩 메인 콘텐츠\s+6,500,000원/);

  await page.click("[data-route=prop]");
  await page.click("#dm-prop");
  await page.getByRole("button", { name: "만들기", exact: true }).click();
  await page.waitForSelector(".doc");
  expect(await page.locator(".doc [data-field$='.price']").textContent()).toBe("650");

  // This computer has published the old price before, and not what came in between.
  await expect.poll(() => elsewhere.inputValue(price)).toBe("6500000");
  await setPrice(elsewhere, "500만");
  await reader.goto(`${office.url}/sales-plan-price`);
  await expect.poll(single, { timeout: 10_000 }).toBe("500만원");
});

test("an inquiry arrives with what was chosen, and a failed one keeps what was typed", async () => {
  const page = await read("/sales-plan");
  // Whoever is quicker than the dialog stays in the field that they have chosen.
  await page.evaluate(() => {
    document.querySelector<HTMLElement>(".hero .invite")?.click();
    document.querySelector<HTMLElement>("#askCompany")?.focus();
  });
  await page.waitForTimeout(150);
  expect(await page.evaluate(() => document.activeElement?.id)).toBe("askCompany");
  await page.click("#askSend");
  expect(await textOf(page, "askErr")).toBe("브랜드명 · 담당자 이름 · 연락처 · 이메일 을(를) 적어주세요.");
  const fields = { Brand: "루담", Company: "주식회사 루담", Contact: "김서아", Phone: "010 0500 1234" };
  for (const [name, text] of Object.entries({ ...fields, Email: "seoa@rudam" }))
    await page.fill(`#ask${name}`, text);
  await page.click("#askSend");
  expect(await textOf(page, "askErr")).toBe("이메일 주소를 다시 확인해 주세요.");
  await page.fill("#askEmail", "seoa@rudam.example");

  await office.control.disturb({ path: "/public/inquiries", status: 503, delay: 300 });
  await page.click("#askSend");
  await page.fill("#askNote", "가을에");
  await page.waitForSelector("#askErr:has-text('보내지 못했습니다')");
  await page.keyboard.type(" 시작");
  expect(await page.inputValue("#askNote")).toBe("가을에 시작");

  for (const answer of [{ status: 503 }, { html: "<h1>차단된 페이지</h1>" }]) {
    await office.control.disturb({ path: "/public/inquiries", ...answer });
    // On a slow line, readers close the dialog before there is an answer.
    await page.evaluate(() => {
      for (const id of ["#askSend", "#askClose"]) document.querySelector<HTMLElement>(id)?.click();
    });
    const failure = await page.waitForSelector("#askErr:has-text('보내지 못했습니다')");
    expect(await failure.evaluate((line) => line.getBoundingClientRect().bottom)).toBeLessThan(740);
    // Whoever was writing elsewhere sends nothing with it.
    await page.keyboard.press("Space");
    expect(await failure.isVisible()).toBe(true);
  }
  await page.goto(`${office.url}/deck/kovarin/`);
  await page.goBack();
  await page.evaluate(() => document.querySelector<HTMLElement>(".hero .invite")?.click());
  await page.click("#askSend");
  await page.waitForSelector("#askDone:not([hidden])");
  const [inquiry] = await office.records("inquiries");
  expect(inquiry).toMatchObject({ brand: "루담", via: "sales-plan", phone: "010 0500 1234" });
  expect(inquiry?.note.split("\n")).toEqual([
    "고른 구성: 아직 못 정함 — 상담 때 함께 정하기로",
    "회사명: 주식회사 루담",
    "가을에 시작",
    "(벤타 판매 플랜 페이지에서 접수)",
  ]);
});

test("the introduction shows a text as it was typed, from a file and without a network", async () => {
  const name = 'A&B </script> $& "1"';
  const { page, context } = await office.open(HARIN);
  await page.waitForFunction(() => !!(globalThis as unknown as Outside).OS.getDeck());
  const introduction = await page.evaluate((name) => {
    const { OS } = globalThis as unknown as Outside;
    const rows = OS.getDeck()?.channelRates.rows ?? [];
    rows.splice(1, 1);
    if (rows[0]) rows[0].name = name;
    return OS.deckHTML();
  }, name);
  const folder = await mkdtemp(join(tmpdir(), "kvos-introduction-"));
  const file = join(folder, "introduction.html");
  await writeFile(file, introduction);
  const reader = await context.newPage();
  await reader.route("http*://**", (route) => route.abort());
  await reader.goto(pathToFileURL(file).href);
  expect(await reader.textContent("tbody th")).toBe(name);
  expect(await reader.textContent("#rate summary")).toBe("바이럴 채널 단가표 (21개 채널)");
  const pictures = await reader.evaluate(() => [...document.images].map(({ naturalWidth }) => naturalWidth));
  expect([pictures.length, Math.min(...pictures) > 0]).toEqual([13, true]);
  await rm(folder, { recursive: true });
});
