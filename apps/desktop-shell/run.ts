import { claimInstance } from "./instance";
import { type Shell, type ShellOptions, startShell } from "./shell";
import { ClosedEarly } from "./window/window-host";

/** A second request to end within this time ends the application at once. */
const IN_A_HURRY = 10_000;

/** Resolves when the system asks for the end a second time, or when the first time cannot be carried out. */
const hurried = (shell: Shell): Promise<void> =>
  new Promise((resolve) => {
    let asked = 0;
    // The first request closes the window, as its X does.
    const end = () => {
      if (Date.now() - asked < IN_A_HURRY) return resolve();
      asked = Date.now();
      shell.window.leave().catch(() => resolve());
    };
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, end);
  });

/**
 * Runs the application until its window is closed. False when it runs already: that one has the arguments then, and
 * nothing was prepared.
 */
export async function runApplication(
  profile: string,
  prepare: () => Promise<ShellOptions>,
): Promise<boolean> {
  const args = process.argv.slice(2);
  let started: (shell: Shell) => void = () => {};
  const running = new Promise<Shell>((resolve) => {
    started = resolve;
  });
  const instance = await claimInstance(profile, args, async (later) => (await running).secondLaunch(later));
  if (!instance) return false;
  const options = { ...(await prepare()), args };
  const shell = await startShell(options).catch((error) => {
    if (error instanceof ClosedEarly) return undefined;
    if (!options.otherwise) throw error;
    console.error("[KVOS] No window of its own:", error);
    return startShell({ ...options, host: options.otherwise });
  });
  if (shell) {
    started(shell);
    await Promise.race([shell.window.closed, hurried(shell)]);
    await shell.quit();
  }
  // Last of all: a new version may still take the place of this one, and nothing should start from it half done.
  process.once("exit", () => instance.release());
  return true;
}
