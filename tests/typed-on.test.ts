import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { newProposal, ppBlock } from "../apps/desktop/scripts/domain/proposals/proposal";
import { button, press } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";
import { type } from "./type-keys";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, doyun]);
  await office.control.seed("crm", [{ id: "table", brand: "가온식탁", stage: "live" }]);
  await office.control.seed("proposals", [
    newProposal({ id: "offer", brand: "가온식탁", owner: HARIN, blocks: [ppBlock("pklook")] }),
  ]);
  await office.control.seed("rates", [
    { id: "pair", group: "채널 광고", item: "화장 비교", bm: "channel", ord: 1 },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** Begins something that asks, and gives what the server must not have got by the answer. */
interface Asked {
  name: string;
  at: string;
  begin(page: Page): Promise<void>;
  title: string;
  all(): Promise<unknown>;
}
const LATE: readonly Asked[] = [
  {
    name: "to make an advertiser a second time",
    at: "crm",
    async begin(page) {
      await page.getByRole("button", { name: "추가", exact: true }).click();
      await page.locator("#modal-in [name=brand]").focus();
      await type(page, "가온식탁↵");
    },
    title: "이미 고객관리에 가온식탁이 있어요",
    all: () => office.records("crm"),
  },
  {
    name: "to send a mail",
    at: "mail",
    async begin(page) {
      await page.fill("#m-add", "someone@else.example");
      await page.click("#m-add-go");
      await page.fill("#m-sub", "인사");
      await page.fill("#m-body", "안녕하세요");
      await page.click("#m-send-all");
      await page.locator("#m-sub").focus();
    },
    title: "1명에게 메일을 보낼까요?",
    all: async () => (await office.control.outbox()).mail,
  },
  {
    name: "to delete a price",
    at: "master",
    async begin(page) {
      await page.locator("#md-rates tr[data-id=pair]").hover();
      await page.locator("#md-rates tr[data-id=pair] [data-a=delete]").click();
    },
    title: "상품을 삭제할까요?",
    all: () => office.records("rates"),
  },
  {
    name: "by when a colleague should do it",
    at: "home",
    async begin(page) {
      await page.click(`#qw-who-${DOYUN}`);
      await page.locator("#qw-r").focus();
      await type(page, "배너 두 종↵");
    },
    title: "언제까지 해드릴까요?",
    all: () => office.records("taskreqs"),
  },
  {
    name: "to begin the work of a won proposal",
    at: "prop",
    async begin(page) {
      await page.click('.trow[data-id="offer"]', { position: { x: 880, y: 20 } });
      await press(page, "상태");
      await press(page, "수주");
      await page.locator(".doc [data-field]").first().click();
    },
    title: "수주를 축하합니다",
    all: () => office.records("projects"),
  },
  {
    name: "what a new round is called",
    at: "campaign",
    begin: (page) => button(page, "캠페인 추가").first().click(),
    title: "회차",
    all: () => office.records("projects"),
  },
];

describe("on a slow line, whoever types on through a question or a dialog does not answer it:", () => {
  test.each(LATE)("$name", async ({ at, begin, title, all }) => {
    const { page } = await office.open(HARIN, { storage: { kvos_mail_tab: "bulk" }, at });
    const before = await all();
    await office.control.disturb({ path: "/", delay: 3000, times: 99 });
    await begin(page);
    const question = page.locator(".ask.on, #modal.on", { hasText: title });
    // Somebody who writes with a look at the keys alone, and now and then thinks for a moment.
    const write = async () => {
      for (const part of ["abc ", "de↵", "fg", " ", "hi"]) await type(page, part);
    };
    for (let most = 10; most && !(await question.isVisible()); most--) {
      await write();
      await page.waitForTimeout(1100);
      // Where the question has come up meanwhile, nobody has seen it yet.
      await type(page, "↵");
    }
    await write();
    await type(page, "↵");
    expect(await question.isVisible()).toBe(true);
    expect(await question.locator("[aria-busy=true]").count()).toBe(0);
    const values = await question
      .locator("input")
      .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value));
    expect(values.join()).not.toMatch(/[a-i]/);
    await office.control.calm();
    expect(await all()).toEqual(before);
    // Read at last, it is answered as ever.
    await page.keyboard.press("Escape");
    await question.waitFor({ state: "detached" });
  });
});

test("a date typed at once into the question by when goes into its field", async () => {
  const { page } = await office.open(HARIN, { at: "home" });
  await page.click(`#qw-who-${DOYUN}`);
  await page.locator("#qw-r").focus();
  await type(page, "배너 두 종↵");
  await page.locator(".ask.on").waitFor();
  await type(page, "20300315↵");
  await expect.poll(() => office.records("taskreqs")).toMatchObject([{ due: "2030-03-15" }]);
});
