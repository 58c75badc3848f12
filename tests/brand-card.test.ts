import { mkdtempSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ERROR_CODES, errorEnvelope, type PageRecords } from "../contracts";
import { asksToClose, button, card, press, told } from "./hand";
import { dayIn, startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, doyun]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** Each test has an advertiser of its own. */
const give = (id: string, brand: string, more: Partial<PageRecords["crm"]> = {}) =>
  office.control.seed("crm", [{ id, brand, owner: HARIN, ...more }]);
const onServer = async (id: string) => (await office.records("crm")).find((one) => one.id === id);

async function openCard(id: string, brand: string, person = HARIN, now?: string): Promise<[Page, Locator]> {
  const { page } = await office.open(person, {
    storage: { kvos_realtime: "on" },
    ...(now && { now: new Date(now) }),
    at: "crm",
  });
  await page.locator(`[data-crm="${id}"]`).click();
  return [page, card(page, brand)];
}

async function note(page: Page, sheet: Locator, kind: string, text: string): Promise<void> {
  await press(sheet, kind);
  await page.waitForSelector("textarea:focus");
  await page.keyboard.type(text);
  await press(page, "기록");
  await told(page, "기록했습니다");
}

test("a word with a newcomer is the first contact, a note about them is none", async () => {
  await give("boram", "보람상점");
  await give("gaon", "가온");
  const [page, sheet] = await openCard("boram", "보람상점");
  await note(page, sheet, "미팅", "화요일에 다시");
  await sheet.getByText("오늘 접촉").waitFor();
  expect(await onServer("boram")).toMatchObject({ stage: "contacted", stageAuto: false });
  await page.reload();
  await page.click('[data-route="crm"]');
  await page.locator('[data-crm="boram"]').click();
  await expect.poll(() => sheet.locator(".feed-i").first().innerText()).toMatch(/미팅\s+화요일에 다시/);
  expect(await sheet.locator(".stage.on").innerText()).toBe("접촉");

  await page.keyboard.press("Escape");
  await page.locator('[data-crm="gaon"]').click();
  await note(page, card(page, "가온"), "메모", "소개로 알게 됨");
  expect(await onServer("gaon")).toMatchObject({ stage: "new" });
});

test("a late answer disturbs nobody who is writing elsewhere by then", async () => {
  await give("slow", "느린 곳");
  const [page, sheet] = await openCard("slow", "느린 곳");
  await office.control.disturb({ path: "/records/crm/slow", method: "PATCH", delay: 3000 });
  await sheet.getByRole("button", { name: "서도윤" }).click();
  await page.keyboard.press("Escape");
  await page.click('[data-route="tasks"]');
  await page.click("#qa-more");
  await page.waitForSelector("#modal-in [data-focus]:focus");
  for (const letter of "늦은 답을 기다리며 쓰는 새 업무") {
    await page.keyboard.type(letter);
    await page.waitForTimeout(180);
  }
  await told(page, "서도윤님이 맡습니다");
  expect(await page.evaluate(() => (document.activeElement as HTMLInputElement).value)).toBe(
    "늦은 답을 기다리며 쓰는 새 업무",
  );
  expect(await onServer("slow")).toMatchObject({ owner: DOYUN });
});

test("a wheel brings colleagues beyond the edge into reach, and then moves the card", async () => {
  await give("wide", "넓은 곳");
  const [page, sheet] = await openCard("wide", "넓은 곳");
  // As if there were twenty of them.
  await page.addStyleTag({ content: ".strip { width: 90px !important; }" });
  const strip = sheet.getByRole("group", { name: "내부 담당" });
  const places = () =>
    Promise.all([strip, sheet].map((box) => box.evaluate((one) => one.scrollLeft || one.scrollTop)));
  await strip.hover();
  await page.mouse.wheel(0, 1000);
  await expect.poll(places).toEqual([expect.toSatisfy((left: number) => left > 0), 0]);
  await page.mouse.wheel(0, 50);
  await expect.poll(async () => (await places())[1]).toBeGreaterThan(0);
});

test("a refused stage goes back and leaves nothing in the log", async () => {
  await give("fixed", "그대로", { stage: "live", kind: "client" });
  const [page, sheet] = await openCard("fixed", "그대로");
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/crm/fixed", method: "PATCH", status: 403, body });
  await press(sheet, "협상");
  await told(page, "서버가 받지 않아 바꾸지 못했어요");
  await expect.poll(() => sheet.locator(".stage.on").innerText()).toBe("계약");
  expect((await office.records("acts")).filter(({ crm }) => crm === "fixed")).toEqual([]);
  await press(sheet, "협상");
  await told(page, "협상 단계로 변경했어요");
  expect(await onServer("fixed")).toMatchObject({ stage: "nego", kind: "lead" });
});

test("running rounds stand in their order, with the days that are known", async () => {
  await give("rounds", "회차");
  const round = (id: string, more: object) => ({ id, crm: "rounds", status: "ready" as const, ...more });
  await office.control.seed("campaigns", [
    round("r-more", { round: "추가" }),
    round("r-10", { round: "10차" }),
    round("r-2", { round: "2차", upload: "2026-09-10" }),
    round("r-1", { round: "1차", status: "live" }),
  ]);
  const [, sheet] = await openCard("rounds", "회차", HARIN, "2026-08-28T10:00:00");
  const cards = await sheet.locator(".kcard").allInnerTexts();
  expect(cards.map((text) => text.split(/\s/)[0])).toEqual(["2차", "10차", "추가"]);
  expect(cards[0]?.match(/\d+%|—|(?:~ )?\d\d-\d\d/g)).toEqual([
    "17%",
    "—",
    "—",
    "~ 08-27",
    "09-03",
    "09-05",
    "09-10",
  ]);

  // The last round is over, and its board still shows the advertiser where the performer lives.
  await give("over", "끝난회차");
  await office.control.seed("campaigns", [round("r-over", { crm: "over", status: "live" })]);
  const board = { brand: "끝난회차", contact: "", rows: [{ campaignId: "r-over" }] };
  await office.control.requestAs(HARIN, "PUT", "/crm/over/board", board);
  const [, other] = await openCard("over", "끝난회차");
  await other.getByText("브랜드에 공유 중").waitFor();
});

test("a card that is full at first sight goes on below, and takes papers there", async () => {
  await give("full", "가득");
  const rounds = Array.from({ length: 9 }, (_, at) => ({
    id: `full-${at}`,
    crm: "full",
    status: "ready" as const,
  }));
  await office.control.seed("campaigns", rounds);
  const [page, sheet] = await openCard("full", "가득");
  const chosen = page.waitForEvent("filechooser");
  await sheet.locator(".drop").click();
  await chosen;
});

test("of three papers dropped at once, the one that is sorted stays, and the one that failed is named", async () => {
  await give("papers", "서류");
  const [page, sheet] = await openCard("papers", "서류");
  const chosen = page.waitForEvent("filechooser");
  await sheet.locator(".drop").click();
  await (await chosen).setFiles(
    ["하나.pdf", "둘.pdf", "셋.pdf"].map((name) => ({
      name,
      mimeType: "application/pdf",
      buffer: Buffer.from("%PDF"),
    })),
  );
  const question = card(page, "서류 종류");
  await question.getByText("하나.pdf").waitFor();
  await asksToClose(page);
  await press(question, "사업자등록증");
  await question.getByText("둘.pdf").waitFor();
  const body = errorEnvelope(ERROR_CODES.INVALID_ARGUMENT, "95MB를 넘는 파일은 올릴 수 없어요");
  await office.control.disturb({ path: "/objects", method: "POST", status: 400, body });
  await page.keyboard.press("Escape");
  await told(page, "셋.pdf — 95MB를 넘는 파일은 올릴 수 없어요");
  expect((await office.records("files")).filter(({ crm }) => crm === "papers")).toMatchObject([
    { name: "하나.pdf", doc: "license" },
  ]);
  expect(await sheet.locator(".it", { hasText: ".pdf" }).count()).toBe(1);
});

test("papers that are written into on their way, or moved before, are named, and the next one arrives", async () => {
  await give("anew", "새로저장");
  const [page, sheet] = await openCard("anew", "새로저장");
  const folder = mkdtempSync(join(tmpdir(), "papers-"));
  const inFolder = (name: string) => join(folder, name);
  const names = ["하나.pdf", "둘.pdf", "셋.pdf"];
  for (const name of names) writeFileSync(inFolder(name), "%PDF");
  await office.control.disturb({ path: "/objects", method: "POST", delay: 1000 });
  const chosen = page.waitForEvent("filechooser");
  await sheet.locator(".drop").click();
  const sending = page.waitForRequest("**/objects");
  await (await chosen).setFiles(names.map(inFolder));
  await sending;
  utimesSync(inFolder("하나.pdf"), 1, 1);
  rmSync(inFolder("둘.pdf"));
  await press(card(page, "서류 종류"), "통장 사본");
  const why = "그 사이 옮겼거나 고친 파일이에요 · 다시 골라 주세요";
  await told(page, `하나.pdf — ${why} · 둘.pdf — ${why}`);
  rmSync(folder, { recursive: true });
  const filed = (await office.records("files")).filter(({ crm }) => crm === "anew");
  expect(filed.map(({ name }) => name)).toEqual(["셋.pdf"]);
});

test("a PM's brief is for colleagues without amounts and for PMs with them, and each stays one paper", async () => {
  const name = "<b>다솜</b>";
  await give("dasom", name, { budget: 70_000_000 });
  const paper = { crm: "dasom", pmOnly: true, at: "2026-09-07" };
  await office.control.seed("files", [
    { ...paper, id: "old-brief", doc: "brief", name: "옛 브리프.html" },
    { ...paper, id: "secret", doc: "contract", name: "계약 원본.pdf" },
  ]);
  const briefs = async () =>
    (await office.records("files")).filter(({ crm, doc }) => crm === "dasom" && doc === "brief");
  const brief = async (page: Page) => {
    await press(card(page, name), "회사 브리프 BETA");
    await told(page, "회사 브리프를 서류함에 넣었어요");
  };
  const read = async (page: Page, which: string) => {
    await page.locator('[data-crm="dasom"]').click();
    const row = card(page, name).locator("li", { hasText: "회사 브리프.html" }).filter({ hasText: which });
    await row.locator("[data-docopen]").click();
    const text = await page.frameLocator("iframe.viewer-v").locator("body").innerText();
    expect(text).toContain(`${name} BETA`);
    return text;
  };
  const [pm] = await openCard("dasom", name);
  await brief(pm);
  const made = { at: dayIn(), name: `${name} 회사 브리프.html` };
  expect((await briefs()).toSorted((a, b) => Number(a.pmOnly) - Number(b.pmOnly))).toMatchObject([
    { ...made, pmOnly: false },
    { ...made, pmOnly: true },
  ]);
  expect(await read(pm, "PM 전용")).toMatch(/집행 규모\s+7,?000만원/);

  const { page } = await office.open(DOYUN, { at: "crm" });
  expect(await read(page, "")).not.toMatch(/집행 규모|7,?000만|중요도|계약 원본/);
  await page.keyboard.press("Escape");
  await brief(page);
  expect(await briefs()).toHaveLength(2);
  expect(await read(page, "")).toContain("금액·등급은 볼 권한이 없어 빠져 있습니다.");
});

test("what is written in place is kept, taken back by Escape, and an amount loses nothing", async () => {
  await give("inline", "제자리", { budget: 123_456_789, contact: "정보람" });
  const [page, sheet] = await openCard("inline", "제자리");
  const field = (name: string) => sheet.getByRole("textbox", { name, exact: true });
  await press(sheet, "고객 정보");
  expect(await field("집행 규모").innerText()).toBe("1.2억원");
  await field("담당자").click();
  await page.keyboard.press("End");
  await page.keyboard.type(" 팀장");
  await page.keyboard.press("Escape");
  expect(await field("담당자").innerText()).toBe("정보람");

  await field("집행 규모").click();
  expect(await field("집행 규모").innerText()).toBe("123,456,789");
  await page.keyboard.press("Control+A");
  await page.keyboard.type("1,234만 5,678");
  for (const key of ["Tab", "Control+z", "Escape"]) await page.keyboard.press(key);
  await field("메모").click();
  await page.keyboard.type("단가보다 일정");
  await page.keyboard.press("Enter");
  await page.keyboard.type("먼저");
  await button(sheet, "고객 정보").focus();
  await expect
    .poll(() => onServer("inline"))
    .toMatchObject({ contact: "정보람", budget: 12_345_678, memo: "단가보다 일정\n먼저" });
  expect(await field("메모").count()).toBe(0);
});

test("another contact person does not take over the last one's number unseen", async () => {
  await give("moved", "옮긴 곳", { contact: "정보람", phone: "01012345678" });
  const [page, sheet] = await openCard("moved", "옮긴 곳");
  await press(sheet, "고객 정보");
  await sheet.getByRole("textbox", { name: "담당자", exact: true }).click();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("박나래");
  await button(sheet, "고객 정보").focus();
  await told(page, "전화번호는 예전 그대로예요 (010-1234-5678)");
  await press(sheet, "정보 수정");
  await page.getByLabel("담당자명").fill("이하나");
  await page.locator("[name=stage]").selectOption("보류");
  await press(page, "저장");
  await told(page, "저장했습니다 · 전화번호는 예전 그대로예요 (010-1234-5678)");
  await sheet.getByText("이하나").first().waitFor();
  // Conversations go by that entry.
  const log = async () =>
    (await office.records("acts")).flatMap(({ crm, title }) => (crm === "moved" ? title : []));
  await expect.poll(log).toEqual(["단계 변경 → 보류"]);
});

test("the last field of a card is read as the card is closed beside it", async () => {
  await give("last", "마지막 칸");
  const [page, sheet] = await openCard("last", "마지막 칸");
  await press(sheet, "고객 정보");
  await sheet.getByRole("textbox", { name: "이메일", exact: true }).click();
  await page.keyboard.type("김민지 <minji@last.example>");
  await page.mouse.click(5, 5);
  await sheet.waitFor({ state: "hidden" });
  await expect.poll(async () => (await onServer("last"))?.email).toBe("minji@last.example");
});

test("the field to which somebody has gone on stays, though a press held up the draw after the last one", async () => {
  await give("next", "다음 칸", { contact: "정보람" });
  const [page, sheet] = await openCard("next", "다음 칸");
  const field = (name: string) => sheet.getByRole("textbox", { name, exact: true });
  await press(sheet, "고객 정보");
  await field("담당자").click();
  await page.keyboard.type("팀장 ");
  await sheet.getByText("메모", { exact: true }).last().hover();
  await page.mouse.down();
  await page.waitForTimeout(50);
  await field("메모").focus();
  await page.mouse.up();
  await page.waitForTimeout(50);
  await page.keyboard.type("단가보다 일정");
  await button(sheet, "고객 정보").focus();
  await expect.poll(() => onServer("next")).toMatchObject({ memo: "단가보다 일정" });
  expect(await field("메모").count()).toBe(0);
});

test("an advertiser whom a colleague has deleted is said to be gone at the next press", async () => {
  await give("gone", "사라진 곳");
  const [page, sheet] = await openCard("gone", "사라진 곳");
  await office.control.dropStreams();
  await office.control.disturb({ path: "/events", method: "GET", status: 503, times: 99 });
  await office.control.requestAs(HARIN, "DELETE", "/records/crm/gone");
  await press(sheet, "협상");
  await told(page, "그 광고주를 찾을 수 없어요");
});

test("a paper that is sorted anew in the file box stays with its advertiser, and a colleague's link with it", async () => {
  await give("owner", "서류 주인");
  await office.control.seed("projects", [{ id: "first", title: "첫 편", crm: "owner", assignee: HARIN }]);
  const paper = { type: "file", kind: "deal", crm: "owner" } as const;
  await office.control.seed("files", [
    { id: "licence", name: "사업자등록증.pdf", doc: "license", ...paper },
    { id: "offer", name: "견적.pdf", ...paper },
  ]);
  const { page } = await office.open(HARIN, { storage: { kvos_realtime: "on" }, at: "files" });
  const sort = async (name: string, meanwhile?: () => Promise<unknown>) => {
    await page.locator("#view").getByRole("button", { name }).click();
    await press(card(page, name), "+ 프로젝트 · 업무 연결");
    const sheet = card(page, "연결 수정");
    await press(sheet, "브랜드 자산");
    await meanwhile?.();
    await press(sheet, "저장");
    await told(page, "연결을 저장했어요");
  };
  await sort("사업자등록증.pdf");
  await sort("견적.pdf", async () => {
    const version = { "If-Match": '"v1"' };
    await office.control.requestAs(HARIN, "PATCH", "/records/files/offer", { projectId: "first" }, version);
    await page.locator("#view").getByText("첫 편").waitFor();
  });
  const kept = async () => (await office.records("files")).filter(({ crm }) => crm === "owner");
  await expect.poll(kept).toMatchObject([
    { kind: "brand", proj: null },
    { kind: "brand", proj: "first" },
  ]);
});

test("a lead's first round opens on their board, not on that of the advertiser above", async () => {
  await office.control.seed("crm", [
    { id: "old-client", brand: "가온결", kind: "client", stage: "live" },
    { id: "first-round", brand: "하온결", stage: "new" },
  ]);
  const [page, sheet] = await openCard("first-round", "하온결");
  await sheet.locator('[data-a="new-round"]').click();
  await page.getByRole("dialog").getByRole("button", { name: "취소" }).click();
  await expect.poll(() => page.innerText("#cp-rounds .mdl-t")).toBe("하온결");
});
