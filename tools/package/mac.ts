/*
 * Builds the application bundle in the work folder: resources, icon and property list first, then
 * one executable joined in memory from an x64 and an arm64 program. Signing follows, because the
 * signature covers what lies in the bundle and a later change would break it. The zip is made
 * last, from the signed bundle. Without `codesign` there is no zip, and the result is undefined.
 */
import { execFileSync } from "node:child_process";
import { cpSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { PROTOCOL } from "../../apps/desktop-shell/links";
import { PRODUCT } from "../../apps/desktop-shell/settings";
import { APP_NAME, EXE_REL } from "../../apps/desktop-shell/updates/installation";
import { makeExecutable } from "./executable";
import { macIcon } from "./icons";
import type { Packing } from "./packing";
import { runIfThere } from "./toolbox";

const properties = (version: string): string => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>CFBundleName</key><string>${PRODUCT}</string>
  <key>CFBundleIdentifier</key><string>example.kovarin.os</string>
  <key>CFBundleExecutable</key><string>${PRODUCT}</string>
  <key>CFBundleIconFile</key><string>icon</string>
  <key>CFBundlePackageType</key><string>APPL</string>
  <key>CFBundleShortVersionString</key><string>${version}</string>
  <key>CFBundleVersion</key><string>${version}</string>
  <!-- The window, and with it the place in the Dock, is the browser's. -->
  <key>LSUIElement</key><true/>
  <key>CFBundleURLTypes</key>
  <array><dict>
    <key>CFBundleURLName</key><string>${PRODUCT}</string>
    <key>CFBundleURLSchemes</key><array><string>${PROTOCOL}</string></array>
  </dict></array>
  <key>NSLocalNetworkUsageDescription</key>
  <string>회사 서버와 업데이트 서버가 사무실 네트워크에 있을 수 있어요.</string>
</dict>
</plist>
`;

/** Where a part may begin, as a power of two. */
const ALIGNMENT = 14;

/** One program for several processors: a list of where each part is, and the parts. */
function joinPrograms(programs: readonly Buffer[]): Buffer {
  // Rounds up to a multiple of 16384. With two programs the head takes 48 bytes, so the first
  // begins at 16384; if that one is 20000 bytes long, it ends at 36384 and the second begins at
  // 49152.
  const start = (position: number) => Math.ceil(position / 2 ** ALIGNMENT) * 2 ** ALIGNMENT;
  const head = Buffer.alloc(8 + 20 * programs.length);
  head.writeUInt32BE(0xcafebabe, 0);
  head.writeUInt32BE(programs.length, 4);
  const parts: Buffer[] = [head];
  let length = head.length;
  for (const [index, program] of programs.entries()) {
    const position = start(length);
    // Both programs keep their own header in little-endian order, but the list in front is
    // big-endian: the processor's type and subtype are read one way and written the other.
    const [type, subtype] = [program.readUInt32LE(4), program.readUInt32LE(8)];
    for (const [field, value] of [type, subtype, position, program.length, ALIGNMENT].entries())
      head.writeUInt32BE(value, 8 + 20 * index + 4 * field);
    parts.push(Buffer.alloc(position - length), program);
    length = position + program.length;
  }
  return Buffer.concat(parts);
}

/** The application for every Mac. Unsigned it would not start there, and only a Mac can sign it. */
export async function packMac({ resources, work, out, version }: Packing): Promise<string | undefined> {
  const folder = join(work, "mac");
  const bundle = join(folder, APP_NAME);
  mkdirSync(dirname(join(bundle, EXE_REL)), { recursive: true });
  cpSync(resources, join(bundle, "Contents", "Resources"), { recursive: true });
  writeFileSync(join(bundle, "Contents", "Resources", "icon.icns"), await macIcon());
  writeFileSync(join(bundle, "Contents", "Info.plist"), properties(version));
  const programs = (["darwin-x64", "darwin-arm64"] as const).map((system) => {
    const program = join(folder, system);
    makeExecutable(system, program);
    return readFileSync(program);
  });
  writeFileSync(join(bundle, EXE_REL), joinPrograms(programs), { mode: 0o755 });
  // Only a missing tool ends quietly here; a signing that fails throws. The lone "-" signs without
  // a certificate.
  if (!runIfThere("codesign", ["--force", "--sign", "-", bundle])) return undefined;
  const name = `kovarin-os-${version}-mac.zip`;
  // Run in the work folder, so paths in the archive begin at the bundle. A relative `out` would be
  // resolved from there too.
  execFileSync("zip", ["-qry", join(out, name), APP_NAME], { cwd: folder });
  return name;
}
