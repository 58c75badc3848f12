import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { HARIN, harin } from "./small-company";
import { STRICT } from "./strict";

const FIRST = "가을 제안";
const SECOND = "겨울 제안";

let office: Workplace;
let page: Page;
beforeAll(async () => {
  office = await startWorkplace([harin]);
  const { control } = office;
  await control.seed("templates", [{ id: "t-cold", name: "첫 제안", subject: FIRST, body: "제안드립니다" }]);
  await control.seed(
    "crm",
    Array.from({ length: 60 }, (_, at) => ({ id: `b${at}`, brand: `브랜드${at}호`, email: addressOf(at) })),
  );
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** One of them takes no mail at all. */
const addressOf = (at: number): string => `${at === 3 ? "bounce" : "hello"}${at}@brand.example`;
const mails = async () => (await office.control.outbox()).mail;
const withoutMark = (subject: string): string => subject.replace(/^\(광고\) /, "");

async function tab(name: "chat" | "bulk"): Promise<void> {
  await page.click('[data-route="mail"]');
  await page.click(`[data-mtab="${name}"]`);
}
async function write(subject: string, addresses: readonly string[]): Promise<void> {
  await tab("bulk");
  await page.click("#m-paste");
  await page.fill("[name=list]", addresses.join("\n"));
  await press(page, "명단에 담기");
  await page.fill("#m-sub", subject);
  const before = (await office.records("acts")).length;
  await page.click("#m-send-all");
  await press(page, "접수하기");
  await told(page, "명 접수 완료");
  await expect.poll(async () => (await office.records("acts")).length).toBe(before + addresses.length);
}

/** What advertisers answer on a working day. */
const EVERYDAY = `계약 진행하고 싶습니다. 다음 절차를 알려주세요.
단가표를 받아볼 수 있을까요?
이번 분기는 예산이 끝나서 어렵습니다.
담당자가 바뀌었습니다. 앞으로 제가 받겠습니다.
검토 후 다음 주에 회신드리겠습니다.
오후 2시에 화상 미팅 가능하실까요?
자료 잘 받았습니다. 감사합니다.
저희는 뷰티가 아니라 식품 쪽입니다.
견적서에 부가세가 포함된 금액인가요?
출연자 목록을 먼저 보고 싶어요.
휴가 중입니다. 월요일부터 확인하겠습니다.
내부 결재가 올라가 있습니다.
제품 세 개를 한 편에 담을 수 있나요?
작년에 하셨던 영상 링크를 부탁드려요.
다른 대행사와 이미 계약했습니다.
촬영은 어디에서 하나요?
세금계산서는 어느 메일로 보내면 될까요?
네, 좋습니다.
대표님께 전달드렸습니다.
광고 문구는 저희가 써도 되나요?
할인 행사가 다음 달로 밀렸습니다.
파일이 열리지 않습니다. 다시 보내주세요.
이 주소로는 보내지 말아 주세요.
통화 가능한 시간을 알려주세요.
샘플은 몇 개 필요하신가요?
예산은 300만원 안쪽입니다.
첫 편 반응을 보고 정하겠습니다.
수정은 몇 번까지 되나요?
계약서 초안을 보내주시면 검토하겠습니다.
문의드린 적이 없는데요.`.split("\n");

/** Whose conversations, cards and lines in the table are looked at: stopped ones, who answers, who refuses. */
const WATCHED = [0, 1, 2, 3, 4, 10, 20, 30, 40, 59];
/** What each of them has written to us since. */
const answers: Record<number, string[]> = {};
async function answer(at: number, text: string, from = addressOf(at)): Promise<void> {
  await office.control.answerMail(from, text);
  answers[at] = [...(answers[at] ?? []), text];
}
const strangers = async (): Promise<void> => {
  for (let at = 0; at < 100; at++) await office.control.answerMail(`ad${at}@noise.example`, "홍보 안내");
};

/** Of each mailing, whether the server has sent it to somebody. */
async function left(at: number, mailings: readonly string[]): Promise<string[]> {
  const got = (await mails()).flatMap(({ to, subject }) =>
    to === addressOf(at) ? withoutMark(subject) : [],
  );
  return mailings.map((subject) => (STRICT || got.includes(subject) ? subject : `${subject} 안 나감`));
}
/** What stands in a conversation: our mails with their mark, and the texts of the answers. */
async function talkWith(at: number) {
  await page.fill("#m-q", `브랜드${at}호`);
  const row = page.locator(`#m-list [data-id="b${at}"] button`);
  if ((await row.getAttribute("aria-pressed")) !== "true") await row.click();
  await page.locator("#view h2", { hasText: `브랜드${at}호` }).waitFor();
  const letters = await page.locator(".letter").evaluateAll((all) =>
    all.map((letter) => {
      const textOf = (part: string): string => letter.querySelector(part)?.textContent ?? "";
      const isOurs = letter.classList.contains("mine");
      return {
        isOurs,
        text: isOurs ? `${textOf("b.one, :scope > b")} ${textOf(".tag")}`.trim() : textOf(":scope > div"),
      };
    }),
  );
  const of = (ours: boolean) => letters.flatMap(({ isOurs, text }) => (isOurs === ours ? text : []));
  return { sent: of(true), got: of(false) };
}
/** Our mails as the card of an advertiser lists them, oldest first. */
async function onCard(at: number): Promise<string[]> {
  await page.fill("#crm-q", `브랜드${at}호`);
  await page.locator(`[data-crm="b${at}"]`).first().click();
  await page.locator(".feed").waitFor();
  const entries = await page.locator(".feed-i", { hasText: "✉" }).allTextContents();
  await page.keyboard.press("Escape");
  return entries.reverse().map((entry) => {
    const subject = [FIRST, SECOND].find((one) => entry.includes(one));
    return entry.includes("메일 발송") ? `${subject}` : `${subject} 안 나감`;
  });
}
async function inTable(): Promise<string[]> {
  await tab("bulk");
  const download = page.waitForEvent("download");
  await page.click("#m-csv");
  return (await readFile(await (await download).path(), "utf8")).split("\n").slice(1);
}

/** Everything that the application says of these people is what the server's outbox and inbox hold. */
async function agrees(mailings: readonly string[]): Promise<void> {
  const table = await inTable();
  const truth = await Promise.all(WATCHED.map((at) => left(at, mailings)));
  await tab("chat");
  for (const [index, at] of WATCHED.entries())
    expect([at, await talkWith(at)]).toEqual([at, { sent: truth[index], got: answers[at] ?? [] }]);
  await page.click('[data-route="crm"]');
  for (const [index, at] of WATCHED.entries()) expect([at, await onCard(at)]).toEqual([at, truth[index]]);
  for (const [index, at] of WATCHED.entries()) {
    const lines = table.filter((line) => line.includes(addressOf(at)));
    expect([at, lines.length]).toEqual([at, truth[index]?.filter((one) => !one.endsWith("안 나감")).length]);
  }
}
async function readMailbox(): Promise<void> {
  await tab("chat");
  await page.click("#m-sync");
  await told(page, "곳의 대화를 갱신했어요");
}

test("after a stopped mailing, the next one and a month, all that is said of somebody is what they got and answered", async () => {
  ({ page } = await office.open(HARIN, { storage: { kvos_mail_tab: "bulk" }, at: "mail" }));
  const everybody = Array.from({ length: 60 }, (_, at) => addressOf(at));
  await write(FIRST, everybody);
  await office.control.pass(2);
  await press(page, "중지");
  await page.getByRole("alertdialog").getByRole("button", { name: "중지" }).click();
  await told(page, "중지했어요");
  await office.control.optOutMail(addressOf(0));
  await answer(1, "잘 받았습니다");
  await readMailbox();
  await agrees([FIRST]);

  await write(SECOND, everybody);
  await office.control.pass(60);
  for (const [at, text] of EVERYDAY.entries()) await answer(at * 2, text);
  await readMailbox();
  await strangers();
  await page.reload();
  await readMailbox();
  await agrees([FIRST, SECOND]);

  // The contact person changes, and the former one goes on writing.
  await office.control.seed("crm", [{ id: "b10", brand: "브랜드10호", email: "new@brand.example" }]);
  await office.control.pass(25 * 24 * 60);
  await answer(10, "인수인계 전에 하나만 더 여쭙니다");
  await readMailbox();
  await strangers();
  await readMailbox();
  await agrees([FIRST, SECOND]);
});

test("a task made from a letter belongs to its sender and keeps the hour that it asks for", async () => {
  const email = "kim@hangang.example";
  await office.control.seed("crm", [
    { id: "hangang", brand: "한강상사", email },
    { id: "cafe", brand: "다온카페", email },
  ]);
  const letter =
    "다음 주 화요일 오후 2시에 화상 미팅 가능하실까요?\r\n\r\n한강상사 김민지\r\n평일 오전 9시 ~ 오후 6시";
  await office.control.answerMail(email, letter);
  ({ page } = await office.open(HARIN, { storage: { kvos_mail_tab: "chat" }, at: "mail" }));
  await page.fill("#m-q", "한강상사");
  await page.click('#m-list [data-id="hangang"] button');
  await page.click('[data-a="suggest"]');
  expect(await page.inputValue('[name="time"]')).toBe("14:00");
  await page.getByRole("dialog").getByRole("button", { name: "일정으로 담기" }).click();
  await told(page, "일정에 담았어요");
  const made = async () => (await office.records("tasks")).find(({ memo }) => memo?.includes("화상 미팅"));
  await expect.poll(made).toMatchObject({ crm: "hangang", time: "14:00" });

  // Of several brands for which somebody writes from one address, the named one is meant.
  await office.control.answerMail(email, "다온카페 견적서 내일까지 보내 주세요");
  await page.click("#m-sync");
  await page.locator('[data-a="suggest"]', { hasText: "다온카페" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "업무로 추가" }).click();
  await told(page, "업무에 담았어요");
  const quote = async () => (await office.records("tasks")).find(({ text }) => text.startsWith("다온카페"));
  await expect.poll(quote).toMatchObject({ crm: "cafe" });
});

test("a company that is there already is asked about when its former contact person comes in from the mailbox", async () => {
  await office.control.seed("crm", [{ id: "moved", brand: "나루상사", email: "old@naru.example" }]);
  await office.control.answerMail("old@naru.example", "담당자가 바뀝니다");
  await office.control.seed("crm", [{ id: "moved", brand: "나루상사", email: "new@naru.example" }]);
  ({ page } = await office.open(HARIN, { at: "crm" }));
  await page.getByRole("button", { name: "메일에서 가져오기" }).click();
  await page.getByRole("dialog").getByText("old@naru.example").click();
  await page.getByRole("button", { name: "선택한 항목 고객관리에 등록" }).click();
  await page.getByText("이미 고객관리에 나루상사가 있어요").waitFor();
  await page.getByRole("alertdialog").getByRole("button", { name: "취소" }).click();
  expect((await office.records("crm")).filter(({ brand }) => brand === "나루상사")).toHaveLength(1);
});

test("the letters of three people stand in one conversation, and before an answer leaves one reads whom it reaches", async () => {
  const { control } = office;
  const dasom = { id: "dasom", brand: "다솜하우스" };
  const address = (who: string): string => `${who}@dasom.example`;
  const writes = (who: string) => control.answerMail(address(who), `광고 문의드립니다 — ${who} 드림`);
  // Letters tell the name of whoever stood on the card then.
  await control.seed("crm", [{ ...dasom, contact: "한지민", email: address("former") }]);
  await writes("former");
  await control.seed("crm", [{ ...dasom, contact: "이다솜", email: address("now") }]);
  await control.seed("mails", [
    {
      id: "first",
      brand: dasom.brand,
      to: address("former"),
      subject: "첫 제안",
      at: "2026-08-01T01:00:00.000Z",
    },
  ]);
  const asked = { email: address("asked"), contact: "박나래" };
  await control.seed("inquiries", [
    { id: "asked", ...asked, status: "done", crmId: dasom.id, at: "2026-08-02T01:00:00.000Z" },
    // Nobody has looked at it yet.
    { id: "again", ...asked, at: "2026-08-03T01:00:00.000Z" },
  ]);
  for (const who of ["now", "asked"]) await writes(who);
  await control.answerMail("stranger@new.example", "광고 문의드립니다");

  ({ page } = await office.open(HARIN, { storage: { kvos_mail_tab: "chat" }, at: "mail" }));
  await readMailbox();
  await page.fill("#m-q", "다솜 하우스");
  await page.click('#m-list [data-id="dasom"] button');
  for (const who of ["former", "now", "asked"])
    await page.locator(".letter", { hasText: `${who} 드림` }).waitFor();
  expect(await page.locator(".letter", { hasText: "광고주로 추가" }).count()).toBe(0);
  await page.fill("#m-sub", "촬영 날짜");
  await page.fill("#m-body", "15일입니다");
  await page.click("#m-send");
  const question = page.getByRole("alertdialog");
  await question.getByText("받는 곳 다솜하우스 · 이다솜 · now@dasom.example").waitFor();
  await question.getByText("마지막 메일은 asked@dasom.example에서 왔어요").waitFor();
  await question.getByRole("button", { name: "취소" }).click();

  await page.click('[data-route="crm"]');
  await page.getByRole("button", { name: "메일에서 가져오기" }).click();
  await page.getByRole("dialog").getByText("stranger@new.example").first().waitFor();
  expect(await page.getByRole("dialog").innerText()).not.toContain("@dasom.example");
});

test("after a stopped mailing, a lineup introduces everybody to those who never got it, and nobody anew to the others", async () => {
  const { control } = office;
  const addresses = Array.from({ length: 12 }, (_, at) => `line${at}@line.example`);
  await control.seed(
    "crm",
    addresses.map((email, at) => ({ id: `line${at}`, brand: `소개${at}호`, email })),
  );
  await control.seed(
    "influencers",
    addresses.map((_, at) => ({
      id: `star${at}`,
      name: `출연자${at}호`,
      followers: `${20 - at}만`,
      mailing: true,
    })),
  );
  ({ page } = await office.open(HARIN, { storage: { kvos_mail_tab: "bulk" }, at: "mail" }));
  await page.fill("#m-body", "소개드립니다\n{{lineup}}");
  await write("라인업", addresses);
  await control.pass(1);
  await press(page, "중지");
  await page.getByRole("alertdialog").getByRole("button", { name: "중지" }).click();
  await told(page, "중지했어요");

  await page.fill("#m-body", "소개드립니다\n{{lineup}}");
  await page.click("#m-paste");
  await page.fill("[name=list]", addresses.join("\n"));
  await press(page, "명단에 담기");
  await page.fill("#m-sub", "라인업 다시");
  await page.click("#m-send-all");
  await page.getByText("소개0호 외 4곳에는 새로 소개할 인플루언서가 없어").waitFor();
  await press(page, "접수하기");
  await told(page, "명 접수 완료");
  await control.pass(10);
  const second = (await mails()).filter(({ subject }) => subject.endsWith("라인업 다시"));
  const named = second.map(({ text }) => [
    text.match(/^· 출연자/gm)?.length ?? 0,
    text.includes("2명 더 있습니다"),
  ]);
  expect(named).toEqual(addresses.map((_, at) => (at < 5 ? [0, false] : [10, true])));
});
