import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { ERROR_CODES, errorEnvelope, type Rate } from "../contracts";
import { button, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { withPrinter } from "./printer";
import { HARIN, harin } from "./small-company";

const GARAM = "100002";
const DOYUN = "100003";

const figure = (lab: string, num: string, unit: string) => ({ lab, num, unit });
const DECK = {
  brand: { name: "KOVARIN" },
  stats: {
    lead: "",
    items: [figure("누적 콘텐츠", "18", "편"), figure("누적 조회", "5", "억"), figure("브랜드", "7", "곳")],
  },
  channelRates: { rows: [{ name: "동네 맛 지도", followers: "23.4만", ratio: "", price: "", thumb: "O" }] },
};

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    harin,
    { id: GARAM, name: "윤가람", perm: "pm", workEmail: "garam@kovarin.example" },
    { id: DOYUN, name: "서도윤", perm: "member", workEmail: "doyun@kovarin.example", menus: ["prop"] },
  ]);
});
beforeEach(async () => {
  const old = await office.records("rates");
  for (const { id } of old) await office.control.requestAs(HARIN, "DELETE", `/records/rates/${id}`);
  const rate = (id: string, ord: number, more: Partial<Rate>) => ({
    ...{ id, ord, group: "채널 광고", spec: "", note: "", bm: "channel", kind: "program", parent: null },
    ...{ item: id, price: 5_000_000, ...more },
  });
  await office.control.seed("rates", [
    rate("look", 1, { item: "벤타 포켓룩" }),
    rate("battle", 2, { item: "화장 전후", price: 12_345_678 }),
    rate("extra", 3, { item: "벤타 공동구매", kind: "addon", parent: "look", price: 0 }),
  ]);
  await office.control.requestAs(HARIN, "PUT", "/metadata/deck", { value: DECK });
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(person = HARIN, tab = "rates"): Promise<Page> {
  const { page } = await office.open(person, { at: "master" });
  await page.click(`#md-tab-${tab}`);
  return page;
}
const row = (page: Page, id: string) => page.locator(`#md-rates tr[data-id="${id}"]`);
const cell = (page: Page, id: string, field: string) => row(page, id).locator(`[data-field=${field}]`);
const items = (page: Page) =>
  page
    .locator("#md-rates [data-field=item]")
    .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value));
const stored = async (id: string) => (await office.records("rates")).find((one) => one.id === id);

test("prices are corrected in their cells, the search stays, and the order outlasts a reload", async () => {
  const page = await sitDown();
  const order = ["벤타 포켓룩", "벤타 공동구매", "화장 전후"];
  expect(await items(page)).toEqual(order);
  await page.fill("#md-search", "벤타");
  await expect.poll(() => items(page)).toEqual(order.slice(0, 2));
  await cell(page, "look", "price").fill("1,500000");
  expect(await row(page, "look").textContent()).toContain("1,500,000원");
  await page.keyboard.press("Tab");
  await page.keyboard.type("메모");
  // The first press asks, though the cell is only being left by it.
  await row(page, "extra").hover();
  await row(page, "extra").getByRole("button", { name: "벤타 공동구매 삭제" }).click();
  await page.getByText("“벤타 공동구매” 상품을 삭제할까요?").waitFor();
  await press(page, "취소");
  await expect.poll(() => stored("look")).toMatchObject({ price: 1_500_000, note: "메모" });
  expect(await cell(page, "look", "price").inputValue()).toBe("1500000");
  await cell(page, "extra", "parent").selectOption("");
  await expect.poll(() => stored("extra")).toMatchObject({ parent: null });
  const saving = () => page.textContent("#md-saving");
  await expect.poll(saving).toBe("변경사항 자동 저장");
  // A letter taken back is sent as well, and leaves no save behind that never ends.
  await cell(page, "look", "spec").press("x");
  await page.keyboard.press("Backspace");
  await page.keyboard.press("Tab");
  await page.waitForTimeout(1_500);
  expect(await saving()).toBe("변경사항 자동 저장");
  expect(await items(page)).toEqual(order.slice(0, 2));
  await page.reload();
  await page.click('[data-route="master"]');
  await expect.poll(() => items(page)).toEqual(["벤타 포켓룩", "화장 전후", "벤타 공동구매"]);
});

test("a product that the server keeps stands in its place again, and a new one is written at once", async () => {
  const page = await sitDown();
  const body = { error: { code: "forbidden", message: "no" } };
  await office.control.disturb({ path: "/records/rates/look", method: "DELETE", status: 403, body });
  await row(page, "look").hover();
  await row(page, "look").getByRole("button", { name: "벤타 포켓룩 삭제" }).click();
  await press(page, "삭제");
  await told(page, "서버가 받지 않아 지우지 못했어요");
  await expect.poll(async () => (await items(page))[0]).toBe("벤타 포켓룩");
  await page.fill("#md-search", "화장");
  await row(page, "battle").hover();
  await row(page, "battle").getByRole("button", { name: "화장 전후 삭제" }).click();
  await page.getByText("제안서와 판매 플랜에는 기본가 500만원으로 나갑니다.").waitFor();
  await press(page, "취소");
  await press(page, "상품 추가");
  await page.keyboard.type("새 상품");
  await page.keyboard.press("Tab");
  await expect
    .poll(async () => (await office.records("rates")).find(({ item }) => item === "새 상품"))
    .toMatchObject({ group: "채널 광고", bm: "channel", kind: "program", ord: 4, price: 0 });
});

test("prices are typed as people write them, and customers read them in 10,000 won", async () => {
  const page = await sitDown();
  await cell(page, "look", "item").fill("벤타 룩");
  await cell(page, "extra", "price").fill("500만원");
  await row(page, "extra").getByText("벤타 룩에 붙음").waitFor();
  await cell(page, "look", "price").fill("5%");
  await page.keyboard.press("Tab");
  await page.getByRole("alert").getByText("「5%」 — 금액으로 읽지 못해 그대로 뒀어요").waitFor();
  expect(await cell(page, "look", "price").inputValue()).toBe("5000000");
  await expect.poll(() => stored("extra")).toMatchObject({ price: 5_000_000 });
  expect(await stored("look")).toMatchObject({ price: 5_000_000 });
  const printed = await withPrinter(page);
  const download = page.waitForEvent("download");
  await press(page, "PDF로 내보내기");
  expect((await download).suggestedFilename()).toMatch(/단가표_\d{8}\.pdf$/);
  for (const text of ["1,235만원", "VAT 별도", '<h2 class="doc-s">채널 광고</h2>'])
    expect(printed.html).toContain(text);
  expect(printed.html.match(/\b500만원/g)).toHaveLength(2);
});

test("a table pasted from a spreadsheet takes the place of the old one, which comes back from the trash", async () => {
  const { page } = await office.open(HARIN, { at: "prop" });
  await press(page, "단가표");
  const first = page.locator("#rate-lines [data-field=price]").first();
  await first.fill("1");
  await page.locator("#rate-lines [data-a=delete]").last().click({ force: true });
  await press(page, "닫기");
  await press(page, "저장하지 않고 닫기");
  await press(page, "단가표");
  expect([await first.inputValue(), await page.locator("#rate-lines tr").count()]).toEqual(["5,000,000", 3]);
  await first.fill("4,500,000원");
  await page.locator("#rate-lines [data-a=delete]").last().click({ force: true });
  await press(page, "저장");
  const question = page.locator(".ask.on");
  expect(await question.innerText()).toContain("되돌릴 수 없어요.");
  await question.getByRole("button", { name: "삭제" }).click();
  await told(page, "단가표를 저장했어요");
  expect((await office.records("rates")).map(({ id, price }) => [id, price]).sort()).toEqual([
    ["battle", 12_345_678],
    ["look", 4_500_000],
  ]);

  await press(page, "단가표");
  await press(page, "엑셀 · CSV 붙여넣기");
  await page.fill(
    "[name=lines]",
    "\t포켓룩\t영상 1편, 사진 3장, 원본\t4,000,000\n제휴 채널\t카드뉴스\t\t35만원",
  );
  // A single line that the server does not take, and everybody keeps the list as it is.
  const before = (await office.records("rates")).map(({ id }) => id).sort();
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/rates", method: "POST", status: 403, body });
  await press(page, "불러오기");
  await told(page, "서버가 받지 않아 불러오지 못했어요");
  expect((await office.records("rates")).map(({ id }) => id).sort()).toEqual(before);
  await press(page, "불러오기");
  await told(page, "2개 상품을 불러왔어요");
  const pasted = await office.records("rates");
  expect(pasted.toSorted((a, b) => a.ord - b.ord)).toMatchObject([
    { group: "기타", item: "포켓룩", spec: "영상 1편, 사진 3장, 원본", price: 4_000_000 },
    { group: "제휴 채널", item: "카드뉴스", spec: "", price: 350_000 },
  ]);
  await page.evaluate(() => {
    const { __trashList, __trashRestore } = globalThis as unknown as Outside;
    return __trashRestore(__trashList()[0]?.id ?? "");
  });
  await expect.poll(async () => (await office.records("rates")).length).toBe(4);
});

test("a new list that is refused goes with what was written into it, and the trash has it", async () => {
  const page = await sitDown();
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/rates", method: "POST", status: 403, body, delay: 1500 });
  await press(page, "마스터에서 채우기");
  await press(page, "채우기");
  const fresh = page.locator("#md-rates tr[data-id]:not([data-id=look], [data-id=battle], [data-id=extra])");
  await fresh.last().locator("[data-field=note]").fill("적던 말");
  await told(page, "서버가 받지 않아 채우지 못했어요");
  expect((await office.records("rates")).map(({ id }) => id).sort()).toEqual(["battle", "extra", "look"]);
  expect(await page.evaluate(() => localStorage.getItem("kvos_trash_v1"))).toContain("적던 말");
});

test("whoever goes on to another screen hears there that an amount could not be read", async () => {
  const page = await sitDown();
  await cell(page, "look", "price").fill("1억5");
  await page.click("#nav [data-route=tasks]");
  await told(page, "「1억5」 — 금액으로 읽지 못해 그대로 뒀어요");
  expect(await stored("look")).toMatchObject({ price: 5_000_000 });
});

test("a member reads the price list and takes it out, and is offered nothing to change", async () => {
  const { page } = await office.open(DOYUN, { at: "prop" });
  await press(page, "단가표");
  const sheet = page.locator("#modal-in");
  expect(await sheet.textContent()).toContain("12,345,678");
  expect(await sheet.locator("input, select").count()).toBe(0);
  expect(await sheet.getByRole("button").allTextContents()).toEqual(["CSV 내려받기", "닫기"]);
  const download = page.waitForEvent("download");
  await page.click("#rate-exp");
  await download;
  expect(await page.locator(".fail.on").count()).toBe(0);
});

test("a page from before takes back nothing that a colleague has changed in the introduction", async () => {
  const [harin, garam] = [await sitDown(HARIN, "stats"), await sitDown(GARAM, "stats")];
  const field = (page: Page, at: number, name: string) =>
    page.locator(`[data-deck] [data-field=${name}]`).nth(at);
  const onServer = async () => (await office.control.requestAs(HARIN, "GET", "/metadata/deck")).body.value;
  await field(harin, 0, "num").fill("21");
  await harin.keyboard.press("Tab");
  await expect.poll(async () => (await onServer()).stats.items[0].num).toBe("21");
  await harin.locator("[data-deck] > li").nth(1).hover();
  await press(harin, "누적 조회 삭제");
  await press(harin, "삭제");
  await told(harin, "핵심 수치를 삭제했어요");

  await field(garam, 2, "lab").fill("함께한 브랜드 ");
  await garam.keyboard.press("Tab");
  const now = [figure("누적 콘텐츠", "21", "편"), figure("함께한 브랜드", "7", "곳")];
  await expect.poll(async () => (await onServer()).stats.items).toEqual(now);
  await expect.poll(() => field(garam, 0, "num").inputValue()).toBe("21");

  // Out of reach, the change stays on this device and goes with the next one.
  await office.control.disturb({ path: "/metadata/deck", status: 503, times: 99 });
  await press(garam, "수치 추가");
  await garam.keyboard.type("9");
  await garam.keyboard.press("Tab");
  await expect.poll(() => garam.textContent("#md-saving")).toContain("서버가 받지 않았어요");
  await garam.reload();
  await garam.click('[data-route="master"]');
  await garam.click("#md-tab-stats");
  await expect.poll(() => field(garam, 2, "num").inputValue()).toBe("9");
  expect(await garam.textContent("#md-saving")).toContain("다른 사람 화면에는 아직 안 보입니다");
  await office.control.calm();
  await field(garam, 2, "unit").fill("명");
  await garam.keyboard.press("Tab");
  await expect.poll(async () => (await onServer()).stats.items).toEqual([...now, figure("", "9", "명")]);
  await expect.poll(() => garam.textContent("#md-saving")).toBe("변경사항 자동 저장");
});

test("a price that the server has not taken waits for its writer, whoever sits there meanwhile", async () => {
  const desk = await office.open(HARIN, { at: "master" });
  const { page } = desk;
  const field = page.locator("[data-deck] [data-field=num]").first();
  const openFigures = async () => {
    await page.click('[data-route="master"]');
    await page.click("#md-tab-stats");
  };
  const write = async (text: string, then: string) => {
    await field.fill(text);
    await page.keyboard.press("Tab");
    await expect.poll(() => page.textContent("#md-saving")).toContain(then);
  };
  const signOut = async () => {
    await page.click("#more-btn");
    await page.click("#logout-btn");
  };
  const signIn = async (email: string, name: string) => {
    desk.account = email;
    await page.getByText("로그인 전").waitFor();
    await page.click("#google-login-btn");
    await page.locator("#app.on #me-name", { hasText: name }).waitFor();
    await openFigures();
  };
  const sentBy = async () =>
    (await office.control.requests()).flatMap(({ method, path, staffId }) =>
      method === "PUT" && path.endsWith("/metadata/deck") ? staffId : [],
    );

  await openFigures();
  await write("20", "변경사항 자동 저장");
  await office.control.disturb({ path: "/metadata/deck", status: 503, times: 99 });
  await write("21", "아직 안 보입니다");
  await signOut();
  const question = page.locator(".ask.on");
  await question.getByText("1가지가 아직 서버에 안 올라갔어요").waitFor();
  // Nothing is lost by leaving.
  expect(await question.innerText()).not.toContain("사라집니다");
  await page.getByRole("button", { name: "그래도 나가기" }).click();

  // The server still cannot be asked for the introduction, and this computer's copy stands in.
  await signIn("garam@kovarin.example", "윤가람");
  await expect.poll(() => field.inputValue()).toBe("20");
  await office.control.calm();
  await office.control.clearRequests();
  await page.locator("[data-deck] [data-field=unit]").first().fill("건");
  await page.keyboard.press("Tab");
  await expect.poll(sentBy).toEqual([GARAM]);
  await signOut();

  await signIn(harin.workEmail ?? "", harin.name ?? "");
  await expect.poll(sentBy).toEqual([GARAM, HARIN]);
  await expect.poll(() => field.inputValue()).toBe("21");
  const { value } = (await office.control.requestAs(HARIN, "GET", "/metadata/deck")).body;
  expect(value.stats.items[0]).toEqual(figure("누적 콘텐츠", "21", "건"));
});

test("a mail template takes its placeholders where the caret is, and is kept until it has a name", async () => {
  const page = await sitDown(HARIN, "templates");
  await button(page, "템플릿 추가").last().click();
  await page.waitForSelector("[name=name]:focus");
  await page.fill("[name=body]", "본문");
  await page.fill("[name=subject]", "안녕하세요 님");
  for (let step = 0; step < 2; step++) await page.keyboard.press("ArrowLeft");
  await page.getByRole("button", { name: /^브랜드명/ }).click();
  // Tab has marked the whole subject, which stays.
  await page.press("[name=when]", "Tab");
  await page.getByRole("button", { name: /^서명/ }).click();
  // Marked by hand it gives way, and one key brings it back.
  await page.press("[name=subject]", "Control+a");
  await page.getByRole("button", { name: /^기준월/ }).click();
  expect(await page.inputValue("[name=subject]")).toBe("{{month}}");
  await page.keyboard.press("Control+z");
  await page.fill("[name=days]", "75");
  await press(page, "저장");
  await told(page, "템플릿 이름을 적어주세요");
  await page.keyboard.type("우리 글");
  await page.keyboard.press("Enter");
  await told(page, "템플릿을 만들었어요");
  const [template] = await office.records("templates");
  expect(template).toMatchObject({
    name: "우리 글",
    subject: "안녕하세요{{brand}} 님{{signature}}",
    followUpDays: 60,
    prices: false,
  });
  expect(await page.locator(".md-card").textContent()).toContain("후속 60일");
  // Nobody has been in the text yet.
  await page.getByRole("button", { name: "우리 글 고치기" }).click();
  await page.getByRole("button", { name: /^서명/ }).click();
  expect(await page.inputValue("[name=body]")).toBe("본문{{signature}}");
});
