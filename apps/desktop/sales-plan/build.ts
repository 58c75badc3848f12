import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { build, type Rolldown, runnerImport } from "vite";

const HERE = dirname(fileURLToPath(import.meta.url));

/** The page as it leaves the company: one file with its styles and its script inside. */
export async function salesPlan(): Promise<string> {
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
    if (!part) throw new Error(`sales plan: no ${ending}`);
    return part.type === "chunk" ? part.code : String(part.source);
  };
  return module.salesPlanPage(partOf(".css").trim(), partOf(".js").trim());
}
