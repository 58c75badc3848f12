import { resolve } from "node:path";
import type { Page } from "playwright-core";
import { createServer, type Plugin } from "vite";
import { launchBrowser } from "../apps/desktop-shell/window/browser";

/** A busy computer takes long to load hundreds of modules, and a large company. */
const PATIENCE_MS = 180_000;

/** Somebody is at work, and every list has arrived. */
export const READY = "#app.on:not(:has([data-reading])) .vwrap";

export interface OpenPage {
  page: Page;
  close(): Promise<void>;
}

/** Runs in the page: today's briefing would lie over whatever is tried there. */
export function putOffBriefing({ person, time = Date.now() }: { person: string; time?: number }): void {
  // Frames get this too, and a film that cannot be reached has no storage.
  if (window !== window.top) return;
  localStorage.setItem(`kovi8-brief-${person}-${new Date(time).toLocaleDateString("sv")}`, "1");
}

export interface Served {
  origin: string;
  close(): Promise<void>;
}

/** Serves the development page, which does not change while its sources are being edited. */
export async function serveSources(plugins: Plugin[] = []): Promise<Served> {
  const server = await createServer({
    plugins,
    server: { port: 0, hmr: false, watch: null },
    logLevel: "error",
  });
  await server.listen();
  return { origin: new URL(server.resolvedUrls?.local[0] ?? "").origin, close: () => server.close() };
}

/** The development page on the few records it has without a server, or another page of its server, in a browser of its own. */
export async function openPage(
  path = "/",
  ready = READY,
  served: Served | Promise<Served> = serveSources(),
): Promise<OpenPage> {
  const server = await served;
  const browser = await launchBrowser();
  const close = async () => {
    await browser.close();
    await server.close();
  };
  try {
    const page = await browser.newPage({ locale: "ko-KR", viewport: { width: 1440, height: 920 } });
    await page.addInitScript(putOffBriefing, { person: "100001" });
    page.setDefaultTimeout(PATIENCE_MS);
    await page.goto(server.origin + path);
    await page.waitForSelector(ready);
    return { page, close };
  } catch (error) {
    await close();
    throw error;
  }
}

/** Functions that are called from afar: the same names and arguments, answered later. */
export type Remote<Functions> = {
  [Name in keyof Functions]: Functions[Name] extends (...args: infer Args) => infer Result
    ? (...args: Args) => Promise<Awaited<Result>>
    : never;
};

/**
 * The functions of a module, run inside the page: there it shares the modules of the running application.
 * Arguments and results travel as JSON. `file` is named from the top of the repository, and stands outside the
 * application: its own modules have other addresses there, and would be loaded a second time.
 */
export const importInPage = <Module>(page: Page, file: string): Remote<Module> =>
  new Proxy({} as Remote<Module>, {
    get:
      (_, name) =>
      (...args: unknown[]) => {
        const path = JSON.stringify(`/@fs${resolve(file)}`);
        // As text: what compiles these files writes imports in its own way, which a page does not know.
        return page.evaluate(
          `import(${path}).then((module) => module.${String(name)}(...${JSON.stringify(args)}))`,
        );
      },
  });
