import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { asksToClose, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";

const PM = "100001";
const LATE = "인터넷이 끊긴 곳";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([{ id: PM, name: "윤하린", perm: "pm", workEmail: "harin@kovarin.example" }]);
  await office.control.seed(
    "crm",
    Array.from({ length: 450 }, (_, at) => ({
      id: `brand-${String(at).padStart(3, "0")}`,
      brand: `광고주 ${at}`,
      phone: `010${20_000_001 + at}`,
    })),
  );
  await office.control.seed("influencers", [
    { id: "open", name: "유리온", phone: "010-7777-0001" },
    { id: "closed", name: "해미르", phone: "010-7777-0002", proposalOk: false },
    { id: "silent", name: "이루", phone: "" },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(): Promise<Page> {
  const { page } = await office.open(PM, { at: "sms" });
  return page;
}

async function send(page: Page): Promise<void> {
  await page.click("#sms-send");
  await press(page, "접수하기");
}

async function typeNumbers(page: Page, ...numbers: string[]): Promise<void> {
  await page.click("#sms-source-direct");
  for (const number of numbers) {
    await page.fill("#sms-phone", number);
    await page.press("#sms-phone", "Enter");
  }
}

/** Everything that arrives once the server has had its time, by number. */
async function arrived(text: string): Promise<string[]> {
  await office.control.pass(24 * 60);
  await office.control.pass(24 * 60);
  const { sms } = await office.control.outbox();
  return sms.filter((one) => one.text.includes(text)).map(({ phone }) => phone);
}

const logged = async (text: string) =>
  (await office.records("acts")).filter(({ type, desc }) => type === "sms" && desc?.includes(text)).length;

test("a number that was typed and not added gets the message, and half a number is said at its field", async () => {
  const page = await sitDown();
  await page.fill("#sms-text", "바로 보내는 문자");
  await page.click("#sms-source-direct");
  await page.fill("#sms-phone", "010-5555-00");
  await page.click("#sms-source-crm");
  await page.click("#sms-send");
  await page.getByText("휴대폰 번호가 아니에요").waitFor();
  await page.fill("#sms-phone", "010-5555-0001");
  await page.click("#sms-send");
  await page.getByText("1곳에 문자를 보낼까요?").waitFor();
  await press(page, "취소");
  // Nobody would know it any more.
  await page.fill("#sms-text", "");
  await asksToClose(page);
  await page.fill("#sms-text", "바로 보내는 문자");
  await send(page);
  await told(page, "접수");
  expect(await arrived("바로 보내는 문자")).toEqual(["01055550001"]);
});

test("a list that breaks off goes on with the rest, and nobody gets the message twice", async () => {
  const page = await sitDown();
  await press(page, "전체 담기");
  await page.fill("#sms-text", LATE);
  await office.control.disturb({ path: "/sms/batches", method: "POST", delay: 0 });
  // The first slice passes; the server takes the second one, and its answers are lost on the way.
  await office.control.disturb({ path: "/sms/batches", method: "POST", cut: "after", times: 99 });
  await send(page);
  await told(page, "200곳은 접수했고 250곳은 보내지 못했어요");
  await page.getByText("모두 250곳 담김").waitFor();
  await office.control.calm();
  await send(page);
  await told(page, "250건 접수 완료");
  await page.getByText("/450건 보냄").waitFor();
  const phones = await arrived(LATE);
  expect([phones.length, new Set(phones).size]).toEqual([450, 450]);
  await expect.poll(() => logged(LATE)).toBe(450);
});

test("with another text, those who may have the first one are left out when the server has them", async () => {
  const page = await sitDown();
  await typeNumbers(page, "010-5555-0001 010-5555-0002");
  await page.fill("#sms-text", "오타가 있는 글");
  await office.control.disturb({ path: "/sms/batches", method: "POST", cut: "after", times: 99 });
  await send(page);
  await told(page, "보내지 못했어요");
  await office.control.calm();
  await page.fill("#sms-text", "고친 글");
  await typeNumbers(page, "010-5555-0003");
  await page.click("#sms-send");
  await page.getByText("1곳에 문자를 보낼까요?").waitFor();
  await press(page, "접수하기");
  await told(page, "1건 접수 완료");
  expect(await arrived("오타가 있는 글")).toEqual(["01055550001", "01055550002"]);
  expect(await arrived("고친 글")).toEqual(["01055550003"]);
});

test("advertising costs what its marks add, arrives as it was shown, and passes by who refuses it", async () => {
  const page = await sitDown();
  await page.click("#sms-source-inf");
  await press(page, "전체 담기");
  await typeNumbers(page, "+82 10-2345-6789", "02-345-6789");
  await page.getByText("휴대폰 번호가 아니에요 (010으로 시작하는 11자리)").waitFor();
  expect(await page.inputValue("#sms-phone")).toBe("02-345-6789");
  expect(await page.evaluate(() => document.activeElement?.id)).toBe("sms-phone");
  await page.getByText("010-2345-6789").first().waitFor();
  await page.fill("#sms-phone", "");

  const text = "가".repeat(32);
  await page.fill("#sms-text", text);
  const gauge = page.locator(".smsg");
  await gauge.getByText("60원").waitFor();
  await page.click("#sms-ad");
  await gauge.getByText("90byte를 넘어 장문이 됐어요 (91 / 2000)").waitFor();
  await gauge.getByText("90원").waitFor();
  await page.click("#sms-source-inf");
  await page.locator('[data-id="closed"]').getByText("제안 거절").waitFor();
  const shown = await page.innerText("#sms-look");
  await send(page);
  await told(page, "2건 접수 완료");
  expect(await arrived(text)).toEqual(["01077770001", "01023456789"]);
  const { sms } = await office.control.outbox();
  expect(sms.at(-1)?.text).toBe(shown);
});

test("a list being sent is not sent again, and stops when somebody says so", async () => {
  const page = await sitDown();
  await press(page, "전체 담기");
  await page.fill("#sms-text", "한 번만");
  await office.control.disturb({ path: "/sms/batches", method: "POST", delay: 1500 });
  await send(page);
  await page.getByText("접수 중… (200/450)").waitFor();
  await page.keyboard.press("Escape");
  await page.locator("#busy").waitFor({ state: "hidden" });
  await page.focus("#sms-text");
  await page.keyboard.type("요");
  await office.control.seed("crm", [{ id: "brand-new", brand: "방금 온 광고주" }]);
  expect(await page.isDisabled("#sms-send")).toBe(true);
  await told(page, "450건 접수 완료");
  await press(page, "중지");
  await page.getByRole("alertdialog").getByRole("button", { name: "중지" }).click();
  await page.getByText("중지됨").waitFor();
  expect((await arrived("한 번만")).length).toBeLessThan(50);
  expect(await page.inputValue("#sms-text")).toContain("요");
});

test("an advertiser who wants no text messages has none in their log", async () => {
  await office.control.optOutSms("010-2000-0001");
  const page = await sitDown();
  await page.click('[data-id="brand-000"] button');
  await page.fill("#sms-text", "받지 않을 글");
  await send(page);
  await told(page, "0건 접수 · 수신거부 1곳 제외");
  expect(await logged("받지 않을 글")).toBe(0);
});

test("those on hold are asked about, and the cost is that of the texts as they leave", async () => {
  const names = ["한강상사", "아주 긴 이름을 가진 어느 광고주 주식회사", "쉬는상점"];
  await office.control.seed(
    "crm",
    names.map((brand, at) => ({
      id: `named-${at}`,
      brand,
      phone: `010${30_000_001 + at}`,
      stage: at === 2 ? "lost" : "new",
    })),
  );
  await office.control.seed("crm", [{ id: "shut", brand: "닫은상점", phone: "01030000009", stage: "lost" }]);
  const page = await sitDown();
  for (const name of names) {
    await page.fill("#sms-q", name);
    await page.locator("#sms-list button", { hasText: name }).click();
  }
  // A number that is typed may be theirs, too.
  await typeNumbers(page, "010-3000-0009");
  const text = `{{brand}} ${"나".repeat(32)}`;
  await page.fill("#sms-text", text);
  await page.click("#sms-send");
  await page.getByText("보류 — 쉬는상점, 닫은상점 · 010-3000-0009").waitFor();
  await page.getByRole("button", { name: "빼고 보내기" }).click();
  await page.getByText("예상 비용 65원 · SMS 단문 · 이름이 들어가면 1건은 LMS 장문").waitFor();
  await press(page, "접수하기");
  await told(page, "2건 접수 완료");
  await page.getByText("모두 0곳 담김").waitFor();
  expect(await arrived("나".repeat(32))).toEqual(["01030000001", "01030000002"]);
});
