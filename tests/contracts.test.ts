import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { newProposal, ppBlock } from "../apps/desktop/scripts/domain/proposals/proposal";
import type { Outside } from "../apps/desktop/scripts/facade";
import { type Contract, CT_CAST_BIZ_TPL_NAME, CT_CAST_SEED, CT_SEED, ctCastBizBody } from "../contracts";
import { newRecord } from "../contracts/new-record";
import { asksAtClosing, button, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { withPrinter } from "./printer";
import { DOYUN, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    harin,
    {
      id: DOYUN,
      name: "서도윤",
      perm: "member",
      workEmail: "doyun@kovarin.example",
      menus: ["prop", "contract", "files"],
    },
  ]);
  await office.control.seed("crm", [{ id: "rudam", brand: "루담", contact: "김루담", owner: HARIN }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const give = (id: string, more: Partial<Contract> = {}) =>
  office.control.seed("contracts", [
    newRecord("contracts", { id, crm: "rudam", company: "루담", by: HARIN, ...more }),
  ]);
const stored = async (id: string) => (await office.records("contracts")).find((one) => one.id === id);

async function sitDown(person = HARIN, live = "on"): Promise<Page> {
  const { page } = await office.open(person, { storage: { kvos_realtime: live } });
  await page.evaluate(() => {
    location.hash = "#route=contract";
  });
  await page.waitForSelector("#cp-q");
  return page;
}
/** Opened from the list of papers. */
async function open(id: string, person = HARIN): Promise<Page> {
  const { page } = await office.open(person, { storage: { kvos_realtime: "on" }, at: "prop" });
  await page.click("#kind-ct");
  await page.click(`.trow[data-id="${id}"] button`);
  await page.waitForSelector("#ct-doc");
  return page;
}
const place = (page: Page, field: string) => page.locator(`#ct-doc [data-field="${field}"]`);

test("a new contract says what the newest proposal says, and one name stands everywhere", async () => {
  const blocks = [ppBlock("pklook"), ppBlock("magazine")];
  await office.control.seed("proposals", [
    newProposal({ id: "price", crm: "rudam", brand: "루담", blocks, pkgDis: 0, commerce: ["full"] }),
  ]);
  const page = await sitDown(HARIN, "off");
  // Agreed on while this page was open.
  await office.control.requestAs(HARIN, "PATCH", "/records/proposals/price", { pkgDis: 850_000 });
  await page.fill("#cp-q", "김루");
  await page.getByRole("button", { name: /^루담/ }).click();
  await press(page, "만들기");
  await told(page, "루담 계약서를 만들었어요");
  const paper = page.locator("#ct-doc");
  const sold = "포켓룩 메인 콘텐츠 · V·MAGAZINE 캐러셀 · 풀패키지 확장";
  for (const text of [sold, "금액 : 7,650,000원 (부가세 제외)"])
    expect(await paper.innerText()).toContain(text);
  const panel = await page.innerText(".panel");
  expect(panel).toMatch(/금액 미정\s+풀패키지 확장\s+제안서에는 있고/);
  expect(panel).toContain("「우리 …」 칸은 여기서 채울 수 없어요");

  await place(page, "company.party").click();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("주식회사 루담");
  expect(await paper.innerText()).toMatch(/^\[주식회사 루담\] PPL 광고 계약서\s+주식회사 루담\(이하/);
  const saved = () =>
    expect.poll(async () => (await office.records("contracts")).find(({ crm }) => crm === "rudam"));
  await saved().toMatchObject({ company: "주식회사 루담" });
  await place(page, "product.0").click();
  // The question below stops the page: an answer that is on its way would hold up what comes after it.
  await expect.poll(() => asksAtClosing(page)).toBe(false);
  await page.keyboard.insertText("여름 파우치");
  // Closed at once, with the caret there still: the window asks, and the text arrives meanwhile.
  const question = page.waitForEvent("dialog");
  void page.close({ runBeforeUnload: true });
  const asked = await question;
  await saved().toMatchObject({ product: "여름 파우치", company: "주식회사 루담" });

  await asked.accept();
  const next = await sitDown(HARIN, "off");
  // A colleague takes the discount back, and the contract still has it.
  await office.control.requestAs(HARIN, "PATCH", "/records/proposals/price", { pkgDis: 0 });
  await next.getByRole("button", { name: /^루담.*계약서 1건/ }).click();
  expect(await next.innerText("#ct-doc")).toContain("여름 파우치");
  await expect
    .poll(() => next.innerText(".panel"))
    .toMatch(/7,650,000원 \+ 부가세\s+제안서 금액\s+8,500,000원/);
  await told(next, "있던 계약서를 열었어요 — 새 계약서는 광고주 카드에서 만들 수 있어요");
});

test("what is written while a colleague deletes the contract lies in the trash", async () => {
  await give("going");
  const page = await open("going");
  // Nothing is drawn as long as the button is down: the field is still there when its contract has gone.
  await place(page, "product.0").hover();
  await page.mouse.down();
  await office.control.requestAs(HARIN, "DELETE", "/records/contracts/going");
  await page.waitForFunction(() => {
    const { OS } = globalThis as unknown as Outside;
    return !OS.DB.contracts.some(({ id }) => id === "going");
  });
  await page.keyboard.type("가을 파우치");
  await page.mouse.up();
  await page.getByText("쓰시던 내용은 잃어버리지 않게 휴지통에 넣어 두었습니다.").waitFor();
  expect(await page.evaluate(() => localStorage.getItem("kvos_trash_v1"))).toContain("가을 파우치");
});

test("the first contract of a day waits for the proposals, which come last, and is the only one", async () => {
  await office.control.seed("crm", [{ id: "early", brand: "이른아침", owner: HARIN }]);
  const blocks = [ppBlock("pklook")];
  await office.control.seed("proposals", [newProposal({ crm: "early", brand: "이른아침", blocks })]);
  const page = await sitDown();
  const colleague = await sitDown(HARIN, "off");
  await office.control.disturb({ path: "/records/proposals", method: "GET", delay: 3000 });
  await page.reload();
  await page.getByRole("button", { name: /^이른아침/ }).click();
  await press(page, "만들기");
  await told(page, "이른아침 계약서를 만들었어요");
  expect(await page.innerText("#ct-doc")).toContain("금액 : 5,000,000원");
  await colleague.getByRole("button", { name: /^이른아침/ }).click();
  await colleague.locator("#ct-doc").getByText("5,000,000").waitFor();
});

test("whoever goes on while colleagues' contracts are looked through is asked nothing there", async () => {
  await office.control.seed("crm", [{ id: "passing", brand: "지나는길", owner: HARIN }]);
  const page = await sitDown(HARIN, "off");
  await office.control.disturb({ path: "/records/contracts", method: "GET", delay: 600 });
  const looked = page.waitForResponse(/\/records\/contracts/);
  await page.getByRole("button", { name: /^지나는길/ }).click();
  await page.click('[data-route="crm"]');
  await looked;
  await page.waitForTimeout(300);
  expect(await page.getByRole("alertdialog").count()).toBe(0);
});

test("programmes bring their price, and an amount that was agreed outlasts them", async () => {
  await give("price");
  const page = await open("price");
  const sheet = page.getByRole("dialog", { name: "프로그램 고르기" });
  const choose = async () => {
    await page.locator("#ct-doc").getByRole("button").first().press("Enter");
    await sheet.waitFor();
  };
  await choose();
  for (const name of [/^인플루언서 지정/, /^PR · 퍼스널 브랜딩/])
    await sheet.getByRole("checkbox", { name }).check();
  expect(await sheet.locator("#ct-sum").innerText()).toMatch(
    /상품 2개 합계\s+3,000,000원\s+묶음 할인 10%\s+-300,000원\s+계약 금액\s+2,700,000원/,
  );
  await sheet.getByLabel("계약 금액").fill("2,500,000");
  await press(page, "계약서에 넣기");
  await told(page, "프로그램을 넣었어요");
  await choose();
  expect(await sheet.getByRole("checkbox", { name: /^PR · / }).isChecked()).toBe(true);
  await sheet.getByLabel("직접 적기", { exact: true }).fill("팝업 행사·전단");
  await press(page, "계약서에 넣기");
  await press(page, "목록에 저장");
  await told(page, "목록에 저장했어요");
  expect(await stored("price")).toMatchObject({
    amount: 2_500_000,
    program: "PR · 퍼스널 브랜딩 · 인플루언서 지정 · 팝업 행사 · 전단",
  });
  expect(await page.locator(".panel").innerText()).toMatch(/전단\s+우리가 저장한 것/);

  // What is chosen and typed by then outlasts the clearing of the list.
  await choose();
  await sheet.getByRole("checkbox", { name: /^외부 카드뉴스/ }).check();
  await sheet.getByLabel("계약 금액").fill("1,234,000");
  await press(page, "팝업 행사 지우기");
  await page.getByRole("alertdialog").getByRole("button", { name: "지우기" }).click();
  await button(page, "팝업 행사 지우기").waitFor({ state: "detached" });
  expect(await sheet.getByRole("checkbox", { name: /^외부 카드뉴스/ }).isChecked()).toBe(true);
  expect(await sheet.getByLabel("계약 금액").inputValue()).toBe("1,234,000");
  expect(await sheet.getByLabel("직접 적기", { exact: true }).inputValue()).toBe("팝업 행사");

  // Whoever has gone on by then is not asked about the list.
  await office.control.disturb({ path: "/records/contracts/price", method: "PATCH", delay: 500 });
  await press(page, "계약서에 넣기");
  await page.keyboard.press("Escape");
  await told(page, "프로그램을 넣었어요");
  expect(await page.getByRole("alertdialog").count()).toBe(0);

  // No record holds such a number, and the server would take nothing of the contract any more.
  await press(page, "문구 설정");
  const months = page.getByLabel("콘텐츠 유지기간 (개월)");
  await months.fill("61127110222542588404");
  await press(page, "저장");
  await page.waitForSelector("[name=keepMonths]:focus");
  await months.fill("72");
  await press(page, "저장");
  await told(page, "저장했어요");
  expect(await stored("price")).toMatchObject({ amount: 1_234_000, keepMonths: 72, signDate: null });
});

test("an agreed amount stays when another programme comes and goes, and the sheet says how it comes about", async () => {
  await give("agreed", { program: "포켓룩 메인 콘텐츠", amount: 4_000_000 });
  const page = await open("agreed");
  const sheet = page.getByRole("dialog", { name: "프로그램 고르기" });
  const magazine = sheet.getByRole("checkbox", { name: /^V·MAGAZINE/ });
  const putIn = async (amount: number) => {
    await press(page, "계약서에 넣기");
    await expect.poll(async () => (await stored("agreed"))?.amount).toBe(amount);
    await page.click("#ct-programmes");
  };
  await page.click("#ct-programmes");
  await magazine.check();
  expect(await sheet.locator("#ct-sum").innerText()).toMatch(
    /묶음 할인 10%\s+-850,000원\s+이미 정한 금액과의 차이\s+-1,000,000원\s+계약 금액\s+6,650,000원/,
  );
  await putIn(6_650_000);
  await magazine.uncheck();
  expect(await sheet.locator("#ct-sum").innerText()).toMatch(/^이미 정한 금액과의 차이\s+-1,000,000원$/);
  await putIn(4_000_000);
  // A colleague agrees on less while the sheet is open.
  await magazine.check();
  await office.control.requestAs(HARIN, "PATCH", "/records/contracts/agreed", { amount: 3_500_000 });
  await expect.poll(() => page.innerText(".panel")).toContain("3,500,000원 + 부가세");
  await press(page, "계약서에 넣기");
  await told(page, "그 사이 금액이 바뀌었어요");
  await putIn(6_150_000);
  // The field alone says what the contract will, once somebody has typed there.
  await sheet.getByLabel("계약 금액").fill("6,000,000");
  expect(await sheet.locator("#ct-sum").innerText()).not.toContain("계약 금액");
  await putIn(6_000_000);
});

test("two films of one kind stay two when another programme is added", async () => {
  await give("twice", { program: "인플루언서 지정 · 인플루언서 지정", amount: 1_800_000 });
  const page = await open("twice");
  await page.locator("#ct-doc").getByRole("button", { name: "인플루언서 지정" }).first().press("Enter");
  const sheet = page.getByRole("dialog", { name: "프로그램 고르기" });
  await sheet.getByRole("checkbox", { name: /^PR · / }).check();
  await press(page, "계약서에 넣기");
  await told(page, "프로그램을 넣었어요");
  expect(await stored("twice")).toMatchObject({
    program: "PR · 퍼스널 브랜딩 · 인플루언서 지정 · 인플루언서 지정",
    amount: 3_400_000,
  });
});

test("the list of a place opens where there is room, and keeps what was typed by hand", async () => {
  await give("length", { len: "2분 30초", amount: 1 });
  const page = await open("length");
  const length = place(page, "len.0");
  await length.evaluate((field) => field.scrollIntoView({ block: "end" }));
  await length.click();
  const list = page.locator("#ctf-pop");
  const [above, below] = [await list.boundingBox(), await length.boundingBox()];
  expect((above?.y ?? 0) + (above?.height ?? 0)).toBeLessThan(below?.y ?? 0);
  expect(await list.getByRole("button").first().innerText()).toBe("2분 30초");
  await list.getByRole("button").first().click();
  await place(page, "revisions.0").focus();
  await page.keyboard.press("ArrowDown");
  await list.getByRole("button", { name: "5회" }).press("Enter");
  await expect.poll(() => stored("length")).toMatchObject({ len: "2분 30초", revisions: 5 });
  await list.waitFor({ state: "hidden" });
  await place(page, "amount.0").fill("1,500,000원");
  await page.keyboard.press("Enter");
  await expect.poll(async () => (await stored("length"))?.amount).toBe(1_500_000);
  expect(await page.locator(".panel").innerText()).toContain("1,500,000원");
  await place(page, "amount.0").fill("10%");
  await page.keyboard.press("Enter");
  await page.getByRole("alert").getByText("「10%」 — 금액으로 읽지 못해").waitFor();
  await expect.poll(() => place(page, "amount.0").innerText()).toBe("1,500,000");
});

const NUMBER = "해당 없음 (사업자 · 123-45-67890)";

test("a performer's real numbers are in the printed paper alone, which only PMs can reach", async () => {
  const { body } = ctCastBizBody(CT_CAST_SEED);
  await office.control.seed("ctTemplates", [
    {
      id: "biz",
      name: CT_CAST_BIZ_TPL_NAME,
      body: `${body}<img src=x onerror="stolen=1">`,
      status: "ready",
      by: DOYUN,
    },
  ]);
  const bank = { bankName: "새은행", bankMask: "110-***-****19" };
  await office.control.seed("influencers", [
    {
      id: "sori",
      name: "한소리",
      payeeType: "business",
      bizNum: "1234567890",
      rrnMask: "900101-2******",
      phone: "01012345678",
      address: "새집",
      ...bank,
    },
  ]);
  await give("cast", {
    company: "한소리",
    tpl: "biz",
    bizNum: NUMBER,
    guide: "옛은행 110-***-****19",
    amount: 1,
    usp: "옛집",
    channels: "유튜브",
  });
  const page = await open("cast");
  // The fee never follows from what advertisers pay.
  await press(page, "프로그램 고치기");
  expect(await page.getByLabel("자동으로 채우기").count()).toBe(0);
  await press(page, "취소");
  const print = button(page, "PDF 만들기");
  const lacks = "빈 칸이 있어요: 프로그램명, 노출 제품 (PPL), 촬영 장소";
  // In an ordinary browser, a window has to do.
  await print.click();
  await told(page, `인쇄 창에서 "PDF 로 저장"을 골라주세요 · ${lacks}`);
  const printed = await withPrinter(page);

  await office.control.disturb({ path: "/payout-reveal", status: 503, times: 9 });
  await print.click();
  await told(page, "주민번호·계좌 원본을 받지 못했어요 — ");
  await office.control.calm();
  expect([printed.html, await office.records("files")]).toEqual(["", []]);

  for (const time of ["first", "second"]) {
    const download = page.waitForEvent("download");
    await print.click();
    expect((await download).suggestedFilename(), time).toMatch(/^루담_출연계약서_\d{8}\.pdf$/);
    await told(page, `PDF 를 만들고 파일함(PM 전용)에 넣었어요 · ${lacks}`);
    await told(page, "제품 수령 주소가 인플루언서 명부와 달라요");
    await print.waitFor();
  }
  const paper = await page.evaluate(
    (html) => new DOMParser().parseFromString(html, "text/html").querySelector("#ct-doc")?.textContent,
    printed.html,
  );
  expect(paper).toMatch(/새은행 110-\d{3}-\d{4}19/);
  for (const text of [NUMBER, "1 (부가세 별도)"]) expect(paper).toContain(text);
  expect(paper).not.toMatch(/900101|\*/);
  expect(printed.html).not.toContain("onerror");
  expect(await page.innerText("#ct-doc")).toContain("옛은행 110-***-****19");
  expect(await page.evaluate(() => "stolen" in globalThis)).toBe(false);

  const files = await office.records("files");
  expect(files).toMatchObject([{ doc: "contract", contract: "cast", pmOnly: true }]);
  expect(JSON.stringify(await office.records("contracts"))).not.toMatch(/110-\d{3}/);
  const ask = (path: string) => office.control.requestAs(DOYUN, "GET", path);
  expect((await ask("/records/files")).body.items).toEqual([]);
  expect((await ask(`/objects/${files[0]?.path}/download`)).status).toBe(404);
});

test("a signed contract takes no letter until a PM voids it, and each print of it is filed beside the last", async () => {
  await give("signed", { status: "signed", program: "포켓룩 메인 콘텐츠" });
  const page = await open("signed", DOYUN);
  await withPrinter(page);
  expect(await page.locator("#ct-doc :is([contenteditable], [role=button])").count()).toBe(0);
  expect(await page.innerText(".docbar")).toContain("PM에게 무효화를 요청하세요");
  await press(page, "PDF 만들기");
  await told(page, "PDF 를 만들고 파일함(PM 전용)에 넣었어요 · 빈 칸이 있어요: 광고 대상, ");
  // Among them is what the company has not filled in about itself.
  await told(page, "외 15칸");
  expect(await page.locator(".fail").isVisible()).toBe(false);
  const paths = async () =>
    (await office.records("files")).filter(({ contract }) => contract === "signed").map(({ path }) => path);
  const [signed] = await paths();
  const pm = await open("signed");
  await withPrinter(pm);
  const print = async (count: number) => {
    await press(pm, "PDF 만들기");
    await expect.poll(paths).toHaveLength(count);
    await button(pm, "PDF 만들기").waitFor();
  };
  await print(2);
  await office.control.requestAs(HARIN, "PATCH", "/records/contracts/signed", { status: "void" });
  await button(pm, "지우기").waitFor();
  await print(3);
  expect(await paths()).toContain(signed);
});

test("what a machine has read holds up the PDF until somebody has compared it", async () => {
  await give("read", { company: "주식회사 루담", ceo: "한여름", bizFrom: "ocr" });
  const page = await open("read");
  const unsure = page.locator("#ct-doc .unsure");
  expect(await unsure.allInnerTexts()).toEqual(["주식회사 루담", "", "", "한여름"]);
  await office.control.requestAs(HARIN, "PATCH", "/records/contracts/read", { body: CT_SEED });
  await expect
    .poll(() => unsure.allInnerTexts())
    .toEqual(["주식회사 루담", "광고주 주소", "광고주 사업자등록번호", "한여름"]);
  expect(await button(page, "PDF 만들기").isDisabled()).toBe(true);
  await press(page, "사업자등록증 열기");
  await told(page, "사업자등록증 파일을 찾을 수 없어요");
  await press(page, "네 칸을 원본과 대조했습니다");
  expect(await page.innerText(".ask-b")).toContain("주소 : (비어 있음)");
  await press(page, "대조했습니다");
  await told(page, "확인했어요 — 이제 PDF 를 만들 수 있어요");
  expect(await stored("read")).toMatchObject({ status: "confirmed", confirmedBy: HARIN });
  expect(await unsure.count()).toBe(0);
});
