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
