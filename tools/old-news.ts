import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { faultsIn } from "./old-news/edits";

/** Part of `npm run check`: names each edit that decides on what its page has known for hours. */
const root = "apps/desktop/scripts";
const files = readdirSync(root, { recursive: true, withFileTypes: true }).filter(
  (entry) => entry.isFile() && /(?<!\.test)\.ts$/.test(entry.name),
);
for (const { parentPath, name } of files) {
  const code = readFileSync(join(parentPath, name), "utf8");
  for (const { start } of faultsIn(code)) {
    process.exitCode = 1;
    console.log(`${join(parentPath, name)}:${code.slice(0, start).split("\n").length} decides on old news`);
  }
}
