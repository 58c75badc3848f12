import { createHash } from "node:crypto";
import { closeSync, createReadStream, existsSync, openSync, readSync } from "node:fs";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import { EXE_REL, type Installation } from "./installation";
import { err } from "./update-error";

export async function sha512Base64(file: string): Promise<string> {
  const hash = createHash("sha512");
  await pipeline(createReadStream(file), hash);
  return hash.digest("base64");
}

export const plistVersion = ({ run }: Pick<Installation, "run">, bundle: string): string =>
  run("/usr/libexec/PlistBuddy", [
    "-c",
    "Print :CFBundleShortVersionString",
    join(bundle, "Contents", "Info.plist"),
  ]).trim();

const CPU_TYPES: Record<number, string> = { 16777228: "arm64", 16777223: "x86_64" };
/** Bytes of an entry in files that hold a slice for each of several processors. */
const UNIVERSAL: Record<number, number> = { 3405691582: 20, 3405691583: 32 };
const MOST_SLICES = 64;
const THIN = [0xfeedfacf, 0xfeedface];

const names = (types: readonly number[]): string[] => types.flatMap((type) => CPU_TYPES[type] ?? []);

/**
 * The processors that an executable is built for; nothing when its header cannot be read. The system's own tool
 * for this asks people without developer tools to install them.
 */
export function machoArchs(executable: string): string[] | undefined {
  let file: number | undefined;
  try {
    const opened = openSync(executable, "r");
    file = opened;
    const read = (length: number, position: number): Buffer | undefined => {
      const bytes = Buffer.alloc(length);
      return readSync(opened, bytes, 0, length, position) === length ? bytes : undefined;
    };
    const head = read(8, 0);
    if (!head) return undefined;
    const magic = head.readUInt32BE(0);
    const entrySize = UNIVERSAL[magic];
    if (entrySize) {
      const count = head.readUInt32BE(4);
      const entries = count >= 1 && count <= MOST_SLICES ? read(count * entrySize, 8) : undefined;
      return (
        entries && names(Array.from({ length: count }, (_, index) => entries.readUInt32BE(index * entrySize)))
      );
    }
    if (THIN.includes(head.readUInt32LE(0))) return names([head.readUInt32LE(4)]);
    return THIN.includes(magic) ? names([head.readUInt32BE(4)]) : undefined;
  } catch {
    return undefined;
  } finally {
    if (file !== undefined) closeSync(file);
  }
}

/** What a bundle must show before it may run here. */
export function validateApp(
  place: Pick<Installation, "run" | "archive">,
  bundle: string,
  version: string,
): void {
  if (plistVersion(place, bundle) !== version) throw err("version-mismatch");
  const executable = join(bundle, EXE_REL);
  if (!existsSync(executable)) throw err("no-exe");
  const machine = process.arch === "x64" ? "x86_64" : process.arch;
  const archs = machoArchs(executable);
  if (!archs?.includes(machine)) {
    const found = archs ? archs.join(",") || "없음" : "파싱실패";
    throw err("arch-missing", `${machine} 없음(${found})`);
  }
  if (!existsSync(join(bundle, "Contents", "Resources", place.archive))) throw err("no-archive");
}
