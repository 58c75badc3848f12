import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { newBlock } from "../apps/desktop/scripts/domain/proposals/proposal";
import type { PageRecords } from "../contracts";
import { answer, card, fill, press, told } from "./hand";
import { clock, dayIn, startWorkplace, type Workplace } from "./page";
import { fillAccount } from "./reader";
import { DOYUN, HARIN, harin } from "./small-company";

/** The same advertisers and performers, year after year: each order keeps its own papers, amounts and days. */
let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const PERFORMER = "한소리";
const DAY_MS = 86_400_000;
const YEAR = 365;

/** Harin's window, and the telephone of whoever is outside the company. */
interface Desk {
  page: Page;
  phone: Page;
}

/** So many days from now. */
async function sitDown(days: number): Promise<Desk> {
  const storage = { kvos_realtime: "on", kvos_schema_ver: "4" };
  const now = new Date(clock() + days * DAY_MS);
  const { page, context } = await office.open(HARIN, { storage, now, at: "crm" });
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  const phone = await context.newPage();
  return { page, phone };
}

/** Whatever was just made and is still empty stays. */
async function go(page: Page, route: string): Promise<void> {
  if (await page.locator("#modal.on").count()) await page.keyboard.press("Escape");
  await page.click(`[data-route="${route}"]`);
  const question = page.locator(".ask.on").getByRole("button", { name: /^그냥 두기/ });
  await page.locator(`[data-route="${route}"][aria-current]`).or(question).first().waitFor();
  if (await question.count()) await question.first().click();
}

async function ask(phone: Page, fields: Record<string, string>): Promise<void> {
  await phone.goto(`${office.url}/form`);
  await fill(phone, { 연락처: "010-0500-1234", 채널: "벤타 뷰티", ...fields });
  await press(phone, "보내기");
  await phone.getByText("영업일 1일 안에 연락드리겠습니다.").waitFor();
  await office.control.finishReadings();
}
async function openInquiry(page: Page, words: string): Promise<void> {
  await go(page, "crm");
  await page.click("#crm-seg-inq");
  await page.locator("#inq-list li", { hasText: words }).getByRole("button").click();
}
async function openCard(page: Page, brand: string): Promise<void> {
  await go(page, "crm");
  await page.click("#crm-seg-all");
  await page.locator("#view [data-crm]", { hasText: brand }).first().click();
  await card(page, brand).waitFor();
}
/** An offer of these pieces, and what becomes of it. */
async function offer(page: Page, brand: string, pieces: string[], ...ways: string[]): Promise<void> {
  await openCard(page, brand);
  await press(card(page, brand), "제안서");
  await page.waitForSelector(".panel [data-id=magazine]");
  for (const piece of pieces) await page.click(`.panel [data-id="${piece}"]`);
  for (const way of ways) {
    await press(page, "상태");
    await press(page, way);
    if (way === "수주") await press(page, "프로젝트 만들기");
    await told(page, way === "수주" ? "개 업무를 만들었어요" : `${way}(으)로 바꿨어요`);
  }
}

/** What the server has of an advertiser. */
async function ofBrand<Name extends "contracts" | "projects">(
  name: Name,
  brand: string,
): Promise<PageRecords[Name][]> {
  const crm = (await office.records("crm")).find((one) => one.brand === brand)?.id;
  return (await office.records(name)).filter((one) => one.crm === crm);
}

async function openRound(page: Page, brand: string, round: string): Promise<Locator> {
  await go(page, "campaign");
  await page.locator(".cp-list button", { hasText: brand }).click();
  const card = page.locator("#view article", { hasText: round });
  await card.waitFor();
  return card;
}

async function isCast(page: Page, brand: string, round: string, performer = PERFORMER): Promise<Locator> {
  const card = await openRound(page, brand, round);
  await press(card, "출연자 정하기");
  await page.fill("#cp-find", performer);
  await page.keyboard.press("Enter");
  await press(page, "저장");
  await card.getByText("정산", { exact: true }).waitFor();
  return card;
}

/** The performer tells where the money for a round goes. */
async function tellsAccount({ page, phone }: Desk, card: Locator): Promise<void> {
  await fillAccount(phone, card);
  await press(phone, "보내기");
  await told(page, "님이 정산 정보를");
}

async function getsContract(page: Page, card: Locator): Promise<void> {
  await press(card, "출연 계약서 만들기");
  // The news reads as that of their last contract.
  await page.waitForSelector("#ct-doc");
  await told(page, "님 출연 계약서를 만들었어요");
}

async function isPaid(page: Page): Promise<void> {
  await go(page, "inf");
  await page.click("#inf-payouts");
  await press(page.locator("#inf-table tr", { hasText: PERFORMER }), "처리 전");
  await press(page.getByRole("alertdialog"), "처리 완료");
  await told(page, `${PERFORMER} — 처리 완료로 표시했어요`);
}

/** What the advertiser reads on their board. */
async function boardOf({ page, phone }: Desk, brand: string, hidden?: string): Promise<string> {
  await openRound(page, brand, "1차");
  await press(page, "브랜드에 공유");
  await page.locator("#cp-send:enabled").waitFor();
  if (hidden) await page.getByRole("checkbox", { name: hidden }).uncheck();
  const known = page.locator(".cp-url");
  const address = (await known.count()) ? await known.innerText() : "";
  await page.click("#cp-send");
  if (address) await told(page, "진행표를 갱신했어요");
  await phone.goto(address || (await known.innerText()));
  return phone.locator("body").innerText();
}

/** Whom each contract is with, and what it says. */
const contractsOf = async (brand: string) =>
  (await ofBrand("contracts", brand))
    .map(({ company, product, program, amount, shootDate }) => [company, product, program, amount, shootDate])
    .sort();

test("an advertiser orders again a year later, and nothing of the first order stands in the second", {
  timeout: 300_000,
}, async () => {
  await office.control.seed("influencers", [{ id: "sori", name: PERFORMER, price: "500000" }]);
  const brand = "하람결";
  const first = await sitDown(0);
  await ask(first.phone, {
    브랜드명: brand,
    "담당자 이름": "김서아",
    이메일: "seoa@haramgyeol.example",
    제품: "수분 크림",
    "희망 업로드 날짜": dayIn(42),
  });
  await openInquiry(first.page, brand);
  await press(first.page, "고객관리에 등록");
  await answer(first.page, /^등록하고 서류도/);
  await told(first.page, "고객관리에 등록하고 프로젝트·대본·계약서·진행표를 만들었어요");
  await offer(first.page, brand, ["magazine"], "수주");
  // The contract of the registration is completed on its paper.
  await press(first.page, "← 목록");
  await first.page.click("#kind-ct");
  await first.page.locator("#view li", { hasText: brand }).getByRole("button").first().click();
  await press(first.page, "프로그램 고치기");
  for (const name of [/^포켓룩/, /^V·MAGAZINE/]) await first.page.getByRole("checkbox", { name }).check();
  await press(first.page, "계약서에 넣기");
  await told(first.page, "프로그램을 넣었어요");
  const cream = await isCast(first.page, brand, "1차");
  await cream.getByLabel("기획안 전달", { exact: true }).fill(dayIn(7));
  await tellsAccount(first, cream);
  await getsContract(first.page, cream);
  await isPaid(first.page);
  await press(await openRound(first.page, brand, "1차"), "설정");
  await first.page.selectOption("[name=status]", "live");
  await press(first.page, "저장");
  await first.page.locator("#view article").getByText("업로드 완료").waitFor();
  expect(await boardOf(first, brand)).toContain("1차 · 수분 크림");
  await office.tidyUp();

  const second = await sitDown(YEAR);
  const { page } = second;
  await ask(second.phone, {
    브랜드명: brand,
    "담당자 이름": "이하나",
    이메일: "hana@haramgyeol.example",
    제품: "앰플",
    "희망 업로드 날짜": dayIn(YEAR + 60),
  });
  await openInquiry(page, "이하나");
  await press(page, "이 광고주에 더하기");
  await answer(page, "등록");
  await told(page, "기존 광고주에 내용을 더했어요 · 문의한 담당자는 기록에 남겼어요");
  // One offer is declined beside the contract that runs, another is accepted.
  await offer(page, brand, ["street"], "발송", "무산");
  const advertiser = async () => (await office.records("crm")).find((one) => one.brand === brand);
  expect(await advertiser()).toMatchObject({ stage: "live", contact: "김서아" });
  await offer(page, brand, ["magazine", "street"], "발송", "수주");
  await openCard(page, brand);
  await press(card(page, brand), "계약서");
  await page.waitForSelector("#ct-doc");
  await go(page, "campaign");
  await answer(page, "더 두기");
  const ampoule = await isCast(page, brand, "2차");
  await ampoule.getByLabel("기획안 전달", { exact: true }).fill(dayIn(YEAR + 10));
  await tellsAccount(second, ampoule);
  await getsContract(page, ampoule);
  await isPaid(page);

  const board = await boardOf(second, brand, "1차");
  expect(board).toMatch(new RegExp(`^2차 · 앰플.*${dayIn(YEAR + 60)}`, "ms"));
  expect(board).not.toContain("크림");
  expect(await (await openRound(page, brand, "1차")).innerText()).not.toContain(dayIn(YEAR + 60));
  const titles = (await ofBrand("projects", brand)).flatMap(({ title, fromProp }) => (fromProp ? [] : title));
  expect(titles.sort()).toEqual(["하람결 1차 수분 크림", "하람결 2차 앰플"]);
  const pieces = "포켓룩 메인 콘텐츠 · V·MAGAZINE 캐러셀";
  expect(await contractsOf(brand)).toEqual([
    [brand, "수분 크림", pieces, 7_650_000, ""],
    [brand, "앰플", "", 0, ""],
    [brand, "앰플", `${pieces} · 길거리 인터뷰 콘텐츠`, 11_470_000, ""],
    [PERFORMER, "수분 크림", "하람결 수분 크림", 500_000, dayIn(9)],
    [PERFORMER, "앰플", "하람결 앰플", 500_000, dayIn(YEAR + 12)],
  ]);
});

test("an agency's three brands are three advertisers, and two of them share a performer", {
  timeout: 300_000,
}, async () => {
  await office.control.seed("influencers", [{ id: "byeol", name: "문별", price: "300000" }]);
  const desk = await sitDown(0);
  const { page, phone } = desk;
  const orders = [
    ["온새미", "비누"],
    ["별무리", "향초"],
    ["달여울", "차"],
  ] as const;
  for (const [brand, product] of orders) {
    const agency = { "담당자 이름": "박도담", 이메일: "hello@agency.example" };
    await ask(phone, { 브랜드명: brand, 제품: product, ...agency });
    await openInquiry(page, brand);
    const isFirst = brand === "온새미";
    await press(page, isFirst ? "고객관리에 등록" : "이 광고주에 더하기");
    if (!isFirst) await answer(page, `${brand} 새로 만들기`);
    await answer(page, /^등록하고 서류도/);
    await told(page, "고객관리에 등록하고");
    await card(page, brand).waitFor();
  }
  const soap = await isCast(page, "온새미", "1차", "문별");
  await tellsAccount(desk, soap);
  await getsContract(page, soap);
  // Their account is known for this round as well, and the contract is another one.
  const candle = await isCast(page, "별무리", "1차", "문별");
  await candle.getByText("950101-2******").waitFor();
  expect(await candle.getByRole("button", { name: "요청 링크 만들기" }).count()).toBe(0);
  await getsContract(page, candle);

  for (const [brand, product] of orders) {
    const titles = (await ofBrand("projects", brand)).map(({ title }) => title);
    expect(titles).toEqual([`${brand} 1차 ${product}`]);
    const own = [brand, product, "", 0, ""];
    const shared = ["문별", product, `${brand} ${product}`, 300_000, ""];
    expect(await contractsOf(brand)).toEqual((brand === "달여울" ? [own] : [own, shared]).sort());
    const board = await boardOf(desk, brand);
    expect(board).toContain(`1차 · ${product}`);
    for (const [other] of orders) expect(board.includes(other)).toBe(other === brand);
  }
});

test("after years, what people look for is still there", async () => {
  const { seed } = office.control;
  const [brand, garam, left] = ["노을들", DOYUN, "100099"];
  const many = <One>(count: number, make: (at: number) => One): One[] =>
    Array.from({ length: count }, (_, at) => make(at));
  await seed("staff", [{ id: garam, name: "윤가람", perm: "pm", menusFull: true, color: "#3366cc" }]);
  const quiet = many(40, (at) => `quiet-${at}`);
  await seed("crm", [
    ...quiet.map((id) => ({ id, brand: `조용한 ${id}`, owner: HARIN })),
    { id: "noeul", brand, owner: HARIN, email: "hello@noeul.example" },
  ]);
  await seed(
    "acts",
    [...quiet, "noeul"].map((crm, at) => ({
      id: `act-${at}`,
      crm,
      type: "call",
      title: "통화",
      at: `${dayIn(-20 - at)}T03:00:00Z`,
    })),
  );
  const project = (id: string, status: "edit" | "done") => ({
    id,
    title: `${brand} ${id}`,
    brand,
    crm: "noeul",
    assignee: HARIN,
    status,
  });
  await seed("projects", [project("가을 촬영", "edit"), ...many(40, (at) => project(`${at + 1}차`, "done"))]);
  await seed(
    "mails",
    many(30, (at) => ({
      id: `mail-${at}`,
      crm: "noeul",
      brand,
      email: "hello@noeul.example",
      by: HARIN,
      subject: `편지 ${at + 1}`,
      body: "안녕하세요",
      at: `${dayIn(-1100 + at * 36)}T03:00:00Z`,
    })),
  );
  await seed("proposals", [
    {
      id: "offer",
      crm: "noeul",
      brand,
      owner: left,
      status: "sent",
      at: dayIn(-10),
      updated: dayIn(-10),
      blocks: [newBlock({ title: "가을 화보" })],
    },
  ]);

  const { page } = await office.open(HARIN);
  await page.click("#bell-btn");
  const bell = page.locator("#bell-pop");
  await bell.getByText(`${brand} 제안서 · 10일째 응답 대기`).waitFor();
  await bell.getByText("외 31건").waitFor();
  await page.keyboard.press("Escape");

  await page.keyboard.press("Control+k");
  await page.keyboard.type(brand);
  await page.locator("#cmd-list").getByText(brand, { exact: true }).click();
  await card(page, brand).waitFor();

  await go(page, "files");
  await page.click("#f-proj");
  // Other orders of this file have current projects, too.
  await page.locator(".ask.on input.field").fill(brand);
  await page.locator("#find-list [role=option]").first().getByText("가을 촬영").waitFor();
  await page.keyboard.press("Escape");

  await go(page, "mail");
  await page.locator("#view li", { hasText: brand }).first().click();
  await press(page, "이전 기록 10건 보기");
  await page.locator("#m-talk .talk-d").first().getByText(dayIn(-1100)).waitFor();

  await go(page, "prop");
  await page.getByLabel("내 것만").check();
  await page.getByRole("button", { name: `× ${brand} 브랜드` }).waitFor();

  const other = await office.open(garam, { at: "prop" });
  await other.page.getByRole("button", { name: `× ${brand} 브랜드` }).click();
  await other.page.getByText("담당 윤하린").waitFor();
  await press(other.page, "상태");
  await press(other.page, "수주");
  await press(other.page, "프로젝트 만들기");
  await told(other.page, "1개 프로젝트와 5개 업무를 만들었어요");
  const owners = (await office.records("tasks")).filter(({ text }) => text.startsWith(`${brand} 가을 화보`));
  expect(owners.map(({ owner }) => owner)).toEqual(Array(5).fill(HARIN));
});
