import { execFile } from "node:child_process";
import { mkdir, writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { PROTOCOL } from "./links";
import { ROOT } from "./places";
import { LINUX_NAME, PRODUCT } from "./settings";

/** Without a console of its own, the application would show one for each of these on Windows. */
const run = (tool: string, args: readonly string[]) => promisify(execFile)(tool, args, { windowsHide: true });

/** Docks take a window's picture from the entry of its name. */
const MARK = join(ROOT, "apps/desktop/public/assets/mark.svg");

/**
 * A word of a desktop entry's command line: quoted where it must be, with its own marks escaped. Small desktops
 * take the quotes of a plain word for a part of it.
 */
const quoted = (word: string): string =>
  /^[\w./+:@-]+$/.test(word)
    ? word
    : `"${word
        .replace(/["`$\\]/g, "\\$&")
        .replaceAll("\\", "\\\\")
        .replaceAll("%", "%%")}"`;

export const desktopEntry = (command: readonly string[], inMenu = false): string =>
  [
    "[Desktop Entry]",
    "Type=Application",
    `Name=${PRODUCT}`,
    `Icon=${MARK}`,
    `Exec=${command.map(quoted).join(" ")} %u`,
    // Docks look for the window by it.
    `StartupWMClass=${LINUX_NAME}`,
    "Terminal=false",
    inMenu ? "Categories=Office;" : "NoDisplay=true",
    `MimeType=x-scheme-handler/${PROTOCOL};`,
    "",
  ].join("\n");

/**
 * Makes the system start the application for its links, and on Linux from the menu too when it is installed. On macOS
 * the application bundle says so itself.
 */
export async function registerScheme(command: readonly string[], inMenu: boolean): Promise<void> {
  if (process.platform === "linux") {
    const folder = join(process.env.XDG_DATA_HOME || join(homedir(), ".local", "share"), "applications");
    // An installed application stays in the menu while somebody works on the sources.
    const entry = `${LINUX_NAME}${inMenu ? "" : "-sources"}.desktop`;
    await mkdir(folder, { recursive: true });
    await writeFile(join(folder, entry), desktopEntry(command, inMenu));
    await run("xdg-mime", ["default", entry, `x-scheme-handler/${PROTOCOL}`]);
  } else if (process.platform === "win32") {
    const key = `HKCU\\Software\\Classes\\${PROTOCOL}`;
    const line = [...command, "%1"].map((word) => `"${word}"`).join(" ");
    await run("reg", ["add", key, "/ve", "/d", `URL:${PRODUCT}`, "/f"]);
    await run("reg", ["add", key, "/v", "URL Protocol", "/d", "", "/f"]);
    await run("reg", ["add", `${key}\\shell\\open\\command`, "/ve", "/d", line, "/f"]);
  }
}
