import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ppBlock } from "../apps/desktop/scripts/domain/proposals/proposal";
import type { CollectionName } from "../contracts";
import { errorEnvelope } from "../contracts";
import { newRecord } from "../contracts/new-record";
import { press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { withPrinter } from "./printer";
import { HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin]);
  await office.control.seed("templates", [
    {
      id: "t-cold",
      name: "첫 제안",
      subject: "{{brand}} 제안",
      body: "{{brand}}님께\n\n{{programs}}",
      att: [],
    },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** The company as the page reads it in the morning. */
async function morning(): Promise<void> {
  const { control } = office;
  await control.seed("crm", [
    { id: "ruan", brand: "루안", email: "old@ruan.example", stage: "nego", owner: HARIN },
    ...Array.from({ length: 11 }, (_, at) => ({
      id: `many-${at}`,
      brand: `브랜드 ${at}`,
      email: `many${at}@brand.example`,
    })),
  ]);
  await control.seed("influencers", [
    { id: "open", name: "유리온", phone: "010-7777-0001" },
    { id: "closed", name: "해미르", phone: "010-7777-0002", proposalOk: true },
  ]);
  const price = (won: number) => [{ ...ppBlock("pklook"), id: "piece", price: won }];
  await control.seed("proposals", [
    { id: "offer", crm: "ruan", brand: "루안", owner: HARIN, status: "sent", blocks: price(5_000_000) },
  ]);
  await control.seed("campaigns", [
    { id: "round", crm: "ruan", round: "1차", prop: "offer", shareProp: true, cast: "open", by: HARIN },
  ]);
  await control.seed("scripts", [
    { id: "lines", brand: "루안", owner: HARIN, scenes: { "_:0": { line: "옛 대사" } } },
  ]);
  await control.seed("rates", [{ id: "look", group: "채널 광고", item: "포켓룩", price: 5_000_000, ord: 1 }]);
  await control.seed("contracts", [
    newRecord("contracts", { id: "paper", crm: "ruan", company: "루안", amount: 5_000_000, by: HARIN }),
  ]);
}

/** What a colleague changes in one record. */
async function colleague(name: CollectionName, id: string, fields: object | "deleted"): Promise<void> {
  if (fields === "deleted") {
    await office.control.requestAs(HARIN, "DELETE", `/records/${name}/${id}`);
    return;
  }
  const record = (await office.records(name)).find((one) => one.id === id);
  await office.control.seed(name, [{ ...record, ...fields, id } as never]);
}

async function write(page: Page, ...people: string[]): Promise<void> {
  await page.fill("#m-add", people.join(" "));
  await page.click("#m-add-go");
  await page.fill("#m-body", "{{brand}}님께\n\n{{programs}}");
}
const mails = async () => (await office.control.outbox()).mail.map(({ to, text }) => `${to} ${text}`);
async function later(kind: "mail" | "sms"): Promise<string[]> {
  await office.control.pass(60);
  return kind === "mail" ? mails() : (await office.control.outbox()).sms.map(({ phone }) => phone);
}
const boardText = async () => {
  const { body } = await office.control.requestAs(HARIN, "GET", "/crm/ruan/board");
  // The server knows its own address only from a request that came over the network.
  const path = body.board && new URL(body.board.url).pathname;
  return path ? [await (await fetch(office.url + path)).text()] : [];
};

interface Way {
  at: string;
  /** A question always comes first, and a colleague may change something while it stands. */
  asks?: true;
  /** Needs no server. */
  isLocal?: true;
  storage?: Record<string, string>;
  /** Everything up to the press that lets it out. */
  prepare(page: Page): Promise<void>;
  press(page: Page): Promise<void>;
  change: Parameters<typeof colleague>;
  /** What has left, piece by piece. */
  left(page: Page): Promise<string[]>;
  has?: string;
  lacks?: string;
  /** What its person reads of the change, before it leaves or after. */
  says: string;
}

const BULK = { kvos_mail_tab: "bulk" };
const printed = new WeakMap<Page, { html: string }>();
const onPaper = async (page: Page): Promise<string[]> => [printed.get(page)?.html ?? ""].filter(Boolean);

const WAYS: Record<string, Way> = {
  "an advertising text message passes by who has refused": {
    at: "sms",
    asks: true,
    async prepare(page) {
      await page.click("#sms-source-inf");
      await press(page, "전체 담기");
      await page.click("#sms-ad");
    },
    press: (page) => page.click("#sms-send"),
    change: ["influencers", "closed", { proposalOk: false }],
    left: () => later("sms"),
    has: "01077770001",
    lacks: "01077770002",
    says: "해미르 제외",
  },
  "a mail goes to the new address": {
    at: "mail",
    asks: true,
    storage: BULK,
    prepare: (page) => write(page, "old@ruan.example"),
    press: (page) => page.click("#m-send-all"),
    change: ["crm", "ruan", { email: "new@ruan.example" }],
    left: mails,
    has: "new@ruan.example",
    lacks: "old@ruan.example",
    says: "루안 새 연락처로",
  },
  "a mail names a raised price once its person has seen it": {
    at: "prop",
    asks: true,
    storage: BULK,
    async prepare(page) {
      await page.click('[data-id="offer"] button');
      await page.click('#view [data-a="mail"]');
      await page.fill("#m-body", "{{programs}}");
    },
    press: (page) => page.click("#m-send-all"),
    change: ["proposals", "offer", { blocks: [{ ...ppBlock("pklook"), id: "piece", price: 6_000_000 }] }],
    left: mails,
    has: "600만원",
    lacks: "500만원",
    says: "· 비용 : 600만원",
  },
  "a mail to many leaves out whom a colleague has deleted": {
    at: "mail",
    asks: true,
    storage: BULK,
    prepare: (page) => write(page, ...Array.from({ length: 11 }, (_, at) => `many${at}@brand.example`)),
    press: (page) => page.click("#m-send-all"),
    change: ["crm", "many-7", "deleted"],
    left: () => later("mail"),
    has: "many6@",
    lacks: "many7@",
    says: "브랜드 7 제외",
  },
  "a message of a conversation goes to the new address": {
    at: "mail",
    asks: true,
    storage: { kvos_mail_tab: "chat" },
    async prepare(page) {
      await page.fill("#m-q", "루안");
      await page.click('#m-list button:has-text("루안")');
      await page.fill("#m-sub", "안녕하세요");
      await page.fill("#m-body", "금요일에 뵙겠습니다");
    },
    press: (page) => page.click("#m-send"),
    change: ["crm", "ruan", { email: "new@ruan.example" }],
    left: mails,
    has: "new@ruan.example",
    lacks: "old@ruan.example",
    says: "루안 새 연락처로",
  },
  "a proposal that is no longer shared stays off the board": {
    at: "campaign",
    async prepare(page) {
      await press(page, "브랜드에 공유");
      await page.locator("#cp-send:not([disabled])").waitFor();
    },
    press: (page) => page.click("#cp-send"),
    change: ["campaigns", "round", { shareProp: false }],
    left: boardText,
    lacks: "proposal-",
    says: "1차 제안서 제외",
  },
  "a payout link is made for who performs now": {
    at: "campaign",
    prepare: (page) => page.context().grantPermissions(["clipboard-write"]),
    press: (page) => press(page, "요청 링크 만들기"),
    change: ["campaigns", "round", { cast: "closed" }],
    left: async (page) => [(await page.textContent("#toast")) ?? ""].filter((text) => text.includes("복사")),
    has: "해미르님께 보내 주세요",
    says: "해미르 추가",
  },
  "a script is printed with the new lines": {
    at: "script",
    isLocal: true,
    async prepare(page) {
      await page.click('[data-id="lines"] button');
      printed.set(page, await withPrinter(page));
    },
    press: (page) => press(page, "PDF 로 내려받기"),
    change: ["scripts", "lines", { scenes: { "_:0": { line: "새 대사" } } }],
    left: (page) => onPaper(page),
    has: "새 대사",
    lacks: "옛 대사",
    says: "새 대사",
  },
  "a price list is printed with the new prices": {
    at: "master",
    isLocal: true,
    async prepare(page) {
      await page.click("#md-tab-rates");
      printed.set(page, await withPrinter(page));
    },
    press: (page) => press(page, "PDF로 내보내기"),
    change: ["rates", "look", { price: 6_000_000 }],
    left: (page) => onPaper(page),
    has: "600만원",
    lacks: "500만원",
    says: "600만원",
  },
  "a proposal is saved as it is by now": {
    at: "prop",
    isLocal: true,
    async prepare(page) {
      await page.click('[data-id="offer"] button');
      page.on("download", async (file) => {
        printed.set(page, { html: await readFile(await file.path(), "utf8") });
      });
    },
    press: (page) => press(page, "HTML 저장"),
    change: ["proposals", "offer", { lead: "가을에 맞춘 제안입니다" }],
    left: (page) => onPaper(page),
    has: "가을에 맞춘 제안입니다",
    says: "가을에 맞춘 제안입니다",
  },
  "a contract is printed with the new amount": {
    at: "prop",
    isLocal: true,
    async prepare(page) {
      await page.click("#kind-ct");
      await page.click('.trow[data-id="paper"] button');
      printed.set(page, await withPrinter(page));
    },
    press: (page) => press(page, "PDF 만들기"),
    change: ["contracts", "paper", { amount: 6_000_000 }],
    left: (page) => onPaper(page),
    has: "6,000,000",
    lacks: "5,000,000",
    says: "6,000,000",
  },
};

/** Everything that the person is told from now on. */
const listen = (page: Page) =>
  page.evaluate(() => {
    const heard = new Set<string>();
    Object.assign(window, { heard });
    new MutationObserver(() => {
      for (const place of document.querySelectorAll("#toast, .ask.on .ask-b"))
        heard.add(place.textContent ?? "");
    }).observe(document.body, { subtree: true, childList: true, characterData: true });
  });
const heard = (page: Page) =>
  page.evaluate(() => [...(Reflect.get(window, "heard") as Set<string>)].join("\n").replace(/\s+/g, " "));

/** Says yes to whatever is asked until something has left. */
async function agree(page: Page, left: Way["left"], before: number): Promise<string> {
  const yes = page.locator(".ask.on [data-ok]");
  await expect
    .poll(async () => {
      if (await yes.count()) await yes.last().click();
      return (await left(page)).length;
    })
    .toBeGreaterThan(before);
  return (await left(page)).slice(before).join("\n");
}

/** Records can neither be read nor looked up; everything else goes its way. */
const closeServer = () =>
  office.control.disturb({
    path: "/records/",
    method: "GET",
    status: 503,
    body: errorEnvelope("backend/unavailable", "잠시 쉬는 중입니다."),
    times: 99,
  });

/** The page is from this morning, and first the server cannot even say what is true now. */
async function staysInside(page: Page, way: Way, before: number): Promise<void> {
  await closeServer();
  await way.press(page);
  await expect
    .poll(() => heard(page))
    .toMatch(/서버에서 최신 내용을 확인하지 못했어요|서버 연결이 불안정합니다/);
  expect([(await way.left(page)).length, await page.locator(".ask.on").count()]).toEqual([before, 0]);
  await office.control.calm();
}

for (const live of ["off", "on"])
  test.each(Object.entries(WAYS).filter(([, { asks }]) => asks || live === "off"))(
    `with live changes ${live}: %s`,
    async (_, way) => {
      await morning();
      await office.control.requestAs(HARIN, "DELETE", "/crm/ruan/board");
      const storage = { kvos_realtime: live, ...way.storage };
      const { page } = await office.open(HARIN, { storage, at: way.at });
      await way.prepare(page);
      await listen(page);
      const before = (await way.left(page)).length;
      // On a page that follows, it happens while the question stands.
      if (live === "off") {
        if (!way.isLocal) await staysInside(page, way, before);
        await colleague(...way.change);
      }
      await way.press(page);
      if (live === "on") {
        await page.locator(".ask.on [data-ok]").waitFor();
        await colleague(...way.change);
        await page.waitForTimeout(500);
      }
      const left = await agree(page, way.left, before);
      if (way.has) expect(left).toContain(way.has);
      if (way.lacks) expect(left).not.toContain(way.lacks);
      await expect.poll(() => heard(page)).toContain(way.says);
    },
  );

test("a paper that needs no server leaves without it, and says that it may be old", async () => {
  await morning();
  const way = WAYS["a contract is printed with the new amount"] as Way;
  const { page } = await office.open(HARIN, { at: way.at });
  await way.prepare(page);
  await closeServer();
  await way.press(page);
  await told(page, "서버에 닿지 않아 예전 내용일 수 있어요");
  expect(await way.left(page)).toMatchObject([expect.stringContaining("5,000,000")]);
});
