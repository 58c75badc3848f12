import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { ERROR_CODES, errorEnvelope, type PageRecords } from "../contracts";
import { READY } from "../tools/page";
import { asksAtClosing, told } from "./hand";
import { type Desk, startWorkplace, type Workplace } from "./page";
import { onPaper } from "./printer";

type Note = PageRecords["sketches"];

const PM = "100001";
/** Everybody sees their own notes alone, so each test has a board of its own. */
const PEOPLE = {
  writer: "100002",
  mover: "100003",
  owner: "100004",
  refused: "100005",
  pinner: "100006",
  returner: "100007",
  gatherer: "100008",
};

let office: Workplace;
beforeAll(async () => {
  const person = (id: string, perm: "pm" | "member") => ({
    ...{ id, perm, name: `사람${id.slice(-1)}` },
    workEmail: `p${id}@kovarin.example`,
  });
  office = await startWorkplace([
    person(PM, "pm"),
    ...Object.values(PEOPLE).map((id) => person(id, "member")),
  ]);
  await office.control.seed("crm", [{ id: "summer", brand: "여름" }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** Somebody at their board, with the features that are kept out of sight. */
async function sitDown(person: string): Promise<Desk> {
  const desk = await office.open(person);
  await desk.context.addInitScript(() => Object.assign(globalThis, { __KVOS_SHOW_HIDDEN__: true }));
  await comeBack(desk.page);
  return desk;
}
async function comeBack(page: Page): Promise<void> {
  await page.reload();
  await page.waitForSelector(READY);
  if (!(await page.$("#sk-board"))) await page.click('[data-route="sketch"]');
  await page.waitForSelector("#sk-new:focus");
}

const give = (by: string, ...notes: Partial<Note>[]) =>
  office.control.seed(
    "sketches",
    notes.map((note, at) => ({ id: `${by}-${at}`, t: `${at}번째`, by, at: `2026-09-0${at + 1}`, ...note })),
  );
const notesOf = async (
  person: string,
): Promise<(Pick<Note, "id" | "x" | "y"> & { text: string; usedTaskId: string | null })[]> =>
  (await office.control.requestAs(person, "GET", "/records/sketches?limit=1000")).body.items;
const card = (page: Page, id: string) => page.locator(`#sk-canvas [data-id="${id}"]`);
const placeOf = (page: Page, id: string) =>
  card(page, id).evaluate(({ offsetLeft, offsetTop }: HTMLElement) => [offsetLeft, offsetTop]);
const redraw = (page: Page) => page.evaluate(() => (globalThis as unknown as Outside).OS.render());

async function drag(page: Page, from: [number, number], to: [number, number]): Promise<void> {
  const { x = 0, y = 0 } = (await page.locator("#sk-board").boundingBox()) ?? {};
  await page.mouse.move(x + from[0], y + from[1]);
  await page.mouse.down();
  await page.mouse.move(x + to[0] - 3, y + to[1], { steps: 4 });
  await page.mouse.move(x + to[0], y + to[1]);
  await page.mouse.up();
}

test("notes written in Korean one after the other become a task, by keyboard alone", async () => {
  const me = PEOPLE.writer;
  await give(me, { x: 200, y: 18, t: "먼저 있던 것" });
  const { page, context } = await sitDown(me);
  const keys = await context.newCDPSession(page);
  const press = (type: "rawKeyDown" | "keyUp", key: string, code = key, vk = 229) =>
    keys.send("Input.dispatchKeyEvent", { type, key, code, windowsVirtualKeyCode: vk });
  const compose = (text: string) =>
    keys.send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  /** The last syllable is still in the making when the key comes that ends the note. */
  const write = async (whole: string, last: string, key: "Tab" | "Enter") => {
    await press("rawKeyDown", "Process", "KeyD");
    await compose("ㅇ");
    await keys.send("Input.insertText", { text: whole });
    await compose(last);
    // A colleague's change comes in between.
    await redraw(page);
    expect(await page.inputValue("#sk-new")).toBe(whole + last);
    await press("rawKeyDown", key);
    await keys.send("Input.insertText", { text: last });
    await page.waitForTimeout(50);
    // Some systems tell of the press again, once the syllable is whole.
    await press("rawKeyDown", key, key, key === "Tab" ? 9 : 13);
    await press("keyUp", key, key, key === "Tab" ? 9 : 13);
  };
  await write("여름 표", "지", "Tab");
  await write("소품 목", "록", "Enter");
  await page.waitForSelector("#sk-name:focus");
  expect(await page.inputValue("#sk-name")).toBe("여름 표지 외 1건");
  await expect
    .poll(async () => (await notesOf(me)).map(({ text, x, y }) => `${text} ${x} ${y}`).sort())
    .toEqual(["먼저 있던 것 200 18", "소품 목록 18 120", "여름 표지 18 18"]);

  await page.keyboard.press("Enter");
  await told(page, '"여름 표지 외 1건" 업무를 만들었어요');
  const [task] = await office.records("tasks");
  const subs = ["여름 표지", "소품 목록"].map((t) => ({ t, done: false }));
  expect(task).toMatchObject({ crm: "summer", subs });

  // On a button the keys do what they do everywhere.
  await page.focus('[data-a="sk-fold"]');
  await page.keyboard.press("Enter");
  expect(await page.locator(".sk-card.hued").count()).toBe(2);
  // What is changed here stands in the checklist, and what is done there is struck through here.
  await page.locator(".sk-card.hued .sk-t").first().click();
  await page.keyboard.type("가을 표지");
  await page.keyboard.press("Enter");
  await page.locator('.sk-card.hued [data-a="sk-check"]').first().click();
  await expect
    .poll(async () => (await office.records("tasks"))[0]?.subs)
    .toEqual([
      { t: "가을 표지", done: true },
      { t: "소품 목록", done: false },
    ]);
  expect(await page.locator(".sk-card.done").innerText()).toContain("가을 표지");
});

test("a lasso takes notes, which move together again and again and stay there", async () => {
  const me = PEOPLE.mover;
  await give(me, ...[0, 1, 2, 3, 4].map((at) => ({ x: 100 + at * 182, y: 100 + (at % 2) * 102 })), {
    x: 300,
    y: 420,
  });
  const { page } = await sitDown(me);
  // As large as it is, from the corner.
  await page.evaluate(() => {
    const { OS } = globalThis as unknown as Outside;
    Object.assign(OS.S, { skView: { z: 1, px: 0, py: 0 } });
    OS.render();
  });
  await drag(page, [20, 20], [1060, 300]);
  expect(await page.innerText("#sk-bar-n")).toBe("5장");
  const ids = [0, 1, 2, 3, 4].map((at) => `${me}-${at}`);
  const before = await placeOf(page, ids[0] ?? "");
  await drag(page, [110, 180], [140, 190]);
  await redraw(page);
  await drag(page, [140, 190], [160, 210]);
  expect(await placeOf(page, ids[0] ?? "")).toEqual([(before[0] ?? 0) + 50, (before[1] ?? 0) + 30]);
  expect(await placeOf(page, `${me}-5`)).toEqual([300, 420]);
  await page.press(`[data-id="${me}-5"] .sk-t`, "ArrowDown");
  await expect
    .poll(async () => (await notesOf(me)).map(({ x, y }) => `${x} ${y}`).sort())
    .toEqual(["150 130", "300 440", "332 232", "514 130", "696 232", "878 130"]);
});

test("whoever is back in a note before the mouse was free goes on in it", async () => {
  const me = PEOPLE.returner;
  await give(me, { x: 200, y: 200 });
  const { page } = await sitDown(me);
  const note = card(page, `${me}-0`);
  await note.locator(".sk-t").click();
  await note.locator(".sk-x").hover();
  await page.mouse.down();
  await page.mouse.move(20, 20);
  await note.locator("textarea").focus();
  await page.mouse.up();
  await page.waitForTimeout(50);
  await page.keyboard.type("다시 쓴 말");
  expect(await asksAtClosing(page)).toBe(true);
  await page.keyboard.press("Enter");
  await expect.poll(async () => (await notesOf(me)).map(({ text }) => text)).toEqual(["다시 쓴 말"]);
});

test("everything is shown at once, as large as it fits", async () => {
  await give(PM, { x: 18, y: 18 }, { x: 1018, y: 618 });
  const { page } = await sitDown(PM);
  await page.addStyleTag({ content: ".sk-area { flex: none !important; width: 1040px; height: 640px }" });
  await expect.poll(() => page.$eval("#sk-board", ({ clientHeight }) => clientHeight)).toBe(640);
  // The board hears of its new size within a frame.
  await page.evaluate(() => new Promise(requestAnimationFrame));
  await page.click("#sk-zn");
  expect(await page.innerText("#sk-zn")).toBe("81%");
});

test("a board that is wider than the window is whole on paper", async () => {
  await give(PM, { x: 18, y: 18 }, { x: 2018, y: 618 });
  const { page } = await sitDown(PM);
  const places = () =>
    page.$$eval("#sk-board [data-item]", (notes) =>
      notes.map((note) => Math.round(note.getBoundingClientRect().right)),
    );
  await page.click("#sk-zi");
  const before = await places();
  expect(Math.max(...before)).toBeGreaterThan(1440);
  expect(Math.max(...(await onPaper(page, places)))).toBeLessThan(1440);
  expect(await places()).toEqual(before);
});

test("a project made of tasks goes again when they are taken out, unless a colleague has put something in", async () => {
  const me = PM;
  const task = (id: string) => ({
    id,
    text: id,
    owner: me,
    created: "2026-09-01",
    subs: [{ t: id, done: false }],
  });
  await office.control.seed("tasks", ["film", "cover"].map(task));
  await give(me, { t: "film", used: "film" }, { t: "cover", used: "cover", x: 400 });
  const { page } = await sitDown(me);
  const choose = async () => {
    await page.locator('[data-id="film"][data-group]').click({ position: { x: 60, y: 80 } });
    await page
      .locator('[data-id="cover"][data-group]')
      .click({ position: { x: 60, y: 80 }, modifiers: ["Shift"] });
  };
  const projects = async () => (await office.records("projects")).map(({ title }) => title);
  const bundle = async () => {
    await choose();
    await page.getByRole("button", { name: "프로젝트로 묶기" }).click();
    await page.fill("#sk-name", "가을 화보");
    await page.keyboard.press("Enter");
    await told(page, '"가을 화보" 프로젝트를 만들었어요');
  };
  const topOf = (place: string) => page.$eval(place, (element) => element.getBoundingClientRect().top);
  // At the upper edge the project's name would stand above the board.
  await page.hover("#sk-board", { position: { x: 20, y: 200 } });
  await page.mouse.wheel(0, (await topOf('[data-id="film"][data-group]')) - (await topOf("#sk-board")));
  await bundle();
  expect(await page.innerText(".sk-fl")).toContain("가을 화보");
  expect(await topOf(".sk-fl")).toBeGreaterThanOrEqual(await topOf("#sk-board"));
  await choose();
  await page.getByRole("button", { name: "프로젝트 풀기" }).click();
  await expect.poll(projects).toEqual([]);
  expect(await page.evaluate(() => localStorage.getItem("kvos_trash_v1"))).toContain("가을 화보");

  await bundle();
  const [project] = await office.records("projects");
  await office.control.seed("tasks", [
    {
      id: "late",
      text: "동료가 넣은 일",
      owner: PEOPLE.owner,
      proj: project?.id ?? "",
      created: "2026-09-01",
    },
  ]);
  await choose();
  await page.getByRole("button", { name: "프로젝트 풀기" }).click();
  await told(page, '"가을 화보" 에서 뺐어요');
  expect(await projects()).toEqual(["가을 화보"]);
});

test("notes whose new task the server refuses stay loose", async () => {
  const me = PEOPLE.refused;
  await give(me, { t: "하나" }, { t: "둘", x: 400 });
  const { page } = await sitDown(me);
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "no");
  await office.control.disturb({ path: "/records/tasks", method: "POST", status: 403, body, times: 9 });
  await drag(page, [20, 20], [1000, 560]);
  await page.getByRole("button", { name: "업무로 묶기" }).click();
  await page.getByRole("button", { name: "업무로 만들기" }).click();
  await page.waitForSelector(".fail.on");
  const loose = () => page.locator(".sk-card:not(.hued)").count();
  await expect.poll(loose).toBe(2);
  await comeBack(page);
  expect(await loose()).toBe(2);
});

test("the small window asks about no notes that have become a task on the board", async () => {
  const { page } = await sitDown(PEOPLE.gatherer);
  await page.click("#sk-pin");
  for (const words of ["하나", "둘"]) {
    await page.fill("#skp-in", words);
    await page.press("#skp-in", "Tab");
  }
  await drag(page, [5, 5], [600, 200]);
  await page.getByRole("button", { name: "업무로 묶기" }).click();
  await page.getByRole("button", { name: "업무로 만들기" }).click();
  await told(page, "업무를 만들었어요");
  await page.fill("#skp-in", "셋");
  await page.press("#skp-in", "Enter");
  await page.getByRole("heading", { name: "스케치 1개를 업무로 등록할까요?" }).waitFor();
});

test("the small window keeps notes from every screen, and nothing of them for the next person", async () => {
  const me = PEOPLE.pinner;
  const desk = await sitDown(me);
  const { page } = desk;
  await page.click("#sk-pin");
  await page.click('[data-route="tasks"]');
  for (let at = 1; at <= 5; at++) {
    await page.fill("#skp-in", `생각 ${at}`);
    await page.press("#skp-in", "Tab");
  }
  expect(await page.innerText("#skp-run")).toBe("5장 모았어요 · Enter 로 업무 만들기");
  await expect
    .poll(async () => (await notesOf(me)).map(({ x, y }) => `${x} ${y}`).sort())
    .toEqual(["18 120", "18 18", "200 18", "382 18", "564 18"]);
  const placeNow = async () => (await page.locator("#skp").boundingBox())?.x ?? 0;
  const at = await placeNow();
  await page.press("#skp-min", "ArrowLeft");
  expect(await placeNow()).toBe(at - 20);
  // With Ctrl the key steps a screen back, and moves nothing.
  await page.press("#skp-min", "Control+ArrowLeft");
  await page.waitForSelector("#sk-board");
  expect(await placeNow()).toBe(at - 20);
  await page.fill("#skp-in", "적다 만 글");
  await page.click("#more-btn");
  await page.click("#logout-btn");
  await page.getByRole("button", { name: "저장하지 않고 닫기" }).click();
  desk.account = `p${PM}@kovarin.example`;
  await page.click("#google-login-btn");
  await page.waitForSelector(READY);
  expect(await page.inputValue("#skp-in")).toBe("");
  expect(await page.innerText("#skp")).not.toContain("생각");
  expect(await page.innerText("#skp-run")).toBe("");
});
