import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { ERROR_CODES, errorEnvelope } from "../contracts";
import { scrollTo, told } from "./hand";
import { dayIn, refusals, startWorkplace, type Workplace } from "./page";
import { task } from "./small-company";

const GARAM = "100001";
const URAM = "100011";
/** May read the chat, but not write in it. */
const BYEOLHA = "100019";
/** Has not connected yet. */
const MIREU = "100020";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace();
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const channel = (page: Page, id: string) => page.locator(`.slk-i[data-id="${id}"]`);
const conversation = (page: Page) => page.locator("#slk-bd");

async function openChat(person = GARAM): Promise<Page> {
  const { page } = await office.open(person);
  await page.click("#slk-tab");
  await page.waitForSelector("#slk-ch:not([hidden]) .slk-i, #slk-act");
  return page;
}

async function goTo(page: Page, id: string, text: string): Promise<void> {
  await channel(page, id).click();
  await conversation(page).getByText(text).first().waitFor();
}

/** What colleagues read in a channel. */
async function readIn(id: string): Promise<string[]> {
  const { body } = await office.control.requestAs(GARAM, "GET", `/slack/channels/${id}/messages?limit=100`);
  return body.messages.map(({ text }: { text: string }) => text);
}

test("of two channels chosen one after the other the second stands there, whichever answers first", async () => {
  const page = await openChat();
  await goTo(page, "C-leads", "분기 목표 초안 공유합니다");
  await office.control.disturb({ path: "/C-sales/messages", delay: 1500 });
  await office.control.disturb({ path: "/C-video/messages", delay: 300 });
  const late = page.waitForResponse((response) => response.url().includes("/C-sales/messages"));
  await channel(page, "C-sales").click();
  await goTo(page, "C-video", "조명 두 대 더 챙길게요");
  await late;
  await page.waitForTimeout(100);
  expect(await conversation(page).textContent()).toContain("조명 두 대 더 챙길게요");
  expect(await page.textContent("#slk-topic")).toContain("제작");
});

test("beside the chat, an enlarged window leaves each screen its name in one line, and the menu in reach", async () => {
  const page = await openChat();
  await page.setViewportSize({ width: 960, height: 640 });
  for (const route of ["inf", "roster", "campaign", "mail"]) {
    await page.click("#nav-open");
    await page.click(`[data-route="${route}"]`);
    const name = page.locator("#view h1");
    await expect.poll(async () => (await name.boundingBox())?.height, { message: route }).toBeLessThan(50);
    if (route === "campaign") await page.getByRole("button", { name: "더 두기" }).click();
  }
});

test("taking back passes over what is written in the closed chat", async () => {
  const page = await openChat();
  await page.click('[data-route="crm"]');
  await page.click("#crm-q");
  await page.keyboard.type("ab");
  await goTo(page, "C-sales", "세온결 미팅");
  await page.click("#slk-in");
  await page.keyboard.type("cd");
  await page.click("#slk-close");
  await page.waitForSelector("#slk-in", { state: "hidden" });
  await page.click("#crm-q");
  for (const _ of "cd ab") await page.keyboard.press("Control+z");
  expect([await page.inputValue("#crm-q"), await page.inputValue("#slk-in")]).toEqual(["", "cd"]);
});

test("each place keeps its own text, and a refused message comes back to where it was written", async () => {
  const page = await openChat();
  await goTo(page, "C-sales", "세온결 미팅");
  const refusal = errorEnvelope(ERROR_CODES.FORBIDDEN, "이 채널에 KOVARIN OS를 먼저 초대해 주세요.");
  await office.control.disturb({
    path: "/slack/send",
    method: "POST",
    delay: 800,
    status: 403,
    body: refusal,
  });
  await page.fill("#slk-in", "견적 보냈습니다");
  await page.press("#slk-in", "Enter");
  await goTo(page, "C-video", "조명 두 대 더 챙길게요");
  await page.fill("#slk-in", "내일 뵐게요");
  await told(page, "이 채널에 KOVARIN OS를 먼저 초대해 주세요");
  expect(await page.inputValue("#slk-in")).toBe("내일 뵐게요");
  await goTo(page, "C-sales", "세온결 미팅");
  expect(await page.inputValue("#slk-in")).toBe("견적 보냈습니다");
  await page.click('[data-a="thread"]');
  await conversation(page).getByText("단가표는 제가 맞추겠습니다").waitFor();
  expect(await page.inputValue("#slk-in")).toBe("");
  // The first message of the thread was deleted meanwhile.
  await office.control.disturb({ path: "/C-sales/messages", status: 404 });
  await page.click("#slk-reload");
  await conversation(page).getByText("불러오지 못했어요").waitFor();
  await goTo(page, "C-sales", "세온결 미팅");
  expect(await page.inputValue("#slk-in")).toBe("견적 보냈습니다");
});

test("a sentence that is begun in a channel which is gone does not end in another one", async () => {
  const storage = { "kvos.slk.ok": "1", "kvos.slk.ch": "C-sales" };
  const { page } = await office.open(GARAM, { storage });
  const path = "/slack/channels";
  const { body } = await office.control.requestAs(GARAM, "GET", path);
  const channels = body.channels.filter(({ id }: { id: string }) => id !== "C-sales");
  await office.control.disturb({ path, delay: 2000, status: 200, body: { channels } });
  await page.click("#slk-tab");
  await page.locator("#slk-in").pressSequentially("견적은 ");
  await channel(page, "C-video").waitFor();
  expect(await page.inputValue("#slk-in")).toBe("견적은 ");

  // The list may come before the messages.
  const readAnew = async () => {
    await office.control.disturb({ path: "/C-sales/messages", delay: 800 });
    await office.control.disturb({ path, status: 200, body: { channels } });
    const late = page.waitForResponse((response) => response.url().includes("/C-sales/messages"));
    await page.click("#slk-reload");
    await late;
  };
  await readAnew();
  expect(await page.inputValue("#slk-in")).toBe("견적은 ");
  await office.control.disturb({ path: "/slack/send", method: "POST", delay: 1500, status: 403 });
  await page.press("#slk-in", "Enter");
  await readAnew();
  await told(page, "보내지 못했어요");
  expect(await page.inputValue("#slk-in")).toBe("견적은");
});

test("what is written while a message is on its way goes after it, in its order", async () => {
  const page = await openChat();
  await goTo(page, "C-video", "조명 두 대 더 챙길게요");
  await office.control.disturb({ path: "/slack/send", method: "POST", delay: 500, times: 3 });
  const texts = ["하나 보내고", "둘 보내고", "셋 보냅니다"];
  for (const text of texts) {
    await page.locator("#slk-in").pressSequentially(text);
    await page.press("#slk-in", "Enter");
  }
  await expect
    .poll(async () => (await readIn("C-video")).filter((one) => texts.includes(one)))
    .toEqual(texts);
  expect(await page.inputValue("#slk-in")).toBe("");
});

test("a message whose answer was lost is sent again and read once", async () => {
  const page = await openChat();
  await goTo(page, "C-video", "조명 두 대 더 챙길게요");
  // The browser itself tries more than once.
  await office.control.disturb({ path: "/slack/send", method: "POST", cut: "after", times: 99 });
  await page.fill("#slk-in", "삼각대는 제가 가져갑니다");
  await page.press("#slk-in", "Enter");
  await told(page, "보내지 못했어요");
  expect(await page.inputValue("#slk-in")).toBe("삼각대는 제가 가져갑니다");
  await office.control.calm();
  await page.press("#slk-in", "Enter");
  await expect.poll(() => page.inputValue("#slk-in")).toBe("");
  await conversation(page).getByText("삼각대는 제가 가져갑니다").waitFor();
  expect((await readIn("C-video")).filter((text) => text === "삼각대는 제가 가져갑니다")).toHaveLength(1);
});

test("what arrived without an answer is posted again neither with what waited behind it, nor unseen once changed", async () => {
  const page = await openChat();
  await goTo(page, "C-video", "조명 두 대 더 챙길게요");
  const write = async (text: string) => {
    await page.locator("#slk-in").pressSequentially(text);
    await page.press("#slk-in", "Enter");
  };
  const cut = () =>
    office.control.disturb({ path: "/slack/send", method: "POST", delay: 300, cut: "after", times: 99 });
  const news = async (count: number) => (await readIn("C-video")).slice(-count);
  await cut();
  await write("렌즈 챙겼어요");
  await write("배터리도요");
  await told(page, "보내지 못했어요");
  expect(await page.inputValue("#slk-in")).toBe("렌즈 챙겼어요\n배터리도요");
  await office.control.calm();
  await page.press("#slk-in", "End");
  await write(" 넉 개");
  await expect.poll(() => news(2)).toEqual(["렌즈 챙겼어요", "배터리도요 넉 개"]);
  await expect.poll(() => page.inputValue("#slk-in")).toBe("");

  await cut();
  await write("세 시에 봬요");
  await expect.poll(() => page.inputValue("#slk-in")).toBe("세 시에 봬요");
  await office.control.calm();
  await page.fill("#slk-in", "네 시에 봬요");
  await page.press("#slk-in", "Enter");
  await told(page, "앞서 보낸 메시지가 이미 올라가 있어요");
  await conversation(page).getByText("세 시에 봬요").waitFor();
  expect(await news(1)).toEqual(["세 시에 봬요"]);
  await page.press("#slk-in", "Enter");
  await expect.poll(() => news(2)).toEqual(["세 시에 봬요", "네 시에 봬요"]);
});

test("the Enter that ends a syllable neither picks a name nor sends, and whoever is picked is called", async () => {
  const page = await openChat();
  await goTo(page, "C-sales", "세온결 미팅");
  const keyboard = await page.context().newCDPSession(page);
  await page.focus("#slk-in");
  await page.keyboard.insertText("@");
  await keyboard.send("Input.imeSetComposition", { text: "강", selectionStart: 1, selectionEnd: 1 });
  const names = page.getByRole("option");
  await expect.poll(() => names.allTextContents()).toEqual([expect.stringContaining("강하린")]);
  const enter = { key: "Enter", code: "Enter", windowsVirtualKeyCode: 229 };
  await keyboard.send("Input.dispatchKeyEvent", { type: "rawKeyDown", ...enter });
  await keyboard.send("Input.insertText", { text: "강" });
  expect(await page.inputValue("#slk-in")).toBe("@강");
  await page.keyboard.press("Enter");
  expect(await page.inputValue("#slk-in")).toBe("@강하린 ");
  await page.keyboard.type("님 확인 부탁드려요");
  await office.control.clearRequests();
  await page.keyboard.press("Enter");
  await expect.poll(() => readIn("C-sales")).toContain("@강하린 님 확인 부탁드려요");
  const sent = (await office.control.requests()).find(({ path }) => path.endsWith("/slack/send"));
  expect(JSON.parse(sent?.body ?? "")).toMatchObject({ mentions: [{ id: "U100005", name: "강하린" }] });
});

test("a channel is read, and people in it are called, where the chat does not know every name", async () => {
  const path = "/C-video/messages";
  const { body } = await office.control.requestAs(GARAM, "GET", `/slack/channels${path}`);
  const [first, ...rest] = body.messages;
  const messages = [{ ...first, name: null, files: [{ name: null }] }, ...rest];
  await office.control.disturb({ path, status: 200, body: { messages } });
  const members = [
    { id: "U1", name: null },
    { id: "U2", name: "강하린", alts: [null, "harin"] },
  ];
  await office.control.disturb({ path: "/slack/members", status: 200, body: { members } });
  const page = await openChat();
  await goTo(page, "C-video", "조명 두 대 더 챙길게요");
  await conversation(page).getByText("📎 파일").waitFor();
  await page.locator("#slk-in").pressSequentially("@har");
  await page.getByRole("option", { name: "강하린" }).click();
  await page.press("#slk-in", "Enter");
  await expect.poll(() => readIn("C-video")).toContain("@강하린");
});

test("a message becomes a task on the day it meant, and an inquiry an advertiser without a colleague's name", async () => {
  const asked = { channel: "C-sales", text: "초롱원 커피 촬영 끝나고 세온담 대본 수정 부탁드려요" };
  await office.control.requestAs("100002", "POST", "/slack/send", asked);
  const page = await openChat();
  await goTo(page, "C-sales", "세온결 미팅");
  await page.getByRole("button", { name: "✓ 제안서 초안 정리" }).click();
  await page.getByRole("button", { name: "업무로 추가" }).click();
  // Written yesterday, as Korea counts.
  const day = dayIn();
  await told(page, `업무에 담았어요 · ${day.slice(5)}`);
  const tasks = await office.records("tasks");
  expect(tasks.find(({ text }) => text === "제안서 초안 정리")).toMatchObject({
    due: day,
    owner: GARAM,
    memo: "#광고영업에서: 제안서 초안 내일까지 정리 부탁드려요",
  });

  await page.getByRole("button", { name: "✓ 세온담 대본 수정" }).click();
  await page.selectOption("[name=owner]", URAM);
  await page.getByRole("button", { name: "업무로 추가" }).click();
  const named = (await office.records("crm")).find(({ brand }) => brand === "세온담");
  const linked = async () =>
    (await office.records("tasks")).find(({ text }) => text.startsWith("세온담"))?.crm;
  await expect.poll(linked).toBe(named?.id);
  const heard = async () => (await office.control.requestAs(URAM, "GET", "/records/notes?limit=1000")).body;
  await expect.poll(async () => JSON.stringify(await heard())).toContain("새 업무 배정 · 세온담 대본 수정");

  await page.fill("#slk-in", "달보늬 펫에서 광고 문의 왔어요");
  await page.press("#slk-in", "Enter");
  await page.getByTitle("달보늬 펫에서 광고 문의 왔어요").click();
  const dialog = page.getByRole("dialog", { name: "광고주로 추가" });
  expect(await dialog.getByLabel("브랜드 이름").inputValue()).toBe("");
  // Whoever is an advertiser already is asked about first.
  await dialog.getByLabel("브랜드 이름").fill("모라채");
  await page.keyboard.press("Enter");
  await page.getByText("이미 고객관리에 모라채가 있어요").waitFor();
  await page.keyboard.press("Escape");
  await dialog.getByLabel("브랜드 이름").fill("달보늬 펫");
  await page.keyboard.press("Enter");
  await told(page, "달보늬 펫을 광고주로 추가했어요");
});

/** Takes something up and carries it to a channel. The panel opens under way. */
async function carryTo(
  page: Page,
  source: string,
  to: string,
  underWay?: () => Promise<void>,
): Promise<void> {
  // What has just opened still moves, and is drawn once more when its records have come.
  let last = "";
  const isSteady = async () => {
    const before = last;
    await scrollTo(page.locator(source));
    last = JSON.stringify(await page.locator(source).boundingBox());
    return last === before;
  };
  await expect.poll(isSteady, { interval: 400 }).toBe(true);
  const { x = 0, y = 0 } = (await page.locator(source).boundingBox()) ?? {};
  await page.mouse.move(x + 60, y + 8);
  await page.mouse.down();
  await page.mouse.move(x + 70, y + 14, { steps: 3 });
  const edge = (page.viewportSize()?.width ?? 0) - 4;
  await page.mouse.move(edge, y + 20, { steps: 5 });
  await page.mouse.move(edge, y + 22);
  await page.waitForSelector("#slk.on");
  await underWay?.();
  // The panel slides in, and its list moves as long as it loads.
  const aim = async () => {
    const at = await channel(page, to).boundingBox();
    await page.mouse.move((at?.x ?? edge) + 20, (at?.y ?? 0) + 10, { steps: 2 });
    return page.locator(`.slk-i.over[data-id="${to}"]`).count();
  };
  await expect.poll(aim).toBe(1);
  await page.mouse.up();
}

test("a contract goes from an open brand card into the chat", async () => {
  const contract = (await office.records("contracts")).find(({ crm, company }) => crm && company);
  const { page } = await office.open(GARAM);
  await page.evaluate((id) => {
    location.hash = `#crm=${id}`;
  }, contract?.crm);
  const line = `#modal li:has([data-ctgo="${contract?.id}"])`;
  const carried = page.evaluate(
    () =>
      new Promise<number>((tell) => {
        DataTransfer.prototype.setDragImage = ({ clientWidth }) => tell(clientWidth);
      }),
  );
  await carryTo(page, line, "C-video");
  await told(page, "#제작 에 보냈어요");
  // A picture of the whole line would cover the channels.
  expect(await carried).toBeLessThan(250);
  expect((await readIn("C-video")).at(-1)).toContain(`계약서 · ${contract?.company}`);
});

test("a task far down a long list goes into the chat, and colleagues' changes wait while it is carried", async () => {
  const day = dayIn();
  const own = { owner: GARAM, owners: [GARAM], by: GARAM, created: day, start: day, due: day };
  const task = (id: string, text: string) => ({ ...own, id, text });
  const many = Array.from({ length: 1600 }, (_, at) => task(`many-${at}`, `촬영 준비 ${at}`));
  await office.control.seed("tasks", many);
  const { page } = await office.open(GARAM, { storage: { kvos_realtime: "on" }, at: "tasks" });
  const row = '.trow[data-id="many-1500"]';
  const view = page.locator("#view");
  while (!(await page.locator(row).isVisible())) {
    await view.evaluate((element) => element.scrollBy(0, 800));
    await page.waitForTimeout(20);
  }
  await scrollTo(page.locator(row));
  const isDrawn = () => view.evaluate(({ dataset }) => !!dataset.drawn);
  await carryTo(page, row, "C-video", async () => {
    await view.evaluate((element) => {
      const note = () => element.setAttribute("data-drawn", "1");
      new MutationObserver(note).observe(element, { childList: true, subtree: true });
    });
    await office.control.seed("tasks", [task("news", "동료가 넣은 업무")]);
    await expect
      .poll(() =>
        page.evaluate(() => (globalThis as unknown as Outside).OS.DB.tasks.some(({ id }) => id === "news")),
      )
      .toBe(true);
    await page.waitForTimeout(300);
    expect(await isDrawn()).toBe(false);
  });
  await told(page, "#제작 에 보냈어요");
  expect((await readIn("C-video")).at(-1)).toContain("업무 · 촬영 준비 1500");
  await expect.poll(isDrawn).toBe(true);
});

test("sharing a task keeps what is being edited in it", async () => {
  const shown = "가".repeat(119);
  await office.control.seed("tasks", [task("shared", "콘티 검수", { memo: `${shown}👍` })]);
  const { page } = await office.open(GARAM);
  await page.evaluate(() => {
    location.hash = "#task=shared";
  });
  await page.fill("[name=memo]", "아직 저장하지 않은 메모");
  await page.getByRole("button", { name: "💬 슬랙" }).click();
  expect(await page.locator(".slk-card .note").textContent()).toBe(shown);
  await page.getByRole("radio", { name: "광고영업" }).check();
  await page.getByLabel("한마디 덧붙이기 (선택)").fill("오늘까지 부탁드려요");
  await page.getByRole("button", { name: "보내기" }).click();
  await told(page, "슬랙에 보냈어요");
  expect(await page.inputValue("[name=memo]")).toBe("아직 저장하지 않은 메모");
  const card = (await readIn("C-sales")).at(-1);
  expect(card).toContain("업무 · 콘티 검수");
  expect(card).toContain("오늘까지 부탁드려요");
});

/** Allows the connection in the window that the press opened. */
async function allow(page: Page, press: () => Promise<void>): Promise<void> {
  const [popup] = await Promise.all([page.waitForEvent("popup"), press()]);
  await popup.getByRole("button", { name: "허용" }).click();
  await popup.getByText("연결했습니다").waitFor();
  await popup.close();
  await told(page, "슬랙이 연결됐어요");
}

test("somebody connects and reads; somebody else gets their text back, connects anew and sends it", async () => {
  const { page } = await office.open(MIREU);
  const [task] = (await office.records("tasks")).filter(({ owner, done }) => owner === MIREU && !done);
  await page.evaluate((id) => {
    location.hash = `#task=${id}`;
  }, task?.id);
  // Whoever shares before connecting finds the panel, and not beneath the task.
  await page.getByRole("button", { name: "💬 슬랙" }).click();
  await allow(page, () => page.getByRole("button", { name: "슬랙 연결하기" }).click());
  await conversation(page).getByText("프린터 토너 교체했습니다").waitFor();

  const other = await openChat(BYEOLHA);
  await conversation(other).getByText("프린터 토너 교체했습니다").waitFor();
  await other.fill("#slk-in", "경비 마감했습니다");
  await other.press("#slk-in", "Enter");
  await told(other, "슬랙을 다시 연결해 주세요");
  expect(refusals()).toHaveLength(1);
  expect(await other.inputValue("#slk-in")).toBe("경비 마감했습니다");
  await allow(other, () => other.getByRole("button", { name: "다시 연결" }).click());
  await conversation(other).getByText("프린터 토너 교체했습니다").waitFor();
  await other.press("#slk-in", "Enter");
  await expect.poll(() => readIn("C-general")).toContain("경비 마감했습니다");
});

test("nothing of one person reaches the next", async () => {
  const page = await openChat(URAM);
  await goTo(page, "C-video", "조명 두 대 더 챙길게요");
  await page.fill("#slk-in", "비밀 메모");
  const keys = () =>
    page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith("kvos.slk")));
  expect(await keys()).toHaveLength(2);
  // It comes back only when its person is already leaving.
  await office.control.disturb({ path: "/slack/send", delay: 800, status: 400 });
  await page.press("#slk-in", "Enter");
  await page.click("#more-btn");
  await page.click("#logout-btn");
  await page.getByRole("button", { name: "저장하지 않고 닫기" }).click();
  await page.waitForSelector("#login:not([hidden])");
  expect(await keys()).toEqual([]);
  expect(await page.inputValue("#slk-in")).toBe("");
  expect(await conversation(page).textContent()).toBe("");
});
