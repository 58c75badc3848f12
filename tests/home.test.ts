import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ERROR_CODES, errorEnvelope } from "../contracts";
import { told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin, THURSDAY, task } from "./small-company";

const MINA = "100003";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    harin,
    { ...doyun, name: "도윤" },
    {
      id: MINA,
      name: "서미나",
      perm: "member",
      workEmail: "mina@kovarin.example",
      menus: ["sched", "roster", "upload"],
    },
  ]);
  await office.control.seed("crm", [{ id: "boram", brand: "보람상점" }]);
});
afterEach(async () => {
  await office.tidyUp();
  for (const name of ["tasks", "taskreqs", "projects", "uploads", "leaves"]) {
    const { body } = await office.control.requestAs(HARIN, "GET", `/records/${name}?limit=1000`);
    for (const { id, version } of body.items)
      await office.control.requestAs(HARIN, "DELETE", `/records/${name}/${id}`, undefined, {
        "If-Match": `"v${version}"`,
      });
  }
});
afterAll(() => office?.close());

/** Somebody who comes in on Thursday 6 August 2026. */
async function comeIn(person = HARIN, day = THURSDAY): Promise<Page> {
  const now = new Date(`${day}T10:00:00`);
  const { page } = await office.open(person, { storage: { kvos_realtime: "on" }, now });
  await page.waitForSelector(".dash");
  return page;
}

const widget = (page: Page, key: string) => page.locator(`.wgt[data-k="${key}"]`);
const order = (page: Page) =>
  page.locator(".dash > .wgt").evaluateAll((all) => all.map((one) => (one as HTMLElement).dataset.k));

test("a line typed at home becomes the same task as in the task list", async () => {
  const page = await comeIn();
  await page.fill("#qw-t", "모레 2시 보람상점 미팅");
  await page.press("#qw-t", "Enter");
  await told(page, "추가했어요 · D-2 · 08-08 14:00 로 배치했어요");
  expect(await page.inputValue("#qw-t")).toBe("");
  await page.click('[data-route="tasks"]');
  await page.fill("#qa", "모레 2시 보람상점 미팅");
  await page.press("#qa", "Enter");
  await told(page, "보람상점 카드에 연결");
  const made = {
    text: "보람상점 미팅",
    due: "2026-08-08",
    time: "14:00",
    kind: "meet",
    crm: "boram",
    proj: null,
  };
  expect(await office.records("tasks")).toMatchObject([made, made]);
});

test("a colleague is asked, takes the work over, and both find it in the history", async () => {
  const [harin, doyun] = [await comeIn(HARIN), await comeIn(DOYUN)];
  expect(await harin.isDisabled("#qw-r")).toBe(true);
  await harin.click(`#qw-who-${DOYUN}`);
  await harin.locator("#qw-r:focus").fill("금요일 3시까지 시안");
  await harin.keyboard.press("Enter");
  await told(harin, "도윤님에게 요청했어요 · 2026-08-07 까지");

  const asked = widget(doyun, "quickw").locator("li", { hasText: "15시 시안" });
  await asked.getByText("윤하린님 요청 · 08-07 까지").waitFor();
  // The notice may arrive after the request itself.
  const notices = async () => {
    await doyun.click("#bell-btn");
    return doyun.textContent("#bell-pop");
  };
  await expect.poll(notices).toContain("업무 요청 · 15시 시안");
  await doyun.keyboard.press("Escape");
  await harin.click("#home-requests");
  const waits = harin.getByRole("dialog", { name: "업무 요청 1" }).getByText("대기 1건");
  await waits.waitFor();
  await asked.getByRole("button", { name: "받기" }).click();
  await told(doyun, "업무로 등록했어요");
  await waits.waitFor({ state: "detached" });
  await harin.keyboard.press("Escape");
  expect(await office.records("tasks")).toMatchObject([
    { text: "15시 시안", owner: DOYUN, due: "2026-08-07" },
  ]);
  for (const page of [harin, doyun]) {
    const line = widget(page, "reqlog").locator("li", { hasText: "15시 시안" });
    await line.getByText("수락").waitFor();
    await line.getByRole("button").click();
    await page.getByRole("dialog", { name: /15시 시안|업무 수정/ }).waitFor();
  }
});

test("without a day in the line the person is asked, and may stop there", async () => {
  const page = await comeIn();
  await page.click(`#qw-who-${DOYUN}`);
  await page.fill("#qw-r", "도윤 배너 두 종");
  await page.press("#qw-r", "Enter");
  await page.getByText("도윤님에게 · 배너 두 종").waitFor();
  await page.keyboard.press("Escape");
  expect([await page.inputValue("#qw-r"), await office.records("taskreqs")]).toEqual(["도윤 배너 두 종", []]);
  await page.click("#qw-ask");
  // They look something up before they answer.
  await page.evaluate(() => {
    location.hash = "#route=sched";
  });
  await page.locator("#qw-r").waitFor({ state: "detached" });
  await page.getByRole("button", { name: "기한 없이" }).click();
  await told(page, "도윤님에게 요청했어요");
  await page.evaluate(() => {
    location.hash = "#route=dash";
  });
  expect(await page.locator("#qw-r").inputValue()).toBe("");
  expect(await office.records("taskreqs")).toMatchObject([{ text: "배너 두 종", due: null, status: "wait" }]);
});

test("whoever has left since the page was read is asked for nothing, and the line stays for somebody else", async () => {
  const LEAVER = "100009";
  await office.control.seed("staff", [
    { ...doyun, id: LEAVER, name: "오태린", workEmail: "", color: "#3366cc" },
  ]);
  const { page } = await office.open(HARIN);
  await page.click(`#qw-who-${LEAVER}`);
  await office.control.requestAs(HARIN, "DELETE", `/records/staff/${LEAVER}`);
  await page.fill("#qw-r", "내일까지 견적 확인");
  await page.press("#qw-r", "Enter");
  await told(page, "오태린님은 이제 명부에 없어요");
  expect([await page.inputValue("#qw-r"), await office.records("taskreqs")]).toEqual([
    "내일까지 견적 확인",
    [],
  ]);
});

test("a tick that the server refuses is taken back, and the person is told", async () => {
  await office.control.seed("tasks", [task("a", "첫째"), task("b", "둘째")]);
  const page = await comeIn();
  const list = () => widget(page, "quickw").locator(".it .strong.one").allTextContents();
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/tasks/a", method: "PATCH", status: 403, body });
  let answer = (): void => {};
  const looked = new Promise<void>((done) => {
    answer = done;
  });
  await page.route("**/records/tasks/a", (route) => looked.then(() => route.continue()));
  await page.getByRole("button", { name: "첫째 다 했어요" }).click();
  await expect.poll(list).toEqual(["둘째"]);
  answer();
  await expect.poll(list).toEqual(["첫째", "둘째"]);
  await page.locator("#toast.on, .fail, .ask.on").first().waitFor();
});

test("a full day shows three lines, and opens with everything and everybody in it", async () => {
  const FRIDAY = "2026-08-07";
  await office.control.seed("projects", [
    { id: "film", title: "브랜드 영상", due: FRIDAY, status: "edit", assignee: HARIN },
  ]);
  await office.control.seed("tasks", [
    task("a", "콘티", { due: FRIDAY, time: "14:00" }),
    task("b", "자막", { due: FRIDAY, owner: DOYUN }),
    task("c", "섭외", { due: FRIDAY, done: THURSDAY }),
  ]);
  await office.control.seed("uploads", [
    { id: "clip", title: "1화", state: "review", at: THURSDAY, when: FRIDAY },
  ]);
  await office.control.seed("leaves", [
    {
      id: "off",
      staff: DOYUN,
      kind: "반차",
      half: "pm",
      from: FRIDAY,
      to: "2026-08-09",
      note: "병원",
      at: "2026-08-03T00:00:00.000Z",
      status: "ok",
    },
  ]);
  const page = await comeIn(MINA);
  const day = page.locator(`#cal-${FRIDAY}`);
  expect(await day.locator(".month-t").allTextContents()).toEqual([
    "브랜드 영상",
    "윤하린 · 14시 콘티",
    "도윤 · 자막",
  ]);
  expect(await day.locator(".cap").textContent()).toBe("+2");
  expect(await page.locator("#cal-2026-08-08 .month-t").count()).toBe(0);

  await day.press("Enter");
  const sheet = page.getByRole("dialog", { name: "8월 7일 (금)" });
  await sheet.getByText("반차", { exact: true }).waitFor();
  expect(await sheet.textContent()).not.toContain("병원");
  expect(await sheet.locator(".done .it-t").allTextContents()).toEqual(["섭외"]);
  await sheet.getByRole("button", { name: "이 날짜에 업무 추가" }).click();
  await page.getByRole("dialog", { name: "새 업무" }).waitFor();
  expect(
    await page
      .locator("#modal-in [type=date]")
      .evaluateAll((all) => all.map((one) => (one as HTMLInputElement).value)),
  ).toEqual([FRIDAY, FRIDAY]);
});

test("the last day of January is followed by February, and the title leads back", async () => {
  const page = await comeIn(HARIN, "2027-01-31");
  const title = widget(page, "cal").getByRole("heading");
  await page.getByRole("button", { name: "다음달" }).press("Enter");
  expect(await title.textContent()).toBe("2027년 2월");
  await page.getByRole("button", { name: "이번 달로 돌아가기" }).press("Enter");
  expect(await title.textContent()).toBe("2027년 1월");
});

/** Takes a widget at its heading and holds it over another one. */
async function carry(page: Page, key: string, to: string) {
  // Once it has come to rest: a press beside it would carry another one, or none.
  await widget(page, key)
    .locator(".wgt-h h2")
    .hover({ position: { x: 5, y: 5 } });
  await page.mouse.down();
  const place = await widget(page, to).boundingBox();
  await page.mouse.move((place?.x ?? 0) + 60, (place?.y ?? 0) + 60, { steps: 8 });
}

test("widgets are dragged about while colleagues work, and everything can be taken back", async () => {
  const page = await comeIn();
  await page.setViewportSize({ width: 1440, height: 1900 });
  await page.click("#dash-edit");
  const before = await order(page);
  expect(before.slice(0, 5)).toEqual(["quickw", "reqlog", "deadline", "mytasks", "cal"]);

  await carry(page, "cal", "quickw");
  await expect.poll(async () => (await order(page)).slice(0, 2)).toEqual(["cal", "quickw"]);
  await page.keyboard.press("Escape");
  await page.mouse.up();
  expect(await order(page)).toEqual(before);
  await expect.poll(() => page.locator(".lifted, .wgt-slot").count()).toBe(0);

  await carry(page, "cal", "quickw");
  await office.control.seed("tasks", [task("new", "방금 온 업무")]);
  await page.waitForTimeout(700);
  expect((await order(page)).slice(0, 2)).toEqual(["cal", "quickw"]);
  await page.mouse.up();
  await widget(page, "quickw").getByText("방금 온 업무").waitFor();
  const moved = ["cal", "quickw", "reqlog", "deadline", "mytasks"];
  expect((await order(page)).slice(0, 5)).toEqual(moved);
  await page.click("#dash-done");
  await page.reload();
  await page.waitForSelector(".dash");
  expect((await order(page)).slice(0, 5)).toEqual(moved);

  await page.click("#dash-edit");
  await page.click("#dash-reset");
  expect(await order(page)).toEqual(before);
  await page.press("#wgt-drop-cal", "ArrowLeft");
  expect((await order(page)).slice(2, 5)).toEqual(["deadline", "cal", "mytasks"]);
  await page.click("#dash-undo");
  expect((await order(page)).slice(0, 5)).toEqual(moved);
});

test("a line half written stays as it is while colleagues work, its last syllable too", async () => {
  const page = await comeIn();
  await page.click(`#qw-who-${DOYUN}`);
  await page.fill("#qw-r", "배너");
  const keyboard = await page.context().newCDPSession(page);
  await page.focus("#qw-t");
  await page.keyboard.insertText("콘");
  await keyboard.send("Input.imeSetComposition", { text: "티", selectionStart: 1, selectionEnd: 1 });
  await office.control.seed("tasks", [task("new", "방금 온 업무")]);
  await widget(page, "quickw").getByText("방금 온 업무").waitFor();
  await keyboard.send("Input.insertText", { text: "티" });
  expect([await page.inputValue("#qw-t"), await page.inputValue("#qw-r")]).toEqual(["콘티", "배너"]);
  await page.click('[data-route="tasks"]');
  await page.click('[data-route="dash"]');
  expect([await page.inputValue("#qw-t"), await page.inputValue("#qw-r")]).toEqual(["콘티", "배너"]);
});

test("who may not open the CRM finds nothing of it at home", async () => {
  const page = await comeIn(MINA);
  await page.click("#dash-edit");
  expect(await order(page)).not.toContain("crmw");
  expect(await page.locator(".tray button").allTextContents()).toEqual(["+ 발행 큐"]);
});

test("what comes is styled by itself, and not the whole screen with it", async () => {
  await office.control.seed("tasks", [task("late", "견적 확인", { due: "2026-08-04" })]);
  const page = await comeIn();
  const browser = await page.context().newCDPSession(page);
  const restyled: number[] = [];
  browser.on("Tracing.dataCollected", ({ value }) => {
    for (const { name, args } of value as unknown as { name: string; args: { elementCount: number } }[])
      if (name === "UpdateLayoutTree") restyled.push(args.elementCount);
  });
  const complete = new Promise<unknown>((resume) => browser.once("Tracing.tracingComplete", resume));
  const traceConfig = { includedCategories: ["devtools.timeline"] };
  await browser.send("Tracing.start", { traceConfig, transferMode: "ReportEvents" });
  const elements = await page.evaluate(() => {
    const { length } = document.querySelectorAll("#view *");
    const head = document.querySelector(".hero");
    head?.after(head.cloneNode(true));
    // The browser styles it now.
    void document.body.offsetHeight;
    return length;
  });
  await browser.send("Tracing.end");
  await complete;
  expect(restyled.length).toBeGreaterThan(0);
  expect(Math.max(...restyled)).toBeLessThan(elements / 4);
});
