import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";
import { type } from "./type-keys";

/** More than the registry of influencers lists at once. */
const MANY = 205;

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, doyun]);
  const { control } = office;
  const brand = (id: string, name: string) => ({
    ...{ id, brand: name, contact: "김하나", email: `hello@${id}.example`, owner: HARIN },
    budget: 5_000_000,
  });
  await control.seed("crm", [
    brand("first", "가온상점"),
    brand("second", "가온식탁"),
    brand("third", "나래공방"),
  ]);
  await control.seed(
    "influencers",
    Array.from({ length: MANY }, (_, at) => ({
      id: `inf-${at}`,
      name: `사람 ${at}`,
      followers: at < 3 ? "" : `${at}만`,
      added: "2026-01-05",
    })),
  );
  const rate = (id: string, item: string, ord: number) => ({
    ...{ id, item, ord, group: "채널 광고", spec: "", note: "", bm: "channel", kind: "program" },
    price: 5_000_000,
  });
  await control.seed("rates", [rate("look", "화장 전후", 1), rate("pair", "화장 비교", 2)]);
});
const channel = (name: string) => ({ name, followers: "", ratio: "", price: "", thumb: "" });
beforeEach(async () => {
  const value = {
    brand: { name: "KOVARIN" },
    stats: { lead: "", items: [] },
    channelRates: { rows: [channel("동네 맛 지도"), channel("동네 산책")] },
  };
  await office.control.requestAs(HARIN, "PUT", "/metadata/deck", { value });
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first();

async function search(page: Page, field: string, words: string, rows: string, found: number) {
  await page.fill(field, words);
  await expect.poll(() => page.locator(rows).count()).toBe(found);
}

const deckRows = async (): Promise<object[]> =>
  (await office.control.requestAs(HARIN, "GET", "/metadata/deck")).body.value.channelRates.rows;

interface List {
  name: string;
  at: string;
  /** What narrows the list down, until the first thing written takes the record out of it. */
  narrow(page: Page): Promise<void>;
  /** The field in which somebody begins. */
  begin: string;
  keys: string;
  all(): Promise<object[]>;
  /** Which record it is, and what it says in the end. */
  id: string;
  says: object;
}

const people = () => office.records("influencers");
const brands = () => office.records("crm");
const inPeople = async (page: Page): Promise<void> => button(page, "표에서 고치기").click();

const LISTS: readonly List[] = [
  {
    name: "influencers of one size",
    at: "inf",
    async narrow(page) {
      await inPeople(page);
      await page.click("#inf-tier-none");
      await expect.poll(() => page.locator("#inf-table tbody tr[data-id]").count()).toBe(3);
    },
    begin: "[data-id=inf-1] [data-field=followers]",
    keys: "12만⇥@one⇥010-1111-2222",
    all: people,
    id: "inf-1",
    says: { followers: "12만", instagram: "@one" },
  },
  {
    name: "influencers in a search",
    at: "inf",
    async narrow(page) {
      await inPeople(page);
      await search(page, "#inf-q", "사람 10", "#inf-table tbody tr[data-id]", 11);
    },
    begin: "[data-id=inf-100] [data-field=name]",
    // Past the button that opens the sheet.
    keys: "한별⇥⇥7만⇥@hanbyeol",
    all: people,
    id: "inf-100",
    says: { name: "한별", followers: "7만", instagram: "@hanbyeol" },
  },
  {
    name: "the first 200 influencers by size",
    at: "inf",
    async narrow(page) {
      await inPeople(page);
      await page.click("#inf-by-followers");
      await page.getByText(`200 / ${MANY}명 보는 중`).waitFor();
    },
    begin: "[data-id=inf-4] [data-field=followers]",
    keys: "900만⇥@far",
    all: people,
    id: "inf-4",
    says: { followers: "900만", instagram: "@far" },
  },
  {
    name: "prices in a search",
    at: "master",
    narrow: (page) => search(page, "#md-search", "화장", "#md-rates tr[data-id]", 2),
    begin: "[data-id=look] [data-field=item]",
    keys: "피부 일기⇥영상 1편⇥150만⇥새 이름",
    all: () => office.records("rates"),
    id: "look",
    says: { item: "피부 일기", spec: "영상 1편", price: 1_500_000, note: "새 이름" },
  },
  {
    name: "channels in a search",
    at: "master",
    async narrow(page) {
      await page.click("#md-tab-channels");
      await search(page, "#md-search", "동네", "[data-deck] > li", 2);
    },
    begin: "[data-deck] > li:first-child [data-field=name]",
    keys: "골목 맛 지도⇥⇥…23.4만⇥여 78%↵Lee",
    all: async () => (await deckRows()).map((row, at) => ({ ...row, id: String(at) })),
    id: "0",
    says: { name: "골목 맛 지도", followers: "23.4만", ratio: "여 78%" },
  },
  {
    name: "advertisers in a search",
    at: "crm",
    async narrow(page) {
      await page.click("#crm-view-table");
      await search(page, "#crm-q", "가온", "#crm-cells tr[data-id]", 2);
    },
    begin: "[data-id=first] [data-field=brand]",
    keys: "다솜상점⇥박하나⇥hana@dasom.example",
    all: brands,
    id: "first",
    says: { brand: "다솜상점", contact: "박하나", email: "hana@dasom.example" },
  },
  {
    name: "advertisers of one colleague",
    at: "crm",
    async narrow(page) {
      await page.click("#crm-view-table");
      await page.selectOption("#crm-owner", HARIN);
    },
    begin: "[data-id=second] [data-field=owner]",
    keys: "↓↓↵⇥80만⇥도윤에게",
    all: brands,
    id: "second",
    says: { owner: DOYUN, budget: 800_000, memo: "도윤에게" },
  },
  {
    name: "an influencer's card over a search",
    at: "inf",
    async narrow(page) {
      await search(page, "#inf-q", "사람 20", "#inf-table tbody tr[data-id]", 6);
      await page.locator("[data-id=inf-200]").getByRole("button", { name: "자세히 보기" }).click();
    },
    begin: "#modal-in [data-field=followers]",
    keys: "3만⇥40만↵Lee……⇥@card⇥진행중⇥메모↵Lee",
    all: people,
    id: "inf-200",
    says: { followers: "3만", price: "40만", instagram: "@card", progress: "진행중", note: "메모" },
  },
  {
    name: "an advertiser's card over a search",
    at: "crm",
    async narrow(page) {
      await search(page, "#crm-q", "나래", "[data-crm]", 1);
      await page.click("[data-crm=third]");
      await button(page, "고객 정보").click();
    },
    begin: "#modal-in [data-field=brand]",
    // The grades stand between the address and the amount, which gives way as in a table.
    keys: "마루공방⇥이두리⇥이두리 <duri@maru.example>⇥⇥⇥⇥80만⇥가을에",
    all: brands,
    id: "third",
    says: {
      ...{ brand: "마루공방", contact: "이두리", email: "duri@maru.example" },
      ...{ budget: 800_000, memo: "가을에" },
    },
  },
  {
    name: "the last of the prices, and Enter",
    at: "master",
    narrow: (page) => search(page, "#md-search", "화장 비교", "#md-rates tr[data-id]", 1),
    begin: "[data-id=pair] [data-field=item]",
    keys: "Han↵Lee",
    all: () => office.records("rates"),
    id: "pair",
    says: { item: "Han" },
  },
];

describe("every word stands in the record for which it was typed", () => {
  test.each(LISTS)("$name", async ({ at, narrow, begin, keys, all, id, says }) => {
    const { page } = await office.open(HARIN, { at });
    await narrow(page);
    const sorted = async () => ((await all()) as { id: string }[]).sort((a, b) => (a.id < b.id ? -1 : 1));
    const before = await sorted();
    await page.locator(begin).focus();
    await page.keyboard.press("Control+a");
    await type(page, keys);
    await page.keyboard.press("Tab");
    const now = before.map((one) => (one.id === id ? expect.objectContaining(says) : one));
    await expect.poll(sorted).toEqual(now);
  });
});

test("Enter past the last line of a search begins one new advertiser, and nobody's name takes the next words", async () => {
  const { page } = await office.open(HARIN, { at: "crm" });
  await page.click("#crm-view-table");
  await search(page, "#crm-q", "공방", "#crm-cells tr[data-id]", 1);
  const before = await brands();
  await page.locator("#crm-cells [data-field=contact]").focus();
  await page.keyboard.press("Control+a");
  // Latin letters, which the test presses as keys. Others would reach the field also without the focus.
  await type(page, "Han↵Lee↵Park↵");
  await told(page, "새 줄을 추가했어요 · 지금 찾는 조건에는 안 보여요");
  const contacts = async () => (await brands()).map(({ contact }) => contact).sort();
  await expect
    .poll(contacts)
    .toEqual([...before.map(({ id, contact }) => (id === "third" ? "Han" : contact)), ""].sort());
});

test("Tab leads from a search into what it finds, and not into the list from before", async () => {
  const { page } = await office.open(HARIN, { storage: { kvos_mail_tab: "chat" }, at: "mail" });
  await page.locator("#m-list li").nth(2).waitFor();
  await page.locator("#m-q").focus();
  await type(page, "식탁⇥↵");
  await page.getByRole("heading", { name: "가온식탁" }).waitFor();
});

test("Tab leads from one date to the next, past the calendar, and back to its year", async () => {
  const { page } = await office.open(DOYUN, { at: "roster" });
  await page.getByRole("button", { name: "연차 신청" }).click();
  await page.locator("#modal-in [name=from]").focus();
  await type(page, "20400315⇥20400520⇥⇤20400417↵");
  await expect.poll(() => office.records("leaves")).toMatchObject([{ from: "2040-03-15", to: "2040-04-17" }]);
});

test("a day off that is typed is one day, tomorrow as well as in a later month", async () => {
  const { page } = await office.open(DOYUN, { at: "roster", now: new Date("2026-09-02T10:00:00") });
  const asked = async () => (await office.records("leaves")).map(({ from, to }) => `${from} ~ ${to}`);
  for (const day of ["2026-09-03", "2026-10-03"]) {
    await page.getByRole("button", { name: "연차 신청" }).click();
    await page.locator("#modal-in [name=from]").focus();
    await type(page, `${day.replaceAll("-", "")}↵`);
    await expect.poll(asked).toContain(`${day} ~ ${day}`);
  }
});

test("a project is put off by its new start and then its new end, and a single day may change places", async () => {
  const days = { start: "2040-03-01", due: "2040-03-31" };
  await office.control.seed("projects", [
    { id: "film", title: "봄 화보", pm: HARIN, assignee: HARIN, ...days },
  ]);
  const { page } = await office.open(HARIN, { at: "sched" });
  await page.evaluate(() => {
    location.hash = "#proj=film";
  });
  const write = async (field: string, keys: string, start: string, due: string) => {
    await page.locator(`#pj-${field}`).focus();
    await type(page, keys);
    await expect.poll(() => office.records("projects")).toMatchObject([{ start, due }]);
  };
  await write("start", "20400501⇥20400531⇥", "2040-05-01", "2040-05-31");
  await write("due", "20400215⇥", "2040-02-15", "2040-05-01");
  await write("start", "20400201⇥", "2040-02-01", "2040-02-15");
  await write("start", "20400220⇥", "2040-02-15", "2040-02-20");
  // All of it is saved: closing asks nothing.
  await page.keyboard.press("Escape");
  await expect.poll(() => page.isVisible("#modal")).toBe(false);
});
