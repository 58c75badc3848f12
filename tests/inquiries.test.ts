import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ERROR_CODES, errorEnvelope } from "../contracts";
import { answer, asksToClose, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

const WANTED = "2026-09-10";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, { ...doyun, menus: ["crm"] }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** Sends a public form, as advertisers and creators do. */
async function write(fields: Record<string, string>, hasLicence = false): Promise<string> {
  const form = new FormData();
  const email = `hello@${crypto.randomUUID()}.example`;
  const person = fields.source ? { email } : { email, contact: "김서아", phone: "010-0500-1234" };
  for (const [name, text] of Object.entries({ ...person, ...fields })) form.append(name, text);
  const licence = new Blob(["등록증"], { type: "image/png" });
  if (hasLicence) form.append("사업자등록증", licence, "등록증.png");
  const response = await fetch(`${office.url}/public/inquiries`, { method: "POST", body: form });
  return (await response.json()).id;
}

async function sitDown(person = HARIN, now?: string): Promise<Page> {
  const { page } = await office.open(person, {
    // A computer that is new to the company would file papers by itself.
    storage: { kvos_realtime: "on", kvos_schema_ver: "4" },
    ...(now && { now: new Date(now) }),
    at: "crm",
  });
  await page.click("#crm-seg-inq");
  return page;
}

const open = (page: Page, id: string) => page.click(`#inq-list [data-id="${id}"] button`);
/** What the company has of an advertiser, and of the orders that were made for them. */
async function ordersOf(brand: string) {
  const crm = (await office.records("crm")).find((one) => one.brand === brand);
  const ofBrand = <One extends { crm?: string | null }>(list: One[]) =>
    list.filter((one) => one.crm === crm?.id);
  const projects = ofBrand(await office.records("projects"));
  const scripts = ofBrand(await office.records("scripts"));
  const contracts = ofBrand(await office.records("contracts"));
  const rounds = ofBrand(await office.records("campaigns"));
  return { crm, orders: { projects, scripts, contracts, rounds } };
}
const countsOf = async (brand: string) =>
  Object.values((await ordersOf(brand)).orders).map((list) => list.length);

test("a form becomes an advertiser with the first order, and the next one a second order", async () => {
  const cream = { brand: "루담", channels: "벤타 뷰티", usp: "촉촉함", product: "크림", wantDate: WANTED };
  const id = await write(cream, true);
  await office.control.finishReadings();
  const page = await sitDown(HARIN, "2026-08-20T10:00:00");
  await open(page, id);
  await press(page, "고객관리에 등록");
  await press(page, /^등록하고 서류도 만들기/);
  await told(page, "고객관리에 등록하고 프로젝트·대본·계약서·진행표를 만들었어요");
  await page.getByRole("dialog", { name: "루담", exact: true }).getByText("루담 1차 크림").first().waitFor();

  const { crm, orders } = await ordersOf("루담");
  expect(crm).toMatchObject({ stage: "nego", stageAuto: true, kind: "lead", owner: HARIN, budget: 0 });
  expect(crm).toMatchObject({ bizName: "주식회사 루담", bizFrom: "ocr", bizOk: false });
  const proj = orders.projects[0]?.id;
  expect(orders).toMatchObject({
    projects: [{ title: "루담 1차 크림", status: "plan", due: WANTED }],
    scripts: [{ proj, inq: id, product: "크림" }],
    contracts: [{ proj, product: "크림", company: "주식회사 루담" }],
    rounds: [{ proj, product: "크림", round: "1차", upload: WANTED, script: orders.scripts[0]?.id }],
  });
  const [script] = orders.scripts;
  expect(Object.values(script?.scenes ?? {}).filter((scene) => "line" in scene && scene.line)).toHaveLength(
    3,
  );
  const inquiry = (await office.records("inquiries")).find((one) => one.id === id);
  expect(inquiry).toMatchObject({ status: "done", crmId: crm?.id, scriptId: script?.id });
  await expect
    .poll(async () => (await office.records("files")).map(({ doc }) => doc).sort())
    .toEqual(["license", "script"]);

  await office.control.requestAs(HARIN, "PATCH", `/records/crm/${crm?.id}`, { phone: "" });
  const again = await write({
    brand: "㈜루담",
    channels: "벤타 뷰티",
    usp: "가벼움",
    product: "앰플",
    email: "new@rudam.example",
  });
  await office.control.finishReadings();
  await page.keyboard.press("Escape");
  await open(page, again);
  await page.getByText("이미 고객관리에 루담이 있어요").waitFor();
  await press(page, "이 광고주에 더하기");
  await press(page, "등록");
  await told(page, "기존 광고주에 내용을 더했어요");
  const next = await ordersOf("루담");
  expect(next.crm).toMatchObject({ email: crm?.email, stage: "nego", phone: "010-0500-1234" });
  expect(next.orders).toMatchObject({
    projects: [{}, { title: "루담 2차 앰플" }],
    scripts: [{}, { product: "앰플" }],
    contracts: [{}, { product: "앰플" }],
    rounds: [{}, { product: "앰플", round: "2차" }],
  });
});

test("a member without contracts and files registers without a single refusal", async () => {
  const id = await write({ brand: "세온결", channels: "벤타 뷰티", product: "비누" }, true);
  await office.control.finishReadings();
  const page = await sitDown(DOYUN);
  await open(page, id);
  expect(await page.locator("#inq-del").count()).toBe(0);
  await press(page, "고객관리에 등록");
  await press(page, /^등록하고 서류도 만들기\s*대본 · 진행표 · 폼/);
  await told(page, "고객관리에 등록하고 프로젝트·대본·진행표를 만들었어요");
  expect(await page.locator(".fail").isVisible()).toBe(false);
  expect(await countsOf("세온결")).toEqual([1, 1, 0, 1]);
});

test("an advertiser whom the server refuses leaves nothing behind, and the same press works later", async () => {
  const id = await write({ brand: "거절된 곳", product: "컵" });
  await office.control.finishReadings();
  const page = await sitDown();
  await open(page, id);
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/crm", method: "POST", status: 403, body });
  await press(page, "고객관리에 등록");
  await press(page, /^등록하고 서류도 만들기/);
  await told(page, "서버가 받지 않아 등록하지 못했어요");
  expect(await page.locator(`#inq-list [data-id="${id}"]`).innerText()).toContain("확인 전");
  await page.reload();
  await page.click('[data-route="crm"]');
  await page.click("#crm-seg-inq");
  await open(page, id);
  expect((await office.records("projects")).filter(({ brand }) => brand === "거절된 곳")).toEqual([]);
  await press(page, "고객관리에 등록");
  await press(page, /^등록하고 서류도 만들기/);
  await told(page, "고객관리에 등록하고");
  expect(await countsOf("거절된 곳")).toEqual([1, 1, 1, 1]);
});

test("what a colleague has registered meanwhile is registered once", async () => {
  const id = await write({ brand: "두 사람", product: "책" });
  await office.control.finishReadings();
  const pages = [await sitDown(), await sitDown(DOYUN)] as const;
  for (const page of pages) {
    await open(page, id);
    await press(page, "고객관리에 등록");
    await page.getByText("등록만 하기").waitFor();
  }
  const [mine, theirs] = pages;
  await press(mine, /^등록만 하기/);
  await told(mine, "고객관리에 등록했어요");
  await press(theirs, /^등록하고 서류도 만들기/);
  await told(theirs, "이미 고객관리에 등록한 건이에요");
  expect((await office.records("crm")).filter(({ brand }) => brand === "두 사람")).toHaveLength(1);
  expect(await countsOf("두 사람")).toEqual([0, 0, 0, 0]);
  await theirs.getByRole("button", { name: "고객관리에서 보기" }).waitFor();
});

test("two who register at the same moment make one advertiser with one order", async () => {
  const id = await write({ brand: "한순간", product: "책" });
  await office.control.finishReadings();
  const pages = await Promise.all([sitDown(), sitDown(DOYUN)]);
  for (const page of pages) {
    await open(page, id);
    await press(page, "고객관리에 등록");
    await page.getByText("등록만 하기").waitFor();
  }
  // Both have read the inquiry as new by the time the first advertiser is there.
  await office.control.disturb({ path: "/records/crm", method: "POST", times: 2, delay: 1000 });
  await Promise.all(pages.map((page) => press(page, /^등록하고 서류도 만들기/)));
  const news = () => Promise.all(pages.map((page) => page.textContent("#toast")));
  await expect
    .poll(async () => (await news()).sort())
    .toEqual([expect.stringContaining("고객관리에 등록하고"), "이미 고객관리에 등록한 건이에요"]);
  expect((await office.records("crm")).filter(({ brand }) => brand === "한순간")).toHaveLength(1);
  const { orders } = await ordersOf("한순간");
  expect([orders.projects.length, orders.scripts.length, orders.rounds.length]).toEqual([1, 1, 1]);
});

test("a registration that broke off is finished by the next try, papers included", async () => {
  const id = await write({ brand: "끊긴 등록", product: "컵" }, true);
  await office.control.finishReadings();
  const page = await sitDown();
  await open(page, id);
  await press(page, "고객관리에 등록");
  // The window closes once the inquiry names its advertiser.
  await office.control.disturb({
    path: `/records/inquiries/${id}`,
    method: "PATCH",
    cut: "after",
    times: 99,
  });
  await press(page, /^등록하고 서류도 만들기/);
  const isNamed = async () => !!(await office.records("inquiries")).find((one) => one.id === id)?.crmId;
  await expect.poll(isNamed).toBe(true);
  await page.close();
  await office.control.calm();

  const next = await sitDown();
  await open(next, id);
  await press(next, "이 광고주에 더하기");
  await press(next, "등록");
  await told(next, "기존 광고주에 내용을 더했어요");
  const { crm, orders } = await ordersOf("끊긴 등록");
  expect(orders.projects).toHaveLength(1);
  const papers = (await office.records("files")).filter((file) => file.crm === crm?.id);
  expect(papers.map(({ doc }) => doc)).toContain("license");
});

test("the licence holds the registration up until it is read, and disturbs nobody who has gone on", async () => {
  const id = await write({ brand: "읽는 중", product: "펜" }, true);
  const page = await sitDown();
  await open(page, id);
  expect(await page.getByRole("button", { name: "사업자등록증 읽는 중…" }).isDisabled()).toBe(true);
  await page.keyboard.press("Escape");
  await page.click('[data-route="tasks"]');
  await page.click("#qa-more");
  await page.waitForSelector("#modal-in [data-focus]:focus");
  await page.keyboard.type("쓰던 업무");
  await office.control.finishReadings();
  await page.waitForTimeout(1500);
  expect(await page.evaluate(() => (document.activeElement as HTMLInputElement).value)).toBe("쓰던 업무");
});

test("an inquiry that comes back from hold to its advertiser has its order already", async () => {
  const id = await write({ brand: "되돌림", product: "컵" });
  await office.control.finishReadings();
  const page = await sitDown();
  await open(page, id);
  await press(page, "고객관리에 등록");
  await press(page, /^등록하고 서류도 만들기/);
  await told(page, "고객관리에 등록하고");
  await page.keyboard.press("Escape");
  await open(page, id);
  await press(page, "보류");
  await answer(page, "보류");
  await told(page, "보류했어요");
  await open(page, id);
  await press(page, "이 광고주에 더하기");
  await press(page, "등록");
  await told(page, "기존 광고주에 내용을 더했어요");
  expect(await countsOf("되돌림")).toEqual([1, 1, 1, 1]);
});

test("a creator who applies becomes a lead, with their message in the log", async () => {
  const note = "분야: 뷰티\n함께하고 싶어요";
  const id = await write({ brand: "하늘보리", source: "bridge", channels: "@haneul", note });
  const page = await sitDown();
  expect(await page.locator(`#inq-list [data-id="${id}"]`).innerText()).toContain("브릿지 지원");
  await open(page, id);
  await office.control.disturb({ path: "/records/inquiries", delay: 3000 });
  await press(page, "고객관리에 등록");
  await asksToClose(page);
  await page.getByText("리드로 들어갑니다").waitFor();
  await press(page, "등록");
  await told(page, "고객관리에 등록했어요");
  expect((await ordersOf("하늘보리")).crm).toMatchObject({ stage: "new", kind: "lead", source: "bridge" });
  const card = page.getByRole("dialog", { name: "하늘보리", exact: true });
  await expect
    .poll(() => card.locator(".feed-i").first().innerText())
    .toMatch(/브릿지 지원 접수.*함께하고 싶어요/s);

  // Somebody else is called the same, and gets their own mails and calls.
  const namesake = await write({
    brand: "하늘보리",
    source: "bridge",
    channels: "@bori",
    phone: "010-0500-9999",
  });
  await page.keyboard.press("Escape");
  await open(page, namesake);
  await press(page, "이 광고주에 더하기");
  await answer(page, "하늘보리 새로 만들기");
  await answer(page, "등록");
  await told(page, "고객관리에 등록했어요");
  const phones = (await office.records("crm")).flatMap(({ brand, phone }) =>
    brand === "하늘보리" ? phone : [],
  );
  expect(phones.sort()).toEqual(["", "010-0500-9999"]);
});
