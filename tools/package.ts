/**
 * Makes the application as staff install it, and lays the release out as the release host serves it:
 * `npm run package -- [--company FILE] [--version N.N.N] [--out FOLDER] [--for linux,windows,mac]`.
 */
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { FEEDS } from "../apps/desktop-shell/updates/feed";
import { isVersion } from "../apps/desktop-shell/updates/version";
import { missingIn, readCompany } from "./package/company";
import { packLinux } from "./package/linux";
import { packMac } from "./package/mac";
import type { Packing } from "./package/packing";
import { announce } from "./package/release";
import { makeResources, sourceVersion } from "./package/resources";
import { installToolbox } from "./package/toolbox";
import { packWindows } from "./package/windows";

const SYSTEMS = {
  linux: { pack: packLinux, feed: FEEDS.linux, needs: "tar" },
  windows: { pack: packWindows, feed: FEEDS.win32, needs: "makensis (Debian: nsis)" },
  mac: { pack: packMac, feed: FEEDS.darwin, needs: "codesign, which only a Mac has" },
};

const { values } = parseArgs({
  options: {
    company: { type: "string" },
    version: { type: "string", default: sourceVersion() },
    out: { type: "string", default: "release" },
    for: { type: "string", default: Object.keys(SYSTEMS).join() },
  },
});
const { version } = values;
if (!isVersion(version)) throw new Error(`A version is three numbers: ${version}`);
const company = readCompany(values.company);
for (const line of missingIn(company)) console.log(line);
const out = resolve(values.out);
const work = mkdtempSync(join(tmpdir(), "kvos-package-"));
const packing: Packing = { version, resources: join(work, "resources"), work, out };

try {
  installToolbox();
  mkdirSync(out, { recursive: true });
  await makeResources(packing.resources, version, company);
  for (const system of values.for.split(",")) {
    const way = SYSTEMS[system as keyof typeof SYSTEMS];
    if (!way) throw new Error(`Nobody knows how to package for ${system}.`);
    const file = await way.pack(packing);
    if (file) await announce(out, way.feed, version, file);
    console.log(file ? `${system}: ${join(out, file)}` : `${system}: left out, it needs ${way.needs}.`);
  }
} finally {
  rmSync(work, { recursive: true, force: true });
}
