import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { asksToClose, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

const MANY = 3000;

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, doyun]);
  const day = { added: "2026-01-05" };
  await office.control.seed("influencers", [
    {
      id: "iru",
      name: "이루",
      manager: HARIN,
      instagram: "@iru",
      followers: "12만",
      price: "1500000",
      ...day,
    },
    { id: "yeoul", name: "여울", phone: "01098765432", address: "서울, 예시로 1", ...day },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(person = HARIN): Promise<Page> {
  const { page } = await office.open(person, { at: "inf" });
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  return page;
}
const row = (page: Page, id: string) => page.locator(`#inf-table tr[data-id="${id}"]`);
const cell = (page: Page, id: string, field: string) => row(page, id).locator(`[data-field=${field}]`);
const inSheet = (page: Page, field: string) => page.locator(`#modal-in [data-field=${field}]`);
const person = async (id: string) => (await office.records("influencers")).find((one) => one.id === id);
async function openSheet(page: Page, id: string): Promise<void> {
  await row(page, id).getByRole("button", { name: "자세히 보기" }).click();
  await page.waitForSelector("#modal.on .mdl-t");
}

test("a member hands somebody over and corrects the account, and sees and changes nothing that is for PMs", async () => {
  const before = await person("iru");
  const page = await sitDown(DOYUN);
  expect(await page.locator("#inf-table th").allTextContents()).toEqual([
    "성별",
    "이름",
    "팔로워",
    "티어",
    "인스타",
  ]);
  await openSheet(page, "iru");
  expect(await page.locator("#modal-in [data-field]").count()).toBe(3);
  await inSheet(page, "manager").selectOption({ label: "서도윤" });
  await inSheet(page, "instagram").fill("@iru.daily");
  await inSheet(page, "followers").fill("28만");
  await page.keyboard.press("Escape");
  await expect
    .poll(() => person("iru"))
    .toEqual({ ...before, manager: DOYUN, instagram: "@iru.daily", followers: "28만" });
  // Somebody new has no fee that a member would know either, not even before the server has answered.
  await office.control.disturb({ path: "/records/influencers", method: "POST", delay: 1500 });
  const add = page.getByRole("button", { name: "＋ 추가" });
  await add.focus();
  // At once: on a busy computer the first letters come before anything that only follows.
  const press = (button: HTMLElement) => {
    button.click();
    return (document.activeElement as HTMLElement).dataset.field;
  };
  expect(await add.evaluate(press)).toBe("name");
  await page.keyboard.type("새봄");
  await page.keyboard.press("Tab");
  await page.keyboard.press("Tab");
  await page.keyboard.type("5만");
  await page.keyboard.press("Tab");
  await expect
    .poll(async () => (await office.records("influencers")).find(({ name }) => name === "새봄"))
    .toMatchObject({ followers: "5만", price: "", progress: "미컨택" });
});

test("the fee of a size is entered once, and read as people write it", async () => {
  const page = await sitDown();
  await page.click("#inf-edit");
  await cell(page, "yeoul", "followers").fill("28만");
  // A colleague's change is drawn while the caret still stands there.
  await page.evaluate(() => (globalThis as unknown as Outside).OS.render());
  await page.keyboard.press("Tab");
  await told(page, "매크로 기본 단가 300만원을 넣었어요");
  await cell(page, "yeoul", "followers").fill("54만");
  await page.keyboard.press("Tab");
  await expect.poll(() => person("yeoul")).toMatchObject({ followers: "54만", price: "3000000" });
  await openSheet(page, "yeoul");
  await inSheet(page, "price").fill("45만");
  await page.keyboard.press("Tab");
  await page.getByText("450,000원").waitFor();
});

test("somebody new stands first with the caret in the name, and what is typed outlives the window", async () => {
  const page = await sitDown();
  await page.fill("#inf-q", "이루");
  await expect.poll(() => row(page, "yeoul").count()).toBe(0);
  await page.getByRole("button", { name: "＋ 추가" }).dblclick();
  await page.keyboard.type("한소리");
  expect(await page.locator("#inf-table tbody tr").first().locator("[data-field=name]").inputValue()).toBe(
    "한소리",
  );
  await asksToClose(page);
  await expect
    .poll(async () => (await office.records("influencers")).filter(({ name }) => !name || name === "한소리"))
    .toMatchObject([{ name: "한소리" }]);
  const again = await sitDown();
  expect(await again.locator("#inf-table tbody tr").first().textContent()).toContain("한소리");
});

test("a contract stands on the document hosts alone, and a mark belongs to the submission that was seen", async () => {
  const submitted = "2026-08-05T01:00:00.000Z";
  const payout = { payeeType: "person", rrnMask: "900101-1******", bankMask: "110-***-**10" } as const;
  await office.control.seed("influencers", [
    { id: "old", name: "옛날", ...payout },
    {
      id: "first",
      name: "첫째",
      ...payout,
      payoutAt: submitted,
      contractUrl: "https://drive.google.com/file/1",
    },
    { id: "second", name: "둘째", ...payout, payoutAt: "2026-08-06T01:00:00.000Z" },
  ]);
  const page = await sitDown();
  await page.click("#inf-payouts");
  const names = () => page.locator("#inf-table tbody tr b.one").allTextContents();
  await expect.poll(names).toEqual(["둘째", "첫째", "옛날"]);
  await page.click("#inf-by-payoutAt");
  expect(await names()).toEqual(["첫째", "둘째", "옛날"]);

  await openSheet(page, "first");
  const link = inSheet(page, "contractUrl");
  for (const wrong of ["https://drive.google.com/a b", "https://drive.google.com.example/x"]) {
    await link.fill("");
    await link.pressSequentially(wrong);
    await page.keyboard.press("Tab");
    await told(page, "구글 드라이브·문서 링크만 넣을 수 있어요");
    expect(await link.inputValue()).toBe("https://drive.google.com/file/1");
  }
  // Half of the first one was a link as well, and may have been saved meanwhile.
  await expect.poll(async () => (await person("first"))?.contractUrl).toBe("https://drive.google.com/file/1");
  await page.keyboard.press("Escape");
  await row(page, "first").getByRole("button", { name: "처리 전" }).click();
  const { url } = (await office.control.requestAs(HARIN, "POST", "/influencers/first/payout-link", {})).body;
  const form = { payeeType: "person", rrn: "9001011234567", bankName: "예시은행", bank: "11012345678" };
  await fetch(office.url + new URL(url).pathname, { method: "POST", body: new URLSearchParams(form) });
  await page.locator(".ask [data-ok]").click();
  await told(page, "그 사이 정산 정보가 다시 와서 처리 전이에요");
  await row(page, "first").getByRole("button", { name: "처리 전" }).waitFor();
  expect(await person("first")).toMatchObject({ payoutDoneFor: submitted, contractUrl: "" });
});

test("who refuses proposals is in no lineup, and their box is locked", async () => {
  const page = await sitDown();
  await page.click("#inf-edit");
  for (const id of ["iru", "yeoul"]) await cell(page, id, "mailing").check();
  await page.click("#inf-copylineup");
  await told(page, "✉ 2명 복사됨");
  await openSheet(page, "iru");
  await page.click("#inf-stop");
  await page.getByRole("button", { name: "그만 보내기", exact: true }).click();
  await told(page, "이루에게는 이제 광고·협찬 제안을 보내지 않아요");
  await page.keyboard.press("Escape");
  await page.click("#inf-copylineup");
  await told(page, "✉ 1명 복사됨");
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^· 여울 [^\n]*$/);
  expect(await cell(page, "iru", "mailing").isDisabled()).toBe(true);
});

test("a member's table, taken in by a PM, changes no phone and no address", async () => {
  const theirs = await sitDown(DOYUN);
  const saved = theirs.waitForEvent("download");
  await theirs.click("#inf-export");
  const table = await readFile(await (await saved).path(), "utf8");
  const before = await office.records("influencers");
  const page = await sitDown();
  await page.click("#inf-import");
  await page.fill("#im-text", `${table}\r\n새별,@saebyeol,7.5만,,,출연 완료,여,+82 10-2345-6789,,,,,`);
  await page.getByText("새로 1개").waitFor();
  await page.click("#im-ok");
  await told(page, "인플루언서 — 새로 1개 · 0개 고쳤어요");
  const after = await office.records("influencers");
  expect(after.filter(({ name }) => name !== "새별")).toEqual(before);
  expect(after.find(({ name }) => name === "새별")).toMatchObject({
    phone: "01023456789",
    price: "1000000",
    progress: "완료",
  });
});

test("of somebody who was entered twice, the question tells the row in use from the other", async () => {
  const twin = { name: "가온", added: "2026-01-05" };
  await office.control.seed("influencers", [
    { ...twin, id: "used", payoutAt: "2026-08-01T00:00:00.000Z" },
    { ...twin, id: "spare" },
  ]);
  await office.control.seed("campaigns", [{ id: "first", round: "1차", cast: "used" }]);
  const page = await sitDown();
  await page.click("#inf-edit");
  const asked = async (id: string) => {
    await row(page, id).locator("[data-a=delete]").click();
    const text = await page.getByRole("alertdialog").innerText();
    await page.keyboard.press("Escape");
    return text;
  };
  expect(await asked("used")).toContain("진행표 1건의 출연자예요.\n받은 정산 정보도 함께 지워집니다.");
  expect(await asked("spare")).not.toContain("지워집니다");
});

test("the last of thousands is found by her trade name, and another choice begins with 200 again", async () => {
  await office.control.seed(
    "influencers",
    Array.from({ length: MANY }, (_, at) => ({
      id: `many-${at}`,
      name: `사람 ${at}`,
      added: "2025-01-01",
      ...(at === 0 ? { bizName: "달보늬 미디어" } : {}),
    })),
  );
  const page = await sitDown();
  await page.getByText(/^200 \/ 3,\d+명 보는 중$/).waitFor();
  await page.click("#inf-all");
  expect(await page.locator("#inf-more").count()).toBe(0);
  await page.click("#inf-tier-none");
  await page.getByText(/^200 \/ 3,\d+명 보는 중$/).waitFor();
  await page.fill("#inf-q", "달보늬 미");
  await expect.poll(() => page.locator("#inf-table tbody tr b.one").allTextContents()).toEqual(["사람 0"]);
});
