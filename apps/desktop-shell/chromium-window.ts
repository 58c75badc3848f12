import { join } from "node:path";
import type { BrowserContext, CDPSession, Page } from "playwright-core";
import { blank, startChromium } from "./chromium-start";
import { pageScript } from "./page-scripts";
import { askInPage } from "./question";
import type { ShellWindow, WindowHost, WindowPlan } from "./window-host";

const SIGN_IN_SIZE = { width: 520, height: 680 };
const QUESTION_SIZE = { width: 460, height: 300 };

interface ChromiumOptions {
  /** For tests, which drive the page themselves. */
  headless?: boolean;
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

/** As far as the driver has to be known to talk in its own session. */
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
  plan: WindowPlan,
  { headless = false, onPage }: ChromiumOptions,
): Promise<Run> {
  const page = context.pages()[0] ?? (await context.waitForEvent("page"));
  await noticeAbsence(page);
  const session = await context.newCDPSession(page);
  const own = new Set<Page>([page]);

  const openBeside = async (address: string, size: typeof SIGN_IN_SIZE): Promise<Page> => {
    const opened = context.waitForEvent("page");
    opened.then((other) => own.add(other)).catch(() => {});
    const { bounds } = await session.send("Browser.getWindowForTarget");
    const { left = 0, top = 0, width = size.width, height = size.height } = bounds;
    await session.send("Target.createTarget", {
      url: address,
      newWindow: true,
      ...size,
      left: Math.round(left + (width - size.width) / 2),
      top: Math.round(top + (height - size.height) / 2),
    });
    return opened;
  };
  let signInBefore: Page | undefined;
  const openSignIn = async (address: string): Promise<void> => {
    // Only the newest sign-in counts: whoever went on in an older window would wait in vain.
    signInBefore?.close().catch(() => {});
    const signIn = await openBeside(address, SIGN_IN_SIZE);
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

  await page.exposeBinding("kvosShell", ({ frame }, name: string, values: unknown[]) => {
    // Documents inside the page may come from strangers.
    const sender = frame === page.mainFrame() ? frame.url() : "";
    if (!sender || !name.startsWith("window.")) return plan.answer(name, values, sender);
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
    await new Promise((resolve) => setTimeout(resolve));
    if (own.has(other)) return;
    if (!other.url().startsWith(plan.address)) leave(other.url(), "new window");
    await other.close().catch(() => {});
  });

  const close = () => context.close().catch(() => {});
  let crashed = false;
  page.once("crash", () => {
    crashed = true;
    close();
  });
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
  const start = () => startChromium(join(profile, "window"), options.headless ?? false);
  const first = await start();
  return async (plan) => {
    const loadListeners: (() => void)[] = [];
    let restarts = 0;
    let end = () => {};
    const closed = new Promise<void>((resolve) => {
      end = resolve;
    });

    let run: Run;
    const open = async (context: BrowserContext): Promise<void> => {
      run = await openRun(context, plan, options);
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
      close: () => run.close(),
    };
  };
}
