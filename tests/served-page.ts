import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build, preview } from "vite";
import type { TestProject } from "vitest/node";

declare module "vitest" {
  interface ProvidedContext {
    /** Where the built page is served to all tests of a run. */
    page: string;
  }
}

/** Built once for all: it loads at once, and does not change while its sources are being edited. */
export default async function servePage(project: TestProject): Promise<() => Promise<void>> {
  const outDir = await mkdtemp(join(tmpdir(), "kvos-page-"));
  const page = { build: { outDir }, logLevel: "error" } as const;
  await build(page);
  const vite = await preview({ ...page, preview: { port: 0 } });
  project.provide("page", new URL(vite.resolvedUrls?.local[0] ?? "").origin);
  return async () => {
    await vite.close();
    await rm(outDir, { recursive: true });
  };
}
