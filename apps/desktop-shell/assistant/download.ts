/*
 * Brings a pinned file to its destination by way of a ".part" file beside it. The length of that
 * part decides where the request begins, the pieces are counted as they stream to disk, and size
 * and SHA-256 are checked before the rename. A failed transfer leaves the part in place, so
 * calling download again resumes it.
 */
import { createHash } from "node:crypto";
import { createReadStream, createWriteStream } from "node:fs";
import { mkdir, rename, rm, stat } from "node:fs/promises";
import { dirname } from "node:path";
import { pipeline } from "node:stream/promises";
import { setTimeout as wait } from "node:timers/promises";
import type { PyxiRunnerStatus } from "../../../contracts/bridge";
import { inTime, piecesOf } from "../patience";
import type { PinnedFile } from "./files";

const TELL_EVERY = 250;
const MOVE_TRIES = 20;

export async function sha256(file: string): Promise<string> {
  const hash = createHash("sha256");
  await pipeline(createReadStream(file), hash);
  return hash.digest("hex");
}

/** 0 when there is no such file. */
export const sizeOf = (file: string): Promise<number> =>
  stat(file).then(
    (found) => (found.isFile() ? found.size : 0),
    () => 0,
  );

/**
 * The size is compared first, so a file of another length is never hashed.
 */
async function isValid(file: string, { bytes, sha256: digest }: PinnedFile): Promise<boolean> {
  return (await sizeOf(file)) === bytes && (await sha256(file).catch(() => "")) === digest;
}

/** A virus scanner may still be reading what has just been written, and Windows moves nothing that is being read. */
export async function moveTo(from: string, to: string): Promise<void> {
  for (let tries = 1; ; tries++) {
    try {
      return await rename(from, to);
    } catch (error) {
      // Elsewhere than on Windows the first failure is final. There, 20 tries with 19 pauses
      // between them give up after about 9.5 seconds.
      if (process.platform !== "win32" || tries === MOVE_TRIES) throw error;
      await wait(500);
    }
  }
}

export const wrongDigest = (label: string): Error => new Error(`${label} 무결성 검증에 실패했습니다.`);

export interface Downloading {
  fetch: typeof fetch;
  tell(status: Omit<PyxiRunnerStatus, "tenant" | "profile">): void;
}

/** Fetches what is still missing of a file. What has come stays for the next attempt, unless it is damaged. */
export async function download(
  file: PinnedFile,
  destination: string,
  label: string,
  { fetch, tell }: Downloading,
): Promise<void> {
  if (await isValid(destination, file)) return;
  await mkdir(dirname(destination), { recursive: true });
  const part = `${destination}.part`;
  let received = await sizeOf(part);
  // A part this long leaves nothing to ask for: with 10 bytes expected, 10 or 11 on disk are
  // removed and the count starts at 0.
  if (received >= file.bytes) {
    await rm(part);
    received = 0;
  }

  const request = new AbortController();
  const tooLate = () => new Error(`${label} 다운로드 실패(연결이 느려요)`);
  // Compressed on the way, its pieces would not fit together.
  const headers = {
    "Accept-Encoding": "identity",
    ...(received > 0 && { Range: `bytes=${received}-` }),
  };
  const response = await inTime(fetch(file.url, { headers, signal: request.signal }), request, tooLate);
  if (!response.ok || !response.body) {
    request.abort();
    throw new Error(`${label} 다운로드 실패(${response.status})`);
  }
  // Only a 206 carries just the rest. A server that answers 200 sends the whole file, so the count
  // returns to 0 and the "w" flag below overwrites the old part instead of appending to it.
  const goesOn = received > 0 && response.status === 206;
  if (!goesOn) received = 0;

  const wrongSize = () => new Error(`${label} 파일 크기가 올바르지 않습니다.`);
  let toldAt = 0;
  const counted = async function* () {
    for await (const piece of piecesOf(response, request, tooLate)) {
      received += piece.length;
      // Thrown before the yield, so the piece that goes over the size never reaches the disk.
      if (received > file.bytes) throw wrongSize();
      if (Date.now() - toldAt > TELL_EVERY || received === file.bytes) {
        toldAt = Date.now();
        // The count includes what an earlier attempt left: 5 bytes kept and 2 new ones out of 10
        // make 70 percent.
        const percent = Math.round((received / file.bytes) * 100);
        tell({ phase: "downloading", label, receivedBytes: received, totalBytes: file.bytes, percent });
      }
      yield piece;
    }
  };
  await pipeline(counted, createWriteStream(part, { flags: goesOn ? "a" : "w", mode: 0o600 }));
  if ((await sizeOf(part)) !== file.bytes) throw wrongSize();

  tell({ phase: "verifying", label });
  // Damage in a part of the right size cannot be mended by resuming, so it is removed and the next
  // attempt begins at 0.
  if ((await sha256(part)) !== file.sha256) {
    await rm(part);
    throw wrongDigest(label);
  }
  await moveTo(part, destination);
}
