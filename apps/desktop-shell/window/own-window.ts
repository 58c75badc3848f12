import { rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { html } from "hono/html";
import { openOutside } from "../opener";
import { chromiumWindow } from "./chromium-window";
import type { WindowHost } from "./window-host";

export const hasDisplay =
  process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/** A window of its own, where one can be shown. */
export const ownWindow = async (profile: string): Promise<WindowHost | undefined> => {
  if (!hasDisplay) return undefined;
  return chromiumWindow(profile).catch((error) => {
    console.error(`No window of its own: ${String(error).split("\n")[0]}`);
    return undefined;
  });
};

/**
 * Opens an address that nobody else may know. Whatever the system's opener is told can be read by every account of
 * the computer: it is told of a file that only this person can read, and that leads on.
 */
export async function openPrivately(address: string, profile: string): Promise<void> {
  const file = join(profile, "open.html");
  const page = html`<!doctype html><meta charset="utf-8"><meta name="referrer" content="no-referrer">
<meta http-equiv="refresh" content="0;url=${address}">`;
  await rm(file, { force: true });
  await writeFile(file, String(await page), { mode: 0o600, flag: "wx" });
  await openOutside(pathToFileURL(file).href);
}
