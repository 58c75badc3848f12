import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { answer, button, card, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { HARIN, harin } from "./small-company";

/** What happens when somebody comes a second time: an advertiser, a performer, an inquiry. */
let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function ask(
  brand: string,
  product: string,
  more: Record<string, string> = {},
  hasLicence = false,
): Promise<string> {
  const form = new FormData();
  const person = { contact: "김서아", email: `${crypto.randomUUID()}@asks.example`, phone: "010-0500-1234" };
  for (const [name, text] of Object.entries({ ...person, brand, product, channels: "벤타 뷰티", ...more }))
    form.append(name, text);
  if (hasLicence) form.append("사업자등록증", new Blob(["등록증"], { type: "image/png" }), "등록증.png");
  const response = await fetch(`${office.url}/public/inquiries`, { method: "POST", body: form });
  await office.control.finishReadings();
  return (await response.json()).id;
}
const sitDown = async (at: string): Promise<Page> =>
  (await office.open(HARIN, { storage: { kvos_realtime: "on", kvos_schema_ver: "4" }, at })).page;
const openInquiry = (page: Page, id: string) => page.click(`#inq-list [data-id="${id}"] button`);

async function register(page: Page, brand: string, way: RegExp): Promise<void> {
  const id = await ask(brand, "크림");
  await page.click("#crm-seg-inq");
  await openInquiry(page, id);
  await press(page, "고객관리에 등록");
  await answer(page, way);
  await told(page, "고객관리에 등록");
  await card(page, brand).waitFor();
}
async function offer(page: Page, brand: string, pieces: string[], status: string): Promise<void> {
  await card(page, brand).getByRole("button", { name: "제안서", exact: true }).click();
  await page.waitForSelector(".panel [data-id=magazine]");
  for (const piece of pieces) await page.click(`.panel [data-id="${piece}"]`);
  await press(page, "상태");
  await press(page, status);
}
const ofBrand = async <Name extends "contracts" | "projects" | "campaigns">(name: Name, brand: string) => {
  const crm = (await office.records("crm")).find((one) => one.brand === brand)?.id;
  return (await office.records(name)).filter((one) => one.crm === crm);
};

test("a second order has its own number, and not the first one's price", async () => {
  const page = await sitDown("crm");
  await register(page, "루담", /^등록하고 서류도/);
  await offer(page, "루담", ["magazine"], "수주");
  await press(page, "프로젝트 만들기");
  await told(page, "2개 프로젝트와");
  await page.click('[data-route="crm"]');
  const second = await ask("루담", "앰플", { contact: "이하나" });
  await openInquiry(page, second);
  await press(page, "이 광고주에 더하기");
  await answer(page, "등록");
  await told(page, "기존 광고주에 내용을 더했어요");
  expect(await page.textContent("#toast")).toContain("문의한 담당자는 기록에 남겼어요");
  await card(page, "루담")
    .getByText(/이하나 · .*@asks\.example · 010-0500-1234/)
    .waitFor();
  const ampoule = (await ofBrand("contracts", "루담")).find(({ product }) => product === "앰플");
  expect.soft([ampoule?.program, ampoule?.amount]).toEqual(["", 0]);
  const titles = (await ofBrand("projects", "루담")).map(({ title }) => title);
  expect(titles).toContain("루담 2차 앰플");
});

test("a contract from the card says what is being offered now", async () => {
  const page = await sitDown("crm");
  await register(page, "하람결", /^등록하고 서류도/);
  await offer(page, "하람결", [], "수주");
  await press(page, "나중에");
  // The contract of that deal is the one from the registration, completed on its paper.
  const [first] = await ofBrand("contracts", "하람결");
  const agreed = { program: "포켓룩 메인 콘텐츠", amount: 5_000_000, status: "confirmed" };
  await office.control.requestAs(HARIN, "PATCH", `/records/contracts/${first?.id}`, agreed);
  const open = async () => {
    await page.click('[data-route="crm"]');
    await page.click("#crm-seg-all");
    await page.locator("#view [data-crm]", { hasText: "하람결" }).first().click();
  };
  await open();
  await offer(page, "하람결", ["magazine", "street"], "검토 중");
  await told(page, "검토 중");
  await open();
  await card(page, "하람결").getByRole("button", { name: "계약서", exact: true }).click();
  await page.waitForSelector("#ct-doc");
  expect(await page.innerText("#ct-doc")).toContain("V·MAGAZINE 캐러셀");
});

test("a performer's next round gets a contract too", async () => {
  await office.control.seed("crm", [
    { id: "b1", brand: "가온", owner: HARIN },
    { id: "b2", brand: "다솜하우스", owner: HARIN },
  ]);
  const paid = {
    rrnMask: "900101-2******",
    bankMask: "110-***-****19",
    payoutAt: "2026-11-01T00:00:00.000Z",
  };
  await office.control.seed("influencers", [{ id: "sori", name: "한소리", price: "300000", ...paid }]);
  const round = { round: "1차", cast: "sori", by: HARIN };
  await office.control.seed("campaigns", [
    { id: "r1", crm: "b1", brand: "가온", ...round },
    { id: "r2", crm: "b2", brand: "다솜하우스", ...round },
  ]);
  const page = await sitDown("campaign");
  await page.locator(".cp-list button", { hasText: "가온" }).click();
  await press(page, "출연 계약서 만들기");
  await told(page, "한소리님 출연 계약서를 만들었어요");
  // What it says was agreed, whatever their usual fee is by the time it has to be drafted again.
  const settled = async () => (await office.records("campaigns")).filter(({ castFee }) => castFee);
  await expect.poll(settled).toMatchObject([{ id: "r1", castFee: 300_000 }]);
  await page.click('[data-route="campaign"]');
  await page.locator(".cp-list button", { hasText: "다솜하우스" }).click();
  await page.getByText("정산").first().waitFor();
  expect(await button(page, "출연 계약서 만들기").count()).toBe(1);
});

test("an inquiry that was registered for the wrong advertiser goes to the right one, licence included", async () => {
  const email = "team@mistaken.example";
  await office.control.seed("crm", [{ id: "wrong", brand: "엉뚱상점", email, owner: HARIN }]);
  const page = await sitDown("crm");
  const id = await ask("바른상점", "컵", { email }, true);
  await page.click("#crm-seg-inq");
  await openInquiry(page, id);
  await press(page, "이 광고주에 더하기");
  await answer(page, "등록");
  await told(page, "기존 광고주에 내용을 더했어요");
  const licenceOf = async () => (await office.records("files")).find(({ doc }) => doc === "license")?.crm;
  expect(await licenceOf()).toBe("wrong");

  await page.keyboard.press("Escape");
  await openInquiry(page, id);
  await press(page, "보류");
  await answer(page, "보류");
  await told(page, "보류했어요");
  await openInquiry(page, id);
  await office.control.disturb({ path: "/records/crm", method: "POST", delay: 1500 });
  await press(page, "이 광고주에 더하기");
  await answer(page, "바른상점 새로 만들기");
  await answer(page, /^등록만 하기/);
  // The server would refuse its licence once it is gone.
  await page.locator("#inq-ok[aria-busy=true]").waitFor();
  expect(await page.locator("#inq-del").isDisabled()).toBe(true);
  await told(page, "고객관리에 등록했어요");
  const right = (await office.records("crm")).find(({ brand }) => brand === "바른상점")?.id;
  expect(right).toBeTruthy();
  expect(await licenceOf()).toBe(right);
  const inquiry = (await office.records("inquiries")).find((one) => one.id === id);
  expect(inquiry).toMatchObject({ status: "done", crmId: right, scriptId: null });
});

test("another brand of the same agency becomes an advertiser of its own", async () => {
  const agency = "hello@agency.example";
  await office.control.seed("crm", [{ id: "first", brand: "온새미", email: agency, owner: HARIN }]);
  const page = await sitDown("crm");
  const id = await ask("별무리", "비누", { email: agency });
  await page.click("#crm-seg-inq");
  await openInquiry(page, id);
  await press(page, "이 광고주에 더하기");
  await page.locator(".ask.on").getByText("온새미 에 이 내용을 더할까요?").waitFor();
  await answer(page, "별무리 새로 만들기");
  await answer(page, /^등록하고 서류도/);
  await told(page, "고객관리에 등록하고");
  expect((await ofBrand("projects", "별무리")).map(({ title }) => title)).toEqual(["별무리 1차 비누"]);
  expect(await ofBrand("projects", "온새미")).toEqual([]);
});

test("a round that was left out of a board stays out, and a later fee can be asked for", async () => {
  const { control } = office;
  await control.seed("crm", [{ id: "b3", brand: "새벽숲", owner: HARIN }]);
  const paid = { bankMask: "110-***-****19", payoutAt: "2026-01-05T00:00:00.000Z" };
  await control.seed("influencers", [{ id: "haneul", name: "하늘", ...paid }]);
  const of = { crm: "b3", by: HARIN };
  await control.seed("campaigns", [
    { id: "r3", round: "1차", ...of, at: "2026-01-02" },
    { id: "r4", round: "2차", cast: "haneul", ...of, at: "2026-11-02" },
  ]);
  const page = await sitDown("campaign");
  await page.locator(".cp-list button", { hasText: "새벽숲" }).click();
  expect(await button(page, "요청 링크 만들기").count()).toBe(1);
  const ticks = async () => {
    await press(page, "브랜드에 공유");
    await page.locator("#cp-send:enabled").waitFor();
    return page.getByRole("dialog").getByRole("checkbox");
  };
  await (await ticks()).last().uncheck();
  await page.click("#cp-send");
  await page
    .getByText("주소를 만들었어요")
    .or(page.getByRole("button", { name: "주소 복사" }))
    .first()
    .waitFor();
  await page.keyboard.press("Escape");
  const again = await ticks();
  expect([await again.first().isChecked(), await again.last().isChecked()]).toEqual([true, false]);
});

test("a year later, nothing of the last order stands in the next one", async () => {
  const { control } = office;
  const of = { crm: "b9", brand: "단비", by: HARIN };
  await control.seed("crm", [{ id: "b9", brand: "단비", owner: HARIN, stage: "live" }]);
  await control.seed("projects", [
    { id: "p1", title: "단비 1차 크림", crm: "b9" },
    { id: "p2", title: "단비 · 포켓룩", crm: "b9", fromProp: "o1" },
  ]);
  await control.seed("scripts", [{ id: "s1", inq: "q1", proj: "p1", ...of }]);
  await control.seed("inquiries", [
    { id: "q1", brand: "단비", crmId: "b9", scriptId: "s1", status: "done", at: "2026-01-05T01:00:00.000Z" },
  ]);
  await control.seed("proposals", [{ id: "o1", crm: "b9", brand: "단비", status: "won", at: "2026-01-08" }]);
  await control.seed("contracts", [{ id: "c1", crm: "b9", proj: "p1", amount: 5_000_000, by: HARIN }]);
  const days = { planSent: "2026-01-20", upload: "2026-02-20", at: "2026-01-05" };
  await control.seed("campaigns", [{ id: "r1", round: "1차", status: "live", proj: "p1", ...of, ...days }]);
  const page = await sitDown("crm");
  const id = await ask("단비", "앰플", { wantDate: "2099-03-01" });
  await page.click("#crm-seg-inq");
  await openInquiry(page, id);
  await press(page, "이 광고주에 더하기");
  await answer(page, "등록");
  await told(page, "기존 광고주에 내용을 더했어요");
  expect((await ofBrand("projects", "단비")).map(({ title }) => title)).toContain("단비 2차 앰플");
  await offer(page, "단비", ["magazine"], "검토 중");
  await told(page, "검토 중");
  await page.click('[data-route="crm"]');
  await page.click("#crm-seg-all");
  await page.locator("#view [data-crm=b9]").first().click();
  await card(page, "단비").getByRole("button", { name: "계약서", exact: true }).click();
  await told(page, "내용을 채웠어요");
  expect(await page.innerText("#ct-doc")).not.toContain("2026-0");
  const made = (await ofBrand("contracts", "단비")).filter((one) => one.id !== "c1");
  const drafts = made.map(({ product, program, shootDate }) => [product, program, shootDate]);
  expect(drafts.sort()).toEqual([
    ["앰플", "", ""],
    ["앰플", "포켓룩 메인 콘텐츠 · V·MAGAZINE 캐러셀", ""],
  ]);
  await page.click('[data-route="campaign"]');
  await page.locator(".cp-list button", { hasText: "단비" }).click();
  await page.locator('#view article[data-id="r1"]').waitFor();
  expect(await page.locator('#view article[data-id="r1"]').innerText()).not.toContain("2099");
});

test("somebody on hold who writes again is seen, and an offer without its amounts says so before it leaves", async () => {
  const email = "again@damsol.example";
  await office.control.seed("crm", [{ id: "b7", brand: "담솔", email, owner: HARIN, stage: "lost" }]);
  await office.control.seed("acts", [
    { id: "a7", crm: "b7", type: "memo", title: "제안서 무산", at: "2026-03-02T01:00:00.000Z" },
  ]);
  const page = await sitDown("mail");
  await press(page, "💬 대화");
  const row = page.locator("#m-list button", { hasText: "담솔" });
  expect(await row.count()).toBe(0);
  await office.control.answerMail(email, "올해 다시 진행하고 싶어요");
  await page.click("#m-sync");
  await row.click();
  await page.locator(".letter", { hasText: "올해 다시 진행하고 싶어요" }).waitFor();

  await page.click('[data-route="crm"]');
  await page.click("#crm-seg-all");
  await page.locator("#view [data-crm=b7]").first().click();
  await card(page, "담솔").getByRole("button", { name: "제안서", exact: true }).click();
  await press(page, /^메일에 담기/);
  await page.fill("#m-sub", "다시 인사드립니다");
  await page.fill("#m-body", "{{programs}}");
  await press(page, "1건 발송");
  await page
    .locator(".ask.on")
    .getByText("고객관리에 “회신 옴” 표시가 없는 담솔에는 제안서 금액이 빠진 채로 나가요")
    .waitFor();
});
