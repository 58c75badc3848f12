import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { CompanyClient } from "../apps/desktop/backend";
import { ROUTE_LIST } from "../apps/desktop/scripts/core/routes";
import { newBlock } from "../apps/desktop/scripts/domain/proposals/proposal";
import type { Outside } from "../apps/desktop/scripts/facade";
import { ENTITIES } from "../contracts";
import { heldBy } from "../tools/bench/year/memory";
import { clock, startWorkplace, type Workplace } from "./page";

const GARAM = "100001";
const URAM = "100011";
const THURSDAY = Date.parse("2026-08-06T21:30:00+09:00");
const MONDAY = Date.parse("2026-08-10T08:10:00+09:00");
const SENDER = "hello@new.kovarin.example";
const ANSWER = "토요일에 다시 읽어 봤는데 좋습니다";

let office: Workplace;
beforeAll(async () => {
  const begun = Date.now();
  office = await startWorkplace(undefined, { now: () => THURSDAY + Date.now() - begun });
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** What records of most kinds show of themselves. */
const SHOWN = ["title", "name", "text", "brand", "subject", "label"];

/** A weekend of colleagues and customers. */
async function changeEverything(customer: string): Promise<void> {
  const { control } = office;
  const ask = control.requestAs;
  const changed = new Set<string>();
  for (const { name } of ENTITIES)
    for (const record of (await ask(GARAM, "GET", `/records/${name}?limit=20`)).body.items) {
      const field = SHOWN.find((one) => typeof record[one] === "string") ?? "";
      const change = { [field]: `${record[field]} 새로` };
      const { status } = field
        ? await ask(GARAM, "PATCH", `/records/${name}/${record.id}`, change)
        : { status: 0 };
      if (status === 200) changed.add(name);
    }
  expect(changed.size).toBeGreaterThan(18);
  await control.seed("notes", [{ id: "note", to: GARAM, title: "주말 소식", at: "2026-08-08T03:00:00Z" }]);
  const { body } = await ask(GARAM, "GET", "/metadata/branding");
  const branding = { ...body.value, mailSender: SENDER };
  await ask(GARAM, "PUT", "/metadata/branding", { value: branding });
  await ask(URAM, "POST", "/slack/send", {
    channel: "C-general",
    text: "월요일 회의는 열 시예요",
    mentions: [],
  });
  await ask(URAM, "POST", "/mail/send", { to: customer, subject: "일정 안내", text: "안녕하세요" });
  await control.answerMail(customer, ANSWER);
}

const show = (page: Page, route: string): Promise<void> =>
  page.evaluate((key) => void (globalThis as unknown as Outside).OS.go(key as "dash"), route);

/** The page goes by the server's clock, as any answer tells it. */
const learnTime = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    await (globalThis as unknown as { KovarinBackend: CompanyClient }).KovarinBackend.getCollection("org");
  });

/** What stands there. Of a long list only the beginning: how much of the rest is drawn is up to the window. */
const textOf = (page: Page, place: string): Promise<string> =>
  page.locator(place).evaluate((element) => {
    const copy = element.cloneNode(true) as Element;
    for (const rest of copy.querySelectorAll("[data-rest]"))
      for (const row of [...(rest.parentElement?.children ?? [])].slice(4)) row.remove();
    return (copy.textContent ?? "").replace(/\s+/g, " ");
  });

/** Where two windows part, or nothing. */
async function difference(one: Page, other: Page, place = "#view"): Promise<string> {
  const [text, right] = [await textOf(one, place), await textOf(other, place)];
  const at = text.split("").findIndex((sign, index) => sign !== right[index]);
  return text === right ? "" : `${text.slice(Math.max(0, at - 30), at + 60)} | ${right.slice(at, at + 60)}`;
}

test("whoever unlocks on Monday what was locked on Thursday reads like a fresh window, whatever their clock says", async () => {
  const brand = (await office.records("crm")).find(({ email }) => email);
  const open = async (time: number, ahead = 0): Promise<Page> => {
    const { page } = await office.open(GARAM, { now: new Date(time), ahead });
    await page.evaluate((id) => {
      const { S } = (globalThis as unknown as Outside).OS;
      S.mailTo = [id ?? ""];
    }, brand?.id);
    for (const { key } of ROUTE_LIST) await show(page, key);
    await page.click("#slk-tab");
    await page.locator("#slk-bd .talk-d").first().waitFor();
    return page;
  };
  const windows: { page: Page; ahead: number }[] = [];
  for (const ahead of [0, 3, -3]) {
    const page = await open(THURSDAY, ahead);
    await page.click("#more-btn");
    await page.click("#lock-btn");
    windows.push({ page, ahead });
  }
  await changeEverything(brand?.email ?? "");
  await office.control.pass((MONDAY - THURSDAY) / 60_000);
  for (const { page, ahead } of windows) {
    await page.clock.setFixedTime(MONDAY + ahead * 3_600_000);
    await page.click("#google-login-btn");
    await page.getByText("2026.08.10 월요일 브리핑").waitFor();
    await page.getByRole("button", { name: "확인했습니다" }).click();
  }

  const fresh = await open(MONDAY);
  for (const { key } of ROUTE_LIST) {
    await show(fresh, key);
    for (const { page, ahead } of windows) {
      await show(page, key);
      await expect.poll(() => difference(page, fresh), { message: `${key}, ${ahead} hours` }).toBe("");
    }
    if (key === "mail")
      for (const news of [ANSWER, SENDER]) expect(await textOf(fresh, "#view")).toContain(news);
  }
  for (const { page } of windows) {
    expect(await difference(page, fresh, "#slk-bd")).toBe("");
    const time = await page.evaluate(() => (globalThis as unknown as Outside).OS.nowISO());
    expect(Math.abs(Date.parse(time) - MONDAY)).toBeLessThan(300_000);
  }
});

test("a window left open overnight concludes nothing until somebody is there, and waits for the Wi-Fi then", async () => {
  const small = await startWorkplace([
    { id: GARAM, name: "윤가람", perm: "pm", workEmail: "garam@kovarin.example" },
  ]);
  const { page } = await small.open(GARAM);
  await page.clock.install({ time: clock() });
  await page.reload();
  const nothing = page.getByText("오늘 볼 업무가 없어요");
  await nothing.waitFor();
  await small.control.pass(26 * 60);
  // From the page's own time: how far that is from the workplace's depends on when the test runs.
  await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + 26 * 3_600_000);
  await page.clock.fastForward(10_000);
  await nothing.waitFor({ state: "detached" });
  await small.control.disturb({ path: "/metadata/tenant", status: 503, times: 1 });
  await page.mouse.move(300, 300);
  await expect
    .poll(async () => {
      await page.clock.fastForward(1_000);
      return nothing.isVisible();
    })
    .toBe(true);
  await small.close();
});

test("whoever comes back from a customer goes on in what they have written there on a laptop", async () => {
  const small = await startWorkplace([
    { id: GARAM, name: "윤가람", perm: "pm", workEmail: "garam@kovarin.example" },
  ]);
  const { control } = small;
  await control.seed("crm", [{ id: "brand", brand: "여름상점" }]);
  await control.seed("scripts", [{ id: "script" }]);
  const { page } = await small.open(GARAM, { at: "script" });
  const field = (name: string) => page.locator(`[data-field="${name}"]`);
  await page.click('[data-id="script"] button');
  await field("note").click();
  await control.requestAs(GARAM, "PATCH", "/records/scripts/script", { note: "로고는 끝에" });
  await control.requestAs(GARAM, "PATCH", "/records/crm/brand", { memo: "가을에 다시" });
  await control.pass(10);
  await learnTime(page);
  // The Wi-Fi is not there yet.
  await control.disturb({ path: "/records/scripts/script", status: 503 });
  await page.mouse.move(300, 300);
  await field("note").getByText("로고는 끝에").waitFor();
  await page.click('[data-route="crm"]');
  await page.click('[data-crm="brand"]');
  await page.getByRole("button", { name: "고객 정보" }).click();
  await field("memo").getByText("가을에 다시").waitFor();
  await small.close();
});

test("whoever comes back after an hour reads the offers that have changed, and no other pictures again", async () => {
  const small = await startWorkplace([
    { id: GARAM, name: "윤가람", perm: "pm", workEmail: "garam@kovarin.example" },
  ]);
  const { control } = small;
  const idOf = (number: number) => `offer-${String(number).padStart(3, "0")}`;
  const add = (...numbers: number[]) =>
    control.seed(
      "proposals",
      numbers.map((number) => ({
        id: idOf(number),
        brand: `상점 ${number}`,
        blocks: [newBlock({ shots: [`data:image/png;base64,${"A".repeat(200_000)}${number}`] })],
      })),
    );
  await add(...Array(100).keys());
  const { page } = await small.open(GARAM, { at: "prop" });
  const lists: string[] = [];
  page.on("request", (request) => {
    if (request.url().includes("/records/proposals?")) lists.push(request.url());
  });
  const offer = (brand: string) => page.getByRole("button", { name: `× ${brand} 브랜드` });
  await offer("상점 99").waitFor();
  const held = await heldBy(page);
  lists.length = 0;

  for (const round of [1, 2, 3, 4]) {
    const isLocked = round === 3;
    if (isLocked) {
      await page.click("#more-btn");
      await page.click("#lock-btn");
    }
    await control.pass(70);
    await control.requestAs(GARAM, "PATCH", `/records/proposals/${idOf(99)}`, { brand: `새 이름 ${round}` });
    await control.requestAs(GARAM, "DELETE", `/records/proposals/${idOf(99 - round)}`);
    await add(99 + round);
    // Nobody can say then what has changed, and all of them are read again.
    if (round === 4) await control.disturb({ path: "/events", status: 503 });
    if (isLocked) await page.click("#google-login-btn");
    else {
      await learnTime(page);
      await page.mouse.move(300 + round, 300);
    }
    await offer(`새 이름 ${round}`).waitFor();
    await offer(`상점 ${99 + round}`).waitFor();
    await offer(`상점 ${99 - round}`).waitFor({ state: "detached" });
    expect(lists).toHaveLength(round < 4 ? 0 : 10);
  }
  expect((await heldBy(page)).heap - held.heap).toBeLessThan(8);
  await small.close();
});
