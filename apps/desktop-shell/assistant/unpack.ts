import { execFile } from "node:child_process";
import { mkdir, rm } from "node:fs/promises";
import { join, relative } from "node:path";
import { promisify } from "node:util";
import { moveTo } from "./download";

const run = promisify(execFile);

/** The system's own reads zip files too; another one found first may not. */
const tar = (): string =>
  process.platform === "win32" ? join(process.env.SystemRoot ?? "C:\\Windows", "System32", "tar.exe") : "tar";

/** Unpacks beside the folder and moves it there complete: what was interrupted is never taken for a whole. */
export async function unpack(archive: string, folder: string): Promise<void> {
  const beside = `${folder}.part`;
  const clear = (path: string) => rm(path, { recursive: true, force: true, maxRetries: 5 });
  await clear(beside);
  await mkdir(beside, { recursive: true });
  // From inside: names of people in the path do not survive every console's encoding.
  await run(tar(), ["-xf", relative(beside, archive)], { cwd: beside, windowsHide: true });
  await clear(folder);
  await moveTo(beside, folder);
}
