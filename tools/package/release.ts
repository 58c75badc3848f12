/*
 * Writes a short YAML file, named by the feed, beside the packed file. Checksum and size are read
 * from that file, so it must already lie complete in the folder.
 */
import { statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Feed } from "../../apps/desktop-shell/updates/feed";
import { sha512Base64 } from "../../apps/desktop-shell/updates/verify";

/** Announces a release in the form that installed applications read. */
export async function announce(folder: string, feed: Feed, version: string, file: string): Promise<void> {
  const path = join(folder, file);
  const lines = [
    `version: ${version}`,
    "files:",
    `  - url: ${file}`,
    `    sha512: ${await sha512Base64(path)}`,
    `    size: ${statSync(path).size}`,
    "",
  ];
  writeFileSync(join(folder, feed.name), lines.join("\n"));
}
