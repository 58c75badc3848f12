import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { prepareProfile } from "./chromium-start";

/** What the browser reads at its start, after it had written this down before. */
async function choicesAfter(text: string | undefined) {
  const folder = mkdtempSync(join(tmpdir(), "kvos-profile-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, "Default", "Preferences");
  mkdirSync(join(folder, "Default"));
  if (text !== undefined) writeFileSync(file, text);
  await prepareProfile(folder);
  const { printing, ...others } = JSON.parse(readFileSync(file, "utf8"));
  const { appState, ...more } = printing.print_preview_sticky_settings;
  return { ...others, printing: { ...more, ...JSON.parse(appState) } };
}

it("prints nothing but the paper, and leaves the other choices of whoever has printed before", async () => {
  const chosen = { version: 2, isLandscapeEnabled: true, isHeaderFooterEnabled: true };
  const used = {
    download: { default_directory: "/papers" },
    printing: { print_preview_sticky_settings: { appState: JSON.stringify(chosen), savePath: "/papers" } },
  };
  expect(await choicesAfter(JSON.stringify(used))).toEqual({
    download: { default_directory: "/papers" },
    printing: { ...chosen, isHeaderFooterEnabled: false, savePath: "/papers" },
  });
});

it.each([
  ["new", undefined],
  ["cut off", '{"printing": {'],
])("begins anew with a file that is %s", async (_, text) => {
  expect(await choicesAfter(text)).toMatchObject({
    browser: { enable_spellchecking: false },
    printing: { isHeaderFooterEnabled: false },
  });
});
