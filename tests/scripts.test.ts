import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ERROR_CODES, errorEnvelope, type PageRecords, PP_PRESETS } from "../contracts";
import { asksAtClosing, button, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { onPaper, withPrinter } from "./printer";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    harin,
    // Without a file box.
    { ...doyun, name: "도윤", menus: ["crm", "script"] },
  ]);
  await office.control.seed("crm", [{ id: "rudam", brand: "루담", owner: HARIN }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(person = HARIN): Promise<Page> {
  const { page } = await office.open(person, { storage: { kvos_realtime: "on" }, at: "script" });
  await page.getByRole("heading", { name: "대본", exact: true }).waitFor();
  return page;
}

/** A script of the programme with the scenes INTRO, PPL장면 and 벤타. */
function give(id: string, more: Partial<PageRecords["scripts"]> = {}) {
  const { n, rows } = PP_PRESETS.pklook;
  const block = { id: `${id}-1`, preset: "pklook", title: n, rows: rows.map(([k, v]) => ({ k, v })) };
  const script = {
    id,
    crm: "rudam",
    brand: "루담",
    owner: HARIN,
    at: "2026-09-01",
    blocks: [block],
    ...more,
  };
  return office.control.seed("scripts", [script]);
}
const scripts = (of: Partial<PageRecords["scripts"]>) =>
  office
    .records("scripts")
    .then((all) => all.filter((one) => Object.entries(of).every(([k, v]) => Reflect.get(one, k) === v)));

const row = (page: Page, id: string) => page.locator(`li[data-id="${id}"]`);
async function open(page: Page, id: string): Promise<void> {
  await row(page, id).getByRole("button").click();
  await page.locator("#sc-doc").waitFor();
}
const place = (page: Page, name: string) =>
  page.locator("#sc-doc").getByRole("textbox", { name, exact: true });
async function write(page: Page, name: string, text: string): Promise<void> {
  await place(page, name).click();
  await page.keyboard.type(text, { delay: 20 });
}

const DRAFT = "S#1. 오프닝\n(가방 클로즈업)\nMC : 가방 좀 봐도 돼요?\nS#3. 마무리\n또 만나요!";

test("an inquiry's draft stands in its scenes, however often the script is opened", async () => {
  const inquiry = { id: "q1", at: "2026-09-01T09:00:00Z", crmId: "rudam", script: DRAFT };
  await office.control.seed("inquiries", [inquiry]);
  await give("bag", { inq: "q1" });
  const page = await sitDown();
  await open(page, "bag");
  await press(page, "나중에");
  const drafted = async () => (await scripts({ id: "bag" }))[0]?.scenes;
  await expect.poll(drafted).toEqual({
    "bag-1:0": { act: "오프닝\n(가방 클로즈업)", line: "MC : 가방 좀 봐도 돼요?" },
    "bag-1:2": { act: "마무리", line: "또 만나요!" },
  });
  // Emptied by hand, a scene stays so while the script is open.
  await place(page, "씬 3 상황").fill("");
  await place(page, "씬 3 대사").fill("");
  await write(page, "전체 메모", "짧게");
  await expect.poll(async () => (await scripts({ id: "bag" }))[0]?.note).toBe("짧게");
  expect(await page.textContent("#sc-count")).toBe("1 / 3");
  await press(page, "← 대본 목록");
  await open(page, "bag");
  await page.getByRole("button", { name: "포켓룩 메인 콘텐츠 그대로" }).click();
  await expect.poll(() => page.textContent("#sc-count")).toBe("2 / 3");
  await press(page, "← 대본 목록");
  expect(await row(page, "bag").innerText()).toMatch(/2 \/ 3\s+씬\s+작성 중$/);
});

test("what two people write at once stands on the white paper that leaves", async () => {
  await give("both");
  const [harin, doyun] = [await sitDown(), await sitDown(DOYUN)];
  for (const page of [harin, doyun]) await open(page, "both");
  await Promise.all([write(harin, "씬 1 대사", "첫 줄"), write(doyun, "씬 2 대사", "둘째 줄")]);
  for (const page of [harin, doyun]) await page.keyboard.press("Tab");
  await expect.poll(() => place(harin, "씬 2 대사").innerText()).toBe("둘째 줄");
  await expect.poll(() => place(doyun, "씬 1 대사").innerText()).toBe("첫 줄");

  let printed = "";
  for (const page of [harin, doyun]) {
    const paper = await withPrinter(page);
    await page.evaluate(() => {
      document.documentElement.dataset.theme = "dark";
    });
    await press(page, "PDF 로 내려받기");
    await told(page, page === harin ? "PDF 를 만들고 파일함에 넣었어요" : "PDF 를 내려받았어요");
    expect(await page.locator(".fail").isVisible()).toBe(false);
    printed = paper.html;
  }
  expect(await office.records("files")).toMatchObject([{ crm: "rudam", doc: "script", script: "both" }]);
  await harin.setContent(printed);
  const paper = harin.locator("#sc-doc");
  expect(await paper.innerText()).toMatch(/INTRO\s+첫 줄\s+씬 2\s*PPL장면\s+둘째 줄\s+씬 3\s*벤타\s*$/);
  expect(await paper.evaluate((element) => getComputedStyle(element).backgroundColor)).toBe(
    "rgb(255, 255, 255)",
  );
  expect(await paper.locator("button, [contenteditable], [data-ph]").count()).toBe(0);
});

test("whoever prints the screen instead of the paper shows no note that is ours", async () => {
  const note = "로고는 마지막에\n\n── AI 초안에서 씬에 못 담은 글 ──\n\n외주 편집비 30만원";
  await give("print", { note });
  const page = await sitDown();
  await open(page, "print");
  expect(await page.innerText("#sc-doc")).toContain("외주 편집비 30만원");
  await place(page, "전체 메모").press("Control+Home");
  await page.keyboard.type("꼭 ");
  const printed = await onPaper(page, () => page.innerText("#sc-doc"));
  expect(printed).toMatch(/전체 메모\s+꼭 로고는 마지막에\s*$/);
});

test("the scenes move along to another programme, or all stays as it is", async () => {
  await give("move", {
    scenes: { "move-1:0": { line: "첫 대사" }, "move-1:2": { line: "\n", act: "문을 연다" } },
  });
  const page = await sitDown();
  await open(page, "move");
  const programme = page.getByLabel("프로그램");
  const question = page.getByRole("alertdialog", { name: "V·MAGAZINE 캐러셀로 바꿀까요?" });
  await programme.selectOption("magazine");
  expect(await question.innerText()).toContain("적어 둔 대사 2개가 있습니다.");
  await press(page, "그대로 두기");
  await question.waitFor({ state: "detached" });
  expect(await programme.inputValue()).toBe("pklook");

  // By keys alone, between the lines: the list gives the focus back as the question opens, and that has it in the end.
  await page.locator("#sc-doc [contenteditable]").first().click();
  await programme.focus();
  for (const key of ["ArrowDown", "ArrowDown", "ArrowDown", "ArrowDown", "Enter"])
    await page.keyboard.press(key);
  await expect.poll(() => page.textContent(":focus")).toBe("바꾸고 옮기기");
  await page.keyboard.press("Enter");
  await told(page, "2개를 옮겼어요");
  expect(await page.locator("#sc-doc").innerText()).toMatch(
    /커버 \(히어로 컷\)\s+첫 대사\s+씬 2\s*인트로\s+문을 연다/,
  );
});

async function begin(page: Page, brand: string, line = ""): Promise<void> {
  await press(page, "대본 추가");
  const form = page.getByRole("dialog", { name: "대본 추가" });
  await form.getByLabel("브랜드").fill(brand);
  await form.getByLabel("첫 씬").fill(line);
  await press(page, "만들기");
  await press(page, "이걸로 만들기");
}

test("a line that was written while a colleague took its scene away stands below the others", async () => {
  await give("short", { scenes: { "short-1:4": { line: "꼭 남아야 하는 말" } } });
  const page = await sitDown();
  await open(page, "short");
  expect(await place(page, "씬 4 대사").count()).toBe(0);
  expect(await place(page, "씬 5 대사").innerText()).toBe("꼭 남아야 하는 말");
  await place(page, "씬 5 대사").click();
  await page.keyboard.press("End");
  await page.keyboard.type("!");
  await expect
    .poll(async () => (await scripts({ id: "short" }))[0]?.scenes)
    .toMatchObject({ "short-1:4": { line: "꼭 남아야 하는 말!" } });
  expect((await scripts({ id: "short" }))[0]?.script).toMatch(/\[씬 5\]\n꼭 남아야 하는 말!$/);
});

test("a new script waits for its button, and is lost only to whoever says so", async () => {
  const page = await sitDown();
  await begin(page, "하나");
  expect(await page.locator("#sc-save").isDisabled()).toBe(true);
  expect(await page.getByText("처음 한 번은 「저장」을 눌러 주세요").count()).toBe(1);
  await write(page, "씬 1 대사", "안녕");
  await page.keyboard.press("Tab");
  expect(await asksAtClosing(page)).toBe(true);
  expect(await scripts({ brand: "하나" })).toEqual([]);
  await page.click('[data-route="tasks"]');
  await expect
    .poll(() => scripts({ brand: "하나" }))
    .toMatchObject([{ script: expect.stringContaining("안녕") }]);

  await page.evaluate(() => history.back());
  await press(page, "← 대본 목록");
  await begin(page, "둘");
  await write(page, "씬 1 대사", "안녕");
  await press(page, "저장");
  await told(page, "저장했어요");
  expect(await scripts({ brand: "둘" })).toHaveLength(1);
  await press(page, "← 대본 목록");

  await begin(page, "셋");
  await write(page, "씬 1 대사", "안녕");
  await press(page, "← 대본 목록");
  await page.getByRole("button", { name: "저장하지 않고 나가기" }).click();
  await button(page, "대본 추가").waitFor();
  expect(await page.getByText("셋 ·").count()).toBe(0);
  await expect.poll(() => asksAtClosing(page)).toBe(false);
  expect(await scripts({ brand: "셋" })).toEqual([]);
});

test("a new script is kept that was left while its paper was still on its way", async () => {
  const { page } = await office.open(HARIN, { at: "prop" });
  await office.control.disturb({ path: "/records/scripts", method: "GET", delay: 5_000 });
  await page.reload();
  await page.click("#dm-script");
  await page.getByLabel("브랜드").fill("다섯");
  await press(page, "만들기");
  await press(page, "이걸로 만들기");
  await page.getByText("불러오는 중…").waitFor();
  await page.click('[data-route="tasks"]');
  await page.getByRole("button", { name: /^그냥 두기 빈/ }).click();
  await expect.poll(() => scripts({ brand: "다섯" })).toHaveLength(1);
});

test("a script that the server refuses stays in its dialog", async () => {
  const page = await sitDown();
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/scripts", method: "POST", status: 403, body });
  await begin(page, "넷", "첫 대사");
  await told(page, "서버가 받지 않아 대본을 만들지 못했어요 — 다시 눌러 주세요");
  expect(await page.getByLabel("첫 씬").inputValue()).toBe("첫 대사");
  // One of several brands of an advertiser is called by its own name.
  await page.getByRole("combobox", { name: "광고주" }).click();
  await page.waitForSelector(".ask-b input:focus");
  await page.keyboard.type("루담");
  await page.keyboard.press("Enter");
  await press(page, "만들기");
  await press(page, "이걸로 만들기");
  await place(page, "씬 1 대사").getByText("첫 대사").waitFor();
  expect(await page.locator("#sc-doc h1").innerText()).toMatch(/^넷 ·/);
  expect(await scripts({ brand: "넷" })).toMatchObject([{ crm: "rudam" }]);
  expect(await page.locator("#sc-save").count()).toBe(0);
});

test("what was being written into a script that a colleague deletes is in the trash", async () => {
  await give("gone");
  const page = await sitDown();
  await open(page, "gone");
  await write(page, "씬 1 대사", "쓰던 말");
  await office.control.requestAs(HARIN, "DELETE", "/records/scripts/gone");
  await told(page, "그 사이 삭제된 항목이에요");
  await button(page, "대본 추가").waitFor();
  await expect.poll(() => page.evaluate(() => localStorage.getItem("kvos_trash_v1"))).toContain("쓰던 말");
});
