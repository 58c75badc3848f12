import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { ERROR_CODES, errorEnvelope } from "../contracts";
import { CALENDAR_BRIDGE } from "../contracts/settings";
import { answer, asksAtClosing, asksToClose, scrollTo, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin, THURSDAY, task } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, { ...doyun, name: "도윤" }]);
  await office.control.seed("crm", [{ id: "boram", brand: "보람상점" }]);
});
afterEach(async () => {
  await office.tidyUp();
  const { body } = await office.control.requestAs(HARIN, "GET", "/records/tasks?limit=1000");
  for (const { id, version } of body.items)
    await office.control.requestAs(HARIN, "DELETE", `/records/tasks/${id}`, undefined, {
      "If-Match": `"v${version}"`,
    });
});
afterAll(() => office?.close());

/** Somebody at the task list, on Thursday 6 August 2026. */
async function sitDown(person = HARIN, live = "on"): Promise<Page> {
  const now = new Date(`${THURSDAY}T10:00:00`);
  const { page } = await office.open(person, { storage: { kvos_realtime: live }, now, at: "tasks" });
  await page.waitForSelector("#qa");
  return page;
}

const taskOnServer = async (id: string) => (await office.records("tasks")).find((task) => task.id === id);

const row = (page: Page, id: string) => page.locator(`.trow[data-id="${id}"]`);

test("a line of Korean becomes one task, and the Enter that ends a syllable adds none", async () => {
  const page = await sitDown();
  const keyboard = await page.context().newCDPSession(page);
  await page.focus("#qa");
  await page.keyboard.insertText("내일 오후 3시 보람상점 촬영 준");
  await keyboard.send("Input.imeSetComposition", { text: "비", selectionStart: 1, selectionEnd: 1 });
  const enter = { key: "Enter", code: "Enter", windowsVirtualKeyCode: 229 };
  await keyboard.send("Input.dispatchKeyEvent", { type: "rawKeyDown", ...enter });
  expect(await office.records("tasks")).toEqual([]);
  await keyboard.send("Input.insertText", { text: "비" });
  expect(await page.inputValue("#qa")).toBe("내일 오후 3시 보람상점 촬영 준비");

  await page.keyboard.press("Enter");
  await told(page, "보람상점 카드에 연결 · D-1 · 08-07 15:00 로 배치했어요");
  expect(await office.records("tasks")).toMatchObject([
    { text: "보람상점 촬영 준비", start: "2026-08-07", due: "2026-08-07", time: "15:00", crm: "boram" },
  ]);
  expect(await page.inputValue("#qa")).toBe("");
  expect(await page.evaluate(() => document.activeElement?.id)).toBe("qa");
});

test("a new task belongs to the advertiser in its name, until somebody chooses another", async () => {
  await office.control.seed("crm", [{ id: "noeul", brand: "노을들" }]);
  const page = await sitDown();
  const field = (name: string) => page.locator(`#modal-in [name=${name}]`);
  const brand = page.getByRole("combobox", { name: "광고주" });
  await page.fill("#qa", "금요일까지 오후 3시 노을들 회의");
  await page.click("#qa-more");
  expect(await field("text").inputValue()).toBe("금요일까지 오후 3시 노을들 회의");
  expect([await field("due").inputValue(), await field("time").inputValue()]).toEqual([
    "2026-08-07",
    "15:00",
  ]);
  expect(await brand.textContent()).toBe("노을들");
  await field("text").fill("보람상점 콘티");
  expect(await brand.textContent()).toBe("보람상점");
  await brand.press("Enter");
  await page.locator(".ask.on input:focus").fill("없음");
  await page.keyboard.press("Enter");
  await field("text").fill("노을들 회의");
  await field("time").fill("4시");
  await page.getByRole("button", { name: "만들기", exact: true }).click();
  await told(page, "업무를 만들었어요");
  expect(await office.records("tasks")).toMatchObject([
    { text: "노을들 회의", crm: null, due: "2026-08-07", time: "16:00", kind: "conf" },
  ]);
});

test("half a line outlasts a look at another screen, and the window asks before it takes it along", async () => {
  const page = await sitDown();
  await page.locator("#qa").pressSequentially("모레 소품 ");
  await page.click('[data-route="sched"]');
  await page.click('[data-route="tasks"]');
  expect(await page.inputValue("#qa")).toBe("모레 소품 ");
  await asksToClose(page);

  // Refused by the server, it stands there again.
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/tasks", method: "POST", status: 403, body });
  await page.press("#qa", "End");
  await page.keyboard.type("챙기기");
  await page.keyboard.press("Enter");
  await page.getByText("이 항목은 저장할 수 없는 계정이에요.").waitFor();
  await expect.poll(() => page.inputValue("#qa")).toBe("모레 소품 챙기기");
});

/** Presses on a bar of the board, or on its end, and carries it some days on; the button stays down. */
async function carry(page: Page, id: string, days: number, at: "middle" | "start" | "end" = "middle") {
  const bar = page.locator(`[data-bar][data-id="${id}"]`);
  await scrollTo(bar);
  const { x = 0, y = 0, width = 0 } = (await bar.boundingBox()) ?? {};
  const cell = (await page.locator(".week .day").first().boundingBox())?.width ?? 0;
  const from = x + { start: 4, middle: width / 2, end: width - 4 }[at];
  await page.mouse.move(from, y + 15);
  await page.mouse.down();
  await page.mouse.move(from + days * cell, y + 15, { steps: 5 });
}

test("a task dragged to Friday stands there on the server, and Escape puts it back", async () => {
  await office.control.seed("tasks", [task("edit", "편집본 넘기기")]);
  const page = await sitDown();
  const place = () =>
    page.locator('[data-bar][data-id="edit"]').evaluate((bar) => bar.style.getPropertyValue("--from"));

  await carry(page, "edit", 1);
  expect(await place()).toBe("4");
  await page.keyboard.press("Escape");
  await page.mouse.up();
  expect(await place()).toBe("3");
  expect(await page.locator("#modal.on").count()).toBe(0);

  await carry(page, "edit", 1);
  await page.mouse.up();
  await told(page, "편집본 넘기기 · 8.07");
  expect(await taskOnServer("edit")).toMatchObject({ start: "2026-08-07", due: "2026-08-07" });
  await carry(page, "edit", 1, "end");
  await page.mouse.up();
  await told(page, "편집본 넘기기 · 8.07 – 8.08 (2일)");
  // An end pulled past the other one stays where it was.
  await carry(page, "edit", -3, "end");
  await page.mouse.up();
  expect(await place()).toBe("4");
  expect(await taskOnServer("edit")).toMatchObject({ start: "2026-08-07", due: "2026-08-08" });
  // Less than half a day is a press: it opens the task and moves nothing.
  await carry(page, "edit", 0.3);
  await page.mouse.up();
  await page.getByRole("dialog", { name: "업무 수정" }).waitFor();
  expect(await taskOnServer("edit")).toMatchObject({ due: "2026-08-08" });
});

test("an end that lies in another week moves by as many days as it was pulled", async () => {
  await office.control.seed("tasks", [task("long", "장기 편집", { start: "2026-07-29", due: "2026-08-20" })]);
  const page = await sitDown();
  await carry(page, "long", 1, "start");
  await page.mouse.up();
  await told(page, "장기 편집 · 7.30 – 8.20 (22일)");
  await carry(page, "long", -2, "end");
  await page.mouse.up();
  await told(page, "장기 편집 · 7.30 – 8.18 (20일)");
});

test("a colleague's task stays where it is, and the way to a change is a request", async () => {
  await office.control.seed("tasks", [task("theirs", "썸네일 시안", { owner: DOYUN })]);
  const page = await sitDown();
  await page.getByRole("button", { name: "팀 전체" }).click();
  await carry(page, "theirs", 1);
  await page.mouse.up();
  await told(page, "도윤님 업무예요 — 바꾸려면 「업무 요청」 으로 부탁하세요");
  expect(await taskOnServer("theirs")).toMatchObject({ due: THURSDAY });

  await page.locator('[data-bar][data-id="theirs"]').click();
  await page.getByRole("button", { name: "업무 요청으로 부탁하기" }).click();
  await page.getByRole("dialog", { name: "업무 요청하기" }).waitFor();
  expect(await page.getByLabel("무엇을").inputValue()).toBe("썸네일 시안");

  // Why it is asked was copied from a report, which is longer than the field.
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await page.evaluate((text) => navigator.clipboard.writeText(text), "가".repeat(600));
  await page.focus("#modal-in [name=memo]");
  await page.keyboard.press("Control+V");
  await page.getByText("500자까지만 들어가서 뒤가 잘렸어요").waitFor();
});

test("an undated task is put on a day from the list, and loses its day above the board", async () => {
  await office.control.seed("tasks", [
    task("open", "후보 찾기", { start: null, due: null }),
    task("done", "후보 정리", { done: THURSDAY }),
  ]);
  const page = await sitDown();
  // Neither what is finished nor a field takes part in that.
  await row(page, "done").dragTo(page.locator("#undated"));
  await row(page, "open").dragTo(page.locator("#qa"));
  expect(await page.inputValue("#qa")).toBe("");
  await row(page, "open").dragTo(page.locator('[data-day="2026-08-07"]'));
  await told(page, "8월 7일에 배치 — 양끝을 당겨 기간을 늘려보세요");
  expect(await taskOnServer("open")).toMatchObject({ start: "2026-08-07", due: "2026-08-07" });
  await row(page, "open").dragTo(page.locator("#undated"));
  await told(page, "기한을 해제했어요");
  expect(await taskOnServer("open")).toMatchObject({ start: null, due: null });
  expect(await taskOnServer("done")).toMatchObject({ due: THURSDAY });
});

test("an event in the company calendar goes along wherever its task is put", async () => {
  await office.control.seed("tasks", [task("shoot", "촬영", { gcalId: "event" })]);
  const page = await sitDown();
  let day: string | undefined = THURSDAY;
  await page.route(`${CALENDAR_BRIDGE}/**`, (route) => {
    day = route.request().postDataJSON().date;
    return route.fulfill({ json: { ok: true, id: "event" } });
  });
  await row(page, "shoot").getByRole("button", { name: "기간 설정" }).click();
  await page.getByLabel("마감일").fill("2026-08-09");
  await page.getByRole("button", { name: "저장", exact: true }).click();
  await expect.poll(() => day).toBe("2026-08-09");
  await row(page, "shoot").dragTo(page.locator('[data-day="2026-08-07"]'));
  await expect.poll(() => day).toBe("2026-08-10");
  await row(page, "shoot").dragTo(page.locator("#undated"));
  await expect.poll(() => day).toBeUndefined();
});

test("two planned tasks become a project, and a third joins it", async () => {
  const later = { start: null, due: null };
  await office.control.seed("tasks", [
    task("shoot", "촬영", later),
    task("props", "촬영 소품", later),
    task("cut", "편집", later),
  ]);
  const page = await sitDown();
  await row(page, "props").dragTo(row(page, "shoot"));
  await page.getByRole("button", { name: "프로젝트로 묶기" }).click();
  await told(page, "촬영 프로젝트를 만들었어요");
  await row(page, "cut").dragTo(row(page, "props"));
  await told(page, "촬영에 묶었어요");
  const project = (await office.records("projects")).find(({ title }) => title === "촬영");
  expect(project).toMatchObject({ assignee: HARIN, due: THURSDAY });
  expect((await office.records("tasks")).map(({ proj }) => proj)).toEqual(Array(3).fill(project?.id));
});

test("only the bar sets the progress, not the number beside it", async () => {
  await office.control.seed("tasks", [task("part", "정산표", { prog: 35 })]);
  const page = await sitDown();
  await row(page, "part").getByText("35%").click();
  const { x = 0, y = 0, width = 0 } = (await row(page, "part").locator(".prog-b").boundingBox()) ?? {};
  await page.mouse.click(x + width * 0.7, y + 1);
  await expect.poll(async () => (await taskOnServer("part"))?.prog).toBe(70);
  expect(await taskOnServer("part")).toMatchObject({ done: null });
});

test("a line that asks a colleague for work stays until the request is sent", async () => {
  const page = await sitDown();
  await page.fill("#qa", "도윤이에게 콘티");
  await page.press("#qa", "Enter");
  await page.locator("#modal-in [name=text]:focus").waitFor();
  expect(await page.getByLabel("무엇을").inputValue()).toBe("콘티");
  await page.keyboard.press("Escape");
  expect(await page.inputValue("#qa")).toBe("도윤이에게 콘티");
  await page.press("#qa", "Enter");
  await page.getByRole("button", { name: "요청 보내기" }).click();
  await told(page, "도윤님에게 요청을 보냈어요");
  expect(await page.inputValue("#qa")).toBe("");
  await page.getByRole("button", { name: "요청 거두기" }).click();
  await told(page, "요청을 거뒀어요");
});

test("a request that was answered meanwhile stays with its files, and its sender is told why", async () => {
  await office.control.seed("taskreqs", [
    { id: "asked", by: HARIN, to: DOYUN, text: "콘티", at: "2026-08-06T00:00:00.000Z" },
  ]);
  await office.control.seed("files", [{ id: "brief", name: "브리프.pdf", taskreq: "asked", by: HARIN }]);
  const page = await sitDown(HARIN, "off");
  await office.control.requestAs(DOYUN, "PATCH", "/records/taskreqs/asked", { status: "no" });
  await page.getByRole("button", { name: "요청 거두기" }).click();
  await told(page, "그 사이 답했거나 거둔 요청이에요");
  expect((await office.records("files")).find(({ id }) => id === "brief")?.taskreq).toBe("asked");
});

test("a task that turns out to be a colleague's takes its words along into the request", async () => {
  const page = await sitDown();
  await page.click("#assign-t");
  await page.getByLabel("업무 이름").fill("자막 다듬기");
  await page.getByLabel("메모").fill("두 번째 컷부터요");
  await page.getByRole("button", { name: "미팅", exact: true }).click();
  await page.fill("[name=minutes]", "자막은 노랑");
  await page.locator("#tm-owners").getByRole("button", { name: "윤하린" }).click();
  await page.getByRole("button", { name: "요청으로 보내기" }).click();
  const request = page.getByRole("dialog", { name: "업무 요청하기" });
  await request.getByLabel("무엇을").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "계속 쓰기" }).click();
  await request.getByRole("button", { name: "요청 보내기" }).click();
  await told(page, "도윤님에게 요청을 보냈어요");
  expect(await office.records("taskreqs")).toContainEqual(
    expect.objectContaining({ text: "자막 다듬기", memo: "두 번째 컷부터요\n\n자막은 노랑" }),
  );
  await page.getByRole("button", { name: "요청 거두기" }).click();
  await told(page, "요청을 거뒀어요");
});

test("in the team's month a colleague's task says whose it is", async () => {
  await office.control.seed("tasks", [
    task("own", "내 콘티"),
    task("theirs", "썸네일", { owner: DOYUN }),
    task("open", "소품 찾기", { owner: DOYUN, start: null, due: null }),
  ]);
  const page = await sitDown();
  await page.getByRole("button", { name: "팀 전체" }).click();
  await page.getByRole("button", { name: "월간" }).click();
  expect(await page.locator("[data-pill]").allTextContents()).toEqual(["내 콘티", "도윤 · 썸네일"]);
  expect(await page.locator("#undated .chip").allTextContents()).toEqual(["도윤 · 소품 찾기"]);
});

test("who only names somebody is asked what part they have in it", async () => {
  const page = await sitDown();
  await page.fill("#qa", "도윤 콘티");
  await page.press("#qa", "Enter");
  await page.getByRole("button", { name: "도윤님과 함께" }).click();
  await told(page, "도윤님과 함께");
  expect(await office.records("tasks")).toMatchObject([{ text: "콘티", owners: [HARIN, DOYUN] }]);
});

test("Escape asks before it takes lines of a checklist along", async () => {
  await office.control.seed("tasks", [task("pack", "짐 싸기")]);
  const page = await sitDown();
  await row(page, "pack").getByRole("button", { name: "짐 싸기" }).click();
  const line = page.getByLabel("체크리스트에 추가");
  for (const words of ["카메라 배터리", "예비 마이크"]) {
    await line.fill(words);
    await line.press("Enter");
  }
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "계속 쓰기" }).click();
  await page.getByRole("button", { name: "저장", exact: true }).click();
  await told(page, "저장했습니다");
  expect((await taskOnServer("pack"))?.subs.map(({ t }) => t)).toEqual(["카메라 배터리", "예비 마이크"]);
});

test("an item of a checklist can be corrected, however long the note was that it came from", async () => {
  const t = "소품 ".repeat(60);
  await office.control.seed("tasks", [task("props", "빌리기", { subs: [{ t, done: false }] })]);
  const page = await sitDown();
  await row(page, "props").getByRole("button", { name: "빌리기" }).click();
  await page.getByTitle("눌러서 고치기").click();
  const field = page.locator(".ask.on input:focus");
  await field.press("End");
  await page.keyboard.type("반납");
  expect(await field.inputValue()).toBe(`${t}반납`);
});

test("a finished task is taken up again, and deleted only by who answers yes", async () => {
  const shared = { done: THURSDAY, prog: 100, owners: [HARIN, DOYUN] };
  await office.control.seed("tasks", [task("old", "정산표", shared)]);
  const page = await sitDown();
  await row(page, "old").getByRole("button", { name: "완료 취소" }).click();
  await expect.poll(() => taskOnServer("old")).toMatchObject({ done: null, prog: 0 });
  const remove = () => row(page, "old").getByRole("button", { name: "삭제" }).click();
  await remove();
  const question = page.getByRole("alertdialog", { name: "「이 업무」를 지울까요?" });
  expect(await question.textContent()).toContain("도윤님과 함께 하는 업무예요");
  await page.keyboard.press("Escape");
  await remove();
  expect(await taskOnServer("old")).toBeDefined();
  await answer(page, "삭제");
  await told(page, "삭제했어요");
  expect(await taskOnServer("old")).toBeUndefined();
});

test("a task's dialog closes before the server has deleted it, or somebody would write on in it", async () => {
  await office.control.seed("tasks", [task("old", "정산표")]);
  const page = await sitDown();
  await row(page, "old").getByRole("button", { name: "정산표" }).click();
  await office.control.disturb({ path: "/records/tasks/old", method: "DELETE", delay: 3000 });
  await page.locator("#modal").getByRole("button", { name: "삭제", exact: true }).click();
  await answer(page, "삭제");
  await page.locator("#modal.on").waitFor({ state: "detached", timeout: 2000 });
  await told(page, "삭제했습니다");
});

test("work is asked for, taken over and declined, and each side hears of it", async () => {
  const [harin, doyun] = [await sitDown(HARIN), await sitDown(DOYUN)];
  const ask = async (typed: string, text = typed) => {
    await harin.fill("#qa", `도윤에게 내일까지 ${typed}`);
    await harin.press("#qa", "Enter");
    await harin.getByRole("button", { name: "요청 보내기" }).click();
    await told(harin, "도윤님에게 요청을 보냈어요");
    await doyun.locator("#view").getByText(text, { exact: true }).first().waitFor();
  };
  // The bell lists what had come when it was opened.
  const heard = (page: Page, text: string) => {
    const listed = async () => {
      await page.click("#bell-btn");
      const list = await page.textContent("#bell-pop");
      await page.keyboard.press("Escape");
      return list;
    };
    return expect.poll(listed).toContain(text);
  };

  await ask("콘티 확인");
  await heard(doyun, "업무 요청 · 콘티 확인");
  await doyun.getByRole("button", { name: "수락" }).click();
  await told(doyun, "업무로 등록했어요");
  await heard(harin, "요청 수락됨 · 콘티 확인");
  const request = (await office.records("taskreqs")).find(({ text }) => text === "콘티 확인");
  expect(await taskOnServer(request?.taskId ?? "")).toMatchObject({ owner: DOYUN, due: "2026-08-07" });
  // The server notes who accepted as the maker of the task; the list still names who asked.
  await doyun.reload();
  await doyun.locator(".trow", { hasText: "콘티 확인" }).getByText("윤하린 배정").waitFor();

  await ask("소품 챙기기");
  await doyun.getByRole("button", { name: "거절" }).click();
  await doyun.getByRole("textbox", { name: "거절 이유" }).fill("그날은 휴가예요");
  // On a slow line the reason waits for the newest request, and must not go with the window.
  await office.control.disturb({ path: "/records/taskreqs", delay: 1500 });
  await doyun.getByRole("dialog").getByRole("button", { name: "거절" }).click();
  await asksToClose(doyun);
  await told(doyun, "거절했습니다");
  await heard(harin, "도윤님 · 그날은 휴가예요");

  // The time of day goes along, and who answers a request that was taken back hears so.
  await ask("3시까지 의상 고르기", "15시 의상 고르기");
  await doyun.getByRole("button", { name: "15시 의상 고르기" }).click();
  await harin.getByRole("button", { name: "요청 거두기" }).click();
  await told(harin, "요청을 거뒀어요");
  await doyun.locator("#view").getByText("15시 의상 고르기").waitFor({ state: "detached" });
  await doyun.getByRole("button", { name: "수락하고 내 업무로" }).click();
  await told(doyun, "그 요청을 찾을 수 없어요");
});

test("a request is answered and changed as it stands by now, not as the page once read it", async () => {
  const ask = { id: "ask", by: HARIN, to: DOYUN, text: "배너", due: null, at: "2026-08-06T00:00:00.000Z" };
  await office.control.seed("taskreqs", [ask]);
  const [harin, doyun] = [await sitDown(HARIN, "off"), await sitDown(DOYUN, "off")];
  const change = async (text: string) => {
    await harin.getByRole("button", { name: "요청 고치기" }).click();
    await harin.getByLabel("무엇을").fill(text);
    await harin.getByRole("button", { name: "고치기", exact: true }).click();
  };
  await change("배너 2종");
  await told(harin, "고쳤어요");
  await office.control.disturb({ path: "/records/taskreqs", delay: 3000 });
  await doyun.getByRole("button", { name: "수락" }).click();
  await asksToClose(doyun);
  await told(doyun, "업무로 등록했어요");
  expect(await office.records("tasks")).toMatchObject([{ text: "배너 2종", owner: DOYUN }]);

  // Answered on another device while its reason was being written: the words stay.
  await office.control.seed("taskreqs", [{ ...ask, id: "late", text: "소품" }]);
  const again = await sitDown(DOYUN, "off");
  await again.getByRole("button", { name: "거절" }).click();
  await again.getByRole("textbox", { name: "거절 이유" }).fill("그날은 휴가예요");
  await office.control.seed("taskreqs", [{ ...ask, id: "late", text: "소품", status: "ok" }]);
  await again.getByRole("dialog").getByRole("button", { name: "거절" }).click();
  await told(again, "적으신 글은 휴지통에 있어요");
  const [kept] = await again.evaluate(() => (globalThis as unknown as Outside).__trashList());
  expect(kept?.label).toContain("그날은 휴가예요");

  await change("배너 3종");
  await told(harin, "이미 처리된 요청은 고칠 수 없어요");
  expect((await office.records("taskreqs")).find(({ id }) => id === "ask")).toMatchObject({
    text: "배너 2종",
  });
});

test("whoever takes over what a colleague has asked for who has left since hears of no fault", async () => {
  const left = "100009";
  await office.control.seed("staff", [{ id: left, name: "고은솔", perm: "member", color: "#3366cc" }]);
  const at = "2026-08-06T00:00:00.000Z";
  await office.control.seed("taskreqs", [
    { id: "last", by: left, to: DOYUN, text: "인수인계", due: null, at },
  ]);
  const page = await sitDown(DOYUN, "off");
  await office.control.requestAs(HARIN, "DELETE", `/records/staff/${left}`);
  const refusal = page.waitForResponse((answer) => answer.status() === 400);
  await page.getByRole("button", { name: "수락" }).click();
  await refusal;
  await expect.poll(() => asksAtClosing(page)).toBe(false);
  expect(await page.locator(".fail.on").count()).toBe(0);
});

test("a tick shows at once and is taken back when the server refuses", async () => {
  await office.control.seed("tasks", [task("tick", "정산표 검토")]);
  const page = await sitDown();
  const done = () => row(page, "tick").evaluate((element) => element.classList.contains("done"));
  let refuse = (): void => {};
  const looked = new Promise<void>((resolve) => {
    refuse = resolve;
  });
  await page.route("**/records/tasks/tick", async (route) => {
    await looked;
    await route.continue();
  });
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/tasks/tick", method: "PATCH", status: 403, body });
  await row(page, "tick").getByRole("button", { name: "완료로 표시" }).click();
  expect(await done()).toBe(true);
  refuse();
  await expect.poll(done).toBe(false);
  expect(await taskOnServer("tick")).toMatchObject({ done: null });
});

test("a double click ticks one task, not also the one that moves up", async () => {
  await office.control.seed("tasks", [task("first", "첫째"), task("second", "둘째")]);
  const page = await sitDown();
  await row(page, "first").getByRole("button", { name: "완료로 표시" }).dblclick();
  await told(page, "오늘 마감 업무를 완료했어요");
  expect(await page.locator("#open-list .tx-t").allTextContents()).toEqual(["둘째"]);
});

test("an advertiser is found by typing, and one chosen before is taken away", async () => {
  const shops = Array.from({ length: 200 }, (_, at) => ({ id: `shop${at}`, brand: `가게 ${at}` }));
  await office.control.seed("crm", shops);
  await office.control.seed("tasks", [task("linked", "견적 보내기")]);
  const page = await sitDown();
  const choose = async (typed: string, shown: string) => {
    await row(page, "linked").getByRole("button", { name: "견적 보내기" }).click();
    // The dialog takes the focus a moment after it opens, and an Enter in its first field would save.
    await page.locator("#modal-in [data-focus]:focus").waitFor();
    const brand = page.getByRole("combobox", { name: "광고주" });
    await brand.press("Enter");
    await page.locator(".ask.on input:focus").fill(typed);
    await page.keyboard.press("Enter");
    await expect.poll(() => brand.textContent()).toBe(shown);
    await page.getByRole("button", { name: "저장" }).click();
  };
  await choose("게 137", "가게 137");
  await expect.poll(async () => (await taskOnServer("linked"))?.crm).toBe("shop137");
  await choose("", "가게 137");
  await choose("없음", "— 없음 —");
  await expect.poll(async () => (await taskOnServer("linked"))?.crm).toBe(null);
});

test("a link to a task waits for the sign-in and then opens it", async () => {
  await office.control.seed("tasks", [task("linked", "계약서 초안")]);
  const desk = await office.open();
  desk.account = "harin@kovarin.example";
  await desk.page.evaluate(() => {
    location.hash = "task=linked";
  });
  await desk.page.click("#google-login-btn");
  await desk.page.getByRole("dialog", { name: "업무 수정" }).waitFor();
  expect(await desk.page.getByLabel("업무 이름").inputValue()).toBe("계약서 초안");
});

test("the day is worked through by keyboard alone", async () => {
  await office.control.seed("tasks", [task("a", "첫째"), task("b", "둘째")]);
  const page = await sitDown();
  const order = () => page.locator("#open-list .tx-t").allTextContents();
  await row(page, "b").getByRole("button", { name: "순서 바꾸기" }).focus();
  await page.keyboard.press("ArrowUp");
  await expect.poll(order).toEqual(["둘째", "첫째"]);

  await row(page, "a").getByRole("slider").focus();
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("ArrowRight");
  await expect.poll(async () => (await taskOnServer("a"))?.prog).toBe(10);

  await row(page, "a").getByRole("button", { name: "첫째" }).press("Enter");
  await page.getByRole("dialog", { name: "업무 수정" }).waitFor();
  await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute("name"))).toBe("text");
  await page.keyboard.press("End");
  await page.keyboard.insertText(" 업무");
  await page.keyboard.press("Enter");
  await told(page, "저장했습니다");
  expect(await taskOnServer("a")).toMatchObject({ text: "첫째 업무", prog: 10 });

  await row(page, "b").getByRole("button", { name: "완료로 표시" }).press("Space");
  await told(page, "오늘 마감 업무를 완료했어요");
  expect(await taskOnServer("b")).toMatchObject({ done: THURSDAY, prog: 100 });
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe("첫째 업무");

  // Each choice draws the board anew, and the focus stays where it was made.
  await page.getByRole("button", { name: "다음 주" }).focus();
  await page.keyboard.press("Enter");
  await page.keyboard.press("Enter");
  await page.getByText("2주 후 · 2026. 8.17 – 8.23").waitFor();
  await page.getByRole("button", { name: "월간" }).press("Enter");
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe("월간");
});

test("the focus stays in the list when the row it was in goes", async () => {
  await office.control.seed("tasks", [task("a", "첫째"), task("b", "둘째"), task("c", "셋째")]);
  const asked = { by: DOYUN, to: HARIN, due: null, at: "2026-08-06T00:00:00.000Z" };
  await office.control.seed("taskreqs", [
    { id: "r1", text: "콘티", ...asked },
    { id: "r2", text: "자막", ...asked },
  ]);
  const page = await sitDown();
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await row(page, "b").getByRole("button", { name: "삭제" }).press("Enter");
  await page.locator(".ask.on [data-ok]:focus").press("Enter");
  await told(page, "삭제했어요");
  expect(await focused()).toBe("셋째");

  // A colleague's change draws the list anew under the open task.
  await page.keyboard.press("Enter");
  await page.locator("[name=text]:focus").waitFor();
  await office.control.seed("tasks", [task("d", "넷째")]);
  await row(page, "d").waitFor();
  await page.keyboard.press("Escape");
  expect(await focused()).toBe("셋째");

  await page.getByRole("button", { name: "수락" }).last().press("Enter");
  await told(page, "업무로 등록했어요");
  expect(await focused()).toBe("콘티");
});

test("among hundreds of tasks, typing draws nothing anew and the last one is reached", async () => {
  const many = Array.from({ length: 300 }, (_, at) =>
    task(`n${at}`, `할 일 ${at}`, { start: null, due: null }),
  );
  await office.control.seed("tasks", many);
  const page = await sitDown();
  await page.evaluate(() => {
    const view = document.querySelector("#view") as HTMLElement;
    new MutationObserver(() => view.setAttribute("data-changed", "")).observe(view, {
      childList: true,
      subtree: true,
    });
  });
  const changes = () => page.locator("#view[data-changed]").count();
  // What comes in while the page opens is drawn as well.
  const isStill = async () => {
    await page.evaluate(() => document.querySelector("#view")?.removeAttribute("data-changed"));
    await page.waitForTimeout(1000);
    return !(await changes());
  };
  await expect.poll(isStill).toBe(true);
  await page.focus("#qa");
  await page.keyboard.type("abc");
  expect(await changes()).toBe(0);

  // They stand in the order of their ids.
  const last = row(page, "n99");
  expect(await last.count()).toBe(0);
  await scrollTo(page.locator("#undated"));
  await last.getByRole("button", { name: "완료로 표시" }).click();
  await told(page, "오늘 마감 업무를 완료했어요");
  // The place one was at is still there, and the rows scrolled past were let go.
  expect(await row(page, "n98").isVisible()).toBe(true);
  expect(await page.locator("#later-list > .trow").count()).toBeLessThan(100);
});
