import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { told } from "./hand";
import { dayIn, startWorkplace, type Workplace } from "./page";
import { HARIN, harin } from "./small-company";
import { STRICT } from "./strict";

/** Those whom a mail may not reach, by what stands in their way. */
const PEOPLE = {
  refuses: { brand: "거절상점", email: "refuses@shop.example" },
  held: { brand: "보류상점", email: "held@shop.example", stage: "lost" },
  /** Behind the same address, such as their agency's. */
  beside: { brand: "옆상점", email: "held@shop.example", stage: "nego" },
  nowhere: { brand: "주소없음", email: "" },
  bounce: { brand: "반송상점", email: "bounce@shop.example" },
  /** Half an emoji, which a public form took for a letter. */
  half: { brand: "반쪽상점", email: "half\ud83d@shop.example" },
} as const;
type Name = keyof typeof PEOPLE;

let office: Workplace;
let page: Page;
beforeAll(async () => {
  office = await startWorkplace([harin]);
  const { control } = office;
  await control.seed("templates", [{ id: "t-cold", name: "첫 제안", subject: "제안", body: "제안드립니다" }]);
  await control.seed(
    "crm",
    Object.entries(PEOPLE).map(([id, one]) => ({ id, ...one })),
  );
  await control.seed("mails", [
    {
      id: "old",
      to: "old@shop.example",
      brand: "옛상점",
      subject: "지난 제안",
      at: `${dayIn(-9)}T01:00:00.000Z`,
    },
  ]);
  await control.optOutMail(PEOPLE.refuses.email);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const question = () => page.locator(".ask.on").last();

/** A mail to these people, picked among the advertisers, and to so many others. */
async function write(subject: string, names: readonly Name[], others: number): Promise<void> {
  ({ page } = await office.open(HARIN, { storage: { kvos_mail_tab: "bulk" }, at: "crm" }));
  await page.click("#crm-mail");
  for (const name of names) await question().getByText(PEOPLE[name].brand).click();
  await page.getByRole("button", { name: "메일로 이동" }).click();
  await page.fill("#m-sub", subject);
  if (others) {
    await page.fill("#m-add", Array.from({ length: others }, (_, at) => `other${at}@shop.example`).join(" "));
    await page.click("#m-add-go");
  }
  await page.click("#m-send-all");
}

/** What has reached whom, and whom the history names as somebody it never left for. */
async function outcome(subject: string) {
  const mails = (await office.control.outbox()).mail.filter((one) => one.subject.endsWith(subject));
  const got = mails.map(({ to }) => to.split("@")[0] ?? "");
  await page.reload();
  await page.click('[data-route="mail"]');
  await page.click("#m-hist");
  await page.click("#m-hist-all");
  const lines = await page.getByRole("dialog").locator("li", { hasText: subject }).allTextContents();
  const marked = lines.filter((line) => line.includes("안 나감"));
  const named = Object.entries(PEOPLE).filter(([, { brand }]) => marked.some((line) => line.includes(brand)));
  return {
    got: [
      ...got.filter((one) => !one.startsWith("other")),
      got.filter((one) => one.startsWith("other")).length,
    ],
    unsent: [...named.map(([id]) => id), marked.length - named.length],
  };
}

type Question = readonly [says: string, answer: string];
interface Row {
  to: readonly Name[];
  others?: number;
  asked?: readonly Question[];
  news?: string;
  /** Until somebody stops the list. */
  stopped?: boolean;
  got: readonly (Name | number)[];
  unsent?: readonly (Name | number)[];
}

const usual = (says: string): Question => [says, "보내기"];
const many: Question = ["10명 대량발송을 접수할까요?", "접수하기"];
const sent = "1명에게 보냈어요";

/** A server that tells nobody who refuses: then only those on hold are asked about, and all it took counts as sent. */
const ROWS: Record<string, Row> = STRICT
  ? {
      "one who refuses": { to: ["refuses"], asked: [usual("1명에게")], news: sent, got: ["refuses", 0] },
      "nine, some in doubt": {
        to: ["refuses", "held", "nowhere"],
        others: 7,
        asked: [["보류 1곳이 명단에 있어요", "빼고 보내기"], usual("8명에게")],
        news: "8명에게 보냈어요",
        got: ["refuses", 7],
      },
      "ten, some in doubt": {
        to: ["refuses", "bounce"],
        others: 8,
        asked: [many],
        news: "9명 접수 완료",
        got: [8],
      },
    }
  : {
      "one who refuses": { to: ["refuses"], asked: [["수신거부 — 거절상점", "보내지 않기"]], got: [0] },
      "one who refuses and has asked for it": {
        to: ["refuses"],
        asked: [["수신거부 — 거절상점", "그래도 보내기"], usual("1명에게")],
        news: sent,
        got: ["refuses", 0],
      },
      "one on hold": { to: ["held"], asked: [usual("1명에게")], news: sent, got: ["held", 0] },
      "two behind one address, one of them on hold": {
        to: ["held", "beside"],
        asked: [["보류 1곳이 명단에 있어요", "빼고 보내기"], usual("1명에게")],
        news: `옆상점 · ${sent}`,
        got: ["held", 0],
      },
      "one without an address": { to: ["nowhere"], news: "주소없음 이메일을 확인해 주세요", got: [0] },
      "one whose address takes nothing": {
        to: ["bounce"],
        asked: [usual("1명에게")],
        news: "보내지 못했어요 · 받을 수 없는 주소입니다.",
        got: [0],
      },
      "nine, some in doubt": {
        to: ["refuses", "held", "nowhere", "bounce"],
        others: 6,
        asked: [["거절상점보류 — 보류상점", "빼고 보내기"], usual("주소없음은 빼고 보내요")],
        news: "6명 보냄 · 1명 실패",
        got: [6],
      },
      "ten, and all shall get it": {
        to: ["refuses", "held", "bounce"],
        others: 7,
        asked: [["거절상점보류 — 보류상점", "모두에게 보내기"], many],
        news: "9명 접수 완료",
        got: ["held", 7],
        unsent: ["refuses", "bounce", 0],
      },
      "ten beside one whose address nobody can write to": {
        to: ["half"],
        others: 10,
        asked: [["반쪽상점은 빼고 보내요", "접수하기"]],
        news: "10명 접수 완료",
        got: [10],
      },
      "ten, stopped half-way": {
        to: ["refuses", "bounce"],
        others: 8,
        asked: [many],
        news: "9명 접수 완료",
        stopped: true,
        got: [4],
        unsent: ["refuses", "bounce", 4],
      },
    };

test.each(Object.entries(ROWS))("%s", async (subject, row) => {
  const { to, others = 0, asked = [], news = "", stopped, got, unsent = [0] } = row;
  await write(subject, to, others);
  // The server sends at each full minute, and none may come by itself before the list is stopped.
  if (stopped) await office.control.pass(1 - ((await office.control.time()) % 60_000) / 60_000);
  for (const [says, answer] of asked)
    await page.locator(".ask.on", { hasText: says }).getByRole("button", { name: answer }).click();
  await told(page, news);
  if (stopped) {
    await office.control.pass(1);
    await page.getByRole("button", { name: "중지" }).first().click();
    await question().getByRole("button", { name: "중지" }).click();
    await told(page, "중지했어요");
  }
  // Whatever the server takes of a list is written down.
  const written = asked.includes(many)
    ? to.length + others
    : got.reduce<number>((sum, one) => sum + (typeof one === "number" ? one : 1), 0);
  const mails = async () => (await office.records("mails")).filter((one) => one.subject === subject);
  await expect.poll(async () => (await mails()).length).toBe(written);
  await office.control.pass(20);
  expect(await outcome(subject)).toEqual({ got, unsent });
});
