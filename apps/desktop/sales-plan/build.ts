import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { build, type Plugin, type Rolldown, runnerImport } from "vite";

const HERE = dirname(fileURLToPath(import.meta.url));
const ADDRESS = "assets/sales-plan";

/** The page as it leaves the company: one file with its styles and its script inside. */
async function salesPlan(): Promise<string> {
  const options = { configFile: false, envFile: false, root: HERE, logLevel: "error" } as const;
  const [built, { module }] = await Promise.all([
    build({
      ...options,
      publicDir: false,
      build: {
        write: false,
        target: ["chrome105", "safari15.4"],
        cssCodeSplit: false,
        rolldownOptions: { input: join(HERE, "script/main.ts"), output: { format: "iife" } },
      },
    }),
    runnerImport<typeof import("./page")>(join(HERE, "page.ts"), options),
  ]);
  const { output } = built as Rolldown.RolldownOutput;
  const partOf = (ending: string): string => {
    const part = output.find(({ fileName }) => fileName.endsWith(ending));
    if (!part) throw new Error(`${ADDRESS}: ${ending}`);
    return part.type === "chunk" ? part.code : String(part.source);
  };
  return module.salesPlanPage(partOf(".css").trim(), partOf(".js").trim());
}

/** Serves the page for advertisers with the application, which publishes it. */
export function salesPlanAsset(): Plugin {
  let page: Promise<string> | undefined;
  return {
    name: "sales-plan",
    configureServer({ middlewares, watcher }) {
      watcher.on("all", (_, file) => {
        if (file.startsWith(HERE)) page = undefined;
      });
      middlewares.use(`/${ADDRESS}`, async (_, response, next) => {
        try {
          page ??= salesPlan();
          const text = await page;
          response.setHeader("Content-Type", "text/html; charset=utf-8");
          response.end(text);
        } catch (error) {
          page = undefined;
          next(error);
        }
      });
    },
    async generateBundle() {
      this.emitFile({ type: "asset", fileName: ADDRESS, source: await salesPlan() });
    },
  };
}
