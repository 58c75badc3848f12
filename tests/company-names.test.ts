import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { importInPage } from "../tools/page";
import { startWorkplace, type Workplace } from "./page";
import { HARIN, harin, task } from "./small-company";

/** The last one changed last. */
const BRANDS = {
  kitchen: "세온안 키친",
  neighbour: "라온들 키친",
  studio: "Bluefern Studio",
  berry: "Blueberry Studio",
  river: "한강",
  trade: "한강상사",
};
type Id = keyof typeof BRANDS;
const IDS = Object.keys(BRANDS) as Id[];

/** What people write, and whom they mean. */
const TYPED: Readonly<Record<string, Id>> = {
  "세온안 키친": "kitchen",
  세온안키친: "kitchen",
  "(주)세온안 키친": "kitchen",
  "bluefern STUDIO": "studio",
  세온안: "kitchen",
  한강: "river",
};

let office: Workplace;
let page: Page;
beforeAll(async () => {
  office = await startWorkplace([harin], { sources: true });
  const { control } = office;
  for (const [at, id] of IDS.entries()) {
    const [brand, day, own] = [BRANDS[id], `2026-08-0${at + 1}`, { crm: id, owner: HARIN }];
    const reach = { email: `${id}@brand.example`, phone: `0100000000${at}` };
    await control.seed("crm", [{ id, brand, ...reach, updated: day, stage: "live", kind: "client" }]);
    await control.seed("scripts", [
      { id, brand, ...own, at: day },
      { id: `${id}-2`, brand, ...own, at: day },
    ]);
    await control.seed("projects", [{ id, title: titleOf(id), brand, crm: id, assignee: HARIN }]);
  }
  await control.seed("tasks", [task("one", "하나"), task("two", "둘")]);
  await control.seed("channels", [{ id: "own", name: "브랜드 채널", kind: "client" }]);
  await control.seed("proposals", [{ id: "offer", owner: HARIN }]);
  ({ page } = await office.open(HARIN));
});
afterAll(() => office?.close());

const titleOf = (id: Id): string => `가을 ${IDS.indexOf(id)}`;

/** Who stands there, or whose project, in their order. */
const named = async (rows: string): Promise<Id[]> =>
  (await page.locator(rows).allTextContents()).flatMap(
    (text) => IDS.toReversed().find((id) => text.includes(BRANDS[id]) || text.includes(titleOf(id))) ?? [],
  );

/** Enter finds at once. */
const above = (field: string, rows: string) => async (typed: string) => {
  await page.fill(field, typed);
  await page.press(field, "Enter");
  return [...new Set(await named(rows))];
};

/** A question: Enter takes the first of those it finds. */
const asked = (button: string) => async (typed: string) => {
  await page.click(button);
  const field = page.locator(".ask.on input.field");
  await field.fill(typed);
  await field.press("Enter");
  await field.waitFor({ state: "detached" });
  return named(button);
};

async function recipient(typed: string): Promise<Id[]> {
  await page.fill("#m-add", typed);
  await page.press("#m-add", "Enter");
  const added = await named(".m-to button");
  for (const _ of added) await page.locator(".m-to button").first().click();
  return added;
}

async function several(typed: string): Promise<Id[]> {
  const field = page.locator(".ask.on input.field");
  await field.fill(typed);
  await field.press("Enter");
  const chosen = await named(".ask.on .chosen");
  await field.press("Enter");
  return chosen;
}

async function inPalette(typed: string): Promise<Id[]> {
  await page.fill("#cmd-in", typed);
  return named(".cmd-i:has-text('고객관리 ·')");
}

async function toEverybody(): Promise<void> {
  await page.click('[data-mtab="bulk"]');
  await page.click("#m-aud-all");
}

/** A dialog or a question of a screen. */
const opens =
  <Module extends object>(path: string, name: keyof Module & string, ...given: unknown[]) =>
  async (): Promise<void> => {
    const module = importInPage<Record<string, (...given: unknown[]) => void>>(
      page,
      `apps/desktop/scripts/screens/${path}.ts`,
    );
    // What a question answers is waited for by nobody here.
    void module[name]?.(...given);
  };
const advertiser = asked("[data-a=link]:has(+ [name=crm]):visible");
const project = asked("[data-a=link]:has(+ [name=proj]):visible");

type Place = readonly [
  name: string,
  path: string,
  find: (typed: string) => Promise<Id[]>,
  open?: () => Promise<unknown>,
];

/** Every field in which a company is typed or picked. */
const PLACES: readonly Place[] = [
  ["conversations", "mail", above("#m-q", "#m-list li"), () => page.click('[data-mtab="chat"]')],
  ["mail to many", "mail", above("#m-q", "#m-list li"), toEverybody],
  ["recipients", "mail", recipient],
  ["recipients, step by step", "mail", recipient, () => page.click("#m-simple")],
  ["text messages", "sms", above("#sms-q", "#sms-list li")],
  ["new contract", "contracts", above("#cp-q", "#view .below li")],
  ["scripts", "scripts", above("#sc-q", "#view li[data-id]")],
  ["advertisers", "crm", above("#crm-q", "#view [data-crm]")],
  ["palette", "tasks", inPalette, () => page.keyboard.press("Control+k")],
  ["whom to mail", "crm", several, opens("crm/list/mail-targets", "pickMailTargets")],
  ["task", "tasks", advertiser, opens("tasks/editor", "taskModal", "one")],
  ["files", "files", asked("#f-proj")],
];
/** The same field as that of a task, or as that above the files. */
const ALIKE: readonly Place[] = [
  ["project of a task", "tasks", project, opens("tasks/editor", "taskModal", "one")],
  ["tasks made one", "tasks", advertiser, opens("tasks/merge", "mergeTasks", "one", "two")],
  ["project", "projects", advertiser, opens("projects/dialog", "projModal")],
  ["sketch", "sketch", advertiser, opens("sketch/project-dialog", "skProject", ["one", "two"])],
  ["channel", "channels", advertiser, opens("channels/dialog", "chModal", "own")],
  ["new script", "scripts", advertiser, opens("scripts/new-script", "scAddModal")],
  ["new proposal", "proposals", advertiser, opens("proposals/list/new-dialog", "newProposalModal")],
  ["proposal", "proposals", advertiser, () => page.click('[data-id="offer"] [data-a="open"]')],
  ["upload", "uploads", asked("#u-proj")],
];

async function finds([, path, find, open]: Place, names: readonly string[]): Promise<void> {
  await importInPage<typeof import("../tools/clear-screen")>(page, "tools/clear-screen.ts").clearScreen();
  await page.evaluate((hash) => {
    location.hash = hash;
  }, `#/${path}`);
  await open?.();
  for (const typed of names)
    await expect
      .poll(() => find(typed), { message: typed })
      // A list shows whoever may be meant, and Enter takes one.
      .toSatisfy(
        (found: Id[]) => `${found.filter((id) => found.length === 1 || id !== "trade")}` === TYPED[typed],
      );
}
test.for(PLACES)("a company is found however its name is typed: %s", (place) =>
  finds(place, Object.keys(TYPED)),
);
test.for(ALIKE)("and before others that begin alike: %s", (place) => finds(place, ["한강"]));

test("of several names typed the last one is taken, and no neighbour in place of who is on the list already", async () => {
  await page.click('[data-route="mail"]');
  const add = async (typed: string) => {
    await page.fill("#m-add", typed);
    await page.press("#m-add", "Enter");
    return [await page.inputValue("#m-add"), ...(await named(".m-to button"))];
  };
  expect(await add("new@shop.example 한강, 세온안키친")).toEqual(["new@shop.example 한강", "kitchen"]);
  // With nothing but a blank between, it is the name that the address goes with.
  expect(await add("new@shop.example 한강")).toEqual(["", "kitchen"]);
  expect(await add("hana@shop.example, 한강")).toEqual(["hana@shop.example", "kitchen", "river"]);
  expect(await add("한강상사, Bluefern Studio Co., Ltd.")).toEqual([
    "한강상사",
    "kitchen",
    "river",
    "studio",
  ]);
  // Nor does a stranger's address take them for its own name.
  expect(await add("hana@shop.example, 한강상사, 모르는 곳")).toEqual([
    "한강상사, 모르는 곳",
    "kitchen",
    "river",
    "studio",
  ]);
  expect(await add("한강,")).toEqual(["한강,", "kitchen", "river", "studio"]);
  await page.getByText("한강은 이미 받는 곳에 있어요").waitFor();
});
