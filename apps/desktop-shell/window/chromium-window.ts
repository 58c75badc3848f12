import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { BrowserContext, CDPSession, Page } from "playwright-core";
import { pageScript } from "../page-scripts";
import { blank, startChromium } from "./chromium-start";
import { answerOf, watchForHanging } from "./hanging";
import { bringWriting } from "./kept-writing";
import { askInPage } from "./question";
import { windowFetch } from "./window-fetch";
import {
  ClosedEarly,
  type Question,
  type ShellWindow,
  type WindowHost,
  type WindowPlan,
} from "./window-host";

const SIGN_IN_SIZE = { width: 520, height: 680 };
const QUESTION_SIZE = { width: 460, height: 300 };

const HANGING: Question = {
  kind: "warning",
  title: "화면이 멈췄어요",
  message: "화면이 응답하지 않아요.",
  detail: "다시 열면 로그인은 그대로예요. 아직 서버에 못 올라간 내용은 사라질 수 있어요.",
  buttons: ["다시 열기", "기다리기"],
};

/** For what is still on its way when the application is asked to end. */
const FAREWELL = 5000;
/** The page's own answer to a window that wants to close: false while something is unsent. */
const MAY_CLOSE = `dispatchEvent(new Event("beforeunload", { cancelable: true }))`;

interface ChromiumOptions {
  /** For tests, which drive the page themselves. */
  headless?: boolean;
  /** Milliseconds of silence after which a page counts as hanging. */
  patience?: number;
  onPage?(page: Page): void;
}

/** Keeps the main window on the application: documents from elsewhere never replace it. */
async function guardNavigation(page: Page, session: CDPSession, leave: WindowPlan["leave"]): Promise<void> {
  const { frameTree } = await session.send("Page.getFrameTree");
  session.on("Fetch.requestPaused", ({ requestId, request, frameId }) => {
    const stays =
      frameId !== frameTree.frame.id ||
      request.url === page.url() ||
      leave(request.url, "navigation") === "stay";
    const answer = stays
      ? session.send("Fetch.continueRequest", { requestId })
      : session.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
    answer.catch(() => {});
  });
  const patterns = [{ urlPattern: "*", resourceType: "Document", requestStage: "Request" } as const];
  await session.send("Fetch.enable", { patterns });
}

/** Notices come without asking, as in any desktop application; downloads go where the person keeps them. */
async function settle(session: CDPSession, origin: string, headless: boolean): Promise<void> {
  await session.send("Browser.setPermission", {
    permission: { name: "notifications" },
    setting: "granted",
    origin,
  });
  if (!headless) await session.send("Browser.setDownloadBehavior", { behavior: "default" });
}

/** As far as the driver has to be known to talk in its own session. Its version is pinned: look here when raising it. */
interface Driven {
  _connection: { toImpl(page: Page): { delegate: { _mainFrameSession: { _client: CDPSession } } } };
}

/**
 * The driver makes every page believe that somebody looks at it. Notices are for those who do not, so that has to
 * end, and only the session that began it can do so.
 */
const noticeAbsence = (page: Page): Promise<unknown> =>
  (page as unknown as Driven)._connection
    .toImpl(page)
    .delegate._mainFrameSession._client.send("Emulation.setFocusEmulationEnabled", { enabled: false });

/** The window in one run of the browser, which ends with it; true when its page had crashed. */
type Run = Omit<ShellWindow, "closed"> & { ended: Promise<boolean> };

async function openRun(
  context: BrowserContext,
  folder: string,
  plan: WindowPlan,
  { headless = false, patience, onPage }: ChromiumOptions,
): Promise<Run> {
  const page = context.pages()[0] ?? (await context.waitForEvent("page"));
  await bringWriting(page, plan.address, folder).catch((error) => console.error("[KVOS]", error));
  await noticeAbsence(page);
  const session = await context.newCDPSession(page);
  const own = new Set<Page>([page]);

  const openBeside = async (address: string, size: typeof SIGN_IN_SIZE, more = {}): Promise<Page> => {
    const opened = context.waitForEvent("page");
    opened.then((other) => own.add(other)).catch(() => {});
    const { bounds } = await session.send("Browser.getWindowForTarget");
    const { left = 0, top = 0, width = size.width, height = size.height } = bounds;
    await session.send("Target.createTarget", {
      url: address,
      newWindow: true,
      ...size,
      ...more,
      left: Math.round(left + (width - size.width) / 2),
      top: Math.round(top + (height - size.height) / 2),
    });
    return opened;
  };
  let signInBefore: Page | undefined;
  const openSignIn = async (address: string): Promise<void> => {
    // Only the newest sign-in counts: whoever went on in an older window would wait in vain.
    signInBefore?.close().catch(() => {});
    // What the provider keeps there is never written down, and ends with the window: the next person begins anew.
    const browser = await context.browser()?.newBrowserCDPSession();
    const apart = await browser?.send("Target.createBrowserContext", { disposeOnDetach: true });
    const signIn = await openBeside(address, SIGN_IN_SIZE, apart);
    signIn.once("close", () => browser?.detach().catch(() => {}));
    signInBefore = signIn;
    // Back from the sign-in, the application stands in front and this window has nothing left to show.
    const done = signIn.waitForURL(/\/oidc\/callback\?/, { timeout: 0 });
    done.then(() => signIn.close()).catch(() => {});
  };

  const leave: WindowPlan["leave"] = (address, how) => {
    const way = plan.leave(address, how);
    if (way === "sign-in") openSignIn(address).catch(() => {});
    return way;
  };

  let closing: Promise<void> | undefined;
  /**
   * Done once the browser has ended, for everybody who asks: killed before, it would lose what the page kept last. One
   * that hangs itself is not waited for.
   */
  const close = () => {
    closing ??= Promise.race([context.close().catch(() => {}), wait(FAREWELL)]);
    return closing;
  };
  let crashed = false;
  const reopen = () => {
    crashed = true;
    void close();
  };
  const offerReopening = async (recovered: Promise<unknown>): Promise<void> => {
    const beside = await openBeside(blank(), QUESTION_SIZE);
    void recovered.then(() => beside.close()).catch(() => {});
    if ((await askInPage(beside, HANGING)) === 0) reopen();
  };
  const tellPrinting = await watchForHanging(page, session, offerReopening, patience);

  await page.exposeBinding("kvosShell", ({ frame }, name: string, values: unknown[]) => {
    // Documents inside the page may come from strangers.
    const sender = frame === page.mainFrame() ? frame.url() : "";
    if (!sender || !name.startsWith("window.")) return plan.answer(name, values, sender);
    if (name === "window.printing") return tellPrinting(values[0] === true);
    const address = String(values[0]);
    const way = leave(address, name === "window.open" ? "new window" : "navigation");
    if (way === "stay") page.goto(address).catch(() => {});
  });
  await page.addInitScript(pageScript("window"));
  page.on("requestfailed", (request) =>
    plan.requestFailed({
      error: request.failure()?.errorText ?? "",
      method: request.method(),
      url: request.url(),
    }),
  );
  // A listener leaves the question about unsent work to the person. Without a window nobody could answer it.
  if (!headless) page.on("dialog", () => {});
  // Windows that came about behind the page's back, by a key or a form. One may show the page's own source.
  context.on("page", async (other) => {
    await wait(0);
    if (own.has(other)) return;
    if (!other.url().startsWith(plan.address)) leave(other.url(), "new window");
    await other.close().catch(() => {});
  });

  page.once("crash", reopen);
  page.once("close", close);
  const ended = new Promise<boolean>((resolve) => context.once("close", () => resolve(crashed)));
  onPage?.(page);

  const load = async () => {
    if (!plan.address)
      return void (await page.goto(blank("화면을 열지 못했어요 · 앱을 껐다가 다시 켜 주세요")));
    await Promise.all([
      guardNavigation(page, session, plan.leave),
      settle(session, new URL(plan.address).origin, headless),
    ]);
    // Nothing to go back to: the page is where the window begins.
    page.once("load", () => session.send("Page.resetNavigationHistory").catch(() => {}));
    await page.goto(plan.address, { waitUntil: "commit" });
  };

  return {
    get open() {
      return !page.isClosed();
    },
    ended,
    load,
    send(name, value) {
      const call = `globalThis[Symbol.for("kvos.deliver")]?.(${JSON.stringify(name)}, ${JSON.stringify(value)})`;
      if (!page.isClosed()) page.evaluate(call).catch(() => {});
    },
    onLoad: (listener) => void page.on("load", listener),
    evaluate: (expression) => page.evaluate(expression),
    async show() {
      const { windowId, bounds } = await session.send("Browser.getWindowForTarget");
      if (bounds.windowState === "minimized")
        await session.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "normal" } });
      await page.bringToFront();
    },
    ask: async (question) => askInPage(await openBeside(blank(), QUESTION_SIZE), question),
    openSignIn,
    fetch: windowFetch(page),
    async leave() {
      for (const end = Date.now() + FAREWELL; Date.now() < end; ) {
        // A page that hangs will not send anything any more.
        if ((await answerOf(page, MAY_CLOSE, FAREWELL)) !== false) return close().then(() => true);
        await wait(200);
      }
      const answered = new Promise<boolean>((resolve) =>
        session.once("Page.javascriptDialogClosed", ({ result }) => resolve(result)),
      );
      await page.close({ runBeforeUnload: true });
      return Promise.race([answered, ended.then(() => true)]);
    },
    close,
  };
}

/** A page that crashes again and again is not opened for ever. */
const MOST_RESTARTS = 3;

/**
 * The installed Chromium in application mode, driven over a pipe: no port is open to other programs. It starts at
 * once, and its window stays empty until the shell has a page for it.
 */
export async function chromiumWindow(profile: string, options: ChromiumOptions = {}): Promise<WindowHost> {
  const folder = join(profile, "window");
  const start = () => startChromium(folder, options.headless ?? false);
  const first = await start();
  let isClosed = false;
  first.once("close", () => {
    isClosed = true;
  });
  return async (plan) => {
    if (isClosed) throw new ClosedEarly();
    const loadListeners: (() => void)[] = [];
    let restarts = 0;
    let end = () => {};
    const closed = new Promise<void>((resolve) => {
      end = resolve;
    });

    let run: Run;
    const open = async (context: BrowserContext): Promise<void> => {
      run = await openRun(context, folder, plan, options).catch(async (error) => {
        // An empty window that nobody answers for would stay beside whatever takes its place.
        await context.close().catch(() => {});
        throw error;
      });
      for (const listener of loadListeners) run.onLoad(listener);
      // Reloaded in its place, a crashed page would never reach the shell again: its window opens anew.
      const next = async (crashed: boolean) => {
        if (!crashed || restarts++ === MOST_RESTARTS) return end();
        await open(await start());
        await run.load();
      };
      run.ended.then(next).catch(end);
    };
    await open(first);

    return {
      get open() {
        return run.open;
      },
      closed,
      load: () => run.load(),
      send: (name, value) => run.send(name, value),
      onLoad(listener) {
        loadListeners.push(listener);
        run.onLoad(listener);
      },
      evaluate: (expression) => run.evaluate(expression),
      show: () => run.show(),
      ask: (question) => run.ask(question),
      openSignIn: (address) => run.openSignIn(address),
      fetch: (address, init) => (run.fetch ?? fetch)(address, init),
      leave: () => run.leave(),
      close: () => run.close(),
    };
  };
}
