/** The installed application. */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { ROOT } from "./places";
import { runApplication } from "./run";
import { type CompanySettings, shellSettings } from "./settings";
import { browserTab } from "./window/browser-tab";
import { ownWindow } from "./window/own-window";

const company: CompanySettings = JSON.parse(readFileSync(join(ROOT, "company.json"), "utf8"));
const settings = shellSettings({ ...company, packaged: true });
const { profile } = settings;

const inBrowser = browserTab((address, plan) => {
  plan.openPrivately(address).catch((error) => console.error("[KVOS]", error));
});

runApplication(profile, async () => {
  // Windows moves no folder that a program works in, and that of the application has to give way to its next version.
  process.chdir(profile);
  return {
    settings,
    host: (await ownWindow(profile)) ?? inBrowser,
    otherwise: inBrowser,
    launchCommand: [process.execPath],
  };
}).then(
  () => process.exit(0),
  (error) => {
    console.error(`[KVOS] ${error instanceof Error ? error.stack : error}`);
    process.exit(1);
  },
);
