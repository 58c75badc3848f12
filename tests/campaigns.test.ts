import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ERROR_CODES, errorEnvelope } from "../contracts";
import { asksToClose, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

/** Sees no performers. */
const JIAN = "100003";
const NOW = "2026-08-20T10:00:00";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    harin,
    doyun,
    {
      id: JIAN,
      name: "한지안",
      perm: "member",
      workEmail: "jian@kovarin.example",
      menus: ["campaign", "crm"],
    },
  ]);
  const { control } = office;
  await control.seed("crm", [
    { id: "b-rudam", brand: "루담", stage: "live", kind: "client", contact: "김서아" },
    { id: "b-seon", brand: "세온결", stage: "live", kind: "client" },
  ]);
  await control.seed("influencers", [
    { id: "i-sodam", name: "소담", price: "500000", address: "서울시 예시구 1", phone: "01003014105" },
    { id: "i-haneul", name: "하늘", price: "", followers: "12만" },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(person = HARIN): Promise<Page> {
  const { page, context } = await office.open(person, {
    storage: { kvos_realtime: "on" },
    now: new Date(NOW),
    at: "campaign",
  });
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  return page;
}

const round = async (id: string) => (await office.records("campaigns")).find((one) => one.id === id);
const card = (page: Page, id: string) => page.locator(`#view article[data-id="${id}"]`);
const field = (page: Page, id: string, name: string) => card(page, id).locator(`[data-field="${name}"]`);
const brand = (page: Page, name: string) => page.locator(".cp-list button", { hasText: name }).click();

/** The days of a card as they read. */
const days = (page: Page, id: string) =>
  card(page, id)
    .locator(".track-i")
    .evaluateAll((steps) =>
      steps.map((step) =>
        [...step.querySelectorAll<HTMLInputElement>("input, .step-v:not(input)")]
          .map((cell) => cell.value || cell.textContent)
          .join(" ~ "),
      ),
    );

test("two days are typed, the others follow, and one change reaches the server", async () => {
  await office.control.seed("campaigns", [{ id: "r-days", crm: "b-rudam", round: "1차", by: HARIN }]);
  const page = await sitDown();
  await brand(page, "루담");
  const type = async (name: string, digits: string) => {
    await field(page, "r-days", name).focus();
    await page.keyboard.type(digits);
    await page.keyboard.press("Tab");
  };
  await type("planSent", "20260901");
  await expect.poll(async () => (await round("r-days"))?.planSent).toBe("2026-09-01");
  await office.control.clearRequests();
  await type("upload", "20261002");
  await expect
    .poll(() => days(page, "r-days"))
    .toEqual(["2026-09-01", "2026-09-03", "2026-09-03 ~", "2026-09-25", "2026-09-27", "2026-10-02"]);
  await expect.poll(async () => (await round("r-days"))?.upload).toBe("2026-10-02");
  const writes = (await office.control.requests()).filter(
    ({ method, path }) => method === "PATCH" && path.includes("campaigns"),
  );
  expect(writes).toHaveLength(1);

  await card(page, "r-days")
    .getByRole("button", { name: /^촬영 .*고치기$/ })
    .click();
  await page.keyboard.type("20260920");
  await page.keyboard.press("Tab");
  await page.keyboard.type("20260915");
  await page.keyboard.press("Enter");
  await expect.poll(async () => (await days(page, "r-days"))[2]).toBe("2026-09-15 ~ 2026-09-20");

  // Left from the button of its calendar, for another screen.
  await field(page, "r-days", "upload").focus();
  await page.keyboard.type("20261005");
  const { width = 0, height = 0 } = (await field(page, "r-days", "upload").boundingBox()) ?? {};
  await field(page, "r-days", "upload").click({ position: { x: width - 12, y: height / 2 } });
  await page.evaluate(() => {
    location.hash = "route=tasks";
  });
  await page.waitForSelector("#qa");
  await expect.poll(async () => (await round("r-days"))?.upload).toBe("2026-10-05");
  expect(await page.locator(".errs").allInnerTexts()).toEqual([]);
});

const share = async (page: Page) => {
  await press(page, "브랜드에 공유");
  await page.locator("#cp-send:not([disabled])").waitFor();
};
const board = async (crmId: string): Promise<{ url: string } | null> =>
  (await office.control.requestAs(HARIN, "GET", `/crm/${crmId}/board`)).body.board;
const boardText = async (url: string) => (await fetch(url)).text();

test("an advertiser enters a parcel on the board, and what is saved beside it leaves it alone", async () => {
  await office.control.seed("campaigns", [
    { id: "r-ship", crm: "b-ship", round: "1차", product: "크림", by: HARIN },
  ]);
  await office.control.seed("crm", [{ id: "b-ship", brand: "보람상점", stage: "live" }]);
  const older = await sitDown();
  await brand(older, "보람상점");
  await share(older);
  await press(older, "주소 만들기");
  const url = (await older.locator(".cp-url").innerText()).trim();
  const form = new FormData();
  for (const [name, text] of Object.entries({ was: "||", co: "예시택배", no: "1234-5678", at: "2026-08-19" }))
    form.set(`${name}.r-ship`, text);
  await fetch(url, { method: "POST", body: form });

  const page = await sitDown();
  await brand(page, "보람상점");
  await card(page, "r-ship").getByText("예시택배 1234-5678 · 08-19 발송 — 브랜드가 알려줌").waitFor();
  await press(older, "닫기");
  await card(older, "r-ship").getByRole("button", { name: "설정" }).click();
  await older.fill('[name="note"]', "야외 컷은 비 오면 미룸");
  await older.focus('[name="brand"]');
  // A colleague's change draws the sheet anew: what was typed stays, and is asked about.
  await field(page, "r-ship", "upload").fill("2026-10-02");
  await page.keyboard.press("Enter");
  await older.locator('article[data-id="r-ship"]').getByText("D-43").waitFor();
  await older.keyboard.press("Escape");
  await press(older, "계속 쓰기");
  await press(older, "저장");
  await told(older, "저장했어요");
  await expect
    .poll(() => round("r-ship"))
    .toMatchObject({
      note: "야외 컷은 비 오면 미룸",
      ship: { co: "예시택배", no: "1234-5678", at: "2026-08-19" },
    });
});

test("a member's update keeps the performer's address, until somebody else performs", async () => {
  const { control } = office;
  await control.seed("crm", [{ id: "b-cast", brand: "다솜하우스", stage: "live" }]);
  await control.seed("campaigns", [
    { id: "r-cast", crm: "b-cast", round: "1차", cast: "i-sodam", by: HARIN },
  ]);
  const pm = await sitDown();
  await brand(pm, "다솜하우스");
  await share(pm);
  await press(pm, "주소 만들기");
  const url = (await pm.locator(".cp-url").innerText()).trim();
  expect(await boardText(url)).toContain("서울시 예시구 1");

  const member = await sitDown(DOYUN);
  await brand(member, "다솜하우스");
  expect(await card(member, "r-cast").innerText()).not.toContain("서울시");
  await share(member);
  await member.getByText("제품 보내실 주소는 PM이 공유해야 보입니다").waitFor();
  await press(member, "내용 갱신");
  await told(member, "진행표를 갱신했어요");
  expect(await boardText(url)).toContain("서울시 예시구 1");

  await press(member, "출연자 바꾸기");
  await member.fill("#cp-find", "하늘");
  await member.keyboard.press("Enter");
  expect(await member.locator("#cp-fee").count()).toBe(0);
  await press(member, "저장");
  await expect.poll(async () => (await round("r-cast"))?.cast).toBe("i-haneul");
  // The advertiser would send the product to whoever has left the round.
  const question = member.getByRole("alertdialog", {
    name: "광고주 화면에 아직 소담님 주소가 보일 수 있어요",
  });
  await question.waitFor();
  expect(await boardText(url)).toContain("서울시 예시구 1");
  await question.getByRole("button", { name: "내용 갱신" }).click();
  await question.waitFor({ state: "detached" });
  await press(member, "내용 갱신");
  await expect.poll(() => boardText(url)).toMatch(/하늘(?!.*서울시)/s);
  await share(member);
  await control.requestAs(HARIN, "DELETE", "/crm/b-cast/board");
  await press(member, "내용 갱신");
  await member.getByText("이 주소를 열면 바로 진행표가 보입니다").waitFor();
  const next = (await member.locator(".cp-url").innerText()).trim();
  expect(next).not.toBe(url);
  expect(await boardText(url)).toContain("닫혔습니다");
  expect(await boardText(next)).toMatch(/하늘(?!.*서울시)/s);
});

test("whoever enters where a performer has moved hears that an open board still has the old address", async () => {
  const { control } = office;
  await control.seed("crm", [{ id: "b-move", brand: "온누리", stage: "live" }]);
  await control.seed("influencers", [
    { id: "i-move", name: "이사", instagram: "@moves", address: "서울시 예시구 2" },
    { id: "i-free", name: "쉼", instagram: "@rests", address: "서울시 예시구 3" },
  ]);
  await control.seed("campaigns", [{ id: "r-move", crm: "b-move", round: "1차", cast: "i-move", by: HARIN }]);
  const pm = await sitDown();
  await brand(pm, "온누리");
  await share(pm);
  await press(pm, "주소 만들기");
  const url = (await pm.locator(".cp-url").innerText()).trim();

  const { page } = await office.open(HARIN, { at: "inf" });
  const NEWS = "온누리가 보는 진행표에는 「내용 갱신」을 눌러야 새 주소가 보여요";
  const take = async (line: string, news: string) => {
    await page.click("#inf-import");
    await page.fill("#im-text", `이름,인스타,주소\n${line}`);
    await page.click("#im-ok");
    await expect.poll(() => page.textContent("#toast")).toBe(`인플루언서 — 새로 0개 · 1개 고쳤어요${news}`);
  };
  await take("쉼,@rests,부산시 예시구 3", "");
  await take("이사,@moves,부산시 예시구 2", ` · ${NEWS}`);
  await page.click("#inf-edit");
  await page.locator('#inf-table tr[data-id="i-move"] [data-field="address"]').fill("대구시 예시구 2");
  await page.keyboard.press("Tab");
  await expect.poll(() => page.textContent("#toast")).toBe(NEWS);
  expect(await boardText(url)).toContain("서울시 예시구 2");

  const member = await sitDown(DOYUN);
  await brand(member, "온누리");
  await share(member);
  await press(member, "내용 갱신");
  await told(member, "진행표를 갱신했어요");
  expect(await boardText(url)).toContain("대구시 예시구 2");
});

test("a late answer about one advertiser changes nothing in the window of another", async () => {
  const page = await sitDown(JIAN);
  await brand(page, "루담");
  // Whom the server shows no performers is not told that one is missing.
  expect(await page.locator("#cp-rounds").innerText()).not.toContain("출연자");
  await office.control.disturb({ path: "/crm/b-rudam/board", method: "GET", delay: 1500 });
  await press(page, "브랜드에 공유");
  await press(page, "닫기");
  await brand(page, "세온결");
  await press(page, "브랜드에 공유");
  const dialog = page.getByRole("dialog");
  await dialog.getByText("아직 진행표가 없어요").waitFor();
  await dialog.getByText("확인 중").waitFor({ state: "detached" });
  await dialog.locator(".mdl-t:focus").waitFor();
  const before = await dialog.innerHTML();
  await page.waitForTimeout(1800);
  expect(await dialog.innerHTML()).toBe(before);
});

test("the advertiser on show stays there when a colleague's rounds put another first", async () => {
  const page = await sitDown();
  const shown = page.locator("#cp-rounds .mdl-t");
  const before = await shown.innerText();
  const [other = ""] = ["루담", "세온결"].filter((name) => name !== before);
  const crm = other === "루담" ? "b-rudam" : "b-seon";
  const ids = Array.from({ length: 12 }, (_, at) => `r-many-${at}`);
  await office.control.seed(
    "campaigns",
    ids.map((id) => ({ id, crm, round: "1차" })),
  );
  await expect.poll(() => page.locator(".cp-list li").first().innerText()).toContain(other);
  expect(await shown.innerText()).toBe(before);
  for (const id of ids) await office.control.requestAs(HARIN, "DELETE", `/records/campaigns/${id}`);
});

test("a newcomer whose casting is refused is not entered twice", async () => {
  const { control } = office;
  await control.seed("campaigns", [{ id: "r-new", crm: "b-rudam", round: "2차", by: HARIN }]);
  const page = await sitDown();
  await brand(page, "루담");
  await card(page, "r-new").getByRole("button", { name: "출연자 정하기" }).click();
  await page.click('tr[data-id="new"]');
  await page.fill('[name="name"]', "한소리");
  await page.fill('[name="fee"]', "2회");
  await press(page, "저장");
  await page.getByRole("alert").getByText("금액을 읽지 못했어요").waitFor();
  await page.fill('[name="fee"]', "14만");
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await control.disturb({ path: "/records/campaigns/r-new", method: "PATCH", status: 403, body });
  await press(page, "저장");
  await told(page, "서버가 받지 않아 저장하지 못했어요");
  await press(page, "저장");
  await expect.poll(async () => (await round("r-new"))?.cast).toBeTruthy();
  const made = (await office.records("influencers")).filter(({ name }) => name === "한소리");
  expect(made).toMatchObject([{ price: "140000", contacted: true, manager: HARIN }]);
  expect(await round("r-new")).toMatchObject({ castFee: 140_000 });
  await press(page, "요청 링크 만들기");
  await told(page, "링크를 복사했어요 — 한소리님께 보내 주세요 · 14일 유효");

  await card(page, "r-new").getByRole("button", { name: "출연자 바꾸기" }).click();
  await page.fill("#cp-find", "50만");
  await page.keyboard.press("Enter");
  await page.fill('[name="fee"]', "30만");
  await press(page, "저장");
  await told(page, "이번 건은 30만원 — 단가(50만원)는 그대로예요");
  expect(await round("r-new")).toMatchObject({ cast: "i-sodam", castFee: 300_000 });
});

test("whoever enters a newcomer writes down what was agreed, for PMs to read", async () => {
  await office.control.seed("campaigns", [{ id: "r-first", crm: "b-rudam", round: "3차", by: HARIN }]);
  const member = await sitDown(DOYUN);
  await brand(member, "루담");
  await card(member, "r-first").getByRole("button", { name: "출연자 정하기" }).click();
  const fee = member.getByLabel("출연료");
  expect(await fee.isVisible()).toBe(false);
  await member.click('tr[data-id="new"]');
  await member.fill('[name="name"]', "나린");
  await fee.fill("30만");
  await press(member, "저장");
  await expect.poll(async () => (await round("r-first"))?.cast).toBeTruthy();
  const made = (await office.records("influencers")).find(({ name }) => name === "나린");
  expect(made).toMatchObject({ price: "300000", manager: DOYUN });
  await card(member, "r-first").getByRole("button", { name: "출연자 바꾸기" }).click();
  expect(await fee.isVisible()).toBe(false);
});

test("a page that is hours old casts nobody who was deleted since, and replaces nobody unseen", async () => {
  const { control } = office;
  await control.seed("influencers", [{ id: "i-gone", name: "가는별" }]);
  await control.seed("campaigns", [{ id: "r-old-page", crm: "b-rudam", round: "4차", by: HARIN }]);
  const { page } = await office.open(HARIN, { now: new Date(NOW), at: "campaign" });
  await brand(page, "루담");
  await card(page, "r-old-page").getByRole("button", { name: "출연자 정하기" }).click();
  await page.click('tr[data-id="i-gone"]');
  await control.requestAs(HARIN, "DELETE", "/records/influencers/i-gone");
  await press(page, "저장");
  await told(page, "그 인플루언서를 찾을 수 없어요");
  expect(await page.locator('tr[data-id="i-gone"]').count()).toBe(0);
  expect((await round("r-old-page"))?.cast).toBeNull();

  await control.requestAs(HARIN, "PATCH", "/records/campaigns/r-old-page", { castId: "i-haneul" });
  await page.click('tr[data-id="i-sodam"]');
  await press(page, "저장");
  await told(page, "그 사이 하늘님으로 정해졌어요");
  expect((await round("r-old-page"))?.cast).toBe("i-haneul");
  await press(page, "저장");
  await expect.poll(async () => (await round("r-old-page"))?.cast).toBe("i-sodam");
});

test("an old page shows a round that a colleague has added before it adds another", async () => {
  const { control } = office;
  await control.seed("crm", [{ id: "b-next", brand: "온새미", stage: "live" }]);
  const { page } = await office.open(HARIN, { now: new Date(NOW), at: "campaign" });
  await brand(page, "온새미");
  await control.seed("campaigns", [{ id: "r-theirs", crm: "b-next", round: "1차", by: DOYUN }]);
  const add = page.locator('[data-a="add"]').first();
  await add.click();
  await told(page, "그 사이 1차가 추가됐어요");
  await card(page, "r-theirs").waitFor();
  await add.click();
  expect(await page.getByLabel("회차").inputValue()).toBe("2차");
});

test("a performer's contract has the fee of this moment, and is drafted once, also on old pages", async () => {
  const { control } = office;
  const paid = { bankName: "예시은행", bankMask: "110-***-**12", payoutAt: "2026-08-01T01:00:00.000Z" };
  await control.seed("influencers", [
    { id: "i-paid", name: "정별", price: "500000", ...paid },
    { id: "i-open", name: "늘봄", ...paid },
  ]);
  const of = { crm: "b-rudam", by: HARIN };
  await control.seed("campaigns", [
    { id: "r-paid", round: "5차", cast: "i-paid", castFee: 143_000, ...of },
    { id: "r-open", round: "6차", cast: "i-open", ...of },
  ]);
  const old = async () => {
    const { page } = await office.open(HARIN, { now: new Date(NOW), at: "campaign" });
    await brand(page, "루담");
    return page;
  };
  const [first, second] = [await old(), await old()];
  await control.requestAs(HARIN, "PATCH", "/records/campaigns/r-paid", { castFee: 200_000 });
  await press(card(first, "r-paid"), "출연 계약서 만들기");
  await told(first, "정별님 출연 계약서를 만들었어요");
  await press(card(second, "r-paid"), "출연 계약서 만들기");
  await told(second, "그 사이 만들어진 출연 계약서가 있어요");
  await press(card(second, "r-open"), "출연 계약서 만들기");
  await told(second, "늘봄님 출연 계약서를 만들었어요");
  const fees = async () =>
    Object.fromEntries((await office.records("contracts")).map(({ company, amount }) => [company, amount]));
  expect(await fees()).toEqual({ 정별: 200_000, 늘봄: 0 });

  const page = await old();
  const agreeOn = async (id: string, fee: string) => {
    await card(page, id).getByRole("button", { name: "출연자 바꾸기" }).click();
    await page.fill('[name="fee"]', fee);
    await press(page, "저장");
  };
  await agreeOn("r-open", "35만");
  await told(page, "출연 계약서 금액도 바꿨어요");
  await agreeOn("r-paid", "25만");
  await told(page, "이번 건은 25만원 — 단가(50만원)는 그대로예요 · 출연 계약서 금액도 바꿨어요");
  const paper = (await office.records("contracts")).find(({ company }) => company === "정별");
  await control.requestAs(HARIN, "PATCH", `/records/contracts/${paper?.id}`, { status: "signed" });
  await agreeOn("r-paid", "30만");
  await told(page, "서명된 출연 계약서는 그대로예요");
  await card(page, "r-open").getByRole("button", { name: "출연자 바꾸기" }).click();
  await press(page, "빼기");
  await told(page, "늘봄님 출연 계약서가 서류에 남아 있어요");
  expect(await fees()).toEqual({ 정별: 250_000, 늘봄: 350_000 });
});

test("a script goes out for the round that shares it, and as its scenes say", async () => {
  const { control } = office;
  await control.seed("crm", [{ id: "b-two", brand: "별무리", stage: "live" }]);
  await control.seed("scripts", [
    {
      id: "s-two",
      crm: "b-two",
      brand: "별무리",
      script: "오래된 글",
      raw: "기계의 초안",
      scenes: { "_:0": { line: "요즘 이거 쓰는 사람 많던데" } },
      note: "천천히\n── AI 초안에서 씬에 못 담은 글 ──\n남은 초안",
    },
  ]);
  const both = { crm: "b-two", script: "s-two", by: HARIN };
  await control.seed("campaigns", [
    { id: "r-one", round: "1차", shareScript: true, ...both },
    { id: "r-two", round: "2차", ...both },
  ]);
  const page = await sitDown();
  await brand(page, "별무리");
  await share(page);
  // A colleague goes on writing while the window is open.
  const note = "천천히, 밝게\n── AI 초안에서 씬에 못 담은 글 ──\n남은 초안";
  await control.requestAs(DOYUN, "PATCH", "/records/scripts/s-two", { note });
  await page.getByText("대본 메모 “천천히, 밝게”").waitFor();
  await press(page, "주소 만들기");
  const shown = await boardText((await page.locator(".cp-url").innerText()).trim());
  const links = [...shown.matchAll(/href="([^"]*script-[^"]*)"/g)].map(([, link]) => link ?? "");
  expect(links).toHaveLength(1);
  const paper = await boardText(links[0] ?? "");
  expect(paper).toContain("요즘 이거 쓰는 사람 많던데");
  expect(paper).toContain("천천히");
  expect(paper).not.toMatch(/오래된 글|초안/);

  await press(page, "닫기");
  await share(page);
  await press(page, "공유 끊기");
  await press(page, "끊기");
  await told(page, "공유를 끊었어요");
  expect(await boardText(links[0] ?? "")).toContain("닫혔습니다");
});

test("an advertiser reads nobody else's offer, and nothing that was hidden or deleted once their page is up to date", async () => {
  const { control } = office;
  await control.seed("crm", [{ id: "b-turn", brand: "새로미", stage: "live" }]);
  await control.seed("scripts", [{ id: "s-turn", crm: "b-turn", scenes: { "_:0": { line: "첫 대사" } } }]);
  await control.seed("proposals", [
    { id: "p-turn", crm: "b-turn", brand: "새로미" },
    { id: "p-lost", crm: "b-turn", brand: "새로미" },
  ]);
  const shared = { crm: "b-turn", shareProp: true, by: HARIN };
  await control.seed("campaigns", [
    { id: "r-turn", round: "1차", prop: "p-turn", script: "s-turn", shareScript: true, ...shared },
    { id: "r-lost", round: "2차", prop: "p-lost", ...shared },
  ]);
  const page = await sitDown();
  await brand(page, "새로미");
  await share(page);
  await press(page, "주소 만들기");
  const url = (await page.locator(".cp-url").innerText()).trim();
  await press(page, "닫기");
  const papers = async () => (await boardText(url)).match(/href="[^"]*-board-/g) ?? [];
  expect(await papers()).toHaveLength(3);

  await card(page, "r-turn").getByRole("button", { name: "설정" }).click();
  await page.click("#cp-eye-script");
  await press(page, "저장");
  await page.getByRole("alertdialog", { name: "광고주 화면에 아직 대본이 보일 수 있어요" }).waitFor();
  await control.requestAs(HARIN, "PATCH", "/records/proposals/p-turn", { crmId: "b-seon" });
  await control.requestAs(HARIN, "DELETE", "/records/proposals/p-lost", undefined, { "If-Match": '"v1"' });
  await press(page, "내용 갱신");
  await page.getByText("걸린 제안서가 이제 다른 광고주 것이라 올리지 않습니다").waitFor();
  await page.click("#cp-send");
  await told(page, "진행표를 갱신했어요");
  expect(await papers()).toEqual([]);
});

test("settings that nobody touched change nothing, and come back once after a look at the script", async () => {
  const { control } = office;
  await control.seed("scripts", [{ id: "s-other", crm: "b-seon", brand: "세온결", product: "비누" }]);
  const old = { channel: "포켓룩 ", script: "s-other", shareScript: true, note: " 그대로 " };
  await control.seed("campaigns", [{ id: "r-old", crm: "b-rudam", round: "3차", by: HARIN, ...old }]);
  const page = await sitDown();
  await brand(page, "루담");
  const settings = page.getByRole("dialog", { name: "캠페인 설정" });
  await card(page, "r-old").getByRole("button", { name: "설정" }).click();
  await press(page, "저장");
  await told(page, "저장했어요");
  expect(await round("r-old")).toMatchObject(old);

  await card(page, "r-old").getByRole("button", { name: "설정" }).click();
  await settings.getByLabel("제품", { exact: true }).fill("숯 비누");
  await press(page, "대본 수정하기");
  await page.locator(".doc").first().waitFor();
  await asksToClose(page);
  await page.click("#nav-back");
  await settings.waitFor();
  expect(await settings.getByLabel("제품", { exact: true }).inputValue()).toBe("숯 비누");
  await press(page, "취소");
  await settings.waitFor({ state: "hidden" });
  await page.click('[data-route="tasks"]');
  await page.click('[data-route="campaign"]');
  await page.waitForTimeout(300);
  expect(await settings.isVisible()).toBe(false);
});

test("a round that a colleague deletes takes along nothing that is being written about it", async () => {
  await office.control.seed("campaigns", [{ id: "r-gone", crm: "b-seon", round: "9차", by: HARIN }]);
  const page = await sitDown();
  await brand(page, "세온결");
  await card(page, "r-gone").getByRole("button", { name: "설정" }).click();
  const note = page.getByRole("dialog", { name: "캠페인 설정" }).getByLabel("비고");
  await note.fill("반쯤 쓴 말");
  const headers = { "If-Match": '"v1"' };
  await office.control.requestAs(HARIN, "DELETE", "/records/campaigns/r-gone", undefined, headers);
  await told(page, "그 진행표를 찾을 수 없어요");
  await page.keyboard.press("Escape");
  await press(page, "계속 쓰기");
  expect(await note.inputValue()).toBe("반쯤 쓴 말");
});

test("the last round takes the advertiser's page along, or stays with it", async () => {
  const { control } = office;
  await control.seed("crm", [{ id: "b-last", brand: "미리내", stage: "live" }]);
  await control.seed("campaigns", [{ id: "r-last", crm: "b-last", round: "1차", by: HARIN }]);
  const page = await sitDown();
  await brand(page, "미리내");
  await share(page);
  await press(page, "주소 만들기");
  const url = (await page.locator(".cp-url").innerText()).trim();
  await press(page, "닫기");

  const remove = async () => {
    await card(page, "r-last").getByRole("button", { name: "설정" }).click();
    await press(page, "삭제");
    await page.getByText("지우면 광고주 화면도 함께 닫힙니다.").waitFor();
    await press(page, "지우기");
  };
  await control.disturb({ path: "/crm/b-last/board", method: "DELETE", status: 503 });
  await remove();
  await told(page, "광고주 화면을 닫지 못해 지우지 않았어요");
  expect(await round("r-last")).toBeTruthy();
  await page.getByRole("dialog").getByRole("button", { name: "취소" }).click();
  await remove();
  await told(page, "지웠어요");
  expect(await board("b-last")).toBeNull();
  expect(await boardText(url)).toContain("닫혔습니다");
});

test("old rounds are offered once to whoever may delete them", async () => {
  const { control } = office;
  const old = { crm: "b-seon", upload: "2026-07-01", status: "live" } as const;
  await control.seed("campaigns", [{ id: "r-mine", round: "1차", ...old }], DOYUN);
  await control.seed("campaigns", [{ id: "r-theirs", round: "2차", ...old }], HARIN);
  const page = await sitDown(DOYUN);
  await page.getByText("오래된 진행표 1건을 정리할까요?").waitFor();
  await page.getByText("되돌릴 수 없어요.").waitFor();
  await press(page, "정리하기");
  await told(page, "1건을 정리했어요");
  expect([await round("r-mine"), (await round("r-theirs"))?.id]).toEqual([undefined, "r-theirs"]);
});
