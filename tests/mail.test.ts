import { mkdtempSync, rmSync, truncateSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { errorEnvelope } from "../contracts";
import { asksAtClosing, told } from "./hand";
import { clock, dayIn, startWorkplace, type Workplace } from "./page";

const GARAM = "100001";
const DOYUN = "100002";
const SEND = "/mail/send";
const ASKED = "말씀 나눈 견적을 정리했습니다.";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    { id: GARAM, name: "윤가람", perm: "pm", workEmail: "garam@kovarin.example" },
    { id: DOYUN, name: "서도윤", perm: "pm", workEmail: "doyun@kovarin.example" },
  ]);
  const { control } = office;
  await control.seed("templates", [
    { id: "t-warm", name: "후속 제안", subject: "{{brand}} 견적", body: ASKED, followUpDays: 5 },
  ]);
  await control.seed("crm", [
    { id: "ruan", brand: "루안", email: "hello@ruan.example", stage: "nego", owner: DOYUN },
    { id: "idn", brand: "이든안", email: "hello@idn.example", stage: "new", owner: DOYUN },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(): Promise<Page> {
  const { page } = await office.open(GARAM, { storage: { kvos_realtime: "on" }, at: "mail" });
  return page;
}
async function talkTo(page: Page, brand: string): Promise<void> {
  await page.fill("#m-q", brand);
  await page.click(`#m-list button:has-text("${brand}")`);
}
const message = (page: Page) => Promise.all([page.inputValue("#m-sub"), page.inputValue("#m-body")]);
async function attach(page: Page, name: string): Promise<void> {
  const chooser = page.waitForEvent("filechooser");
  await page.click("#m-file");
  await (await chooser).setFiles({ name, mimeType: "text/plain", buffer: Buffer.from("견적") });
}
async function send(page: Page, subject: string, body: string): Promise<void> {
  await page.fill("#m-sub", subject);
  await page.fill("#m-body", body);
  await page.click("#m-send");
  await page.getByRole("alertdialog").getByRole("button", { name: "보내기" }).click();
}
const letters = (page: Page) => page.locator(".letter > b").allTextContents();
const sentTo = async (address: string) =>
  (await office.control.outbox()).mail.filter(({ to }) => to === address);
const followUps = async () =>
  (await office.records("tasks")).filter(({ source }) => source === "mail-followup");

test("a half-written message waits with its conversation, its file too", async () => {
  const page = await sitDown();
  await talkTo(page, "루안");
  // In a small window, the list stands above the conversation and cuts nothing off it.
  await page.setViewportSize({ width: 880, height: 620 });
  const cut = (pane: Element) => pane.scrollHeight - pane.clientHeight;
  expect(await page.locator(".pane:has(#m-body)").evaluate(cut)).toBe(0);
  await page.setViewportSize({ width: 1440, height: 920 });
  await page.fill("#m-body", "콘티를 보내드립니다");
  await page.click("#m-more");
  await attach(page, "콘티.txt");
  await talkTo(page, "이든안");
  expect([await message(page), await page.locator("[data-a=file-off]").count()]).toEqual([["", ""], 0]);
  expect(await asksAtClosing(page)).toBe(true);
  await page.click('[data-route="tasks"]');
  await page.click('[data-route="mail"]');
  await talkTo(page, "루안");
  expect(await message(page)).toEqual(["", "콘티를 보내드립니다"]);
  await page.getByRole("button", { name: "콘티.txt 빼기" }).waitFor();
});

test("a film that is too large for a mail is not attached", async () => {
  const page = await sitDown();
  await talkTo(page, "이든안");
  await page.click("#m-more");
  const folder = mkdtempSync(join(tmpdir(), "film-"));
  const film = join(folder, "본편.mov");
  writeFileSync(film, "");
  truncateSync(film, 2 ** 29);
  const chooser = page.waitForEvent("filechooser");
  await page.click("#m-file");
  await (await chooser).setFiles(film);
  await told(page, "95MB를 넘는 파일은 메일로 보낼 수 없어요");
  rmSync(folder, { recursive: true });
  expect(await page.locator("[data-a=file-off]").count()).toBe(0);
});

test("what is being written to an advertiser stays and leaves though a colleague deletes them", async () => {
  await office.control.seed("crm", [
    { id: "doomed", brand: "하늬결", email: "hello@doomed.example", stage: "nego" },
  ]);
  const page = await sitDown();
  await talkTo(page, "하늬결");
  await page.fill("#m-sub", "견적");
  await page.locator("#m-body").pressSequentially("금요일까지");
  await office.control.requestAs(DOYUN, "DELETE", "/records/crm/doomed");
  // An address alone has no stage.
  await page.locator(".pane-h .tag", { hasText: "신규" }).waitFor();
  await page.keyboard.type(" 답을 기다립니다");
  await page.click("#m-send");
  await page.getByRole("alertdialog").getByRole("button", { name: "보내기" }).click();
  await told(page, "하늬결 · 1명에게 보냈어요");
  expect(await sentTo("hello@doomed.example")).toMatchObject([{ text: "금요일까지 답을 기다립니다" }]);
});

test("words to a duplicate that a colleague deletes go on to the advertiser who has the address", async () => {
  const email = "hello@twice.example";
  await office.control.seed("crm", [
    { id: "twin", brand: "누리결", email, stage: "nego" },
    { id: "double", brand: "누리결 사본", email, stage: "nego" },
  ]);
  const page = await sitDown();
  await page.click('#m-list [data-id="twin"] button');
  await page.click('#m-list [data-id="double"] button');
  await page.locator("#m-body").pressSequentially("금요일까지");
  await office.control.requestAs(DOYUN, "DELETE", "/records/crm/double");
  await page.locator('#m-list [data-id="double"]').waitFor({ state: "detached" });
  const twin = page.locator('#m-list [data-id="twin"] button');
  if ((await twin.getAttribute("aria-pressed")) !== "true") await twin.click();
  await expect.poll(() => page.inputValue("#m-body")).toBe("금요일까지");
});

test("what somebody adds to a template arrives, and one task asks for the answer", async () => {
  const page = await sitDown();
  await talkTo(page, "루안");
  await page.click("#m-tpl");
  await page.click("[data-a=template]");
  await page.focus("#m-body");
  await page.keyboard.press("Control+End");
  await page.keyboard.type(" See you ");
  const keyboard = await page.context().newCDPSession(page);
  await keyboard.send("Input.imeSetComposition", { text: "곧", selectionStart: 1, selectionEnd: 1 });
  // In the middle of a syllable, by keyboard alone.
  await page.keyboard.press("Control+Enter");
  await page.locator("[role=alertdialog] :focus").waitFor();
  await page.keyboard.press("Enter");
  await told(page, "루안 · 1명에게 보냈어요");
  expect(await sentTo("hello@ruan.example")).toMatchObject([
    {
      subject: "루안 견적",
      text: `${ASKED} See you 곧`,
      html: expect.stringContaining(">See you 곧<"),
      cc: expect.stringContaining("garam@"),
    },
  ]);
  expect([await message(page), await letters(page)]).toEqual([["", ""], ["루안 견적"]]);

  await expect
    .poll(followUps)
    .toMatchObject([{ text: "루안 이메일 후속 확인", owner: DOYUN, due: dayIn(5) }]);
  expect((await office.records("crm")).find(({ id }) => id === "ruan")?.stage).toBe("nego");
  await send(page, "하나 더", "덧붙입니다");
  await expect.poll(async () => (await office.records("acts")).length).toBe(2);
  const [task] = await followUps();
  await office.control.seed("tasks", [{ ...task, id: task?.id ?? "", done: dayIn() }]);
  await page.reload();
  await page.click('[data-route="mail"]');
  await talkTo(page, "루안");
  await send(page, "다시", "다시 여쭙니다");
  await expect.poll(async () => (await followUps()).length).toBe(2);
  await page.click('[data-route="crm"]');
  await page.click('[data-crm="ruan"]');
  const entries = page.locator(".feed-i", { hasText: "메일 발송" });
  await expect.poll(() => entries.count()).toBe((await sentTo("hello@ruan.example")).length);
});

test("a typed address that a colleague has registered is that advertiser's, and its mail leaves the field", async () => {
  // Hears of colleagues' changes only when it reads them.
  const { page } = await office.open(GARAM, { at: "mail" });
  await office.control.seed("crm", [
    { id: "bom", brand: "새봄상회", email: "hello@bom.example", stage: "new" },
  ]);
  await page.click("#m-newmail");
  await page.fill("#nm-to", "hello@bom.example");
  await page.getByRole("dialog").getByRole("button", { name: "추가" }).click();
  await office.control.disturb({ path: "/records/crm", delay: 1500 });
  const covered = page.getByText("최신 내용 확인 중").waitFor();
  await send(page, "안내", "안녕하세요");
  await covered;
  await told(page, "새봄상회 · 1명에게 보냈어요");
  expect(await message(page)).toEqual(["", ""]);
  const stage = async () => (await office.records("crm")).find(({ id }) => id === "bom")?.stage;
  await expect.poll(stage).toBe("contacted");
});

test("a mail to the new address of an advertiser with a half-written one leaves that, and no copy of itself", async () => {
  const moved = { id: "moved", brand: "가온뜰", email: "old@gaon.example" };
  await office.control.seed("crm", [moved]);
  const { page } = await office.open(GARAM, { at: "mail" });
  await talkTo(page, "가온뜰");
  await page.fill("#m-body", "반쯤 쓴 글");
  await page.click("#m-newmail");
  await page.fill("#nm-to", "new@gaon.example");
  await page.getByRole("dialog").getByRole("button", { name: "추가" }).click();
  await office.control.seed("crm", [{ ...moved, email: "new@gaon.example" }]);
  await send(page, "안내", "안녕하세요");
  await told(page, "가온뜰 · 1명에게 보냈어요");
  expect(await message(page)).toEqual(["", "반쯤 쓴 글"]);
  await page.fill("#m-body", "");
  await expect.poll(() => asksAtClosing(page)).toBe(false);
});

test("a mail without an answer leaves once, and a refused one stays in its field", async () => {
  const page = await sitDown();
  await talkTo(page, "이든안");
  await office.control.disturb({ path: SEND, cut: "after" });
  await send(page, "안녕하세요", "처음 인사드립니다");
  await told(page, "이든안 · 1명에게 보냈어요");
  expect([(await sentTo("hello@idn.example")).length, await letters(page)]).toEqual([1, ["안녕하세요"]]);
  await expect
    .poll(async () => (await office.records("crm")).find(({ id }) => id === "idn")?.stage)
    .toBe("contacted");

  const logged = async () => (await office.records("acts")).filter(({ crm }) => crm === "idn").length;
  await expect.poll(logged).toBe(1);
  const body = errorEnvelope("backend/rate-limited", "오늘은 더 보낼 수 없습니다.");
  await office.control.disturb({ path: SEND, status: 429, body });
  await page.click("#m-more");
  await attach(page, "견적.txt");
  await send(page, "견적", "보내드립니다");
  await told(page, "보내지 못했어요 · 오늘은 더 보낼 수 없습니다.");
  expect(await message(page)).toEqual(["견적", "보내드립니다"]);
  await page.getByRole("button", { name: "견적.txt 빼기" }).waitFor();
  expect([await letters(page), await logged()]).toEqual([["안녕하세요"], 1]);
});

test("an advertiser without an address is named before anybody is asked", async () => {
  await office.control.seed("crm", [{ id: "mirae", brand: "미래상점" }]);
  const page = await sitDown();
  await page.click('[data-route="crm"]');
  await page.getByText("미래상점").click();
  await page.getByRole("button", { name: "메일 보내기" }).click();
  await page.fill("#m-sub", "안녕하세요");
  await page.fill("#m-body", "처음 인사드립니다");
  await page.click("#m-send");
  await told(page, "미래상점 이메일을 확인해 주세요");
  expect(await message(page)).toEqual(["안녕하세요", "처음 인사드립니다"]);
});

test("an advertiser registered later has the mails that went to the address", async () => {
  const page = await sitDown();
  await page.click("#m-newmail");
  await page.fill("#nm-to", "hello@dalbo.example");
  await page.keyboard.press("Tab");
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await send(page, "제안", "{{brand}}께 인사드립니다");
  await told(page, "hello@dalbo.example · 1명에게 보냈어요");
  await office.control.answerMail("hello@dalbo.example", "보내주신 제안서 잘 받았습니다");
  await office.control.seed("crm", [{ id: "dalbo", brand: "달보늬 펫", email: "Hello@dalbo.example" }]);
  await talkTo(page, "달보늬 펫");
  await page.locator("h2", { hasText: "달보늬 펫" }).waitFor();
  await page.click("#m-sync");
  await told(page, "곳의 대화를 갱신했어요");
  expect(await letters(page)).toEqual(["제안", "Re: 제안"]);
  await page.locator(".letter", { hasText: "보내주신 제안서 잘 받았습니다" }).waitFor();
  expect(await page.locator('[data-a="suggest"]').count()).toBe(0);
});

test("an advertiser registered from a letter keeps its sender's address, and with it the conversation", async () => {
  const page = await sitDown();
  await page.click("#m-newmail");
  const add = page.getByRole("dialog").getByRole("button").last();
  await page.fill("#nm-to", "hello@byeol");
  await add.click();
  await told(page, "형식이 맞지 않는 주소 1개 제외");
  // What is no address yet stays to be corrected.
  await page.getByText("형식이 맞지 않는 주소예요").waitFor();
  await page.locator("#nm-to").press("End");
  await page.keyboard.type(".example");
  await add.click();
  await office.control.answerMail("hello@byeol.example", "광고 문의드립니다");
  await page.click("#m-sync");
  await page.click('[data-a="suggest"]');
  await page.fill('[name="name"]', "별무리재");
  await page.getByRole("dialog").getByRole("button", { name: "광고주로 추가" }).click();
  await told(page, "광고주로 추가했어요");
  await page.locator("h2", { hasText: "별무리재" }).waitFor();
  expect(await letters(page)).toEqual(["문의드립니다"]);
  expect((await office.records("crm")).find(({ brand }) => brand === "별무리재")).toMatchObject({
    email: "hello@byeol.example",
    source: "메일",
  });
});

test("of two hundred who got a mail, five answers stand after it in their threads", async () => {
  const people = Array.from({ length: 200 }, (_, at) => ({
    id: `many-${at}`,
    brand: `브랜드 ${at}`,
    email: `many${at}@brand.example`,
  }));
  await office.control.seed("crm", people);
  const mails = people.map(({ id, brand, email }) => ({
    id: `mail-${id}`,
    to: email,
    brand,
    subject: "새 제안",
  }));
  await office.control.seed(
    "mails",
    mails.map((mail) => ({ ...mail, at: new Date(clock()).toISOString() })),
  );
  const items = people.map(({ email, brand }) => ({
    to: email,
    subject: "새 제안",
    text: "제안드립니다",
    brand,
  }));
  const batch = { name: "모두", cc: "", ad: true, items };
  expect((await office.control.requestAs(GARAM, "POST", "/mail/batches", batch)).status).toBe(200);
  await office.control.pass(60);
  for (const at of [3, 50, 99, 120, 199])
    await office.control.answerMail(`many${at}@brand.example`, "관심 있습니다");
  const page = await sitDown();
  await page.locator("#m-list .dot").nth(4).waitFor();
  await talkTo(page, "브랜드 120");
  expect(await letters(page)).toEqual(["새 제안", "Re: (광고) 새 제안"]);
});

test("a mailbox that may not be read says so, and the next person finds nothing of the one before", async () => {
  const greeted = `kovi8-brief-${DOYUN}-${dayIn()}`;
  const desk = await office.open(GARAM, { storage: { [greeted]: "1" } });
  const { page } = desk;
  await page.click('[data-route="mail"]');
  await talkTo(page, "루안");
  await page.fill("#m-body", "비밀");
  await expect.poll(() => page.evaluate(() => sessionStorage.getItem("kvos_mail_inbox"))).toBeTruthy();
  const body = errorEnvelope("backend/forbidden", "permission: delegation");
  await office.control.disturb({ path: "/mailbox/messages", status: 403, body });
  await page.click("#m-sync");
  await told(page, "메일 읽기 권한이 아직 승인되지 않았어요 (관리자 도메인 위임 확인)");
  expect(await message(page)).toEqual(["", "비밀"]);

  await page.click("#more-btn");
  await page.click("#logout-btn");
  await page.locator(".ask.on").getByText("쓰던 곳: 메일").waitFor();
  await page.getByRole("button", { name: "저장하지 않고 닫기" }).click();
  await page.waitForSelector("#login:not([hidden])");
  expect(await page.evaluate(() => sessionStorage.getItem("kvos_mail_inbox"))).toBeNull();
  desk.account = "doyun@kovarin.example";
  await page.click("#google-login-btn");
  await page.locator("#app.on #me-name", { hasText: "서도윤" }).waitFor();
  await page.click('[data-route="mail"]');
  await talkTo(page, "루안");
  expect(await message(page)).toEqual(["", ""]);
});
