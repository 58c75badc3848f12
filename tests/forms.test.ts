import { afterAll, afterEach, beforeAll, expect, it } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { told } from "./hand";
import { clock, startWorkplace, type Workplace } from "./page";

const PM = "100001";
const MEMBER = "100005";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace();
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const send = (address: string, fields: Record<string, string | File>) => {
  const body = new FormData();
  for (const [name, value] of Object.entries(fields)) body.append(name, value);
  return fetch(address, { method: "POST", body });
};

/** A performer says where their money goes. */
async function tellAccount(performer: string): Promise<void> {
  const { body } = await office.control.requestAs(PM, "POST", `/influencers/${performer}/payout-link`, {});
  const account = { bankName: "예시은행", bank: "110-555-666677" };
  const person = { payeeType: "person", rrn: "950101-2345678", ...account };
  expect((await send(office.url + new URL(body.url).pathname, person)).status).toBe(200);
}

it("tells an open window of a form with a licence, and brings the readings after it", async () => {
  const { page } = await office.open(MEMBER);
  const state = () =>
    page.evaluate(() => {
      const { OS } = globalThis as unknown as Outside;
      return OS.DB.inquiries.find(({ brand }) => brand === "솔빛마루")?.bizInfo?.representative ?? null;
    });
  const 사업자등록증 = new File(["%PDF-1.4"], "사업자등록증.pdf", { type: "application/pdf" });
  const who = { brand: "솔빛마루", contact: "김서아", phone: "010", email: "a@solbit.example" };
  expect((await send(`${office.url}/public/inquiries`, { ...who, 사업자등록증 })).status).toBe(200);
  await told(page, "솔빛마루");
  expect(await state()).toBeNull();
  await office.control.finishReadings();
  await expect.poll(state).toBe("김서아");
});

it("tells a PM's open window of a performer's numbers, and no member's page ever has them", async () => {
  const storage = { kvos_realtime: "on" };
  const [{ page }, colleague] = await Promise.all([
    office.open(PM, { storage }),
    office.open(MEMBER, { storage }),
  ]);
  const answers: Promise<string>[] = [];
  colleague.page.on("response", (response) => {
    if (response.url().includes("/records/")) answers.push(response.text().catch(() => ""));
  });
  await tellAccount("inf-002");
  await told(page, "유리온님이 정산 정보를 보냈어요");
  await expect.poll(async () => (await Promise.all(answers)).join()).toContain("950101-2******");
  expect((await Promise.all(answers)).join()).not.toMatch(/2345678|555-?666677/);
});

it("tells a PM in the morning, and once, of numbers that came in the night", async () => {
  const { page } = await office.open(PM);
  await page.clock.install({ time: clock() });
  await page.reload();
  const performers = () => page.evaluate(() => (globalThis as unknown as Outside).OS.DB.influencers.length);
  await expect.poll(performers).toBeGreaterThan(0);
  const heard = async () =>
    (await office.control.requestAs(PM, "GET", "/records/notes?limit=1000")).body.items.filter(
      ({ title }: { title: string }) => title.startsWith("정산 정보"),
    ).length;
  const before = await heard();

  await tellAccount("inf-003");
  await office.control.pass(10 * 60);
  // From the page's own time: how far that is from the workplace's depends on when the test runs.
  await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + 10 * 3_600_000);
  expect(await heard()).toBe(before);
  await page.mouse.move(300, 300);
  await expect
    .poll(async () => {
      await page.clock.fastForward(1_000);
      return heard();
    })
    .toBe(before + 1);

  await page.reload();
  await expect.poll(performers).toBeGreaterThan(0);
  await page.clock.fastForward(10_000);
  expect(await heard()).toBe(before + 1);
  await office.control.pass(-10 * 60);
});

it("sends advertising by text message with the number that takes people off the list", async () => {
  const sms = { to: "010-0101-2020", name: "솔빛마루", text: "신제품 안내", ad: true };
  expect((await office.control.requestAs(MEMBER, "POST", "/sms/send", sms)).status).toBe(200);
  const { sms: sent } = await office.control.outbox();
  expect(sent.at(-1)?.text).toMatch(/^\(광고\) 신제품 안내\n무료거부 080\d{7}$/);
});
