import { readFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { LOOPBACK } from "../../contracts/ids";
import { COMPANY_API, SMS_UNSUB_NUMBER } from "../../contracts/settings";
import type { Pins } from "./assistant/files";
import { ROOT } from "./places";

export const PRODUCT = "KOVARIN OS";
/** How a Linux desktop knows the application: its settings, its entry and its window. */
export const LINUX_NAME = "kovarin-os";

/** What a company decides for all its installations. */
export interface CompanySettings {
  apiUrl: string;
  /** Where new versions are published: `https://` and the release host, nothing else. */
  releaseBase: string;
  /** Where a sign-in may be sent: an origin, or one page of it. */
  signInPages: readonly string[];
  /** Takes people off advertising SMS. While it is empty none goes out. */
  smsUnsubNumber: string;
  /** Digests of what the assistant downloads, and addresses where the company keeps the files itself. */
  assistantFiles: Pins;
}

export interface ShellSettings extends CompanySettings {
  version: string;
  /** An installed application, not a development checkout. */
  packaged: boolean;
  pageFolder: string;
  profile: string;
  logs: string;
  /** A development server to load the page from; empty for the page's own server. */
  devUrl: string;
}

function profileFolder(env: NodeJS.ProcessEnv): string {
  if (env.KVOS_USER_DATA_DIR) return env.KVOS_USER_DATA_DIR;
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support", PRODUCT);
  if (process.platform === "win32")
    return join(env.APPDATA || join(homedir(), "AppData", "Roaming"), PRODUCT);
  return join(env.XDG_CONFIG_HOME || join(homedir(), ".config"), LINUX_NAME);
}

/** The page gets the bridge wherever it comes from, so it comes from this computer only. */
function devAddress(text: string | undefined): string {
  if (!text) return "";
  const url = URL.parse(text);
  if (url && /^https?:$/.test(url.protocol) && LOOPBACK.includes(url.hostname)) return url.href;
  console.error(`[KVOS] KVOS_DEV_URL is not on this computer: ${text}`);
  return "";
}

export const COMPANY: CompanySettings = {
  apiUrl: COMPANY_API,
  releaseBase: "https://releases.kovarin.example",
  signInPages: ["https://accounts.google.com"],
  smsUnsubNumber: SMS_UNSUB_NUMBER,
  assistantFiles: {},
};

export function shellSettings(given: Partial<ShellSettings> = {}, env = process.env): ShellSettings {
  const profile = given.profile ?? profileFolder(env);
  const macLogs = process.platform === "darwin" && !given.profile && !env.KVOS_USER_DATA_DIR;
  return {
    version: JSON.parse(readFileSync(join(ROOT, "package.json"), "utf8")).version,
    packaged: false,
    pageFolder: join(ROOT, "dist"),
    profile,
    logs: macLogs ? join(homedir(), "Library", "Logs", PRODUCT) : join(profile, "logs"),
    devUrl: devAddress(env.KVOS_DEV_URL),
    ...COMPANY,
    ...given,
  };
}
