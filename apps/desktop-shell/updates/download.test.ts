import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { download, getSmall } from "./download";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "kvos-download-"));
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

const HOST = "https://releases.test";
const from = (answer: (url: URL, init?: RequestInit) => Response) => ({
  releaseBase: HOST,
  fetch: (async (url, init) => answer(new URL(String(url)), init)) as typeof fetch,
});
const moved = (location?: string) =>
  new Response(null, { status: 302, headers: location ? { location } : undefined });

test("follows five redirects on the release host, and no sixth", async () => {
  const hops = from(({ pathname }) =>
    pathname === "/0" ? new Response("there") : moved(`/${Number(pathname.slice(1)) - 1}`),
  );
  expect(String(await getSmall(hops, `${HOST}/5`, "*/*"))).toBe("there");
  await expect(getSmall(hops, `${HOST}/6`, "*/*")).rejects.toThrow("too-many-redirects");
});

test.each([
  ["https://cdn.releases.test/x", "host-blocked: cdn.releases.test"],
  ["https://releases.test:8443/x", "host-blocked: releases.test:8443"],
  ["http://releases.test/x", "insecure: http"],
  ["https://", "bad-url"],
  [undefined, "redirect-no-loc"],
])("never goes on to %s", async (location, message) => {
  const asked: string[] = [];
  const source = from((url) => {
    asked.push(url.href);
    return moved(location);
  });
  await expect(getSmall(source, `${HOST}/feed`, "*/*")).rejects.toThrow(message);
  expect(asked).toEqual([`${HOST}/feed`]);
});

test("refuses other answers and endless small ones", async () => {
  await expect(
    getSmall(
      from(() => new Response("", { status: 503 })),
      HOST,
      "*/*",
    ),
  ).rejects.toThrow("http-503");
  const endless = new ReadableStream({ pull: (stream) => stream.enqueue(new Uint8Array(1024 * 1024)) });
  await expect(
    getSmall(
      from(() => new Response(endless)),
      HOST,
      "*/*",
    ),
  ).rejects.toThrow("too-big");
});

test("writes what comes, and tells how far it is", async () => {
  const pieces = ["ab", "cd", "ef"];
  const body = new ReadableStream({
    pull(stream) {
      const piece = pieces.shift();
      if (piece) stream.enqueue(Buffer.from(piece));
      else stream.close();
    },
  });
  const percents: number[] = [];
  const target = join(folder, "a.zip");
  const source = from(() => new Response(body));
  expect(await download(source, HOST, target, 6, (percent) => percents.push(percent))).toBe(6);
  expect(readFileSync(target, "utf8")).toBe("abcdef");
  expect(percents).toEqual([33, 67, 99]);
});

test("stops a wrong length before it has a file, and a flood before it fills the disk", async () => {
  const target = join(folder, "a.zip");
  const announced = from(() => new Response("abc", { headers: { "content-length": "3" } }));
  await expect(download(announced, HOST, target, 4, () => {})).rejects.toThrow("size-header: 3/4");
  expect(existsSync(target)).toBe(false);
  const flood = new ReadableStream({ pull: (stream) => stream.enqueue(new Uint8Array(512 * 1024)) });
  await expect(
    download(
      from(() => new Response(flood)),
      HOST,
      target,
      10,
      () => {},
    ),
  ).rejects.toThrow("oversize");
});

test("waits a minute for the first answer and for each piece, however long the whole takes", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  let sent = 0;
  const steady = new ReadableStream({
    async pull(stream) {
      if (sent++ === 5) return new Promise(() => {});
      await new Promise((next) => setTimeout(next, 59_000));
      stream.enqueue(new Uint8Array(1));
    },
  });
  const source = from(() => new Response(steady));
  const outcome = expect(download(source, HOST, join(folder, "a.zip"), 100, () => {})).rejects.toThrow(
    "timeout",
  );
  await vi.advanceTimersByTimeAsync(5 * 59_000);
  expect(sent).toBe(6);
  await vi.advanceTimersByTimeAsync(60_000);
  await outcome;

  const silent = { releaseBase: HOST, fetch: () => new Promise<Response>(() => {}) };
  const silence = expect(getSmall(silent, HOST, "*/*")).rejects.toThrow("timeout");
  await vi.advanceTimersByTimeAsync(60_000);
  await silence;
});
