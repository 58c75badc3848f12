/** Opens the application: the company server, unless one answers already, and the window. */
import "../company-server/example/installation";

import { join } from "node:path";
import { browserTab, withTab } from "../apps/desktop-shell/browser-tab";
import { chromiumWindow } from "../apps/desktop-shell/chromium-window";
import { claimInstance } from "../apps/desktop-shell/instance";
import { openOutside } from "../apps/desktop-shell/opener";
import { shellSettings } from "../apps/desktop-shell/settings";
import { type Shell, startShell } from "../apps/desktop-shell/shell";
import type { WindowHost } from "../apps/desktop-shell/window-host";
import { INSTALLATION_SCRIPT } from "../company-server/example/installation";
import { USUAL_FOLDER, USUAL_PORT } from "../company-server/place";
import { builtPage } from "./page-build";

/** The one that runs, or one of our own that ends with the application. */
async function companyServer(): Promise<{ url: string; close(): Promise<void> }> {
  const url = `http://127.0.0.1:${USUAL_PORT}`;
  const answers = await fetch(`${url}/healthz`, { signal: AbortSignal.timeout(1000) }).then(
    (reply) => reply.ok,
    () => false,
  );
  if (answers) return { url, close: async () => {} };
  const [{ createServer }, { listen }, { exampleAnswer }] = await Promise.all([
    import("../company-server/server"),
    import("../company-server/listen"),
    import("../company-server/example/assistant"),
  ]);
  const server = createServer({ data: USUAL_FOLDER, assistant: exampleAnswer });
  return listen(server, { port: USUAL_PORT }).catch(() => listen(server, { port: 0 }));
}

const hasDisplay =
  process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/** A window of its own, where one can be shown. */
const ownWindow = (profile: string): Promise<WindowHost | undefined> =>
  chromiumWindow(profile).catch((error) => {
    console.error(`No window of its own: ${String(error).split("\n")[0]}`);
    return undefined;
  });

/** The example server counts no reads: colleagues' changes show at once, unless this device has chosen otherwise. */
const LIVE_CHANGES = `localStorage.getItem("kvos_realtime") ?? localStorage.setItem("kvos_realtime", "on");\n`;

/** A page of the example company. */
const atExample =
  (host: WindowHost): WindowHost =>
  (plan) => {
    plan.serve({}, INSTALLATION_SCRIPT + LIVE_CHANGES);
    return host(plan);
  };

/** The window, and besides it whatever browser opens the printed address. */
async function openHost(profile: string): Promise<WindowHost> {
  const window = hasDisplay ? await ownWindow(profile) : undefined;
  const tab = browserTab((address) => {
    console.log(
      window
        ? `KOVARIN OS is open in its own window. To see it in a browser of this computer as well: ${address}`
        : `KOVARIN OS: open this address in a browser of this computer: ${address}`,
    );
    if (hasDisplay && !window) openOutside(address).catch(() => {});
  });
  return atExample(window ? withTab(window, tab) : tab);
}

async function start(): Promise<void> {
  const args = process.argv.slice(2);
  const settings = shellSettings();
  let started: (shell: Shell) => void = () => {};
  const running = new Promise<Shell>((resolve) => {
    started = resolve;
  });
  const instance = await claimInstance(settings.profile, args, async (later) =>
    (await running).secondLaunch(later),
  );
  if (!instance) return console.log("KOVARIN OS runs already.");

  const [host, company, pageFolder] = await Promise.all([
    openHost(settings.profile),
    companyServer(),
    settings.devUrl ? settings.pageFolder : builtPage(),
  ]);
  const shell = await startShell({
    settings: {
      ...settings,
      pageFolder,
      apiUrl: company.url,
      signInPages: [...settings.signInPages, `${company.url}/accounts`],
    },
    host,
    args,
    launchCommand: [process.execPath, join(import.meta.dirname, "start.mjs")],
  });
  started(shell);

  const hurried = new Promise<void>((resolve) => {
    let asked = 0;
    // Asked once, it ends as by the X of its window; asked again right then, at once.
    const end = () => {
      if (Date.now() - asked < 10_000) return resolve();
      asked = Date.now();
      shell.window.leave().catch(() => resolve());
    };
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, end);
  });
  await Promise.race([shell.window.closed, hurried]);
  await shell.quit();
  await company.close().catch(() => {});
  instance.release();
  process.exit(0);
}

start().catch((error) => {
  console.error(`The application did not start: ${error instanceof Error ? error.message : error}`);
  process.exit(1);
});
