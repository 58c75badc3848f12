import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build, preview } from "vite";
import type { TestProject } from "vitest/node";
import { serveSources } from "../tools/page";

declare module "vitest" {
  interface ProvidedContext {
    /** Where the built page is served to all tests of a run. */
    page: string;
    /** The same from its sources, for tests that take part in it. */
    sources: string;
  }
}

/** Built once for all: it loads at once, and does not change while its sources are being edited. */
export default async function servePage(project: TestProject): Promise<() => Promise<void>> {
  const outDir = await mkdtemp(join(tmpdir(), "kvos-page-"));
  const page = { build: { outDir }, logLevel: "error" } as const;
  await build(page);
  const headers = { "Cache-Control": "max-age=86400" };
  const vite = await preview({ ...page, preview: { port: 0, headers } });
  project.provide("page", new URL(vite.resolvedUrls?.local[0] ?? "").origin);
  const sources = await serveSources();
  project.provide("sources", sources.origin);
  return async () => {
    await Promise.all([vite.close(), sources.close()]);
    await rm(outDir, { recursive: true });
  };
}
