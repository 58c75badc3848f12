import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { PageRecords } from "../contracts";
import { crmCodec } from "../contracts/kinds/crm";
import { told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

const MANY = 2000;
/** Enough to be under way for a while. */
const SOME = 100;
/** As many of them carry the name that is searched for. */
const PICKED = 300;

let office: Workplace;
const isPicked = (at: number): boolean => at < PICKED;
beforeAll(async () => {
  office = await startWorkplace([harin, { ...doyun, perm: "lead" }]);
  await office.control.seed("crm", [
    { id: "boram", brand: "보람상점", email: "hello@boram.example", owner: HARIN, stage: "contacted" },
    ...Array.from({ length: MANY - 1 }, (_, at) => ({
      id: `brand-${at}`,
      brand: `${isPicked(at) ? "겨울눈" : "여름비"} ${at}`,
      email: `hello@brand-${at}.example`,
      owner: HARIN,
    })),
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(person = HARIN, shown: "grid" | "list" | "table" = "table"): Promise<Page> {
  const { page } = await office.open(person, { storage: { kvos_realtime: "on" }, at: "crm" });
  await page.click(`#crm-view-${shown}`);
  return page;
}

/** More than the server tells at once. */
async function allOf(): Promise<PageRecords["crm"][]> {
  const items: PageRecords["crm"][] = [];
  let cursor = "";
  do {
    const { body } = await office.control.requestAs(HARIN, "GET", `/records/crm?limit=1000${cursor}`);
    items.push(...body.items.map(crmCodec.toLegacy));
    cursor = body.nextCursor ? `&cursor=${body.nextCursor}` : "";
  } while (cursor);
  return items;
}
const cell = (page: Page, id: string, field: string) =>
  page.locator(`tr[data-id="${id}"] [data-field=${field}]`);
const inUse = (page: Page) =>
  page.evaluate(() => {
    const field = document.activeElement as HTMLInputElement;
    return [field.dataset.field, field.value];
  });

async function search(page: Page, words: string, found: number): Promise<void> {
  await page.fill("#crm-q", words);
  // "2001건" ends in "1건" as well.
  await page.getByText(`${found}건`, { exact: true }).first().waitFor();
}

test("an amount typed by one and an owner chosen by another both stay", async () => {
  const [mine, theirs] = [await sitDown(), await sitDown(DOYUN)];
  for (const page of [mine, theirs]) await search(page, "보람상점", 1);
  await cell(mine, "boram", "budget").click();
  await mine.keyboard.type("1.5억");
  await cell(theirs, "boram", "owner").click();
  await cell(theirs, "boram", "owner").getByRole("option", { name: "서도윤" }).click();
  await mine.keyboard.press("Tab");
  expect(await cell(mine, "boram", "budget").inputValue()).toBe("150,000,000");
  await expect
    .poll(async () => (await allOf()).find(({ id }) => id === "boram"))
    .toMatchObject({ budget: 150_000_000, owner: DOYUN });
  for (const page of [mine, theirs]) {
    await page.reload();
    await page.click('[data-route="crm"]');
    await search(page, "보람상점 서도윤", 1);
    await page.getByText("집행 1.5억원").waitFor();
  }
});

test("a new line has the caret among thousands, and the Enter that ends a syllable stays there", async () => {
  const page = await sitDown();
  await page.dblclick("#ct-add");
  expect(await inUse(page)).toEqual(["brand", ""]);
  const keyboard = await page.context().newCDPSession(page);
  await page.keyboard.insertText("새봄식");
  await keyboard.send("Input.imeSetComposition", { text: "탁", selectionStart: 1, selectionEnd: 1 });
  const enter = { key: "Enter", code: "Enter", windowsVirtualKeyCode: 229 };
  await keyboard.send("Input.dispatchKeyEvent", { type: "rawKeyDown", ...enter });
  await keyboard.send("Input.insertText", { text: "탁" });
  expect(await inUse(page)).toEqual(["brand", "새봄식탁"]);
  await page.keyboard.press("Tab");
  await page.keyboard.press("Tab");
  // Past the last line, Enter begins the next one with its name.
  await page.keyboard.press("Enter");
  expect(await inUse(page)).toEqual(["brand", ""]);
  const made = async () =>
    (await allOf()).flatMap(({ brand }) => (!brand || brand === "새봄식탁" ? brand : []));
  await expect.poll(async () => (await made()).sort()).toEqual(["", "새봄식탁"]);
});

test("in a small window amounts stay whole, and above thousands of lines a bar leads to the notes", async () => {
  const page = await sitDown();
  await page.setViewportSize({ width: 1280, height: 720 });
  const isWhole = (of: string) =>
    page
      .locator(of)
      .first()
      .evaluate((place) => {
        const { left, right, bottom } = place.getBoundingClientRect();
        return [left + 2, right - 2].every((x) => place.contains(document.elementFromPoint(x, bottom - 1)));
      });
  const [amount, notes] = ["#crm-cells [data-field=budget]", "#crm-cells [data-field=memo]"];
  expect([await isWhole(amount), await isWhole(notes), await isWhole(".across-bar")]).toEqual([
    true,
    false,
    true,
  ]);
  await page.locator(".across-bar").evaluate((bar) => bar.scrollBy(1000, 0));
  await expect.poll(() => isWhole(notes)).toBe(true);
  expect(await isWhole(amount)).toBe(true);
  // Tab leads back to what lies beneath the names that stay.
  await page.locator("#crm-cells [data-field=phone]").first().focus();
  await page.keyboard.press("Shift+Tab");
  expect(await inUse(page)).toEqual(["email", expect.anything()]);
  expect(await isWhole("#crm-cells [data-field=email]")).toBe(true);
});

test("everything that a search shows gets another owner, and nothing else does", async () => {
  const page = await sitDown(HARIN, "list");
  // Quick hands are there before the list has followed the last letter.
  for (const words of ["없는 이름", "겨울눈"]) {
    await page.fill("#crm-q", words);
    await page.getByRole("checkbox", { name: "보이는 것 전체 선택" }).click();
  }
  await page.getByText(`${PICKED}건 선택`).waitFor();
  await page.getByLabel("선택한 곳의 내부 담당자를 한꺼번에 바꿉니다").selectOption({ label: "서도윤" });
  await told(page, `${PICKED}곳 담당자를 서도윤님으로 바꿨어요`);
  const theirs = (await allOf()).filter(({ owner, id }) => owner === DOYUN && id !== "boram");
  expect([theirs.length, theirs.every(({ brand }) => brand.startsWith("겨울눈"))]).toEqual([PICKED, true]);
});

test("a copied line becomes one advertiser, its notes in two lines", async () => {
  const page = await sitDown();
  await page.click("#ct-paste");
  const line = '달보늬 펫\t마케팅팀\t\t\tinstagram.com/dalboni.example?hl=ko\t"시즌 제안\n8월 말"';
  await page.locator("#crm-lines").fill(line);
  await page.getByText("1곳을 읽었어요 · 달보늬 펫").waitFor();
  await page.getByRole("button", { name: "들여오기" }).click();
  await told(page, "1곳 추가했어요");
  expect((await allOf()).filter(({ brand }) => brand === "달보늬 펫")).toMatchObject([
    { contact: "마케팅팀", instagram: "@dalboni.example", memo: "시즌 제안\n8월 말" },
  ]);
  await search(page, "달보늬", 1);
  // A name that no longer fits the search stays under the hand, whatever colleagues bring in meanwhile.
  await page.locator("tr [data-field=brand]").fill("새 이");
  await office.control.seed("crm", [{ id: "second", brand: "달보늬 둘" }]);
  await cell(page, "second", "brand").waitFor();
  await page.keyboard.type("름");
  await expect.poll(async () => (await allOf()).filter(({ brand }) => brand === "새 이름").length).toBe(1);
  // Going on in that cell leaves its lines as they are.
  await page.locator("tr textarea[data-field=memo]").focus();
  await page.keyboard.press("Control+End");
  await page.keyboard.type("까지");
  await expect
    .poll(async () => (await allOf()).find(({ brand }) => brand === "새 이름")?.memo)
    .toBe("시즌 제안\n8월 말까지");
});

test("a copied cell goes into one of the table, and several do not run into each other there", async () => {
  const page = await sitDown();
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  const paste = async (copied: string) => {
    await page.evaluate((text) => navigator.clipboard.writeText(text), copied);
    await page.keyboard.press("Control+V");
  };
  await search(page, "보람상점", 1);
  const budget = cell(page, "boram", "budget");
  await budget.fill("");
  await paste("5,000,000\r\n");
  expect(await budget.inputValue()).toBe("5,000,000");
  // As a spreadsheet on a Mac copies it.
  await paste("3,000,000\r2,000,000\r");
  await page.getByText("여러 줄은 「엑셀에서 붙여넣기」로 넣어 주세요").waitFor();
  await cell(page, "boram", "memo").fill("");
  await paste("7/3 통화함\n담당자 휴가 중");
  await page.keyboard.press("Tab");
  await expect
    .poll(async () => (await allOf()).find(({ id }) => id === "boram"))
    .toMatchObject({ budget: 5_000_000, memo: "7/3 통화함 담당자 휴가 중" });
});

/** "브랜드,진행 단계", 보람상점 at 협상, and the new 다솜하우스, as Korean spreadsheets save them. */
const EUC_KR =
  "baeab7a3b5e52cc1f8c7e020b4dcb0e80d0abab8b6f7bbf3c1a12cc7f9bbf30d0ab4d9bcd8c7cfbfecbdba2cbdc5b1d40d0a";

test("a corrected table moves the stage, and the trash gives the old one back", async () => {
  const page = await sitDown();
  const chosen = page.waitForEvent("filechooser");
  await page.click("#crm-up");
  await (await chosen).setFiles({
    name: "고객.csv",
    mimeType: "text/csv",
    buffer: Buffer.from(EUC_KR, "hex"),
  });
  await page.getByText("새로 추가 1곳 · 기존 수정 1곳").waitFor();
  expect(await page.getByRole("alertdialog").innerText()).toMatch(
    /값이 달라지는 1곳\s+보람상점\s+진행 단계 접촉\s+진행 단계 협상/,
  );
  await page.getByRole("button", { name: "반영하기" }).click();
  await told(page, "1곳 추가 · 1곳 수정했어요");
  const stage = async () => (await allOf()).find(({ id }) => id === "boram")?.stage;
  expect(await stage()).toBe("nego");
  const giveBack = async () => {
    await page.click("#set-btn");
    await page.locator(".line", { hasText: "광고주 목록 올리기 직전" }).getByText("되살리기").click();
  };
  await giveBack();
  await told(page, "광고주 1개를 되살렸어요");
  expect(await stage()).toBe("contacted");
  // Won by a colleague since, of which this window has not heard.
  await office.control.seed("crm", [{ id: "boram", brand: "보람상점", stage: "live", stageAuto: false }]);
  await giveBack();
  await expect.poll(() => page.textContent("#toast")).toBe("그 뒤에 고친 1칸은 그대로 뒀어요");
  expect(await stage()).toBe("live");
});

test("whoever looks at a colleague's advertisers sees all of them again once that colleague has left", async () => {
  const left = "100009";
  await office.control.seed("staff", [{ id: left, name: "고은솔", perm: "member", color: "#3366cc" }]);
  await office.control.seed("crm", [{ id: "handed", brand: "남은 곳", owner: left }]);
  const page = await sitDown(HARIN, "list");
  await page.selectOption("#crm-owner", left);
  await page.getByText("1건", { exact: true }).first().waitFor();
  await office.control.requestAs(HARIN, "DELETE", `/records/staff/${left}`);
  await expect.poll(() => page.inputValue("#crm-owner")).toBe("all");
  await page
    .getByText(/여름비|겨울눈/)
    .first()
    .waitFor();
});

test("an address that a colleague has found first is not written over unseen", async () => {
  await office.control.seed("crm", [{ id: "silent", brand: "조용한 곳" }]);
  const page = await sitDown();
  await search(page, "조용한 곳", 1);
  await page.click("#crm-emails");
  await page.getByLabel("조용한 곳 담당자 이메일").fill("mine@silent.example");
  const version = { "If-Match": '"v1"' };
  const theirs = "theirs@silent.example";
  await office.control.requestAs(DOYUN, "PATCH", "/records/crm/silent", { email: theirs }, version);
  await expect.poll(() => cell(page, "silent", "email").inputValue()).toBe(theirs);
  await page.getByRole("button", { name: "저장", exact: true }).click();
  await page.getByText("동료도 같은 칸을 고쳤어요.").waitFor();
});

test("whoever has written to the company is registered once, though two colleagues have them on their lists", async () => {
  const address = "hello@written.example";
  await office.control.answerMail(address, "광고 문의드립니다");
  const pages = await Promise.all([sitDown(), sitDown(DOYUN)]);
  for (const page of pages) {
    await page.click("#crm-import");
    await page.getByRole("checkbox", { name: address }).check();
  }
  const [first, second] = pages as [Page, Page];
  const register = (page: Page) => page.getByRole("button", { name: "선택한 항목 고객관리에 등록" }).click();
  await register(first);
  await told(first, "1건을 고객관리에 등록했어요");
  await register(second);
  await told(second, "1건은 이미 있어요");
  expect((await allOf()).filter(({ email }) => email === address)).toHaveLength(1);
});

test("who has called a colleague first is asked about, also on a page from before", async () => {
  const { page } = await office.open(HARIN, { at: "crm" });
  await office.control.seed("crm", [{ id: "caller", brand: "전화온곳", owner: DOYUN }]);
  await page.getByRole("button", { name: "추가", exact: true }).click();
  await page.getByLabel("브랜드 / 광고주").fill("㈜전화온곳");
  await page.getByRole("button", { name: "저장", exact: true }).click();
  await page.getByText("이미 고객관리에 전화온곳이 있어요").waitFor();
});

test("whoever is choosing from a menu of the table goes on there when a colleague's change is drawn", async () => {
  await office.control.seed("crm", [{ id: "boram", brand: "보람상점", stage: "contacted" }]);
  const [mine, theirs] = [await sitDown(), await sitDown(DOYUN)];
  for (const page of [mine, theirs]) await search(page, "보람상점", 1);
  const stage = cell(theirs, "boram", "stage");
  const before = await stage.inputValue();
  await stage.click();
  await theirs.keyboard.press("ArrowDown");
  await cell(mine, "boram", "contact").fill("김보람");
  await expect.poll(() => cell(theirs, "boram", "contact").inputValue()).toBe("김보람");
  await theirs.keyboard.press("ArrowDown");
  await theirs.keyboard.press("Enter");
  expect([before, await stage.inputValue()]).toEqual(["contacted", "live"]);
});

test("two people who take in the same table a few seconds apart make each advertiser once", async () => {
  const before = (await allOf()).length;
  const lines = Array.from({ length: SOME }, (_, at) => `가을볕 ${at},hello@autumn-${at}.example`);
  const pages = await Promise.all([sitDown(), sitDown(DOYUN)]);
  for (const page of pages) {
    await page.click("#ct-import");
    await page.fill("#im-text", ["브랜드,이메일", ...lines].join("\n"));
    await page.getByText(`새로 ${SOME}개`).waitFor();
  }
  const [first, second] = pages as [Page, Page];
  await first.click("#im-ok");
  await expect.poll(async () => (await allOf()).length).toBeGreaterThan(before);
  await office.control.disturb({ path: "/records/crm", method: "POST", status: 503, times: 1 });
  await second.click("#im-ok");
  await second.getByText("먼저 등록되어 아직 아무것도 올리지 않았어요").waitFor();
  await told(first, `새로 ${SOME}개 · 0개 고쳤어요`);
  await second.click("#im-ok");
  await second.getByText(`새로 0개 · 고칠 ${SOME}개`).waitFor();
  await second.click("#im-ok");
  await told(second, "새로 0개 · 0개 고쳤어요");
  expect((await allOf()).length).toBe(before + SOME);
});

test("taking back leads to the words that change, and no way back leads away beneath a dialog", async () => {
  const page = await sitDown();
  for (const route of ["tasks", "crm"]) await page.click(`[data-route="${route}"]`);
  await search(page, "보람상점", 1);
  await cell(page, "boram", "memo").fill("화요일에 통화");
  await page.keyboard.type("!");
  await page.getByRole("button", { name: "추가", exact: true }).click();
  await page.waitForSelector("#modal-in [name=brand]:focus");
  await page.keyboard.press("Control+z");
  await page.keyboard.type("a");
  expect(await page.inputValue("#modal-in [name=brand]")).toBe("a");
  const goBack = () => page.evaluate(() => navigation.back().finished?.catch(({ name }) => name));
  expect(await goBack()).toBe("AbortError");
  await page.click("#modal-in [data-close]");
  for (const _ of "a!") await page.keyboard.press("Control+z");
  expect(await inUse(page)).toEqual(["memo", "화요일에 통화"]);
});
