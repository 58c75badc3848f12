import { execFileSync } from "node:child_process";
import { copyFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { ROOT } from "../../apps/desktop-shell/places";

const LISTS = ["package.json", "package-lock.json"];
const FOLDER = join(ROOT, "node_modules", ".cache", "package-tools");

/** Installs what only packaging needs, Node for the other systems among it, exactly as its lock file says. */
export function installToolbox(): void {
  const lists = LISTS.map((name) => readFileSync(join(ROOT, "tools", "package", name), "utf8")).join("\n");
  const done = join(FOLDER, "installed");
  if (existsSync(done) && readFileSync(done, "utf8") === lists) return;
  console.log("Fetching Node for each system …");
  mkdirSync(FOLDER, { recursive: true });
  for (const name of LISTS) copyFileSync(join(ROOT, "tools", "package", name), join(FOLDER, name));
  // Forced, because they are meant for other systems than this one. None of their scripts is run.
  execFileSync("npm", ["ci", "--force", "--ignore-scripts", "--no-audit", "--no-fund", "--loglevel=error"], {
    cwd: FOLDER,
    stdio: "inherit",
    shell: process.platform === "win32",
  });
  writeFileSync(done, lists);
}

export const inToolbox = (...path: readonly string[]): string => join(FOLDER, "node_modules", ...path);

/** Loads one of the tools. */
export const fromToolbox = createRequire(join(FOLDER, "package.json"));

/** Runs a tool of the system. False when it is not installed. */
export function runIfThere(tool: string, args: readonly string[], cwd?: string): boolean {
  try {
    execFileSync(tool, args, { cwd, stdio: ["ignore", "ignore", "inherit"] });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return false;
    throw error;
  }
}
