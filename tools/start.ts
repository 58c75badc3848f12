/** Opens the application: the company server, unless one answers already, and the window. */
import "../company-server/example/installation";

import { join } from "node:path";
import { localAssistant } from "../apps/desktop-shell/assistant";
import type { ModelRunner } from "../apps/desktop-shell/assistant/model-runner";
import { messageOf } from "../apps/desktop-shell/errors";
import { runApplication } from "../apps/desktop-shell/run";
import { shellSettings } from "../apps/desktop-shell/settings";
import { browserTab, withTab } from "../apps/desktop-shell/window/browser-tab";
import { hasDisplay, ownWindow } from "../apps/desktop-shell/window/own-window";
import type { WindowHost } from "../apps/desktop-shell/window/window-host";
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

/** The example server counts no reads: colleagues' changes show at once, unless this device has chosen otherwise. */
const LIVE_CHANGES = `localStorage.getItem("kvos_realtime") ?? localStorage.setItem("kvos_realtime", "on");\n`;

/** A page of the example company. */
const atExample =
  (host: WindowHost): WindowHost =>
  (plan) => {
    plan.serve({}, LIVE_CHANGES);
    return host(plan);
  };

/** Answers as the example company's server does, and downloads nothing. */
const exampleModel: ModelRunner = {
  health: async () => ({ ready: true, error: null }),
  async chat({ messages }) {
    const { exampleAnswer } = await import("../company-server/example/assistant");
    return exampleAnswer(messages.at(-1)?.content ?? "");
  },
};

/** Whatever browser opens the printed address, beside the window or in its place. */
const tab = (place: "beside" | "instead"): WindowHost =>
  browserTab((address, plan) => {
    console.log(
      place === "beside"
        ? `KOVARIN OS is open in its own window. To see it in a browser of this computer as well: ${address}`
        : `KOVARIN OS: open this address in a browser of this computer: ${address}`,
    );
    if (hasDisplay && place === "instead") plan.openPrivately(address).catch(() => {});
  });

async function openHost(profile: string): Promise<{ host: WindowHost; otherwise: WindowHost }> {
  const window = await ownWindow(profile);
  const otherwise = atExample(tab("instead"));
  return { host: window ? atExample(withTab(window, tab("beside"))) : otherwise, otherwise };
}

/** Beside the example company's data: each checkout has its own, and none the profile of an installed application. */
const PROFILE = process.env.KVOS_USER_DATA_DIR ? {} : { profile: join(USUAL_FOLDER, "profile") };

async function start(): Promise<void> {
  const settings = shellSettings(PROFILE);
  const { profile, devUrl } = settings;
  let close = async () => {};
  const ran = await runApplication(profile, async () => {
    const [hosts, company, pageFolder] = await Promise.all([
      openHost(profile),
      companyServer(),
      devUrl ? settings.pageFolder : builtPage(),
    ]);
    close = company.close;
    const signInPages = [...settings.signInPages, `${company.url}/accounts`];
    return {
      settings: { ...settings, pageFolder, apiUrl: company.url, signInPages },
      ...hosts,
      assistant: localAssistant({ profile, runner: () => exampleModel }),
      launchCommand: [process.execPath, join(import.meta.dirname, "start.mjs")],
    };
  });
  if (!ran) return console.log("KOVARIN OS runs already.");
  await close().catch(() => {});
  process.exit(0);
}

start().catch((error) => {
  console.error(`The application did not start: ${messageOf(error)}`);
  process.exit(1);
});
