import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { ERROR_CODES, errorEnvelope } from "../contracts";
import { drop } from "./drop";
import { refusals, startWorkplace, type Workplace } from "./page";

const PM = "100001";
const MEMBER = "100002";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    { id: PM, name: "김도윤", perm: "pm", workEmail: "pm@kovarin.example" },
    { id: MEMBER, name: "이서연", perm: "member", workEmail: "member@kovarin.example" },
  ]);
  await office.control.seed("tasks", [
    { id: "secret", text: "연봉 협상", owner: PM, by: PM, private: true, created: "2026-08-03" },
  ]);
  await office.control.seed("crm", [{ id: "c1", brand: "여름", memo: "" }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const google = (page: Page) => page.click("#google-login-btn");
const inside = (page: Page, name: string) => page.locator("#app.on #me-name", { hasText: name }).waitFor();
const held = (page: Page) =>
  page.evaluate(() => {
    const { OS } = globalThis as unknown as Outside;
    return { me: OS.S.me, tasks: OS.DB.tasks.map(({ id }) => id), brands: OS.DB.crm.length };
  });

test("a company account leads in, and a reload goes on without asking", async () => {
  const desk = await office.open();
  const { page } = desk;
  await page.getByText("로그인 전").waitFor();
  desk.account = "Member@Kovarin.Example";
  await google(page);
  await inside(page, "이서연");
  await expect.poll(() => held(page)).toEqual({ me: MEMBER, tasks: [], brands: 1 });
  await page.reload();
  await inside(page, "이서연");
});

test("a button that is pressed twice signs in once, without a word of failure", async () => {
  const desk = await office.open();
  const { page } = desk;
  const said: string[] = [];
  await page.exposeFunction("say", (text: string) => said.push(text));
  await page.evaluate(() => {
    const line = document.querySelector("#login-err") as Element;
    const { say } = globalThis as unknown as { say(text: string | null): void };
    new MutationObserver(() => say(line.textContent)).observe(line, { childList: true });
  });
  desk.account = "member@kovarin.example";
  await page.dblclick("#google-login-btn");
  await inside(page, "이서연");
  // Only that the browser is waiting, and nothing once the person is in.
  expect(new Set(said)).toEqual(new Set(["열린 브라우저에서 로그인을 기다리고 있어요", ""]));
  expect(said.at(-1)).toBe("");
});

test("a sign-in that the server has ended is asked for anew", async () => {
  const desk = await office.open(MEMBER);
  await office.control.expireSession(desk.token);
  await desk.page.reload();
  await desk.page.getByText("로그인 전").waitFor();
  expect(await desk.page.textContent("#login-err")).toBe("");
  await google(desk.page);
  await inside(desk.page, "이서연");
});

test("whoever comes after a sign-in that ended by itself finds nothing that was kept for the one before", async () => {
  const desk = await office.open(MEMBER);
  const { page } = desk;
  const kept = () => page.evaluate(() => [sessionStorage.kvos_mail_inbox, localStorage["kvos.slk.ch"]]);
  const comeBack = async (email: string, name: string) => {
    await page.evaluate(() => globalThis.kvosSession?.set(null));
    await page.reload();
    desk.account = email;
    await google(page);
    await inside(page, name);
  };
  await page.evaluate(() => {
    sessionStorage.kvos_mail_inbox = JSON.stringify([{ from: "a@brand.example", subject: "연봉" }]);
    localStorage["kvos.slk.ch"] = "C1";
  });
  await comeBack("member@kovarin.example", "이서연");
  expect(await kept()).toEqual([expect.stringContaining("연봉"), "C1"]);
  await comeBack("pm@kovarin.example", "김도윤");
  expect(await kept()).toEqual([undefined, undefined]);
});

test("who cannot sign in learns why", async () => {
  const desk = await office.open();
  desk.account = "guest@elsewhere.example";
  await office.control.disturb({
    path: "/auth/google/start",
    html: "<html>Wi-Fi 로그인</html>",
    status: 502,
  });
  await google(desk.page);
  await desk.page.getByText("로그인 실패 · 서버에 닿지 못했어요 · 인터넷 연결을 확인한 뒤").waitFor();
  await google(desk.page);
  await desk.page.getByText("등록되지 않은 구글 계정이에요 · PM에게 이메일 등록을 요청하세요").waitFor();
  expect(refusals()).toHaveLength(1);
  desk.account = "member@kovarin.example";
  await office.control.disturb({ path: "/records/staff", status: 503, times: 2 });
  await google(desk.page);
  await desk.page.getByText("서버에 연결되지 않아 계정을 확인할 수 없어요").waitFor();
  // Only who stands on the roster may read it.
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/staff", status: 403, body, times: 2 });
  await google(desk.page);
  await desk.page.getByText("등록되지 않은 구글 계정이에요").waitFor();
  expect(await desk.page.isVisible("#app")).toBe(false);
});

test("a locked screen stays locked over a reload, also when nothing can be read", async () => {
  const { page } = await office.open(PM);
  await page.click("#more-btn");
  await page.click("#lock-btn");
  await page.waitForSelector("#login:not([hidden])");
  await office.control.disturb({ path: "/records/", method: "GET", status: 503, times: 99 });
  await page.clock.install();
  await page.reload();
  const locked = page.getByText("잠긴 화면이에요 · Google 계정으로 다시 확인해 주세요");
  // The page gives a server that hangs its time.
  await expect
    .poll(async () => {
      await page.clock.fastForward(5_000);
      return locked.isVisible();
    })
    .toBe(true);
  expect(await page.isVisible("#app")).toBe(false);
  await office.control.calm();
  await google(page);
  await inside(page, "김도윤");
  await expect.poll(() => held(page)).toEqual({ me: PM, tasks: ["secret"], brands: 1 });
});

test("a file that is on its way while its person unlocks the window arrives", async () => {
  const { page } = await office.open(PM, { at: "files" });
  await office.control.disturb({ path: "/objects", delay: 1500 });
  await drop(page, ".drive-drop > .drop", { "견적.pdf": ["application/pdf", 0] });
  await page.evaluate(() => globalThis.__lockApp?.("idle"));
  await google(page);
  await inside(page, "김도윤");
  await page.getByText("1개 · 드라이브 저장 완료").waitFor();
});

test("what has failed behind the lock is told to whoever comes back", async () => {
  const { page } = await office.open(PM);
  await page.evaluate(() => {
    globalThis.__lockApp?.("idle");
    (globalThis as unknown as Outside).OS.toast("견적.pdf — 올리지 못했어요");
  });
  await page.waitForSelector("#toast:not(.on)", { state: "attached" });
  await google(page);
  await page.locator("#toast.on", { hasText: "견적.pdf — 올리지 못했어요" }).waitFor();
});

test("the next person at a locked desk finds nothing of the one before", async () => {
  const desk = await office.open(PM);
  const { page } = desk;
  const body = errorEnvelope(ERROR_CODES.UNAVAILABLE, "");
  await office.control.disturb({ path: "/records/crm/c1", method: "PATCH", status: 503, body, times: 99 });
  await page.evaluate(() => {
    const { OS } = globalThis as unknown as Outside;
    for (const brand of OS.DB.crm) brand.memo = "내일 전화";
    void OS.save("crm");
  });
  await page.click("#more-btn");
  await page.click("#lock-btn");
  desk.account = "member@kovarin.example";

  // The work of the one before could not be sent: staying out of it is a choice.
  await google(page);
  await page.locator("button:focus", { hasText: "지금 다시 보내기" }).waitFor();
  await page.getByRole("button", { name: "그대로 두기" }).click();
  await page.getByText("김도윤님, Google 계정으로 다시 확인하면 이어서 작업할 수 있어요").waitFor();

  await office.control.calm();
  await google(page);
  await inside(page, "이서연");
  await expect.poll(() => held(page)).toEqual({ me: MEMBER, tasks: [], brands: 1 });
  const { body: brand } = await office.control.requestAs(PM, "GET", "/records/crm/c1");
  expect(brand.memo).toBe("내일 전화");
  const sent = (await office.control.requests()).filter(({ method }) => method === "PATCH");
  expect(new Set(sent.map(({ staffId }) => staffId))).toEqual(new Set([PM]));
});

test("signing out ends the session here and on the server, and takes a day's last press along", async () => {
  const { page, token } = await office.open(PM);
  await office.control.disturb({ path: "/records/presence", delay: 700 });
  await page.click("#dash-me");
  await page.click("#pres-pop [data-pres=off]");
  await page.click("#more-btn");
  await page.click("#logout-btn");
  await page.getByText("로그인 전").waitFor();
  expect(await held(page)).toEqual({ me: "", tasks: [], brands: 0 });
  expect(await page.locator("#view *").count()).toBe(0);
  const health = () =>
    fetch(`${office.url}/v1/health`, { headers: { Authorization: `Bearer ${token}` } }).then((reply) =>
      reply.json(),
    );
  await expect.poll(health).toEqual({ ok: true });
  const { body: presence } = await office.control.requestAs(PM, "GET", `/records/presence/${PM}`);
  expect(presence.state).toBe("off");
  await page.reload();
  await page.getByText("로그인 전").waitFor();
});

test("a server out of reach lets nobody in, says so with the account, and lets them in once it is back", async () => {
  const { page } = await office.open(MEMBER);
  await office.control.disturb({ path: "/v1/health", status: 503, times: 9 });
  await page.reload();
  await page.getByText("서버에 연결되지 않아 계정을 확인할 수 없어요").waitFor();
  await page.getByText("member@kovarin.example · 잠시 후 다시 시도해 주세요").waitFor();
  await page.getByText("서버 연결 실패").waitFor();
  expect(await page.isVisible("#app")).toBe(false);
  // The Wi-Fi is there at last, and nobody has to press anything.
  await office.control.calm();
  await inside(page, "이서연");
});

test("a page whose settings cannot be used still shows the door", async () => {
  const { page, context } = await office.open(MEMBER);
  await context.addInitScript(() => {
    Object.assign(globalThis, { KVOS_BACKEND_CONFIG: { dataProvider: "elsewhere" } });
  });
  await page.reload();
  await google(page);
  await page.getByText("Google 로그인을 지금은 쓸 수 없어요").waitFor();
});
