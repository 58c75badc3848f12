import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ERROR_CODES, errorEnvelope, type PageRecords } from "../contracts";
import { asksToClose, choose, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, { ...doyun, name: "도윤" }]);
  await office.control.seed("crm", [{ id: "rudam", brand: "루담", owner: HARIN }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** Somebody at the projects, on Monday 7 September 2026. Each test has projects of its own. */
async function sitDown(person = HARIN, mode = "board"): Promise<Page> {
  const now = new Date("2026-09-07T10:00:00");
  const { page } = await office.open(person, { storage: { kvos_realtime: "on" }, now, at: "sched" });
  await page.click(`#sch-mode-${mode}`);
  return page;
}

const give = (id: string, title: string, more: Partial<PageRecords["projects"]> = {}) =>
  office.control.seed("projects", [{ id, title, assignee: HARIN, pm: HARIN, status: "plan", ...more }]);
const giveTasks = (proj: string, ...tasks: Partial<PageRecords["tasks"]>[]) =>
  office.control.seed(
    "tasks",
    tasks.map((task, at) => ({
      id: `${proj}-${at}`,
      text: `${at}번째 일`,
      proj,
      owner: HARIN,
      created: "2026-09-01",
      ...task,
    })),
  );
const onServer = async (id: string) => (await office.records("projects")).find((one) => one.id === id);
const actsOf = async (proj: string) =>
  (await office.records("acts"))
    .filter((act) => act.proj === proj)
    .map(({ title, desc }) => `${title} · ${desc}`)
    .sort();

const card = (page: Page, id: string) => page.locator(`.kcard[data-k="${id}"]`);
const lane = (page: Page, status: string) => page.locator(`[data-status="${status}"]`);
const dialog = (page: Page, name: string) => page.getByRole("dialog", { name });

test("a card tells how far its project is and what presses", async () => {
  const [done, open] = [{ done: "2026-09-01" }, { due: "2026-09-08", start: "2026-09-08" }];
  await give("summer", "여름 화보", { due: "2026-09-09", brand: "루담" });
  await giveTasks("summer", done, done, {}, open, open);
  const page = await sitDown();
  const shown = card(page, "summer");
  expect(await shown.innerText()).toMatch(
    /^여름 화보\s+루담\s+3번째 일\s+4번째 일\s+2번째 일\s+기한 미지정 1건\s+윤\s+2\/5\s+D-2$/,
  );
  expect(await shown.locator(".dot").getAttribute("title")).toBe("마감 임박");
  expect(await shown.locator(".prog-b").getAttribute("style")).toBe("--p:40%");

  // Whoever has left the company leaves their projects in sight.
  const gone = "100099";
  const comments = [{ by: gone, text: "잘 부탁해요", at: "2026-09-01T00:00:00Z" }];
  await give("left", "남겨진 것", { assignee: gone, pm: gone, comments });
  await page.click("#sch-mode-people");
  await page.getByRole("region", { name: "알 수 없는 담당" }).getByText("남겨진 것").click();
  expect((await dialog(page, "남겨진 것").innerText()).match(/퇴사한 동료/g)).toHaveLength(3);
});

test("a name longer than its card or sheet leaves what stands beside it in reach", async () => {
  const name = "가을 겨울 화보 촬영과 편집 ".repeat(12).trim();
  await give("long", name);
  await giveTasks("long", { text: name });
  const page = await sitDown();
  const over = await card(page, "long").evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth);
  expect(over).toBeLessThan(2);
  await card(page, "long").click();
  const pencil = await page.getByRole("button", { name: "이름 바꾸기" }).boundingBox();
  const sheet = await page.locator("#modal-in").boundingBox();
  if (!pencil || !sheet) throw new Error("no sheet");
  expect(pencil.x + pencil.width).toBeLessThan(sheet.x + sheet.width);
});

test("a card goes to another column by hand or by key, and back when the server refuses it", async () => {
  await give("autumn", "가을 편", { due: "2026-10-01", assignee: DOYUN });
  const page = await sitDown();
  await card(page, "autumn").dragTo(lane(page, "edit"));
  await told(page, "가을 편 → 진행중");
  expect(await onServer("autumn")).toMatchObject({ status: "edit" });

  await card(page, "autumn").getByRole("button", { name: "가을 편" }).focus();
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("Enter");
  await told(page, "가을 편 → 완료");
  expect(await page.evaluate(() => document.activeElement?.closest(".kcard")?.getAttribute("data-k"))).toBe(
    "autumn",
  );
  const acts = ["상태 변경 → 완료 · 가을 편", "상태 변경 → 진행중 · 가을 편"];
  await expect.poll(() => actsOf("autumn")).toEqual(acts);

  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/projects/autumn", method: "PATCH", status: 403, body });
  await card(page, "autumn").dragTo(lane(page, "plan"));
  await lane(page, "done").locator('[data-k="autumn"]').waitFor();
  expect(await actsOf("autumn")).toEqual(acts);
});

test("members move the status of their own projects, and assign none", async () => {
  await give("mine", "내 것", { assignee: DOYUN });
  await give("theirs", "남의 것");
  const page = await sitDown(DOYUN);
  expect(await page.locator("#add-proj").count()).toBe(0);
  await card(page, "theirs").dragTo(lane(page, "edit"));
  await told(page, "권한이 없습니다 — PM에게 요청하세요");
  await card(page, "mine").dragTo(lane(page, "edit"));
  await told(page, "내 것 → 진행중");
  await page.click("#sch-mode-people");
  await page.getByText("상태 보드에서는 내 카드를 끌어 상태를 바꿀 수 있어요").waitFor();
  await card(page, "mine").dragTo(page.locator(`[data-person="${HARIN}"]`));
  await told(page, "권한이 없습니다 — PM에게 요청하세요");
  expect([await onServer("mine"), await onServer("theirs")]).toMatchObject([
    { status: "edit", assignee: DOYUN },
    { status: "plan", assignee: HARIN },
  ]);

  await page.click("#sch-mode-list");
  await page.locator('[data-id="theirs"] [title="이 프로젝트에 업무 추가"]').click();
  await dialog(page, "새 업무").getByText("님의 업무가 됩니다").waitFor();
  expect(await page.locator("#tm-lock").isVisible()).toBe(false);
});

test("a new project begins in the column where it is dropped, with tasks, files and papers", async () => {
  await office.control.seed("files", [{ id: "f1", name: "가이드.pdf", type: "file", crm: "rudam" }]);
  await office.control.seed("scripts", [{ id: "s1", crm: "rudam", product: "크림", owner: HARIN }]);
  const page = await sitDown();
  await page.locator("#sch-new").dragTo(lane(page, "edit"));
  const form = dialog(page, "프로젝트 배정");
  await form.getByLabel("프로젝트명").fill("겨울 캠페인");
  await form.getByRole("combobox", { name: "광고주" }).click();
  await choose(page, "광고주 고르기", "루담");
  await form.getByRole("group").getByRole("button", { name: "도윤" }).click();
  await form.getByLabel("첫 업무 1").focus();
  for (const text of ["콘티 쓰기", "촬영지 찾기"]) {
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  }
  await form.locator("[data-first] .chip").nth(1).click();
  await choose(page, "담당자 고르기", "도윤");
  await form.getByText("크림").click();
  await form.getByRole("tab", { name: "파일" }).click();
  await form.getByText("가이드.pdf").click();

  // Refused, it leaves nothing behind, and the dialog as it was.
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/projects", method: "POST", status: 403, body });
  await form.getByRole("button", { name: "저장", exact: true }).click();
  await expect.poll(() => form.getByRole("button", { name: "저장", exact: true }).isEnabled()).toBe(true);
  expect(await form.getByLabel("프로젝트명").inputValue()).toBe("겨울 캠페인");
  expect((await office.records("tasks")).filter(({ text }) => text === "콘티 쓰기")).toEqual([]);

  await form.getByRole("button", { name: "저장", exact: true }).click();
  await told(page, "도윤님에게 배정하고 업무 2건 · 자료 1개 · 서류 1건을 넣었어요");
  const made = (await office.records("projects")).filter(({ title }) => title === "겨울 캠페인");
  expect(made).toMatchObject([{ status: "edit", assignee: DOYUN, pm: HARIN, crm: "rudam", brand: "루담" }]);
  const [proj] = made.map(({ id }) => id);
  expect((await office.records("tasks")).filter((task) => task.proj === proj)).toMatchObject([
    { text: "콘티 쓰기", owner: HARIN },
    { text: "촬영지 찾기", owner: DOYUN },
  ]);
  expect(await office.records("files")).toMatchObject([{ proj }]);
  expect(await office.records("scripts")).toMatchObject([{ proj }]);
  const notes = async () =>
    (await office.control.requestAs(DOYUN, "GET", "/records/notes?limit=100")).body.items.map(
      ({ title }: { title: string }) => title,
    );
  await expect
    .poll(async () => (await notes()).sort())
    .toEqual(["새 업무 배정 · 촬영지 찾기", "새 일정 배정 · 겨울 캠페인"]);
});

test("files held for a new project are asked about before their dialog goes", async () => {
  const page = await sitDown();
  await page.click("#add-proj");
  const form = dialog(page, "프로젝트 배정");
  const chooser = page.waitForEvent("filechooser");
  await form.getByText("파일을 끌어다 놓거나 눌러서 고르세요").click();
  await (await chooser).setFiles({ name: "콘티.pdf", mimeType: "application/pdf", buffer: Buffer.from("x") });
  await form.getByText("콘티.pdf").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "계속 쓰기" }).click();
  expect(await form.innerText()).toContain("콘티.pdf");
});

test("a day that is typed counts once, when it is whole", async () => {
  await give("period", "기간", { start: "2026-09-01", due: "2026-09-28" });
  const page = await sitDown();
  await card(page, "period").click();
  await office.control.clearRequests();
  await dialog(page, "기간").getByLabel("마감").focus();
  await page.keyboard.type("20261002");
  await page.keyboard.press("Tab");
  await page.keyboard.press("Tab");
  await expect.poll(() => actsOf("period")).toEqual(["마감 변경 · 기간 → 2026-10-02"]);
  expect(await onServer("period")).toMatchObject({ start: "2026-09-01", due: "2026-10-02" });
  const writes = (await office.control.requests()).filter(({ method }) => method === "PATCH");
  expect(writes).toHaveLength(1);

  // A month and its day alone are no year of two digits.
  await dialog(page, "기간").getByLabel("마감").focus();
  await page.keyboard.press("ArrowRight");
  await page.keyboard.type("10.03");
  await page.keyboard.press("Tab");
  await expect.poll(() => onServer("period")).toMatchObject({ due: "2026-10-03" });
  await dialog(page, "기간").getByLabel("마감").fill("2026-10-02");
  await expect.poll(() => onServer("period")).toMatchObject({ due: "2026-10-02" });

  // Over a whole date, the browser takes this for the year 2731. Whoever has gone on is not called back.
  await dialog(page, "기간").getByLabel("마감").focus();
  await page.keyboard.type("27.3.15");
  await dialog(page, "기간").getByRole("button", { name: "업무에 맞추기" }).focus();
  await page.getByText("전에 있던 대로 뒀어요").waitFor();
  expect(await page.inputValue("#pj-due")).toBe("2026-10-02");
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe("업무에 맞추기");
  expect(await onServer("period")).toMatchObject({ start: "2026-09-01", due: "2026-10-02" });

  // It cannot be cleared, and a start behind it changes places with it.
  await dialog(page, "기간").getByLabel("마감").fill("");
  await told(page, "마감일은 비울 수 없어요");
  expect(await page.inputValue("#pj-due")).toBe("2026-10-02");
  await dialog(page, "기간").getByLabel("시작").fill("2026-10-20");
  await expect.poll(() => onServer("period")).toMatchObject({ start: "2026-10-02", due: "2026-10-20" });
  expect([await page.inputValue("#pj-start"), await page.inputValue("#pj-due")]).toEqual([
    "2026-10-02",
    "2026-10-20",
  ]);
});

test("two people comment at once, and half a comment outlasts a colleague's new task", async () => {
  await give("together", "함께");
  const [harin, doyun] = [await sitDown(), await sitDown(DOYUN)];
  for (const page of [harin, doyun]) await card(page, "together").click();
  const field = (page: Page) => dialog(page, "함께").getByLabel("코멘트 남기기");
  await field(harin).fill("반쯤 쓴 말");
  await harin.keyboard.press("ArrowLeft");
  await giveTasks("together", { text: "새로 온 일", owner: DOYUN });
  await dialog(harin, "함께").getByRole("button", { name: "새로 온 일" }).first().waitFor();
  await harin.keyboard.type("!");
  expect(await field(harin).inputValue()).toBe("반쯤 쓴 !말");

  await field(doyun).fill("내일 봐요");
  await doyun.keyboard.press("Escape");
  await dialog(doyun, "함께").waitFor({ state: "hidden" });
  await card(doyun, "together").getByRole("button", { name: "함께" }).click();
  await field(doyun).focus();
  await Promise.all([field(harin).press("Enter"), field(doyun).press("Enter")]);
  await expect
    .poll(async () => (await onServer("together"))?.comments.map(({ text }) => text).sort())
    .toEqual(["내일 봐요", "반쯤 쓴 !말"]);
  for (const page of [harin, doyun]) {
    await expect.poll(() => dialog(page, "함께").locator(".lines").allInnerTexts()).toHaveLength(2);
    expect(await field(page).inputValue()).toBe("");
  }
});

test("half a comment outlasts a colleague's delete, and goes to the trash when it is sent", async () => {
  await give("brief", "짧은 것");
  const page = await sitDown(DOYUN);
  await card(page, "brief").click();
  const field = dialog(page, "짧은 것").getByLabel("코멘트 남기기");
  await field.fill("비가 오면 하루 미뤄요");
  await asksToClose(page);

  await office.control.requestAs(HARIN, "DELETE", "/records/projects/brief");
  await told(page, "그 프로젝트를 찾을 수 없어요");
  await dialog(page, "짧은 것").getByRole("button", { name: "닫기" }).click();
  await page.getByRole("button", { name: "계속 쓰기" }).click();
  await field.press("Enter");
  await told(page, "그 사이 삭제된 항목이에요 — 쓰신 내용은 휴지통에 넣어 두었습니다");
  await dialog(page, "짧은 것").waitFor({ state: "hidden" });
  await page.click("#set-btn");
  await page.getByText("짧은 것 · 동료가 삭제한 항목에 쓰던 내용").waitFor();
});

test("papers are hung on a project once, signed contracts never", async () => {
  const crm = "gaon";
  await office.control.seed("crm", [{ id: crm, brand: "가온", owner: HARIN }]);
  await office.control.seed("scripts", [{ id: "gaon-s", crm, owner: HARIN }]);
  await office.control.seed("proposals", [{ id: "gaon-p", crm, owner: HARIN }]);
  await office.control.seed("contracts", [
    { id: "gaon-1", crm, company: "가온", status: "draft" },
    { id: "gaon-2", crm, company: "서명 가온", status: "signed" },
  ]);
  await give("papers", "서류", { crm, brand: "가온" });
  const page = await sitDown();
  const hang = async () => {
    await card(page, "papers").click();
    await dialog(page, "서류").getByRole("button", { name: "서류 걸기" }).click();
  };
  await hang();
  const options = dialog(page, "서류 걸기").getByRole("option");
  expect(await options.count()).toBe(3);
  for (const option of await options.all()) await option.click();
  await dialog(page, "서류 걸기").getByRole("button", { name: "걸기 3" }).click();
  await told(page, "서류 3건을 걸었어요");
  await page.reload();
  await page.click('[data-route="sched"]');
  await page.click("#sch-mode-board");
  await hang();
  await told(page, "걸 수 있는 서류가 더 없어요");
});

test("the name of an advertiser that was deleted stays until another is chosen, or none", async () => {
  await give("orphan", "남은 이름", { brand: "사라진 상점" });
  const page = await sitDown();
  const edit = async (change: (form: ReturnType<typeof dialog>) => Promise<void>) => {
    await card(page, "orphan").click();
    await page.getByRole("button", { name: "배정 수정" }).click();
    await page.waitForSelector("[name=title]:focus");
    await change(dialog(page, "배정 수정"));
    await page.getByRole("button", { name: "저장" }).click();
    await told(page, "수정했습니다");
    return onServer("orphan");
  };
  expect(await edit((form) => form.getByLabel("메모").fill("급해요"))).toMatchObject({
    brand: "사라진 상점",
    note: "급해요",
  });
  await page.evaluate(() => document.querySelector("#toast")?.replaceChildren());
  const none = await edit(async (form) => {
    await form.getByRole("combobox", { name: "광고주" }).click();
    await choose(page, "광고주 고르기", "자체");
  });
  expect(none).toMatchObject({ brand: "자체", crm: null });
});

test("a delete names what is there by now, and the trash brings it all back", async () => {
  await give("gone", "지울 것");
  await giveTasks("gone", {}, {});
  const page = await sitDown();
  await card(page, "gone").getByRole("button", { name: "지울 것" }).click();
  await office.control.dropStreams();
  await office.control.disturb({ path: "/events", method: "GET", status: 503, times: 99 });
  await giveTasks("gone", {}, {}, {});
  await dialog(page, "지울 것").getByRole("button", { name: "삭제" }).click();
  const question = page.getByRole("alertdialog", { name: "'지울 것'을 삭제할까요?" });
  expect(await question.innerText()).toContain("업무 3개도 함께 삭제됩니다.");
  await question.getByRole("button", { name: "삭제" }).click();
  await told(page, "삭제했어요 · 업무 3개 함께 삭제");
  expect(await onServer("gone")).toBeUndefined();

  await page.click("#set-btn");
  await page.locator(".line", { hasText: "지울 것" }).getByText("되살리기", { exact: true }).click();
  await told(page, "프로젝트 1개 · 업무 3개를 되살렸어요");
  expect(await onServer("gone")).toMatchObject({ title: "지울 것" });
  expect((await office.records("tasks")).filter(({ proj }) => proj === "gone")).toHaveLength(3);
});
