/*
 * Puts the shared resources and a Linux program into one folder under `work`, packs that folder as
 * a gzipped tar in `out`, and returns the archive's name.
 */
import { execFileSync } from "node:child_process";
import { cpSync, mkdirSync } from "node:fs";
import { join } from "node:path";
import { LINUX_NAME } from "../../apps/desktop-shell/settings";
import { makeExecutable } from "./executable";
import type { Packing } from "./packing";

/** An archive with one folder, to be unpacked wherever the person keeps applications. */
export async function packLinux({ resources, work, out, version }: Packing): Promise<string> {
  const folder = join(work, "linux", LINUX_NAME);
  mkdirSync(folder, { recursive: true });
  cpSync(resources, join(folder, "resources"), { recursive: true });
  makeExecutable("linux-x64", join(folder, LINUX_NAME));
  const name = `${LINUX_NAME}-${version}-linux-x64.tar.gz`;
  // Otherwise the archive would carry the user and group of whoever packed it.
  const owner = ["--owner=0", "--group=0"];
  execFileSync("tar", [...owner, "-czf", join(out, name), "-C", join(work, "linux"), LINUX_NAME]);
  return name;
}
