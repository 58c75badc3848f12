/** Runs what a change touches: `npm run near`, or `npm run near -- main` for all that has changed since that commit. */
import { execFileSync, spawnSync } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

const [base = "HEAD"] = process.argv.slice(2);
const git = (...words: string[]): string[] =>
  execFileSync("git", words, { encoding: "utf8" }).split("\n").filter(Boolean);
const changed = [...git("diff", "--name-only", base), ...git("ls-files", "--others", "--exclude-standard")];

const SCREENS = "apps/desktop/scripts/screens";
/** Browser tests load the built page, so nothing but the screen at which they open says what they try. */
function routeOf(folder: string): string {
  const text = readFileSync(join(SCREENS, folder, "index.ts"), "utf8");
  return /^VIEWS\.(\w+)/m.exec(text)?.[1] ?? folder;
}
const folders = new Set(changed.flatMap((file) => file.split(`${SCREENS}/`)[1]?.split("/")[0] ?? []));
const routes = [...folders].map(routeOf);
const tests = readdirSync("tests")
  .filter((name) => name.endsWith(".test.ts"))
  .map((name) => `tests/${name}`)
  .filter((file) => {
    const text = readFileSync(file, "utf8");
    return changed.includes(file) || routes.some((route) => text.includes(`at: "${route}"`));
  });

const vitest = (...words: string[]): boolean =>
  spawnSync("npx", ["vitest", "run", "--project", ...words], { stdio: "inherit" }).status === 0;
const units = vitest("unit", "--changed", base, "--passWithNoTests");
const browser = !tests.length || vitest("browser", ...tests);
const shared = changed.filter((file) => /^apps\/desktop\/scripts\/(?!screens)|^company-server/.test(file));
if (shared.length) console.log(`Many screens stand on ${shared.join(", ")}: npm test tries them all.`);
process.exitCode = units && browser ? 0 : 1;
