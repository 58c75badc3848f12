/**
 * Tries the assistant with the real model server, from an empty folder to the answer in the window:
 * `npm run assistant`. The first time builds the server, which takes some minutes.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { localAssistant } from "../apps/desktop-shell/assistant";
import { publishFiles } from "../apps/desktop-shell/assistant/files-fixture";
import { PyxiRunner } from "../apps/desktop-shell/assistant/runner";
import { shellSettings } from "../apps/desktop-shell/settings";
import { startShell } from "../apps/desktop-shell/shell";
import { chromiumWindow } from "../apps/desktop-shell/window/chromium-window";
import { builtServer } from "./model-server/build";
import { writeTinyModel } from "./model-server/tiny-model";
import { builtPage } from "./page-build";

const EXPECTED = "네, 픽셈이 준비됐어요.";

/**
 * A new folder for each run holds the profile, the archive, the model and the runner's files, so
 * nothing from an earlier run can help this one along.
 */
const folder = mkdtempSync(join(tmpdir(), "kvos-assistant-"));
const profile = join(folder, "profile");
const archive = join(folder, "server.tar.gz");
const model = join(folder, "tiny.gguf");
// `-C` makes the entry in the archive plain `llama-server` without leading folders, the same name
// that publishFiles gets below.
execFileSync("tar", ["-czf", archive, "-C", builtServer(), "llama-server"]);
writeTinyModel(model);
const { host, tables } = await publishFiles(archive, "llama-server", model);

/**
 * Filled by `onPage` while the shell starts. If no page came, the optional calls below leave
 * `answer` undefined and the comparison at the end fails.
 */
const pages: Page[] = [];
const shell = await startShell({
  settings: shellSettings({ profile, pageFolder: await builtPage() }),
  host: await chromiumWindow(profile, { headless: true, onPage: (page) => void pages.push(page) }),
  assistant: localAssistant({
    profile,
    runner: (onStatus) =>
      new PyxiRunner({
        rootDir: join(folder, "shared"),
        ...tables,
        // Prints a percentage where there is one and the error otherwise, then passes the status
        // on, as the assistant listens through the same callback.
        onStatus(status) {
          console.log(status.phase, status.label ?? "", status.percent ?? status.error ?? "");
          onStatus(status);
        },
      }),
  }),
});

let answer: unknown;
try {
  await pages[0]?.waitForSelector("#login:not([hidden])");
  answer = await pages[0]?.evaluate('__pxRaw("준비됐어?", "한 문장으로 답한다.")');
} finally {
  // The shell quits first, because it works with the host and with files in the folder that are
  // taken away next.
  await shell.quit();
  host.close();
  rmSync(folder, { recursive: true, force: true });
}
console.log(answer);
// Compared only after the cleanup, so a wrong answer leaves no folder behind.
if (answer !== EXPECTED) throw new Error(`The answer should be: ${EXPECTED}`);
process.exit(0);
