import { existsSync } from "node:fs";
import { readdir, rename, rm, stat } from "node:fs/promises";
import { join } from "node:path";

const ROOT = join(import.meta.dirname, "..");
const BUILT = join(ROOT, "dist");
const SOURCES = ["apps/desktop", "contracts", "vite.config.ts", "package-lock.json"];

async function newestChange(path: string): Promise<number> {
  const own = await stat(path);
  if (!own.isDirectory()) return own.mtimeMs;
  const inside = await readdir(path);
  const changes = await Promise.all(inside.map((name) => newestChange(join(path, name))));
  // A folder's own time tells of files that were taken away.
  return Math.max(own.mtimeMs, ...changes);
}

/** The folder of the built page, built anew only when something it is made of has changed. */
export async function builtPage(): Promise<string> {
  const changes = await Promise.all(SOURCES.map((path) => newestChange(join(ROOT, path))));
  const builtAt = await stat(join(BUILT, "index.html")).then(
    ({ mtimeMs }) => mtimeMs,
    () => 0,
  );
  if (builtAt >= Math.max(...changes)) return BUILT;

  const { build } = await import("vite");
  const fresh = join(ROOT, "node_modules", ".cache", `page-${process.pid}`);
  await build({
    root: join(ROOT, "apps/desktop"),
    configFile: join(ROOT, "vite.config.ts"),
    logLevel: "error",
    build: { outDir: fresh },
  });
  // Another application may be reading the old page: it is swapped in one step, not emptied and filled.
  const old = `${fresh}-old`;
  if (existsSync(BUILT)) await rename(BUILT, old);
  await rename(fresh, BUILT);
  await rm(old, { recursive: true, force: true });
  return BUILT;
}
