import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { inflateSync } from "node:zlib";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from "vitest";
import { makePdf } from "../apps/desktop-shell/printing";
import { isRoot, programOf, SOMEBODY_ELSE } from "../apps/desktop-shell/program-fixture";
import { shellSettings } from "../apps/desktop-shell/settings";
import { type ShellOptions, startShell } from "../apps/desktop-shell/shell";
import { launchBrowser } from "../apps/desktop-shell/window/browser";
import { browserTab, withTab } from "../apps/desktop-shell/window/browser-tab";
import { chromiumWindow } from "../apps/desktop-shell/window/chromium-window";
import { listen } from "../company-server/listen";
import { USUAL_PORT } from "../company-server/place";
import { createServer as createCompany } from "../company-server/server";
import { CALENDAR_BRIDGE } from "../contracts/settings";
import { builtPage } from "../tools/page-build";
import { startCompany } from "./control";
import { told } from "./hand";
import { chooseAccount } from "./page";

let company: Awaited<ReturnType<typeof startCompany>>;
let pageFolder: string;
const PM = "garam@kovarin.example";
const PRIVATE = "살아 있는 업무의 글은 어디에도 남지 않는다";
const profile = mkdtempSync(join(tmpdir(), "kvos-shell-"));

beforeAll(async () => {
  [company, pageFolder] = await Promise.all([startCompany(), builtPage()]);
  await company.control.seed("tasks", [
    { id: "t-private", text: PRIVATE, owner: "100001", created: "2026-03-02" },
  ]);
});
afterAll(async () => {
  await company?.close();
  rmSync(profile, { recursive: true, force: true });
});

const settings = () =>
  shellSettings({ profile, pageFolder, apiUrl: company.url, signInPages: [`${company.url}/accounts`] });

/** The application in its window, with the system browser replaced by a list of what it was asked to open. */
async function openWindow(options: Partial<ShellOptions> = {}, patience?: number) {
  const opened: string[] = [];
  const pages: Page[] = [];
  let address = "";
  const window = await chromiumWindow(profile, {
    headless: true,
    patience,
    onPage: (own) => void pages.push(own),
  });
  const tab = browserTab((told) => {
    address = told;
  });
  const shell = await startShell({
    settings: settings(),
    host: withTab(window, tab),
    openOutside: async (address) => void opened.push(address),
    ...options,
  });
  const [page] = pages;
  if (!page) throw new Error("no window");
  return { shell, page, pages, opened, address };
}

/** A page of somebody else, as long as the test runs. */
async function serve(html: string): Promise<string> {
  const server = createServer((_, response) => {
    response.setHeader("Content-Type", "text/html");
    response.end(html);
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => void server.close().closeAllConnections());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
}

const filesBelow = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));

it("signs in through the system browser, opens the waiting link, and forgets everything with the window", async () => {
  const { shell, page, opened, address } = await openWindow({ args: ["kvos://task=missing-task"] });
  // What is never written down holds nobody up.
  const wait = await page.evaluate(() => {
    const start = performance.now();
    sessionStorage.getItem("kvos_mail_inbox");
    return performance.now() - start;
  });
  expect(wait).toBeLessThan(1000);
  await page.click("#google-login-btn");
  // Every account of the computer can read what a browser is started with.
  await expect.poll(() => opened).toEqual([`${shell.origin}/open`]);
  const back = await chooseAccount(opened[0] ?? "", PM);

  const foreign = new URL(back);
  foreign.searchParams.set("state", "of-another-sign-in");
  expect((await fetch(foreign)).status).toBe(200);
  expect(await page.isVisible("#login")).toBe(true);

  expect(await (await fetch(back)).text()).toContain("로그인 완료 — 앱으로 돌아가세요.");
  await page.waitForSelector("#app.on");
  await told(page, "그 업무를 찾을 수 없어요");

  await page.reload();
  await page.waitForSelector("#app.on");
  const browser = await launchBrowser();
  const look = await browser.newPage();
  await look.goto(address);
  await look.waitForSelector("#app.on");
  await browser.close();

  // A memo that is still being written.
  await page.evaluate(() => document.body.prepend(document.createElement("textarea")));
  await page.locator("textarea").first().fill(PRIVATE);
  await page.evaluate(() => history.pushState(null, "", "#/tasks"));
  // Letters that the window has read.
  await page.evaluate((text) => sessionStorage.setItem("kvos_mail_inbox", text), PRIVATE);

  const held = await page.evaluate(() => globalThis.kvosSession?.get());
  const token = held?.token ?? "";
  expect(token.length).toBeGreaterThan(20);
  const left = { name: "account", value: "garam", url: company.url, expires: Date.now() / 1000 + 9999 };
  await page.context().addCookies([left]);
  await page.evaluate('trashPush("task", "버린 업무", { task: { id: "t-thrown" } })');
  await shell.quit();
  const secrets = [token, PRIVATE].flatMap((text) => [Buffer.from(text), Buffer.from(text, "utf16le")]);
  const telling = filesBelow(profile).filter((file) => {
    const bytes = readFileSync(file);
    return secrets.some((secret) => bytes.includes(secret));
  });
  expect(telling).toEqual([]);

  // A crash left the window's lock behind, and the computer has another name since.
  symlinkSync("another-computer-1", join(profile, "window", "SingletonLock"));
  // Another program has taken the page's port.
  const other = createServer().on("error", () => {});
  other.listen(Number(new URL(shell.origin).port));
  onTestFinished(() => void other.close());
  const again = await openWindow();
  expect(again.shell.origin).not.toBe(shell.origin);
  expect(await again.page.evaluate(() => localStorage.getItem("kvos_trash_v1"))).toContain("t-thrown");
  await again.page.waitForSelector("#login:not([hidden])");
  expect(await again.page.evaluate(() => globalThis.kvosSession?.get())).toBeNull();
  expect(await again.page.context().cookies()).toEqual([]);
  await again.shell.quit();
});

it("tells its page when nobody can see it, until a further launch brings it back", async () => {
  const { shell, page } = await openWindow();
  const hidden = () => page.evaluate(() => document.hidden);
  const session = await page.context().newCDPSession(page);
  const { windowId } = await session.send("Browser.getWindowForTarget");
  await session.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "minimized" } });
  await expect.poll(hidden).toBe(true);
  shell.secondLaunch([]);
  await expect.poll(hidden).toBe(false);
  await shell.quit();
});

it("goes by the days in Korea on a computer that stands in another zone", async () => {
  vi.stubEnv("TZ", "America/Los_Angeles");
  onTestFinished(() => void vi.unstubAllEnvs());
  const { shell, page } = await openWindow();
  expect(await page.evaluate(() => new Date("2026-08-12T01:00:00Z").getDate())).toBe(12);
  await shell.quit();
});

it("opens its window anew, still signed in, when the page has crashed", async () => {
  const { shell, page, pages, opened } = await openWindow();
  await page.click("#google-login-btn");
  await expect.poll(() => opened.length).toBe(1);
  await fetch(await chooseAccount(opened[0] ?? "", PM));
  await page.waitForSelector("#app.on");
  const session = await page.context().newCDPSession(page);
  session.send("Page.crash").catch(() => {});
  await expect.poll(() => pages.length).toBe(2);
  await pages[1]?.waitForSelector("#app.on");
  await shell.quit();
  await shell.window.closed;
});

it("leaves no empty window behind where the browser refuses what it needs", async () => {
  const onPage = () => {
    throw new Error("refused");
  };
  const host = await chromiumWindow(profile, { headless: true, onPage });
  await expect(startShell({ settings: settings(), host })).rejects.toThrow("refused");
  const { shell } = await openWindow();
  await shell.quit();
});

it("signs in in one small window beside its own where no other browser opens", async () => {
  const { shell, page } = await openWindow({ openOutside: () => Promise.reject(new Error("no browser")) });
  const beside = () =>
    page
      .context()
      .pages()
      .filter((other) => other !== page);
  await page.click("#google-login-btn");
  await expect.poll(() => beside().length).toBe(1);
  const [first] = beside();
  await first?.evaluate(() => cookieStore.set("account", "garam"));
  await page.click("#google-login-btn");
  await expect.poll(() => beside().length === 1 && beside()[0] !== first).toBe(true);
  // What a provider remembers of one person is nothing for the next.
  expect(await beside()[0]?.evaluate(() => cookieStore.getAll())).toEqual([]);
  await beside()[0]?.click(".person");
  await page.waitForSelector("#app.on");
  await expect.poll(() => beside().length).toBe(0);
  await shell.quit();
});

it("lets nothing but the application into its window", async () => {
  const { shell, page, opened } = await openWindow();
  await page.waitForSelector("#login:not([hidden])");
  const results = await page.evaluate(async () => {
    const refusal = await globalThis.kvosOidc
      ?.open?.("http://accounts.google.com/")
      .catch((error) => error.message);
    const windows = ["https://outside.example/", "", "javascript:alert(1)", "blob:x"].map((address) =>
      open(address),
    );
    location.href = "https://elsewhere.example/page";
    location.href = "mailto:someone@kovarin.example";
    location.href = "file:///etc/passwd";
    location.href = URL.createObjectURL(new Blob(["<h1>…</h1>"], { type: "text/html" }));
    return {
      refusal,
      windows,
      frozen: Object.isFrozen(globalThis.kvosSession),
      shell: "kvosShell" in globalThis,
    };
  });
  expect(results).toEqual({
    refusal: "허용되지 않은 로그인 주소입니다.",
    windows: [null, null, null, null],
    frozen: true,
    shell: false,
  });
  await expect.poll(() => opened.length).toBe(3);
  expect(opened).toEqual([
    "https://outside.example/",
    "https://elsewhere.example/page",
    "mailto:someone@kovarin.example",
  ]);
  expect(page.url()).toBe(`${shell.origin}/`);

  // A frame of a stranger's document reaches neither the bridge nor what lies behind it.
  const elsewhere = await serve(
    `<script>
      const shell = globalThis.kvosShell ?? (() => Promise.reject(new Error("absent")));
      shell("kvosSession.get", []).then(() => "answered", (error) => error.message)
        .then((answer) => parent.postMessage([typeof kvosSession, answer], "*"));
    </script>`,
  );
  const frame = await page.evaluate(
    (address) =>
      new Promise((answer) => {
        addEventListener("message", ({ data }) => answer(data), { once: true });
        const stranger = document.createElement("iframe");
        stranger.src = address;
        document.body.append(stranger);
      }),
    elsewhere,
  );
  expect(frame).toEqual(["undefined", expect.stringMatching(/허용되지 않은 화면의 요청입니다\.|absent/)]);
  await shell.quit();
});

it("runs no script that came with a text, and shows what texts and files bring along", async () => {
  const { shell, page } = await openWindow();
  await page.waitForSelector("#login:not([hidden])");
  await page.evaluate(() => {
    const stopped = new Set<string>();
    Object.assign(globalThis, { stopped });
    addEventListener("securitypolicyviolation", ({ effectiveDirective, blockedURI }) =>
      stopped.add(`${effectiveDirective} ${blockedURI.split(":")[0]}`),
    );
    const place = document.createElement("div");
    document.body.append(place);
    place.innerHTML = `<img src="x" onerror="document.title = 'ran'"><base href="https://elsewhere.example/">
      <object data="data:text/html,x"></object>`;
    const script = (fields: Partial<HTMLScriptElement>) =>
      place.append(Object.assign(document.createElement("script"), fields));
    const text = "document.title = 'ran'";
    script({ textContent: text });
    script({ src: URL.createObjectURL(new Blob([text], { type: "text/javascript" })) });
  });
  await expect
    .poll(() => page.evaluate(() => [...Reflect.get(globalThis, "stopped")].sort()))
    .toEqual([
      "base-uri https",
      "object-src data",
      "script-src-attr inline",
      "script-src-elem blob",
      "script-src-elem inline",
    ]);
  const shown = await page.evaluate(async () => {
    const mail = `<p style="color: rgb(1, 2, 3)">메일</p>`;
    const frame = document.createElement("iframe");
    frame.src = URL.createObjectURL(new Blob([mail], { type: "text/html" }));
    await new Promise((done) => {
      frame.onload = done;
      document.body.append(frame);
    });
    const words = frame.contentDocument?.querySelector("p");
    return words && getComputedStyle(words).color;
  });
  expect(shown).toBe("rgb(1, 2, 3)");
  expect(await page.title()).not.toBe("ran");
  await shell.quit();
});

it("finds a company server that only the browser can reach", async () => {
  // Browsers know such names by themselves, most systems do not.
  const apiUrl = company.url.replace("127.0.0.1", "company.localhost");
  const probe = () => globalThis.kvosDesktop?.networkProbe();
  const { shell, page } = await openWindow({ settings: { ...settings(), apiUrl } });
  await page.waitForLoadState();
  expect(await page.evaluate(probe)).toMatchObject({
    apiReachable: true,
    endpoints: [{ id: "api", reachable: true, status: 200 }],
    lastNetworkFailure: null,
  });
  await shell.quit();

  let address = "";
  const host = browserTab((told) => {
    address = told;
  });
  const beside = await startShell({ settings: { ...settings(), apiUrl }, host });
  const browser = await launchBrowser();
  const tab = await browser.newPage();
  await tab.goto(address);
  await expect.poll(() => beside.window.open).toBe(true);
  expect(await tab.evaluate(probe)).toMatchObject({ apiReachable: true });
  await browser.close();
  await beside.quit();
});

it.runIf(isRoot)(
  "writes into its person's calendar, and never into one that somebody else runs",
  async () => {
    const { shell, page } = await openWindow();
    await page.waitForSelector("#login:not([hidden])");
    const write = () => page.evaluate('OS.GCal.upsert(null, "촬영", "2026-03-10", "업무")');
    const port = Number(new URL(CALENDAR_BRIDGE).port);
    const theirs = await programOf(SOMEBODY_ELSE, port);
    const brought = theirs.bytes();
    expect(await write()).toBeUndefined();
    expect(await brought).toBe(0);
    theirs.end();
    await programOf(0, port);
    expect(await write()).toContain("촬영");
    await shell.quit();
  },
);

it("offers to open a page anew that hangs", async () => {
  const { shell, page, pages } = await openWindow({}, 500);
  await page.waitForSelector("#login:not([hidden])");
  const beside = page.context().waitForEvent("page");
  page.evaluate("for (;;);").catch(() => {});
  const again = (await beside).getByRole("button", { name: "다시 열기" });
  // The question closes as it is answered, before the browser can say so.
  await again.click().catch(() => {});
  await expect.poll(() => pages.length).toBe(2);
  await pages[1]?.waitForSelector("#login:not([hidden])");
  // Asked to end, it does not wait for one that hangs either.
  pages[1]?.evaluate("for (;;);").catch(() => {});
  await shell.window.leave();
  await shell.window.closed;
  await shell.quit();
});

it("lets people stay with what is unsent, and sends what is on its way before it ends", async () => {
  const { shell, page } = await openWindow();
  await page.waitForSelector("#login:not([hidden])");
  await page.evaluate(() => {
    const unsent = (event: Event) => event.preventDefault();
    addEventListener("beforeunload", unsent);
    addEventListener("sent", () => removeEventListener("beforeunload", unsent));
  });
  page.once("dialog", (asked) => asked.dismiss());
  expect(await shell.window.leave()).toBe(false);
  expect(shell.window.open).toBe(true);

  await page.evaluate(() => void setTimeout(() => dispatchEvent(new Event("sent")), 1000));
  const began = Date.now();
  expect(await shell.window.leave()).toBe(true);
  await shell.window.closed;
  expect(Date.now() - began).toBeGreaterThan(900);
  await shell.quit();
});

it.each([
  { letter: "가", count: 300_000, age: 0 },
  { letter: "나", count: 1_500_000, age: 2_000 },
])("ends with everything written down that the page keeps: $count letters after $age ms", async (one) => {
  const { shell, page } = await openWindow();
  await page.waitForSelector("#login:not([hidden])");
  await page.evaluate(({ letter, count }) => localStorage.setItem("thrown-away", letter.repeat(count)), one);
  await page.waitForTimeout(one.age);
  page.close().catch(() => {});
  await shell.window.closed;
  await shell.quit();
  const kept = filesBelow(join(profile, "window", "Default", "Local Storage"));
  const words = Buffer.from(one.letter.repeat(99), "utf16le");
  expect(kept.some((file) => readFileSync(file).includes(words))).toBe(true);
});

it("works the same way in the newest browser tab that has the key", async () => {
  let address = "";
  const shell = await startShell({
    settings: settings(),
    host: browserTab((told) => {
      address = told;
    }),
  });
  const browser = await launchBrowser();
  const context = await browser.newContext();
  const page = await context.newPage();
  await page.goto(address);
  await company.control.disturb({
    path: "/auth/google/start",
    method: "POST",
    status: 200,
    body: { authUrl: "javascript:void(document.title = sessionStorage.getItem('kvos.key'))", state: "x" },
  });
  await page.click("#google-login-btn");
  await page.getByText("로그인 창을 열 수 없는 환경입니다").waitFor();
  expect(await page.locator("#login-link").count()).toBe(0);

  const [accounts] = await Promise.all([context.waitForEvent("page"), page.click("#google-login-btn")]);
  await accounts.click(".person");
  await accounts.getByText("로그인 완료").waitFor();
  await page.waitForSelector("#app.on");
  expect(page.url()).not.toContain("key=");
  await page.reload();
  await page.waitForSelector("#app.on");

  const stranger = await context.newPage();
  await stranger.goto(shell.origin);
  const notice = stranger.getByText("이 탭은 앱과 연결되어 있지 않아요");
  await notice.waitFor();
  for (const key of ["Escape", "Escape"]) await stranger.keyboard.press(key);
  expect(await notice.isVisible()).toBe(true);
  expect(await stranger.evaluate(() => typeof globalThis.kvosSession)).toBe("undefined");

  await page.evaluate(() => document.body.prepend(document.createElement("textarea")));
  const mail = page.locator("textarea").first();
  await mail.fill(PRIVATE);
  const newer = await context.newPage();
  await newer.goto(address);
  await newer.waitForSelector("#app.on");
  await page.getByText("앱이 다른 탭에서 열려 있어요").waitFor();
  const refused = await page.evaluate(() => globalThis.kvosSession?.get().catch((error) => error.message));
  expect(refused).toBe("허용되지 않은 화면의 요청입니다.");

  // A mail that was half written there is within reach again, and nobody sees it whose screen was locked meanwhile.
  const back = (tab: Page) => tab.getByRole("button", { name: "이 탭에서 계속" }).click();
  await back(page);
  await page.locator("html > dialog").waitFor({ state: "detached" });
  expect(await mail.inputValue()).toBe(PRIVATE);
  await newer.getByText("앱이 다른 탭에서 열려 있어요").waitFor();
  await page.evaluate(() => globalThis.__lockApp?.("manual"));
  await page.waitForSelector("#login:not([hidden])");
  await back(newer);
  await newer.waitForSelector("#login:not([hidden])");
  expect(await newer.locator("#app.on").count()).toBe(0);
  await newer.evaluate(() => globalThis.kvosSession?.setLocked(false));

  // With every tab closed, a further launch tells the address again, and the new tab opens its link.
  for (const tab of context.pages()) await tab.close();
  const before = address;
  address = "";
  await expect
    .poll(() => {
      shell.secondLaunch(["kvos://task=missing-task"]);
      return address;
    })
    .toBe(before);
  const later = await context.newPage();
  await later.goto(address);
  await told(later, "그 업무를 찾을 수 없어요");
  await browser.close();
  await shell.quit();
});

it("starts once from the command line, tells its address without a display, and ends when asked", async () => {
  // With a company server there already, it leaves none of its own in the repository.
  const there = await listen(createCompany({}), { port: USUAL_PORT }).catch(() => undefined);
  onTestFinished(() => there?.close());
  const { DISPLAY, WAYLAND_DISPLAY, ...env } = process.env;
  const start = () => {
    const run = spawn(process.execPath, ["--import", "tsx", "tools/start.ts"], {
      env: { ...env, HOME: profile, XDG_CONFIG_HOME: profile, XDG_DATA_HOME: profile },
      stdio: ["ignore", "pipe", "inherit"],
    });
    onTestFinished(() => void run.kill());
    let said = "";
    run.stdout.on("data", (part) => {
      said += part;
    });
    return { run, said: () => said, ended: once(run, "exit") };
  };
  const first = start();
  await expect.poll(first.said).toMatch(/http\S+\n/);
  const address = /http\S+/.exec(first.said())?.[0] ?? "";
  expect(await (await fetch(address)).text()).toContain("google-login-btn");

  const second = start();
  expect(await second.ended).toEqual([0, null]);
  expect(second.said()).toBe("KOVARIN OS runs already.\n");
  first.run.kill("SIGINT");
  expect(await first.ended).toEqual([0, null]);
});

/** What a PDF says of its page size and of the characters behind its glyphs. */
function readPdf(base64: string) {
  const bytes = Buffer.from(base64, "base64");
  const text = bytes.toString("latin1");
  const streams = [...text.matchAll(/stream\r?\n/g)].map((found) => {
    const start = (found.index ?? 0) + found[0].length;
    try {
      return inflateSync(bytes.subarray(start, text.indexOf("endstream", start))).toString("latin1");
    } catch {
      return "";
    }
  });
  const box = /\/MediaBox\s*\[([^\]]+)\]/.exec(text)?.[1] ?? "";
  const size = box
    .trim()
    .split(/\s+/)
    .slice(2)
    .map((side) => Math.round(Number(side)));
  const hex = (character: string) => character.charCodeAt(0).toString(16).toUpperCase().padStart(4, "0");
  const maps = streams.filter((stream) => stream.includes("begincmap")).join("\n");
  return {
    size,
    selects: (words: string) => [...words].every((character) => maps.includes(`<${hex(character)}>`)),
  };
}

it("prints a document as its markup lays it out, with text that can be selected", async () => {
  await expect(makePdf("", "")).rejects.toThrow("빈 문서입니다");
  const pictures: (string | undefined)[] = [];
  const office = createServer((request, response) => {
    pictures.push(request.url);
    response.end();
  }).listen(0, "127.0.0.1");
  await once(office, "listening");
  // A logo that never comes, and a document that would lead elsewhere by itself.
  const silent = createServer(() => {}).listen(0, "127.0.0.1");
  await once(silent, "listening");
  onTestFinished(() => void silent.close().closeAllConnections());
  const nowhere = `http://127.0.0.1:${(silent.address() as AddressInfo).port}/`;
  const leads = await serve("<p>뷁</p>");
  const seal = `<img src="http://127.0.0.1:${(office.address() as AddressInfo).port}/seal.png">`;
  const script = "<script>document.body.textContent = '뷁'</script>";
  const [plain, own, patient, stays] = await Promise.all([
    makePdf(`<p>계약서</p>${seal}${script}`, ""),
    makePdf("<style>@page { size: A5 }</style><p>대본</p>", ""),
    makePdf(`<img src="${nowhere}"><p>약정서</p>`, ""),
    makePdf(`<meta http-equiv="refresh" content="0;url=${leads}"><p>각서</p>`, ""),
  ]);
  office.close();
  expect(pictures).toEqual(["/seal.png"]);
  const contract = readPdf(plain);
  expect(contract.size).toEqual([595, 842]);
  expect([contract.selects("계약서"), contract.selects("뷁")]).toEqual([true, false]);
  expect(readPdf(own).size).toEqual([420, 595]);
  expect(readPdf(patient).selects("약정서")).toBe(true);
  expect([readPdf(stays).selects("각서"), readPdf(stays).selects("뷁")]).toEqual([true, false]);
});
