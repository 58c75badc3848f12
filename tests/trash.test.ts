import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { codecByName } from "../contracts";
import { press, told } from "./hand";
import { EVERYTHING, SEOJUN } from "./linked-records";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

/**
 * Whatever is deleted by mistake comes back as it was: each kind is deleted on its own screen and brought back from the
 * trash, and the whole company is compared before and after, links included. A new kind needs a line in `WAYS`.
 */
let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    harin,
    doyun,
    { id: SEOJUN, perm: "pm", name: "강서준", workEmail: "seojun@kovarin.example" },
  ]);
  for (const [name, records] of Object.entries(EVERYTHING))
    await office.control.seed(name as "crm", records as never, HARIN);
});
afterAll(() => office?.close());

type Company = Record<string, object>;

/** Everything that the server has, but for the marks that each write leaves; of what was there `before`, if given. */
async function company(before?: Company): Promise<Company> {
  const all = await Promise.all(
    [...codecByName.keys()].map(async (name) => {
      const { body } = await office.control.requestAs(HARIN, "GET", `/records/${name}?limit=1000`);
      return body.items.map(
        ({ version, createdAt, updatedAt, updatedById, ...record }: Record<string, unknown>) => [
          `${name}/${record.id}`,
          record,
        ],
      );
    }),
  );
  return Object.fromEntries(all.flat().filter(([key]) => !before || key in before));
}

const row = (page: Page, id: string) => page.locator(`[data-id="${id}"]`).first();
const inSheet = (page: Page) => page.locator("#modal-in [data-a=delete]").click();

/** Where each is deleted, and how. */
const WAYS: Record<string, [at: string, press: (page: Page) => Promise<unknown>]> = {
  "a task with its notes and files": ["tasks", (page) => press(row(page, "shoot"), "삭제")],
  "the last task of a project": ["tasks", (page) => press(row(page, "alone"), "삭제")],
  "a project with all that hangs on it": [
    "sched",
    async (page) => {
      await page.click("#sch-mode-board");
      await page.locator('.kcard[data-k="summer"] button').first().click();
      await inSheet(page);
    },
  ],
  "an advertiser, from their card": [
    "crm",
    async (page) => {
      await page.locator('[data-crm="rudam"]').first().click();
      await inSheet(page);
    },
  ],
  "an advertiser's paper": [
    "crm",
    async (page) => {
      await page.locator('[data-crm="rudam"]').first().click();
      await press(page, "사업자등록증.pdf 삭제");
    },
  ],
  "a file": [
    "files",
    async (page) => {
      await page.getByRole("button", { name: "콘티.pdf" }).first().click();
      await inSheet(page);
    },
  ],
  "a proposal": [
    "prop",
    async (page) => {
      await row(page, "offer").getByRole("button").first().click();
      await page.locator(".docbar [data-a=delete]").click();
    },
  ],
  "papers chosen in their list": [
    "prop",
    async (page) => {
      await page.click("#kind-ct");
      for (const id of ["draft", "paper"]) await row(page, id).locator(".ck-i").click();
      await press(page, "선택 삭제");
    },
  ],
  "a contract": [
    "prop",
    async (page) => {
      await page.click("#kind-ct");
      await row(page, "paper").locator("button").click();
      await page.locator(".docbar [data-a=delete]").click();
    },
  ],
  "a script": [
    "script",
    async (page) => {
      await row(page, "scenes").getByRole("button").click();
      await press(page, "지우기");
    },
  ],
  "a request to publish": ["upload", (page) => press(page, "예고편 목록에서 지우기")],
  "what is published": ["upload", (page) => press(page, "발행 완료된 1건 목록에서 지우기")],
  "the price list, for another one": ["master", (page) => press(page, "마스터에서 채우기")],
  "advertisers chosen in their list": [
    "crm",
    async (page) => {
      await page.click("#crm-view-list");
      await page.getByRole("checkbox", { name: "보이는 것 전체 선택" }).click();
      await page.locator("[data-a=delete-chosen]").click();
    },
  ],
  "a channel": [
    "channels",
    async (page) => {
      await press(page, "루담 채널 수정");
      await inSheet(page);
    },
  ],
  "a quick note": [
    "dash",
    async (page) => {
      if (await page.locator("#skp").isHidden()) {
        await page.click("#more-btn");
        await page.click("#skp-btn");
      }
      await page.locator('#skp [data-id="prop"] button').click();
    },
  ],
  "an outside document": [
    "guide",
    async (page) => {
      await press(page, "촬영 안내 고치기");
      await inSheet(page);
    },
  ],
  "a public address": [
    "guide",
    async (page) => {
      await press(page, "문의 폼 주소 고치기");
      await inSheet(page);
    },
  ],
  "working hours": ["roster", (page) => page.getByText("10:00–19:00").first().click()],
  "a colleague with their jobs": [
    "staff",
    async (page) => {
      await page.click("#st-tab-card");
      await page.locator(`.person[data-id="${DOYUN}"] [data-a=person]`).click();
      await inSheet(page);
    },
  ],
  "a department": [
    "staff",
    async (page) => {
      await page.click("#st-tab-org");
      await press(page, "영상");
      await page.getByRole("button", { name: "부서 삭제" }).click();
    },
  ],
};

/** Nothing keeps a copy of these. */
const FINAL: typeof WAYS = {
  "a performer": [
    "inf",
    async (page) => {
      await page.click("#inf-edit");
      await row(page, "noah").locator("[data-a=delete]").press("Enter");
    },
  ],
  "a registered inquiry": [
    "crm",
    async (page) => {
      await page.click("#crm-seg-inq");
      await page.click('#inq-list [data-id="asked"] button');
      await page.click("#inq-del");
    },
  ],
  "a mail template": ["master", (page) => inMaster(page, "templates", "hello")],
  "a price": ["master", (page) => inMaster(page, "rates", "look")],
};

/** By keyboard, as the window with the notes may lie over it. */
async function inMaster(page: Page, tab: string, id: string): Promise<void> {
  await page.click(`#md-tab-${tab}`);
  await row(page, id).locator("[data-a=delete]").press("Enter");
}

/** These go without a question, as long as the trash has a copy. */
const UNASKED = ["an advertiser's paper", "a file", "a channel", "a quick note"];

/** Things that hold on to others. Notes come first, as nobody else may bring them back. */
const LINKED = [
  "a quick note",
  "papers chosen in their list",
  "a task with its notes and files",
  "an advertiser, from their card",
  "a colleague with their jobs",
  "a department",
];

async function begin(page: Page, what: string): Promise<void> {
  const [at, way] = { ...WAYS, ...FINAL }[what] ?? [];
  await page.evaluate((route) => {
    const { OS } = globalThis as unknown as Outside;
    // A paper that is open lies over its list.
    Object.assign(OS.S, { prop: undefined, contract: undefined, script: undefined });
    location.hash = `#route=${route}`;
    OS.render();
  }, at);
  await way?.(page);
}

/** Deletes it, and waits until the server has heard of everything. */
async function drop(page: Page, what: string): Promise<void> {
  const before = await company();
  await begin(page, what);
  if (!UNASKED.includes(what)) await page.locator(".ask.on .btn.danger").click();
  await expect.poll(() => company(before)).not.toEqual(before);
  await expect.poll(() => page.getAttribute("#sync-state", "title")).not.toBe("동기화 중");
}

async function bringBack(page: Page, entry = 0): Promise<void> {
  await page.evaluate(() => document.querySelector("#toast")?.replaceChildren());
  // A card stays open when a paper in it goes.
  if (await page.locator("#modal.on").count()) await page.keyboard.press("Escape");
  await page.click("#set-btn");
  await page.locator("#modal-in .line .btn[data-a=restore]").nth(entry).click();
  await told(page, "되살렸어요");
}

/** Somebody at their desk, with the features that are kept out of sight. */
async function sitDown(person: string, storage = {}): Promise<Page> {
  const { page, context } = await office.open(person, { storage: { kvos_realtime: "on", ...storage } });
  await context.addInitScript(() => Object.assign(globalThis, { __KVOS_SHOW_HIDDEN__: true }));
  await page.reload();
  await page.waitForSelector("#app.on .vwrap");
  return page;
}

test("whatever is deleted by mistake comes back as it was", async () => {
  const page = await sitDown(HARIN);
  const before = await company();
  for (const what of Object.keys(WAYS)) {
    await drop(page, what);
    await bringBack(page);
    expect(await company(before), what).toEqual(before);
  }
});

test("so does what a colleague brings back on the same computer, after others have gone on working", async () => {
  const page = await sitDown(HARIN);
  const before = await company();
  for (const what of LINKED) await drop(page, what);
  const colleague = async (method: string, path: string, body?: object) =>
    expect((await office.control.requestAs(SEOJUN, method, `/records/${path}`, body)).status).toBeLessThan(
      300,
    );
  await colleague("DELETE", "ctTemplates/own");
  await colleague("PATCH", "files/licence", { glyph: "📌" });
  await colleague("PATCH", "channels/tube", { crmId: "gaon" });

  const kvos_trash_v1 = await page.evaluate(() => localStorage.getItem("kvos_trash_v1") ?? "");
  const other = await sitDown(SEOJUN, { kvos_trash_v1 });
  await other.click("#set-btn");
  // Her notes are for her eyes alone.
  expect(await other.textContent("#modal-in")).not.toContain("소품 찾기");
  await other.keyboard.press("Escape");
  for (const [entry] of LINKED.slice(1).entries()) await bringBack(other, entry);
  await page.reload();
  await page.waitForSelector("#app.on .vwrap");
  await bringBack(page, LINKED.length - 1);
  const { "files/licence": licence, "channels/tube": tube } = before;
  expect(await company(before)).toEqual({
    ...before,
    "files/licence": { ...licence, glyph: "📌" },
    "channels/tube": { ...tube, crmId: "gaon" },
  });
});

test("whatever cannot come back says so before it goes, be it for want of room on this computer", async () => {
  const page = await sitDown(HARIN);
  const before = await company();
  await page.evaluate(() => {
    for (let size = 2 ** 23; size >= 1; size /= 2)
      try {
        for (let at = 0; ; at++) localStorage.setItem(`full ${size} ${at}`, "x".repeat(size));
      } catch {}
  });
  for (const what of Object.keys({ ...WAYS, ...FINAL })) {
    await begin(page, what);
    const question = page.locator(".ask.on");
    expect(await question.innerText(), what).toMatch(/되(살릴|돌릴) 수 없/);
    await page.keyboard.press("Escape");
    await question.waitFor({ state: "detached" });
    if (await page.locator("#modal.on").count()) await page.keyboard.press("Escape");
  }
  expect(await company(before)).toEqual(before);
});
