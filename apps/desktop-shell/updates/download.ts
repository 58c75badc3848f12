import { createWriteStream } from "node:fs";
import { pipeline } from "node:stream/promises";
import { inTime, piecesOf } from "../patience";
import type { Installation } from "./installation";
import { err } from "./update-error";

const MOST_REDIRECTS = 5;
const SMALL_BODY = 8 * 1024 * 1024;
const OVERSIZE_MARGIN = 1024 * 1024;
const REDIRECTS = [301, 302, 303, 307, 308];

const UA = "kvos-updater";

const tooLate = () => err("timeout");

type Source = Pick<Installation, "releaseBase" | "fetch">;

interface Opened {
  /** As announced; 0 when it was not. */
  length: number;
  /** Ends the request when its reader stops early. */
  pieces: AsyncIterable<Uint8Array>;
  abort(): void;
}

/** Whoever answers here decides what runs on this computer: https and the release host only, at every hop. */
function checked(url: URL | null, releaseBase: string): URL {
  if (!url) throw err("bad-url");
  if (url.protocol !== "https:") throw err("insecure", url.protocol.slice(0, -1));
  if (url.host !== URL.parse(releaseBase)?.host) throw err("host-blocked", url.host);
  return url;
}

export async function openStream(source: Source, address: string, accept: string): Promise<Opened> {
  // Compressed on the way, the archive would not have the length that was announced.
  const headers = { Accept: accept, "User-Agent": UA, "Accept-Encoding": "identity" };
  let url = checked(URL.parse(address), source.releaseBase);
  for (let followed = 0; ; followed++) {
    const request = new AbortController();
    const response = await inTime(
      source.fetch(url, { headers, redirect: "manual", signal: request.signal }),
      request,
      tooLate,
    );
    if (response.status === 200)
      return {
        length: Number(response.headers.get("content-length")) || 0,
        pieces: piecesOf(response, request, tooLate),
        abort: () => request.abort(),
      };
    request.abort();
    if (!REDIRECTS.includes(response.status)) throw err(`http-${response.status}`);
    if (followed === MOST_REDIRECTS) throw err("too-many-redirects");
    const target = response.headers.get("location");
    if (!target) throw err("redirect-no-loc");
    url = checked(URL.parse(target, url), source.releaseBase);
  }
}

export async function getSmall(source: Source, address: string, accept: string): Promise<Buffer> {
  const { pieces } = await openStream(source, address, accept);
  const parts: Uint8Array[] = [];
  let size = 0;
  for await (const piece of pieces) {
    size += piece.length;
    if (size > SMALL_BODY) throw err("too-big");
    parts.push(piece);
  }
  return Buffer.concat(parts);
}

/** Resolves with the number of bytes written. After a failure the part that came stays where it was written. */
export async function download(
  source: Source,
  address: string,
  target: string,
  expected: number,
  onProgress: (percent: number) => void,
): Promise<number> {
  const { length, pieces, abort } = await openStream(source, address, "application/octet-stream");
  if (length && expected && length !== expected) {
    abort();
    throw err("size-header", `${length}/${expected}`);
  }
  const total = expected || length;
  let received = 0;
  const counted = async function* () {
    for await (const piece of pieces) {
      received += piece.length;
      if (expected && received > expected + OVERSIZE_MARGIN) throw err("oversize", received);
      if (total) onProgress(Math.min(99, Math.round((received / total) * 100)));
      yield piece;
    }
  };
  await pipeline(counted, createWriteStream(target));
  return received;
}
