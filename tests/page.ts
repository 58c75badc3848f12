import { join } from "node:path";
import type { Browser, BrowserContext, BrowserContextOptions, Page } from "playwright-core";
import { expect, inject } from "vitest";
import { INSTALLATION_SCRIPT } from "../company-server/example/installation";
import type { Seed } from "../company-server/seed";
import { DISTURBED } from "../company-server/traffic";
import { type CollectionName, codecByName, type PageRecords, type SignInCallback } from "../contracts";
import { launchLightBrowser } from "../tools/browser";
import { type OpenPage, openPage, putOffBriefing, READY } from "../tools/page";
import { type Control, startCompany } from "./control";

/** The sign-in accepts the installed application's own ports alone; the browser takes this one for the page's. */
const ORIGIN = "http://localhost:47613";

const WINDOW: BrowserContextOptions = {
  locale: "ko-KR",
  viewport: { width: 1440, height: 920 },
  reducedMotion: "reduce",
};

/** What the page says about a screen that is closed to its person. */
const NO_RIGHT = "접근 권한이 없습니다";

/** A busy computer is not a fault. */
const PATIENCE_MS = 90_000;

/** Ten in the morning, whenever the tests run: around midnight, a date would change between two looks at it. */
const AHEAD = new Date().setHours(10, 0, 0, 0) - Date.now();
/** The time in a workplace, for tests that are not about time themselves. */
export const clock = (): number => Date.now() + AHEAD;
/** The day in so many days, there and in Korea. */
export const dayIn = (days = 0): string => new Date(clock() + days * 86_400_000).toLocaleDateString("sv");

export interface Desk {
  page: Page;
  context: BrowserContext;
  /** The token of the session it was opened with. */
  token: string;
  /** Whose account the person at this desk chooses at the next Google sign-in. */
  account: string;
}

const refused: string[] = [];
/**
 * What a page was refused since the last look: requests that the server answers with 403, and screens closed to its
 * person. Whatever no test has asked for in this way fails it, as nothing may be offered that is not allowed.
 */
export const refusals = (): string[] => refused.splice(0);

async function watchRefusals(context: BrowserContext, person = "somebody"): Promise<void> {
  context.on("response", (response) => {
    if (response.status() !== 403 || response.headers()[DISTURBED.toLowerCase()]) return;
    const { hash } = new URL(response.frame().url());
    refused.push(`${person} at ${hash}: ${response.request().method()} ${new URL(response.url()).pathname}`);
  });
  await context.exposeFunction("turnedAway", (text: string) => refused.push(`${person}: ${text}`));
  await context.addInitScript((text) => {
    addEventListener("DOMContentLoaded", () => {
      const news = document.querySelector("#toast");
      const { turnedAway } = globalThis as unknown as { turnedAway(text: string): void };
      const look = () => news?.textContent?.includes(text) && turnedAway(`${text} ${location.hash}`);
      if (news) new MutationObserver(look).observe(news, { childList: true, subtree: true });
    });
  }, NO_RIGHT);
}

export interface Workplace {
  /** Address of the company server. */
  url: string;
  control: Control;
  /**
   * Opens the application as somebody of the staff, or signed out, at home or another screen. Waits for it to be ready.
   * `now` is the time for the server too, unless this computer's clock is so many hours `ahead`.
   */
  open(
    staffId?: string,
    options?: { storage?: Record<string, string>; now?: Date; at?: string; ahead?: number },
  ): Promise<Desk>;
  /** What the server has, in page form, as far as the PM 100001 may read it. */
  records<Name extends CollectionName>(name: Name): Promise<PageRecords[Name][]>;
  /** Closes what is open and ends every disturbance, for the next test. */
  tidyUp(): Promise<void>;
  close(): Promise<void>;
}

/** Where each test leaves a picture of its windows as they are in the end, or as it failed. */
export const { PICTURES } = process.env;

/** Nobody looks: without a graphics card, painting takes a fifth of the time. Who needs a picture takes this back. */
const unpainted = (): void =>
  addEventListener("DOMContentLoaded", () => {
    const sheet = document.createElement("style");
    sheet.textContent = "html { opacity: 0; }";
    document.head.append(sheet);
  });
export const PAINTED = "html { opacity: 1 !important; }";

/** Runs in the page: its clock is so many milliseconds ahead of the computer's. Timers keep their pace. */
function setClock(ahead: number): void {
  const Real = Date;
  const now = (): number => Real.now() + ahead;
  globalThis.Date = new Proxy(Real, {
    construct: (_, given, made) => Reflect.construct(Real, given.length ? given : [now()], made),
    get: (_, key) => (key === "now" ? now : Reflect.get(Real, key)),
  });
}

/** Stands in for the desktop window: it holds the sign-in across reloads and brings sign-in codes back. */
function standInForShell(start: { api: string; held: object | null; storage: Record<string, string> }): void {
  const KEY = "stand-in.session";
  const keep = (session: unknown) => sessionStorage.setItem(KEY, JSON.stringify(session));
  if (sessionStorage.getItem(KEY) === null) {
    keep(start.held);
    for (const [key, text] of Object.entries(start.storage)) localStorage.setItem(key, text);
  }
  const read = () => JSON.parse(sessionStorage.getItem(KEY) ?? "null");
  const listeners: ((callback: SignInCallback) => void)[] = [];
  Object.assign(globalThis, {
    // A request that a busy computer holds up is not lost.
    KVOS_BACKEND_CONFIG: { api: { baseUrl: start.api, requestTimeoutMs: 120_000 } },
    kvosSession: {
      get: async () => read(),
      set: async (session: object | null) =>
        keep(session && { user: null, ...session, locked: read()?.locked === true }),
      setLocked: async (locked: boolean) => keep(read() && { ...read(), locked }),
    },
    kvosOidc: {
      async open(address: string) {
        const { chooseAccount } = globalThis as unknown as {
          chooseAccount(address: string): Promise<string>;
        };
        const back = new URL(await chooseAccount(address)).searchParams;
        const [code = "", state = "", error = ""] = ["code", "state", "error"].map(
          (key) => back.get(key) ?? "",
        );
        for (const listen of listeners) listen({ code, state, error });
      },
      onCallback(listen: (callback: SignInCallback) => void) {
        listeners.push(listen);
        return () => {};
      },
    },
  });
}

/** Chooses an account as a person does in the system browser. Gives the address that this leads back to. */
export async function chooseAccount(address: string, email: string): Promise<string> {
  const { url } = await fetch(address);
  const { origin, searchParams } = new URL(url);
  const response = await fetch(`${origin}/accounts`, {
    method: "POST",
    body: new URLSearchParams({ state: searchParams.get("state") ?? "", email }),
    redirect: "manual",
  });
  return response.headers.get("location") ?? "";
}

/**
 * The browser's first window is emptied and used again, as its own test runner does: a new one takes twice as long. These
 * are private parts of a pinned version: look here when raising it.
 */
interface SparingBrowser extends Browser {
  _newContextForReuse(options: BrowserContextOptions): Promise<SparingContext>;
  _disconnectFromReusedContext(reason: string): Promise<void>;
}

interface SparingContext extends BrowserContext {
  _connection: { toImpl(context: BrowserContext): { clearCache(): Promise<void> } };
}

const browsers = new Map<string, Promise<Browser>>();

/** One for all files of a worker. It ends with the worker. */
function browserFor(port: string): Promise<SparingBrowser> {
  const browser =
    browsers.get(port) ??
    launchLightBrowser([`--host-resolver-rules=MAP ${new URL(ORIGIN).host} 127.0.0.1:${port}`]);
  browsers.set(port, browser);
  return browser as Promise<SparingBrowser>;
}

/** The page on the few records it has without a server, or another page from its sources. */
export const openSources = (path?: string, ready?: string): Promise<OpenPage> =>
  openPage(path, ready, { origin: inject("sources"), close: async () => {} });

/**
 * A company server and the application's page, for one file of tests. Close it in the end. It is the example
 * company, or an empty one with nobody but the given people. From `sources`, the page takes modules of tests in. `now` is
 * the server's clock.
 */
export async function startWorkplace(
  people?: readonly Seed<"staff">[],
  { sources = false, now = clock } = {},
): Promise<Workplace> {
  const company = await startCompany({ example: !people, now });
  const { control } = company;
  const staff = people?.map((person) => ({ role: "매니저", color: "#3366cc", menusFull: true, ...person }));
  if (staff) await control.seed("staff", staff);
  const served = new URL(inject(sources ? "sources" : "page"));
  const browser = await browserFor(served.port);
  /** By how many minutes windows on another day have moved the server's clock. */
  let moved = 0;
  let going = Promise.resolve();
  /** One after the other: of two windows that open at once, each would move it by the whole way. */
  const goTo = (now: Date): Promise<void> => {
    going = going.then(async () => {
      const away = (now.getTime() - (await control.time())) / 60_000;
      await control.pass(away);
      moved += away;
    });
    return going;
  };
  const emptyWindow = async () => {
    const context = await browser._newContextForReuse(WINDOW);
    // The page's own files stay: they are the same for all tests, and a tenth of each start went into them.
    context._connection.toImpl(context).clearCache = async () => {};
    return context;
  };
  let empty: BrowserContext | undefined = await emptyWindow();
  const takePictures = async (folder: string) => {
    const test = (expect.getState().currentTestName ?? "").replaceAll("/", " ");
    const pages = browser.contexts().flatMap((context) => context.pages());
    for (const [at, page] of pages.entries())
      await page.screenshot({ path: join(folder, `${test} ${at + 1}.png`), style: PAINTED });
  };
  const closeAll = async () => {
    await browser._disconnectFromReusedContext("nobody uses it any more");
    await Promise.all(browser.contexts().map((context) => context.close()));
    // A window that is just closing cannot be emptied.
    empty = await emptyWindow().catch(() => undefined);
  };

  return {
    url: company.url,
    control,
    async open(staffId, { storage = {}, now, at = "dash", ahead = 0 } = {}) {
      if (now) await goTo(now);
      const session = staffId ? await control.openSession(staffId) : undefined;
      const { token = "", email = "", perm } = session ?? {};
      const held = session ? { token, user: { staffId, email, perm }, locked: false } : null;
      const first = empty;
      empty = undefined;
      const context = first ?? (await browser.newContext(WINDOW));
      context.setDefaultTimeout(PATIENCE_MS);
      const page = context.pages()[0] ?? (await context.newPage());
      const desk: Desk = { page, context, token, account: email };
      await context.exposeFunction("chooseAccount", (address: string) =>
        chooseAccount(address, desk.account),
      );
      // Before anything runs there: a clock that is changed later shows a third time in between.
      if (now) await page.clock.setFixedTime(now.getTime() + ahead * 3_600_000);
      else await context.addInitScript(setClock, (await control.time()) - Date.now());
      await watchRefusals(context, staffId);
      await context.addInitScript(INSTALLATION_SCRIPT);
      await context.addInitScript(standInForShell, { api: company.url, held, storage });
      await context.addInitScript(putOffBriefing, {
        person: staffId ?? "",
        time: await control.time(),
      });
      await context.addInitScript(unpainted);
      // Where a test has closed the first window, the new one stands at this address already: that would load nothing.
      await page.goto("about:blank");
      await page.goto(`${ORIGIN}/#route=${at}`);
      await page.waitForSelector(`${READY}, #login:not([hidden])`);
      return desk;
    },
    async records(name) {
      const { body } = await control.requestAs("100001", "GET", `/records/${name}?limit=1000`);
      return body.items.map((item: object) => codecByName.get(name)?.forScreens(item as never));
    },
    async tidyUp() {
      if (PICTURES) await takePictures(PICTURES);
      await closeAll();
      if (moved) await control.pass(-moved);
      moved = 0;
      await control.calm();
      await control.clearRequests();
    },
    async close() {
      await closeAll();
      await company.close();
    },
  };
}
