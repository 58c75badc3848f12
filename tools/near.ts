/** Runs what a change touches: `npm run near`, or `npm run near -- main` for all that has changed since that commit. */
import { execFileSync, spawnSync } from "node:child_process";
import { existsSync, readdirSync, readFileSync } from "node:fs";

const [base = "HEAD"] = process.argv.slice(2);
const git = (...words: string[]): string[] =>
  execFileSync("git", words, { encoding: "utf8" }).split("\n").filter(Boolean);
const changed = [...git("diff", "--name-only", base), ...git("ls-files", "--others", "--exclude-standard")];
if (!changed.length) {
  console.log(`Nothing has changed since ${base}.`);
  process.exit();
}

const tests = readdirSync("tests")
  .filter((name) => name.endsWith(".test.ts"))
  .map((name) => `tests/${name}`);

/** Walks through all screens, which takes longer than all that is near. */
const EVERYWHERE = "tests/reach.test.ts";

/** Browser tests load the built page: only their name and the screen at which they open say what they try. */
function testsOf(file: string): string[] {
  const [folder, name] = /^apps\/desktop\/scripts\/screens\/([^/]+)/.exec(file) ?? [];
  const index = `${folder}/index.ts`;
  if (!folder || !existsSync(index)) return tests.filter((test) => test === file);
  const route = /^VIEWS\.(\w+)/m.exec(readFileSync(index, "utf8"))?.[1] ?? name;
  return tests.filter(
    (test) =>
      test !== EVERYWHERE &&
      (test === `tests/${name}.test.ts` || readFileSync(test, "utf8").includes(`at: "${route}"`)),
  );
}

const chosen = new Set(changed.flatMap(testsOf));
const shown = changed.filter((file) => /^(apps|company-server|contracts|tests)\//.test(file));
const left = shown.filter((file) => !/\.(test\.ts|md)$/.test(file) && !testsOf(file).length);

const vitest = (...words: string[]): boolean =>
  spawnSync("npx", ["vitest", "run", "--project", ...words], { stdio: "inherit" }).status === 0;
const units = vitest("unit", "--changed", base, "--passWithNoTests");
const browser = !chosen.size || vitest("browser", ...chosen);
if (left.length)
  console.log(`No browser test could be chosen for these; npm test runs them all:\n  ${left.join("\n  ")}`);
process.exitCode = units && browser ? 0 : 1;
