import { askCalendar } from "../../contracts/calendar";
import { isInternalUrl, isSignInPage, navigationWay, newWindowWay } from "./addresses";
import { type Assistant, localAssistant } from "./assistant";
import { type AllHandlers, answerRequest, sessionHold } from "./bridge";
import { SaveDiagnostics } from "./diagnostics/save-diagnostics";
import { messageOf } from "./errors";
import { DeepLinks, linkAmong } from "./links";
import { localFetch } from "./local-fetch";
import { openOutside as systemOpener } from "./opener";
import { type Answer, type PageServer, startServer } from "./page-server";
import { makePdf } from "./printing";
import { privateWay } from "./private-way";
import { registerScheme } from "./scheme";
import type { ShellSettings } from "./settings";
import { installationOf } from "./updates/installation";
import { releaseUpdater } from "./updates/release-updater";
import { updateControl } from "./updates/update-control";
import { buildMenu } from "./window/menu";
import type { ShellWindow, WindowHost, WindowPlan } from "./window/window-host";

export interface ShellOptions {
  settings: ShellSettings;
  host: WindowHost;
  /** Takes its place where it fails: browsers update themselves, and may refuse tomorrow what they allow today. */
  otherwise?: WindowHost;
  /** The arguments of this launch, which may hold a link. */
  args?: readonly string[];
  /** What the system runs for a link of ours; without it the scheme is left as it is. */
  launchCommand?: readonly string[];
  assistant?: Assistant;
  openOutside?: (address: string) => Promise<void>;
}

export interface Shell {
  origin: string;
  window: ShellWindow;
  /** A second launch brings the window to the front, with its link if it has one. */
  secondLaunch(args: readonly string[]): void;
  quit(): Promise<void>;
}

const failed = (what: string) => (error: unknown) => {
  console.error(`[KVOS] ${what}`, messageOf(error));
};

/** The page's settings, before any other script of it. What a page has set already wins. */
const runtimeConfig = ({ apiUrl, smsUnsubNumber }: ShellSettings): string => {
  const settings = JSON.stringify({ dataProvider: "api", api: { baseUrl: apiUrl } });
  return `globalThis.KVOS_BACKEND_CONFIG = { ...${settings}, ...globalThis.KVOS_BACKEND_CONFIG };
globalThis.KVOS_INSTALLATION ??= ${JSON.stringify({ smsUnsubNumber })};\n`;
};

export async function startShell(options: ShellOptions): Promise<Shell> {
  const { settings, args = [], assistant = localAssistant(settings), openOutside = systemOpener } = options;
  let window: ShellWindow | undefined;
  let server: PageServer | undefined;
  let firstScript = runtimeConfig(settings);
  const privately = privateWay(openOutside);
  const openPrivately = (to: string): Promise<void> => privately.open(to, server?.origin);

  const { apiUrl, version, logs } = settings;
  const throughWindow: typeof fetch = (address, init) => (window?.fetch ?? fetch)(address, init);
  const diagnostics = new SaveDiagnostics({ fetch: throughWindow, apiUrl, version, logs });
  const place = { ...installationOf(settings), fetch: throughWindow };
  /** Like a closing window, a restart for a new version first sends what is on its way and asks about the rest. */
  const restart = async (): Promise<boolean> => {
    const left = await window?.leave().catch(() => undefined);
    if (left === undefined) await quit();
    return left ?? true;
  };
  const updates = updateControl({
    place,
    pageFolder: settings.pageFolder,
    ...(settings.packaged && { loadUpdater: async () => releaseUpdater(place, restart) }),
    openOutside,
    quit: restart,
  });

  const show = () => void window?.show().catch(() => {});
  const links = new DeepLinks((fragment) => {
    show();
    if (!window?.open) return false;
    window.send("kvosLink.onOpen", fragment);
    return true;
  });

  const quit = async () => {
    links.stop();
    await Promise.allSettled([assistant.stop(), window?.close(), server?.close()]);
  };

  const openSignIn = async (address: string): Promise<void> => {
    if (!isSignInPage(address, settings.signInPages)) throw new Error("허용되지 않은 로그인 주소입니다.");
    await openPrivately(address)
      .catch(() => window?.openSignIn(address))
      .catch(() => {
        throw new Error("로그인할 브라우저를 열지 못했어요");
      });
  };

  /** The service knows the application by its page. */
  const asPage: typeof fetch = (to, init) =>
    localFetch(to, { ...init, headers: { ...init?.headers, Origin: new URL(address).origin } });

  const handlers: AllHandlers = {
    ...sessionHold(),
    "kvosOidc.open": (address) => openSignIn(String(address ?? "")),
    "kvosPDF.make": (html) => makePdf(html, address),
    "kvosDesktop.info": () => ({ platform: process.platform, version: settings.version }),
    "kvosDesktop.calendar": (operation, event) => askCalendar(asPage, operation, event),
    ...diagnostics.handlers,
    ...updates.handlers,
    ...assistant.handlers,
  };

  if (options.launchCommand)
    registerScheme(options.launchCommand, settings.packaged).catch(failed("프로토콜 등록 실패"));

  const answers: Record<string, Answer> = {
    ...privately.answers,
    "/backend/runtime-config.js": (_, response) =>
      void response
        .writeHead(200, { "Content-Type": "text/javascript; charset=utf-8", "Cache-Control": "no-store" })
        .end(firstScript),
  };
  if (!settings.devUrl)
    server = await startServer({
      root: settings.pageFolder,
      answers,
      onCallback(callback) {
        window?.send("kvosOidc.onCallback", callback);
        show();
      },
    }).catch((error) => void failed("로컬 서버 시작 실패")(error));

  const address = settings.devUrl || server?.origin || "";
  const plan: WindowPlan = {
    address,
    menu: buildMenu(),
    answer: (name, values, sender) => answerRequest(handlers, [address], name, values, sender),
    leave(target, how) {
      const way = how === "new window" ? newWindowWay(target) : navigationWay(target, [address]);
      if (way === "outside") openOutside(target).catch(failed("주소를 열지 못함"));
      return way;
    },
    openPrivately,
    serve(more, script) {
      Object.assign(answers, more);
      firstScript += script;
    },
    requestFailed(failure) {
      // Only the shell's own look at the server sends HEAD, and that look reports its outcome itself.
      if (failure.method !== "HEAD" && isInternalUrl(failure.url, [settings.apiUrl]))
        diagnostics.recordRequestFailure(failure);
    },
  };
  try {
    window = await options.host(plan);
    updates.attach(window);
    assistant.attach(window);
    window.onLoad(() => links.pageLoaded());
    const firstLink = linkAmong(args);
    if (firstLink) links.handle(firstLink);
    await window.load();
    updates.initAutoUpdate();
  } catch (error) {
    await quit();
    throw error;
  }

  return {
    origin: address,
    window,
    secondLaunch(later) {
      const link = linkAmong(later);
      if (link) links.handle(link);
      else show();
    },
    quit,
  };
}
