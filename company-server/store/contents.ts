import { createReadStream, mkdirSync, readdirSync, rmSync, statSync } from "node:fs";
import { open, rename, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { ReadableStream } from "node:stream/web";
import { ID_RE } from "../../contracts";

type Bytes = Uint8Array<ArrayBuffer>;

async function* piecesOf(path: string, start: number, end: number): AsyncGenerator<Bytes> {
  yield* createReadStream(path, { start, end });
}

/** What a file holds. `part` gives it from one byte up to, not including, another. */
export interface Content {
  size: number;
  part(from: number, to: number): ReadableStream<Bytes> | Bytes;
}

export const contentOf = (bytes: Uint8Array): Content => ({
  size: bytes.length,
  part: (from, to) => new Uint8Array(bytes.subarray(from, to)),
});

const COMING = ".part";

/** A folder of uploads, one file each. They come and go piece by piece, so that a film holds up nobody. */
export class UploadFolder {
  constructor(private readonly folder: string) {
    mkdirSync(folder, { recursive: true });
    // What was still coming when the server ended was never confirmed.
    for (const name of readdirSync(folder)) if (name.endsWith(COMING)) rmSync(join(folder, name));
  }

  /** Takes an upload as it arrives. Once this is done it outlives the process and a power cut. */
  async take(key: string, parts: AsyncIterable<Uint8Array>): Promise<void> {
    const path = join(this.folder, key);
    try {
      await writeFile(path + COMING, parts, { flush: true });
      await rename(path + COMING, path);
    } catch (error) {
      await rm(path + COMING, { force: true });
      throw error;
    }
    // Windows keeps the names of a folder by itself, and opens no folders.
    if (process.platform === "win32") return;
    const folder = await open(this.folder);
    await folder.sync().finally(() => folder.close());
  }

  open(key: string): Content | undefined {
    // Only uploads lie here, and their keys are ids.
    const path = join(this.folder, key);
    const size = ID_RE.test(key) ? statSync(path, { throwIfNoEntry: false })?.size : undefined;
    if (size === undefined) return undefined;
    // Opened by the first read alone: some ask only whether a file is there.
    const part: Content["part"] = (from, to) =>
      from < to ? ReadableStream.from(piecesOf(path, from, to - 1)) : new Uint8Array();
    return { size, part };
  }

  async remove(key: string): Promise<void> {
    // A file that stays behind takes space and does no other harm.
    if (ID_RE.test(key)) await rm(join(this.folder, key), { force: true }).catch(() => {});
  }
}
